#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <set>
#include <sstream>

#include "engine/audio/SoundClip.hpp"
#include "engine/render/ModelFile.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "records/Enumerations.hpp"
#include "tests/Paddock.hpp"

// Assets that the game loads by fixed paths, and the content budgets.
namespace tests {
namespace {

using namespace engine;  // NOLINT

/// Prefixes each of the space-separated `words` with the folder.
std::vector<std::string> PathsIn(const std::string& folder, const std::string& words) {
  std::vector<std::string> paths;
  std::istringstream list(words);
  for (std::string word; list >> word;) paths.push_back(folder + word);
  return paths;
}

class Content : public testing::Test {
 protected:
  Content() { Sprite::RegisterLoaders(resources); }
  const auto& Cars() const { return paddock.Tables().Of<records::VehicleConfig>().List(); }

  Paddock paddock;
  Resources& resources = paddock.Resources();
};

TEST_F(Content, HasTheSoundsOfScreensAndRaces) {
  for (const auto& group : {
           PathsIn(
               "Audios/",
               "AddCash AddCoin AddDiamond AddExp AddGold AddPower AddScore ButtonCancel ButtonClick ButtonConfirm "
               "ClosePanel CoinNotEnough Error GetBonus LevelUp NewMail NewMessage PanelSlideIn ShowDialog ShowPanel "
               "silence Spin SpinFinish ToggleClick Audio/SpinEnd Audio/SpinStart"),
           PathsIn("Audios/Music/", "BassOdyssey ElectricSerenity NebulaDrift RaceEndCandidate Season2OST"),
           PathsIn("Audios/Woosh/", "PassBy1 PassBy2 PassByEV PassByFastSpeed PassByFastSpeedLong PassByHeavyFast"),
       })
    for (const std::string& path : group) EXPECT_TRUE(resources.Load<SoundClip>(path)) << path;
}

TEST_F(Content, HasTheIconsThatNoTableNames) {
  std::vector<std::string> paths =
      PathsIn("Sprites/",
              "TrophyIcon/1 TrophyIcon/2 TrophyIcon/3 FloatNotificationIcon/NewMail "
              "FloatNotificationIcon/AddFriendRequest FloatNotificationIcon/NewChatMesssage");
  for (const records::NamedValue& type : records::ValuesOf<records::AchievementType>())
    paths.push_back("Sprites/AchievementIcon/" + std::to_string(type.value));
  for (const records::NamedValue& mode : records::ValuesOf<records::RaceMode>())
    paths.push_back("Sprites/RaceModeIcon/" + std::string(mode.name));
  for (const std::string& path : paths) EXPECT_TRUE(resources.Load<Sprite>(path)) << path;
}

TEST_F(Content, VectorImagesRasterizeAtTheirSize) {
  for (const auto& file : std::filesystem::recursive_directory_iterator(PackagedFolder() / "Sprites")) {
    if (file.path().extension() != ".svg") continue;
    const std::string path = file.path().lexically_relative(PackagedFolder()).replace_extension();
    const Asset<Sprite> sprite = resources.Load<Sprite>(path);
    ASSERT_TRUE(sprite) << path;
    EXPECT_EQ(std::ranges::max(sprite->Render(48, 48, 0)), 255) << path;
  }
  EXPECT_EQ(resources.Load<Sprite>("Sprites/ItemIcon/Coin")->Size(), Vec2(150, 150));
  EXPECT_EQ(resources.Load<Sprite>("Sprites/ItemIconPlain/Coin")->Size(), Vec2(42, 42));
}

TEST_F(Content, CarsStayWithinTheDrawCallAndTriangleBudget) {
  struct Budget {
    const char* ending;
    size_t draws;
    size_t triangles;
  };
  for (const records::VehicleConfig& car : Cars())
    for (const Budget& budget : {Budget{"", 15, 32000}, Budget{"_light", 6, 11000}}) {
      const std::string path = "Cars/" + car.prefabname() + "/" + car.prefabname() + budget.ending;
      const Asset<ModelFile> model = resources.Load<ModelFile>(path);
      ASSERT_TRUE(model) << path;
      std::set<std::pair<const Mesh*, size_t>> draws;  // copies of a mesh are instanced
      size_t triangles = 0;
      for (const ModelFile::Node& node : model->nodes) {
        for (size_t part = 0; part < node.mesh->submeshes.size(); ++part) draws.emplace(node.mesh.get(), part);
        triangles += node.mesh->indices.size() / 3;
      }
      EXPECT_LE(draws.size(), budget.draws) << path;
      EXPECT_LE(triangles, budget.triangles) << path;
      EXPECT_TRUE(model->FindMaterial("paint")) << path;
    }
}

TEST(BuiltContent, StaysUnderAHundredMegabytes) {
  uintmax_t bytes = 0;
  for (const auto& file : std::filesystem::recursive_directory_iterator("content"))
    if (file.is_regular_file()) bytes += file.file_size();
  EXPECT_LT(bytes, 100'000'000u);
}

}  // namespace
}  // namespace tests
