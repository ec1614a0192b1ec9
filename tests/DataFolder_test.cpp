#include "app/DataFolder.hpp"

#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/storage/Files.hpp"

namespace {

namespace fs = std::filesystem;

class DataFolder : public testing::Test {
 protected:
  ~DataFolder() override { fs::remove_all(base); }

  /// The name of the folder, which a game on that server then makes.
  std::string Use(const std::string& address) {
    const fs::path folder = app::FolderOfServer(engine::Endpoint::Parse(address, 8888).value(), base);
    EXPECT_EQ(folder.parent_path(), base / "servers");
    hint = app::DescribeEarlierFolders(folder);
    engine::WriteFile(folder / "values", "{}");
    return folder.filename();
  }

  const fs::path base = fs::temp_directory_path() / ("tessavin_data_" + std::to_string(getpid()));
  std::string hint;
};

TEST_F(DataFolder, IsTheSameForAllSpellingsOfAServer) {
  const struct {
    std::string address;
    std::string folder;
  } cases[] = {{"LocalHost", "localhost_8888"},      {"localhost", "localhost_8888"},
               {"127.0.0.1", "localhost_8888"},      {"[::1]:8888", "localhost_8888"},
               {"localhost:9999", "localhost_9999"}, {"Example.org", "example.org_8888"},
               {"example.ORG", "example.org_8888"},  {"10.0.0.7", "10.0.0.7_8888"}};
  for (const auto& [address, folder] : cases) EXPECT_EQ(Use(address), folder) << address;
}

TEST_F(DataFolder, OfAnEarlierVersionStaysInUse) {
  engine::WriteFile(base / "servers/Example.org_8888/values", "{}");
  engine::WriteFile(base / "servers/example.org_8888/values", "{}");
  EXPECT_EQ(Use("Example.org"), "Example.org_8888");
  EXPECT_EQ(Use("example.org"), "example.org_8888");
}

TEST_F(DataFolder, ForANewServerComesWithTheWayBack) {
  Use("10.0.0.7");
  EXPECT_EQ(hint, "");
  Use("10.0.0.8");
  EXPECT_THAT(hint, testing::HasSubstr("--data '" + (base / "servers/10.0.0.7_8888").string() + "'"));
  Use("10.0.0.8");
  EXPECT_EQ(hint, "");
}

TEST_F(DataFolder, WithADatabaseThatCantBeReadIsNotLost) {
  const fs::path file = base / "server/players.sqlite";
  EXPECT_FALSE(app::IsSavedGameLost(base));
  fs::create_directories(file.parent_path());
  EXPECT_TRUE(app::IsSavedGameLost(base));
  fs::create_symlink("/nowhere/players.sqlite", file);  // on a disk that isn't there now
  EXPECT_FALSE(app::IsSavedGameLost(base));
  fs::remove(file);
  fs::create_directory(file);
  EXPECT_FALSE(app::IsSavedGameLost(base));
  fs::remove(file);
  engine::WriteFile(file, "");
  EXPECT_TRUE(app::IsSavedGameLost(base));
  engine::WriteFile(file, "x");
  EXPECT_FALSE(app::IsSavedGameLost(base));
}

}  // namespace
