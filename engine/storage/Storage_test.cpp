#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <fstream>

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"
#include "engine/storage/KeyValueStore.hpp"

namespace engine {
namespace {

class Storage : public testing::Test {
 protected:
  Storage() {
    SetLogSink([this](LogLevel, std::string_view text) { log += text; });
  }
  ~Storage() override {
    SetLogSink({});
    std::filesystem::remove_all(folder);
  }

  std::string log;
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin_storage_" + std::to_string(getpid()));
};

TEST_F(Storage, InterruptedWriteKeepsTheOldContent) {
  const auto file = folder / "deep/save";
  ASSERT_TRUE(WriteFile(file, "old"));
  const auto dieHalfWay = [&] {
    const rlimit none{0, 0};
    const rlimit half{2, 2};
    setrlimit(RLIMIT_CORE, &none);
    setrlimit(RLIMIT_FSIZE, &half);  // SIGXFSZ kills the process at the third byte
    WriteFile(file, "half");
  };
  EXPECT_EXIT(dieHalfWay(), testing::KilledBySignal(SIGXFSZ), "");
  EXPECT_EQ(ReadFile(file), "old");
  EXPECT_TRUE(WriteFile(file, "new"));
  EXPECT_EQ(ReadFile(file), "new");

  std::filesystem::create_directories(folder / "blocked.new");  // the write itself fails
  ASSERT_TRUE(std::ofstream(folder / "blocked") << "old");
  EXPECT_FALSE(WriteFile(folder / "blocked", "new"));
  EXPECT_EQ(ReadFile(folder / "blocked"), "old");
  EXPECT_NE(log.find("blocked"), std::string::npos);
}

TEST_F(Storage, LinksAndPipesStay) {
  std::filesystem::create_directories(folder / "far");
  const auto link = folder / "save";
  std::filesystem::create_symlink("far/link", link);
  std::filesystem::create_symlink("../far/save", folder / "far/link");
  for (const char* text : {"first", "second"}) {  // the first write creates the file
    EXPECT_TRUE(WriteFile(link, text));
    EXPECT_TRUE(std::filesystem::is_symlink(link));
    EXPECT_EQ(ReadFile(folder / "far/save"), text);
  }
  std::filesystem::create_symlink("ring", folder / "ring");
  EXPECT_FALSE(WriteFile(folder / "ring", "text"));

  const auto pipe = folder / "pipe";
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  EXPECT_FALSE(WriteFile(pipe, "text")) << "nobody reads it";
  const int reader = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
  EXPECT_TRUE(WriteFile(pipe, "text"));
  std::string read(4, ' ');
  EXPECT_EQ(::read(reader, read.data(), read.size()), 4);
  EXPECT_EQ(read, "text");
  close(reader);
}

TEST_F(Storage, ValuesPersistAndCorruptFilesAreBackedUp) {
  const auto file = folder / "values";
  KeyValueStore(file).Set("name", "Zoë \"Z\"");
  EXPECT_EQ(KeyValueStore(file).Get("name"), "Zoë \"Z\"");
  KeyValueStore(file).Remove("name");
  EXPECT_FALSE(KeyValueStore(file).Get("name"));
  std::ofstream(file) << "{\"a\": ";
  EXPECT_FALSE(KeyValueStore(file).Get("a"));
  EXPECT_EQ(ReadFile(folder / "values.damaged"), "{\"a\": ");

  std::filesystem::create_symlink("values", folder / "link");
  std::ofstream(file) << "{";
  KeyValueStore(folder / "link").Set("name", "Zoë");
  EXPECT_EQ(KeyValueStore(file).Get("name"), "Zoë");
}

}  // namespace
}  // namespace engine
