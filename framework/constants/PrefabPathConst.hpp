#pragma once
#include <string>

namespace framework {

/// Resource paths of the templates that code loads. They aren't source folders: tools/pack.py maps files to them.
struct PrefabPathConst {
  static std::string OfPanel(const std::string& screen) {  ///< "Store"
    const bool folderHasSuffix = screen == "CurcuitRace" || screen == "DragRace";
    return "Prefabs/UIModule/" + screen + (folderHasSuffix ? "Panel/" : "/") + screen + "Panel";
  }
  // By the name in their table row.
  static std::string OfVehicle(const std::string& name) { return "Prefabs/GameSystem/QVCVehicle/" + name; }
  static std::string OfAIVehicle(const std::string& name) { return "Prefabs/GameSystem/QVAIVehicle/QVAI_" + name; }
  static std::string OfLevelMap(const std::string& name) { return "Prefabs/GameSystem/LevelMap/" + name; }

#define AT(folder, Name) static constexpr const char* Name = "Prefabs/" folder "/" #Name;
#define PART(Screen, Name) AT("UIModule/" #Screen, Name)
  // clang-format off
  AT("Common/Buttons", Button) AT("Common/Canvas", GameCanvas) AT("Common/Canvas", UICanvas)
  AT("Common/ControllerInput", BumperInputIconGroup) AT("Common/ControllerInput", PhysicsDeviceInputIcon)
  AT("Common/UIMask", BlackMask) AT("Common/UIMask", BlurMask) AT("Common/UIMask", ImageMask)
  AT("GameSystem/LicensePlateText", LicensePlateText)
  AT("GameSystem/RaceSceneCommonComponent/RaceCameraComponent", RaceCameraEntity)
  AT("GameSystem/RaceSceneCommonComponent/RaceMiniMapComponent", RaceMiniMapCameraEntity)
  AT("GameSystem/RaceSceneCommonComponent/RaceMiniMapComponent", RaceMiniMapIndicatorEntity)
  AT("GameSystem/LevelMapCommon", FinishLineTriggerObject) AT("GameSystem/LevelMapCommon", LevelMapStartLine)
  AT("GameSystem/WorldObjects/AudioReverbArea", AudioReverbAreaObject)
  AT("GameSystem/WorldObjects/PassByAudio", PassByAudioEntity)
  AT("GameSystem/WorldObjects/PassByTrigger", PassByTriggerEntity)

  // List cells and other parts of screens.
  PART(Achievement, AchievementItem) PART(AdsMission, AdsMissionStageItem)
  PART(AdsMission, AdsMissionStageScrollRect) PART(AdsMission, AdsMissionTitleItem) PART(CheckIn, CheckInDayItem)
  PART(CheckIn, CheckInProgressItem) PART(CommonConsumeButton, AnimatedIconImage)
  PART(CommonConsumeButton, CommonConsumeButton) PART(CommonFly, CommonFlyItem) PART(CommonReward, CommonRewardItem)
  PART(CommonReward, CommonRewardItemGroup) PART(CommonStamp, CommonStampItem)
  PART(CustomLicensePlate, CustomLicensePlateItem) PART(CustomPainting, CustomPaintingItem)
  PART(GetExperience, GetExperienceItem) PART(HUDLapInfo, HUDLapInfoMedalItem) PART(MainMenu, CommonBackButton)
  PART(Notice, NoticeContentItem) PART(Notice, NoticeTitleItem) PART(OutOfPropertyPack, OutOfPropertyPackItem)
  PART(PlayerInfo, CommonHeadItem) PART(SelectChapter, SelectChapterItem)
  PART(SelectChapter, SelectChapterRewardItem) PART(Settlement, SettlementResultItem) PART(Spin, SpinItem)
  PART(Store, StoreGroupItem) PART(Store, StoreItem) PART(Store, StorePromotingItem)
  PART(StoryRace, StoryRaceChapterItem) PART(StoryRace, StoryRaceEventEntry) PART(StoryRace, StoryRaceRecordItem)
  PART(StoryRace, StoryRaceTrophyItem) PART(ThreeStage, ThreeStageArrowItem) PART(ThreeStage, ThreeStageItem)
  PART(UpgradeDetail, UpgradeDetailItem) PART(VehicleList, PerformanceInfoItem) PART(VehicleList, VehicleListItem)
  PART(VehicleModifyButtons, VehicleModifyButtons_Transform)
  // clang-format on
#undef PART
#undef AT
};

}  // namespace framework
