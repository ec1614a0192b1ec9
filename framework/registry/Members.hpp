#pragma once

// X-macro lists of models, proxies, systems and screens whose order at start-up and in updates is fixed. They get
// accessors and message IDs. A new member needs no line here: it starts after these (gameplay/README.md). Columns:
// namespace, class, accessor.

// clang-format off

// Client-side state, one model per feature.
#define FRAMEWORK_MODELS(X) \
  X(gameplay, AchievementModel, achievementModel) \
  X(gameplay, ActivityModel, activityModel) \
  X(gameplay, AdsMissionModel, adsMissionModel) \
  X(gameplay, CheckInModel, checkInModel) \
  X(gameplay, ConsumeModel, consumeModel) \
  X(gameplay, CustomLicensePlateModel, customLicensePlateModel) \
  X(gameplay, CustomPaintingModel, customPaintingModel) \
  X(gameplay, DownloadProgressModel, downloadProgressModel) \
  X(gameplay, FriendModel, friendModel) \
  X(gameplay, ItemModel, itemModel) \
  X(gameplay, LevelModel, levelModel) \
  X(gameplay, LoginGiftModel, loginGiftModel) \
  X(gameplay, LoginModel, loginModel) \
  X(gameplay, MainMenuModel, mainMenuModel) \
  X(gameplay, ModuleEntryModel, moduleEntryModel) \
  X(gameplay, NoticeModel, noticeModel) \
  X(gameplay, OutOfPropertyModel, outOfPropertyModel) \
  X(gameplay, PlayerDataModel, playerDataModel) \
  X(gameplay, PlayerInfoModel, playerInfoModel) \
  X(gameplay, RaceEventModel, raceEventModel) \
  X(gameplay, RaceSceneModel, raceSceneModel) \
  X(gameplay, RestoreAdsRewardModel, restoreAdsRewardModel) \
  X(gameplay, SpinModel, spinModel) \
  X(gameplay, StoreModel, storeModel) \
  X(gameplay, TrackModel, trackModel) \
  X(gameplay, VehicleCustomModel, vehicleCustomModel) \
  X(gameplay, VehicleListModel, vehicleListModel) \
  X(gameplay, VehicleUpgradeModel, vehicleUpgradeModel) \
  X(gameplay, DashboardModel, dashboardModel) \
  X(gameplay, EngineSoundModel, engineSoundModel) \
  X(gameplay, GetNewCarModel, getNewCarModel) \
  X(gameplay, HUDSpeedometerModel, hUDSpeedometerModel) \
  X(gameplay, VehicleControlsModel, vehicleControlsModel) \
  X(gameplay, SettingModel, settingModel)

// Each talks to the server for one feature.
#define FRAMEWORK_PROXIES(X) \
  X(gameplay, AccountProxy, accountProxy) \
  X(gameplay, AchievementProxy, achievementProxy) \
  X(gameplay, AdsProxy, adsProxy) \
  X(gameplay, ChapterProxy, chapterProxy) \
  X(gameplay, CheckInProxy, checkInProxy) \
  X(gameplay, CloudSaveProxy, cloudSaveProxy) \
  X(gameplay, ConsumeProxy, consumeProxy) \
  X(gameplay, FriendProxy, friendProxy) \
  X(gameplay, GameStateProxy, gameStateProxy) \
  X(gameplay, GMProxy, gMProxy) \
  X(gameplay, InviteProxy, inviteProxy) \
  X(gameplay, LoginProxy, loginProxy) \
  X(gameplay, MailProxy, mailProxy) \
  X(gameplay, NoticeProxy, noticeProxy) \
  X(gameplay, PlayerDataProxy, playerDataProxy) \
  X(gameplay, PropertyProxy, propertyProxy) \
  X(gameplay, Proxy, proxy) \
  X(gameplay, RaceProxy, raceProxy) \
  X(gameplay, RegisterProxy, registerProxy) \
  X(gameplay, RewardProxy, rewardProxy) \
  X(gameplay, ServerConfigChangedProxy, serverConfigChangedProxy) \
  X(gameplay, ServerMaintenanceProxy, serverMaintenanceProxy) \
  X(gameplay, ServerTimeProxy, serverTimeProxy) \
  X(gameplay, ShareProxy, shareProxy) \
  X(gameplay, SpinProxy, spinProxy) \
  X(gameplay, VehicleCustomProxy, vehicleCustomProxy) \
  X(gameplay, VehicleProxy, vehicleProxy) \
  X(gameplay, VehicleUpgradeProxy, vehicleUpgradeProxy)

// Each runs one kind of scene.
#define FRAMEWORK_SYSTEMS(X) \
  X(gameplay, GamePlayLaunchSystem, gamePlayLaunchSystem) \
  X(gameplay, GamePlaySceneSystem, gamePlaySceneSystem) \
  X(gameplay, GarageSceneSystem, garageSceneSystem) \
  X(gameplay, GetNewCarSceneSystem, getNewCarSceneSystem) \
  X(gameplay, RaceSceneSystem, raceSceneSystem) \
  X(gameplay, RaceSettlementSystem, raceSettlementSystem) \
  X(gameplay, VehicleSystem, vehicleSystem)

