/*
 * Tests the asset cache with a tiny text format whose files can refer to each other. The fixture
 * registers a loader that counts its calls and captures the log, so the tests can tell a cached
 * result from a fresh read. Files are written to a temporary folder, which the destructor removes.
 */
#include "engine/assets/Resources.hpp"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"

namespace engine {
namespace {

struct Note : AssetBase {
  std::string text;
  Asset<Note> next;
};

/// A ".note" file holds a word, optionally followed by the path of another note.
class ResourcesTest : public testing::Test {
 protected:
  ResourcesTest() : resources(folder) {
    SetLogSink([this](LogLevel, std::string_view text) { log.emplace_back(text); });
    resources.RegisterLoader<Note>(".note",
                                   [this](const std::string& bytes, Report& report, Resources& from) -> Asset<Note> {
                                     // Counts loader calls, not Load calls; it is atomic because
                                     // tests load from several threads.
                                     ++reads;
                                     if (bytes.empty()) {
                                       report.Add(1, "is empty");
                                       return nullptr;
                                     }
                                     auto note = std::make_shared<Note>();
                                     // "a deep/B" gives the text "a" and loads "deep/B" as the
                                     // next note, from inside this loader.
                                     const size_t blank = bytes.find(' ');
                                     note->text = bytes.substr(0, blank);
                                     if (blank != std::string::npos)
                                       note->next = from.Load<Note>(bytes.substr(blank + 1));
                                     return note;
                                   });
  }
  ~ResourcesTest() override {
    // The sink captures this fixture, so it must be replaced before the log is destroyed.
    SetLogSink({});
    std::filesystem::remove_all(folder);
  }

  // Declared before resources, whose constructor takes it. The process id keeps test processes
  // running at the same time apart.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin_resources_" + std::to_string(getpid()));
  Resources resources;
  std::vector<std::string> log;
  std::atomic<int> reads = 0;
};

TEST_F(ResourcesTest, ConcurrentLoadsReadAFileOnce) {
  WriteFile(folder / "deep/A.note", "a deep/B");
  WriteFile(folder / "deep/B.note", "b");
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) threads.emplace_back([this] { EXPECT_TRUE(resources.Load<Note>("deep/A")->next); });
  for (std::thread& thread : threads) thread.join();
  // Compares pointers: both calls must return the same shared object.
  EXPECT_EQ(resources.LoadAsync<Note>("deep/A").get(), resources.Load<Note>("deep/A"));
  // One read for A and one for B, despite eight threads asking at once.
  EXPECT_EQ(reads, 2);
  EXPECT_EQ(resources.Load<Note>("deep/A")->path, "deep/A");
}

TEST_F(ResourcesTest, FailedLoadsAreLoggedOnce) {
  WriteFile(folder / "Empty.note", "");
  // The note names itself as its successor. The inner load returns null, but the outer one
  // succeeds, so only next is null.
  WriteFile(folder / "Snake.note", "s Snake");
  for (int i = 0; i < 3; ++i) {
    EXPECT_FALSE(resources.Load<Note>("Nowhere"));
    EXPECT_FALSE(resources.Load<Note>("Empty"));
    EXPECT_FALSE(resources.Load<Note>("Snake")->next);
  }
  EXPECT_EQ(log, (std::vector<std::string>{"there is no resource 'Nowhere'", "Empty.note:1: is empty",
                                           "Snake: circular dependency"}));
}

TEST_F(ResourcesTest, EvictsUnreferencedAssets) {
  WriteFile(folder / "A.note", "a B");
  WriteFile(folder / "B.note", "b");
  // Keeps only B; the pointer to A is gone at the end of this statement. ReleaseUnused can then
  // evict A, while b still protects B.
  Asset<Note> b = resources.Load<Note>("A")->next;
  resources.ReleaseUnused();
  resources.Load<Note>("B");
  // Still the two original reads, so B came from the cache.
  EXPECT_EQ(reads, 2);
  b = nullptr;
  resources.ReleaseUnused();
  resources.Load<Note>("B");
  // With b reset only the cache held B, so it was evicted and had to be read a third time.
  EXPECT_EQ(reads, 3);
}

}  // namespace
}  // namespace engine
