/*
 * Declares each enumeration once through ENUMERATION, which yields both the enum class and the
 * text of its enumerators. ValuesOf parses that text on first use and NameOf searches the result,
 * so names and numbers come from a single place. FindEnumeration offers the same lists to code
 * that has only the enumeration's name. As the table columns hold the numbers, renumbering an
 * enumerator changes the meaning of existing rows, and renaming one changes the text that NameOf
 * returns.
 */
#pragma once
#include "records/EnumerationNames.hpp"

// The enumerations of the designers' tables. A column holds the number, so compare with
// `static_cast<DriveMode>(row.drivemode())`; it may be one that isn't listed here.
namespace records {

// Values must be plain decimal numbers, because the parser reads digits and doesn't evaluate
// expressions: 1 << 2 would be 4 to the compiler but 1 in ValuesOf. Numbers may have gaps, so a
// position in ValuesOf isn't a value: in ItemType, Cash is at index 1 but has the number 101.
ENUMERATION(AchievementType, GoldMedalCount = 1, CheckInDays = 2, SpinCount = 3, FinishRaceCount = 4, TotalMileage = 5,
            ReachLevel = 6, OwnVehicleCount = 7, CustomVehicleCount = 8, UpgradeVehicleCount = 9, NoCollideInRace = 10)
ENUMERATION(AdsButtonAppearance, Rect = 0, Round = 1)
ENUMERATION(Appearance, Bronze = 1, Silver = 2, Gold = 3, Crystal = 4)
ENUMERATION(CheckInType, Continuous = 1, Total = 2)
ENUMERATION(ConsumeModuleType, OutOfProperty = 1, StoreItem = 2, RaceEndAd = 3, AchievementItemAd = 4, LoginGift = 5,
            AdsMissionAd = 6, VehicleCustom = 7, VehicleUpgrade = 8, VehicleUpgradeWithTicket = 9, VehiclePainting = 10,
            VehiclePurchase = 11)
ENUMERATION(DriveMode, FWD = 1, RWD = 2, AWD = 3)
ENUMERATION(ItemType, RandomBox = 1, Cash = 101, Coin = 102, Experience = 103, Heat = 104, Spin = 105, SuperSpin = 106,
            WheelSpin = 107, TuningTicket = 108, RaceTicket = 109, WatchAdsOnce = 666)
ENUMERATION(ModuleEntryType, CheckIn = 0, Notice = 1, Leaderboard = 2, Achievement = 3, WheelSpin = 4, Garage = 5,
            AutoShow = 6, Mail = 7, Friend = 8, Store = 9, StoryRace = 10, CurcuitRace = 11, RivalsRace = 12,
            DragRace = 13, TestScene = 14, LoginPopup = 15)
ENUMERATION(NoticeType, Welcome = 1, ServerMaintenance = 2, AppUpdate = 3, BugReportReward = 4)
ENUMERATION(PopupPanelStage, LoginPopup = 1, RaceEndPopup = 2, InGameRelogin = 4)
ENUMERATION(RaceEventType, StoryMode = 1, ChallengeRace = 2, DragRace = 3, DivisionRace = 4)
ENUMERATION(RaceMode, TimeTrial = 0, ChampionShip = 1, AverageSpeed = 2, SpeedCamera = 4)
ENUMERATION(SceneID, SplashScene = 0, GamePlayScene = 1, RaceSettlementScene = 2, GarageScene = 3, GetNewCarScene = 4,
            HouseScene = 5, TestScene = 6, ModernCityScene = 101, CountrySideScene = 102, ClassicalCityScene = 103,
            GreenLandsScene = 104, BridgeCityScene = 105, OceanCityScene = 106)
ENUMERATION(SceneType, Spash = 0, GamePlay = 1, Settlement = 2, GamePlayToOther = 3, RaceTrack = 100)
ENUMERATION(StoreGroupType, Promoting = 0, Package = 1, Cash = 2, Coin = 3, Sponsor = 4)
ENUMERATION(UpgradeType, Engine = 1, Transmission = 2, BrakeSystem = 3, NOS = 4)
ENUMERATION(VehicleClass, Performance = 1, Sport = 2, SuperCar = 3, HyperCar = 4, F1 = 5)
ENUMERATION(VehicleCustomType, CamberStartAngle = 1, SpringDistance = 2, WheelScale = 3, LicensePlate = 4)

/// The enumerators of the enumeration with this name; empty if there is none.
const std::vector<NamedValue>& FindEnumeration(std::string_view name);

}  // namespace records
