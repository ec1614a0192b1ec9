#include <gtest/gtest.h>
#include <sys/resource.h>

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

TEST_F(Storage, ValuesPersistAndCorruptFilesAreBackedUp) {
  const auto file = folder / "values";
  KeyValueStore(file).Set("name", "Zoë \"Z\"");
  EXPECT_EQ(KeyValueStore(file).Get("name"), "Zoë \"Z\"");
  KeyValueStore(file).Remove("name");
  EXPECT_FALSE(KeyValueStore(file).Get("name"));
  std::ofstream(file) << "{\"a\": ";
  EXPECT_FALSE(KeyValueStore(file).Get("a"));
  EXPECT_EQ(ReadFile(folder / "values.damaged"), "{\"a\": ");
}

}  // namespace
}  // namespace engine