// The screens: name without "Module" and "Panel", accessor, and the messages that the module handles.
#define FRAMEWORK_SCREENS(X) \
  X(framework, BlockUIInput, blockUIInputModule, kBasic) \
  X(gameplay, GameMaster, gameMasterModule, kBasic) \
  X(framework, NetworkLoading, networkLoadingModule, kBasic) \
  X(framework, PopupDialog, popupDialogModule, kBasic) \
  X(framework, PopupTip, popupTipModule, kBasic) \
  X(framework, PopupWarning, popupWarningModule, kBasic) \
  X(gameplay, SerializeInfo, serializeInfoModule, kBasic) \
  X(gameplay, Achievement, achievementModule, kBasic | kRefresh | kWithCallback) \
  X(gameplay, Activity, activityModule, kBasic) \
  X(gameplay, AdsMission, adsMissionModule, kAll) \
  X(gameplay, AppUpdateDialog, appUpdateDialogModule, kAll) \
  X(gameplay, Background, backgroundModule, kBasic) \
  X(gameplay, CheckIn, checkInModule, kBasic | kByQueue) \
  X(gameplay, CommonReward, commonRewardModule, kBasic) \
  X(gameplay, CurcuitRace, curcuitRaceModule, kBasic) \
  X(gameplay, CustomCamber, customCamberModule, kAll) \
  X(gameplay, CustomLicensePlate, customLicensePlateModule, kAll) \
  X(gameplay, CustomPainting, customPaintingModule, kAll) \
  X(gameplay, CustomRimSize, customRimSizeModule, kAll) \
  X(gameplay, CustomSuspension, customSuspensionModule, kAll) \
  X(gameplay, Discovery, discoveryModule, kBasic) \
  X(gameplay, DownloadProgress, downloadProgressModule, kAll) \
  X(gameplay, DragRace, dragRaceModule, kBasic) \
  X(gameplay, EarlyAccess, earlyAccessModule, kAll) \
  X(gameplay, FinishRace, finishRaceModule, kAll) \
  X(gameplay, FloatNotification, floatNotificationModule, kBasic) \
  X(gameplay, Friend, friendModule, kBasic) \
  X(gameplay, FriendRequest, friendRequestModule, kBasic) \
  X(gameplay, FriendRequestDialog, friendRequestDialogModule, kBasic) \
  X(gameplay, GetExperience, getExperienceModule, kAll) \
  X(gameplay, GetRandomBox, getRandomBoxModule, kAll) \
  X(gameplay, GMInfo, gMInfoModule, kBasic) \
  X(gameplay, HUDAchievement, hUDAchievementModule, kAll) \
  X(gameplay, HUDHiding, hUDHidingModule, kAll) \
  X(gameplay, HUDLapInfo, hUDLapInfoModule, kBasic) \
  X(gameplay, HUDMenu, hUDMenuModule, kBasic) \
  X(gameplay, ItemInfo, itemInfoModule, kAll) \
  X(gameplay, Loading, loadingModule, kBasic) \
  X(gameplay, Login, loginModule, kBasic) \
  X(gameplay, LoginGift, loginGiftModule, kAll) \
  X(gameplay, Mail, mailModule, kBasic) \
  X(gameplay, MailDetail, mailDetailModule, kBasic) \
  X(gameplay, MainMenu, mainMenuModule, kBasic | kRefresh) \
  X(gameplay, NewLapHint, newLapHintModule, kAll) \
  X(gameplay, Notice, noticeModule, kBasic | kRefresh | kByQueue) \
  X(gameplay, OutOfProperty, outOfPropertyModule, kAll) \
  X(gameplay, OutOfPropertyPack, outOfPropertyPackModule, kAll) \
  X(gameplay, PlayerInfo, playerInfoModule, kBasic) \
  X(gameplay, PrivacyPolicy, privacyPolicyModule, kAll) \
  X(gameplay, Property, propertyModule, kBasic | kRefresh) \
  X(gameplay, Register, registerModule, kBasic) \
  X(gameplay, RestoreAdsReward, restoreAdsRewardModule, kAll) \
  X(gameplay, RivalsRace, rivalsRaceModule, kBasic) \
  X(gameplay, SelectChapter, selectChapterModule, kAll) \
  X(gameplay, ServerMaintenanceProgress, serverMaintenanceProgressModule, kAll) \
  X(gameplay, Settings, settingsModule, kBasic) \
  X(gameplay, Settlement, settlementModule, kAll) \
  X(gameplay, SixStage, sixStageModule, kAll) \
  X(gameplay, Spin, spinModule, kBasic | kRefresh | kByQueue) \
  X(gameplay, Splash, splashModule, kBasic) \
  X(gameplay, SplashBackground, splashBackgroundModule, kAll) \
  X(gameplay, Store, storeModule, kBasic | kByQueue) \
  X(gameplay, StoryRace, storyRaceModule, kBasic | kRefresh) \
  X(gameplay, ThreeStage, threeStageModule, kAll) \
  X(gameplay, UpgradeDetail, upgradeDetailModule, kAll) \
  X(gameplay, VehicleCapture, vehicleCaptureModule, kAll) \
  X(gameplay, VehicleCustomization, vehicleCustomizationModule, kAll) \
  X(gameplay, VehicleList, vehicleListModule, kAll) \
  X(gameplay, Vehicles, vehiclesModule, kBasic) \
  X(gameplay, VehicleUpgrade, vehicleUpgradeModule, kAll) \
  X(gameplay, World, worldModule, kBasic) \
  X(gameplay, WrongWay, wrongWayModule, kAll) \
  X(gameplay, Dashboard, dashboardModule, kBasic) \
  X(gameplay, GetNewCar, getNewCarModule, kAll) \
  X(gameplay, HUDSpeedometer, hUDSpeedometerModule, kBasic) \
  X(gameplay, RacePause, racePauseModule, kAll) \
  X(gameplay, RaceReady, raceReadyModule, kAll) \
  X(gameplay, VehicleControls, vehicleControlsModule, kBasic) \
  X(gameplay, HUDMap, hUDMapModule, kBasic)

// clang-format on
