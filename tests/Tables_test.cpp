// The tables in the whole game: the assets that their rows reference, and the code that displays them.
#include "engine/storage/Files.hpp"
#include "engine/ui/elements/Image.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/registry/Members.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleBase.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/tables/ConfigUpdateManager.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"
#include "records/OrderedMap.hpp"
#include "records/PBData.pb.h"
#include "tests/GameRun.hpp"

namespace {

using namespace framework;
using namespace records;

class Tables : public tests::GameRun {
 protected:
  Tables() { Start(); }
};

/// The paths of all assets that table rows reference.
std::set<std::string> NamedResources() {
  std::set<std::string> paths;
  for (const ItemConfig& item : ItemConfigModel::Instance().List()) {
    paths.insert({"Sprites/ItemIcon/" + item.iconname(), "Sprites/ItemIconPlain/" + item.iconname()});
    if (item.itemtype() != static_cast<int>(ItemType::RandomBox)) continue;
    for (const char* half : {"Cover", "Bottom"}) paths.insert("Sprites/RandomBoxSplit/" + item.iconname() + half);
  }
  for (const VehicleConfig& car : VehicleConfigModel::Instance().List()) {
    paths.insert({"Sprites/VehiclePreview/" + car.carname(), PrefabPathConst::OfVehicle(car.prefabname()),
                  PrefabPathConst::OfAIVehicle(car.prefabname())});
    for (const char* clip : {"idle", "startup", "low_on", "low_off", "med_on", "med_off", "high_on", "high_off"})
      paths.insert("EngineSounds/" + car.enginesounds() + "/" + clip);
  }
  for (const VehicleUpgradeConfig& part : VehicleUpgradeConfigModel::Instance().List())
    paths.insert("Sprites/UpgradeDetail/" + part.iconname());
  for (const AchievementConfig& tier : AchievementConfigModel::Instance().List())
    paths.insert("Sprites/AchievementIcon/" + std::to_string(tier.achievementtype()));
  for (const ChapterConfig& chapter : ChapterConfigModel::Instance().List())
    paths.insert("Sprites/ChapterMap/" + chapter.chaptermapsprite());
  for (const SceneConfig& scene : SceneConfigModel::Instance().List())
    paths.insert(scene.scenepath() + std::string(NameOf(static_cast<SceneID>(scene.sceneid()))));
  for (const LevelMapConfig& map : LevelMapConfigModel::Instance().List()) {
    const std::string& track = map.prefabname();
    paths.insert({PrefabPathConst::OfLevelMap(track), "Sprites/LevelMapPreview/" + track});
  }
  return paths;
}

TEST_F(Tables, EveryChapterBringsANewTrackAndNoneComesTwiceInARow) {
  std::set<int> seen;
  std::set<int> chaptersWithNewTrack;
  int previous = 0;
  for (const RaceEventConfig& event : RaceEventConfigModel::Instance().List()) {
    EXPECT_NE(std::exchange(previous, event.levelmapid()), event.levelmapid()) << event.id();
    if (seen.insert(event.levelmapid()).second) chaptersWithNewTrack.insert(event.chapterid());
  }
  for (const LevelMapConfig& track : LevelMapConfigModel::Instance().List())
    EXPECT_TRUE(seen.contains(track.id())) << track.prefabname() << " has no race in RaceEventConfig.csv";
  EXPECT_EQ(chaptersWithNewTrack.size(), static_cast<size_t>(ChapterConfigModel::Instance().List().size()));
}

TEST_F(Tables, ReferenceOnlyPackagedAssets) {
  std::set<std::string> missing = NamedResources();
  const std::filesystem::path packaged = engine::PackagedFolder();
  for (const auto& file : std::filesystem::recursive_directory_iterator(packaged))
    if (file.is_regular_file()) missing.erase(file.path().lexically_relative(packaged).replace_extension());
  EXPECT_THAT(missing, testing::IsEmpty())
      << "A new track needs a position for its preview in tools/content/pictures/recipes.py, then\n"
         "  tools/content/build.py tracks/LevelMap_NAME pictures/LevelMap_NAME\n"
         "A new car needs\n"
         "  tools/content/build.py vehicles/MAKER_CAR pictures/cars/MAKER_CAR";
}

// A popup that never reports its close would block the queue.
TEST_F(Tables, PopupsAreScreensThatAnswerTheQueue) {
  std::set<std::string> answering;
#define NOTE(Space, Screen, accessor, answers) \
  if ((answers)&kByQueue) answering.insert(#Screen "Panel");
  FRAMEWORK_SCREENS(NOTE)
#undef NOTE
  for (const PopupPanelConfig& popup : PopupPanelConfigModel::Instance().List())
    EXPECT_THAT(answering, testing::Contains(popup.panelname()));
}

TEST_F(Tables, OpenTheEntriesOfTheMenus) {
  const gameplay::ModuleEntryModel& entries = gameplay::ModuleEntryModel::Instance();
  const bool wasDebugMode = std::exchange(AppReleaseMode::isDebugMode, false);
  EXPECT_TRUE(entries.IsModuleEntryOpen(ModuleEntryType::Store));
  EXPECT_FALSE(entries.IsModuleEntryOpen(ModuleEntryType::DragRace));
  AppReleaseMode::isDebugMode = true;
  EXPECT_TRUE(entries.IsModuleEntryOpen(ModuleEntryType::DragRace));
  EXPECT_FALSE(entries.IsModuleEntryOpen(static_cast<ModuleEntryType>(99)));
  AppReleaseMode::isDebugMode = wasDebugMode;
}

TEST_F(Tables, ShowTheNoticesThatAreMeantForThePlayer) {
  gameplay::NoticeModel& notices = gameplay::NoticeModel::Instance();
  const auto& shown = notices.ShowingNoticeConfigList;
  const auto rows = shown;
  ASSERT_GE(rows.size(), 4u);
  const_cast<NoticeConfig*>(rows[0])->add_availableuseridlist(7);
  const_cast<NoticeConfig*>(rows[2])->set_endtime("2024-06-01 00:00:00");
  const_cast<NoticeConfig*>(rows[3])->set_isactive(false);
  notices.ReInitNoticeConfigList();
  EXPECT_EQ(shown.size(), rows.size() - 3);
  EXPECT_EQ(shown.front(), rows[1]);

  PlayerData player;
  player.set_id(7);
  auto& states = *player.mutable_noticedata()->mutable_mapnoticeinfo()->mutable_infomap();
  EntryOf(states, rows[1]->id()).mutable_value()->set_noticestate(DeletedNotice);
  gameplay::PlayerDataModel::Instance().SetPlayerData(player);
  notices.ReInitNoticeConfigList();
  EXPECT_EQ(shown.size(), rows.size() - 3);
  EXPECT_EQ(shown.front(), rows[0]);
}

TEST_F(Tables, TheDownloadBarAnimatesAndClosesItsScreen) {
  const ConfigUpdateManager& update = ConfigUpdateManager::Instance();
  const auto fill = [] {
    engine::Object* bar =
        UICanvasManager::Instance()
            .GetPanelLayer(PanelLayer::ViewLayer)
            .Find("DownloadProgressPanel/BottomWindow/BottomLayout/ProgressRoot_Transform/ProgressFill_Image");
    return bar ? bar->Get<engine::Image>()->fillAmount : -1;
  };
  Send("DownloadProgressPanel_Open");
  EXPECT_EQ(fill(), 0);
  update.setDownloadProgress(0.5f);
  Seconds(2.5f);
  EXPECT_NEAR(fill(), 0.35f, 0.01f);
  update.setDownloadProgress(0);  // a retry
  EXPECT_EQ(fill(), 0);
  update.setDownloadProgress(0.2f);
  Seconds(1);
  EXPECT_EQ(fill(), 0.2f);
  update.setDownloadProgress(1);
  Seconds(0.24f);
  EXPECT_NEAR(fill(), 0.6f, 0.05f);
  Seconds(1);
  EXPECT_EQ(fill(), -1);
}

}  // namespace
