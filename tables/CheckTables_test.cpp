/*
 * Breaks the shipped tables one rule at a time and expects the matching message among the faults.
 * Where a changed value is enough, a case edits a row of the loaded tables and calls CheckTables
 * again. Where a row has to vanish, appear or change its key, the CSV text is edited on its way
 * in, and CompileTables runs the check itself. Both ways rely on the shipped tables having no
 * faults of their own and on the rows that the cases pick by index, mode or key.
 */
#include "tables/CheckTables.hpp"

#include <gmock/gmock.h>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "tables/CompileTables.hpp"

namespace tables {
namespace {

using namespace records;

/// A mutable row of the shipped tables, for corrupting it.
template <class Row>
Row& RowAt(const TableSet& tables, int index = 0) {
  // Tables hand out const rows, so the cast is what lets a case edit one in place, where the next
  // CheckTables on the same set sees it. The index counts rows from 0, not IDs, and the row must
  // exist because the result is dereferenced at once.
  return const_cast<Row&>(*tables.Of<Row>().GetConfigByIndex(index));
}

/// The first row that matches the predicate.
template <class Row, class Condition>
Row& RowWith(const TableSet& tables, Condition predicate) {
  const auto& rows = tables.Of<Row>().List();
  // The search result is dereferenced without a test for the end of the table, so the predicate
  // has to match a shipped row.
  return const_cast<Row&>(*std::find_if(rows.begin(), rows.end(), predicate));
}

// The medal cases need an event of a given mode: times are tested on a TimeTrial, speeds on a
// SpeedCamera.
RaceEventConfig& EventOf(const TableSet& tables, RaceMode mode) {
  return RowWith<RaceEventConfig>(
      tables, [&](const RaceEventConfig& event) { return event.racemode() == static_cast<int>(mode); });
}

// Pairs one corruption with the message it must cause. A message starts with the table and often
// the row, so a case can give just the ending and needn't know the ID of the row it breaks.
struct Case {
  std::string fault;  ///< how its message ends
  std::function<void(const TableSet&)> corrupt;
};

// Each rule once; the game's own rows break none.
const Case kCases[] = {
    {"column ID: duplicates an earlier row",
     [](auto& t) { RowAt<SpinConfig>(t, 1).set_id(RowAt<SpinConfig>(t).id()); }},
    {"column VehicleID: VehicleConfig has no row 5", [](auto& t) { RowAt<PaintingConfig>(t).set_vehicleid(5); }},
    {"column LevelMapID: LevelMapConfig has no row 0", [](auto& t) { RowAt<RaceEventConfig>(t).set_levelmapid(0); }},
    {"column AICount: must be from 0 to 29", [](auto& t) { RowAt<RaceEventConfig>(t).set_aicount(30); }},
    {"column ConsumeItemID: ItemConfig has no row 0", [](auto& t) { RowAt<VehicleConfig>(t).set_consumeitemid(0); }},
    {"column ConsumeItemAmount: must be at least 0",
     [](auto& t) { RowAt<VehicleConfig>(t).set_consumeitemamount(-1); }},
    {"column DriveMode: has no value 4", [](auto& t) { RowAt<VehiclePerformanceConfig>(t).set_drivemode(4); }},
    {"column CarName: must not be empty", [](auto& t) { RowAt<VehicleConfig>(t).clear_carname(); }},
    {"column StartTime: '2026-02-30 00:00:00' is no time like 2026-01-31 18:00:00",
     [](auto& t) { RowAt<NoticeConfig>(t).set_starttime("2026-02-30 00:00:00"); }},
    {"column EndTime: '2026-1-30 00:00:00' is no time like 2026-01-31 18:00:00",
     [](auto& t) { RowAt<AdsMissionConfig>(t).set_endtime("2026-1-30 00:00:00"); }},
    {"column MainPaintingHexColor: '#FF000' is no colour like FF8000",
     [](auto& t) { RowAt<PaintingConfig>(t).set_mainpaintinghexcolor("#FF000"); }},
    {"column RewardDic: names 101 twice",
     [](auto& t) {
       // RewardDic is a list of entries rather than a real map, so the same key can be appended
       // twice. Adding 101 two times guarantees a repetition, whatever the row held before.
       for (int i = 0; i < 2; ++i) {
         ItemAmount& entry = *RowAt<ShareConfig>(t).add_rewarddic();
         entry.set_key(101);
         entry.set_value(1);
       }
     }},
    {"column RewardDic: 666 is no item to win",
     [](auto& t) { EntryOf(*RowAt<SpinConfig>(t).mutable_rewarddic(), 666).set_value(1); }},
    {"column RewardDic: gives a wrong amount of 102",
     [](auto& t) { EntryOf(*RowAt<SpinConfig>(t).mutable_rewarddic(), 102).set_value(0); }},
    {"column RewardDic: must not be empty", [](auto& t) { RowAt<StoreConfig>(t).clear_rewarddic(); }},
    {"column MaxConsumePerDay: must be at least 0", [](auto& t) { RowAt<StoreConfig>(t).set_maxconsumeperday(-1); }},

    {"column PrefabName: must not contain spaces", [](auto& t) { RowAt<VehicleConfig>(t).set_prefabname("a b"); }},
    {"column PrefabName: duplicates an earlier row",
     [](auto& t) { RowAt<VehicleConfig>(t, 1).set_prefabname(RowAt<VehicleConfig>(t).prefabname()); }},
    {"column ID: VehiclePerformanceConfig has no row for this car", [](auto& t) { RowAt<VehicleConfig>(t).set_id(5); }},
    {"column ID: VehicleUpgradeConfig needs exactly one stock Engine for this car",
     [](auto& t) { RowAt<VehicleUpgradeConfig>(t).set_isstock(false); }},
    {"column ID: VehicleCustomConfig needs 1 WheelScale for this car",
     [](auto& t) { RowAt<VehicleCustomConfig>(t).set_vehiclecustomtype(3); }},
    {"column ID: PaintingConfig needs exactly one default for this car",
     [](auto& t) { RowAt<PaintingConfig>(t).set_isdefault(false); }},
    {"column ID: with its best parts the car has more than 800 Nm, which no tyre holds",
     [](auto& t) { RowAt<VehiclePerformanceConfig>(t).set_maxenginetorque(790); }},
    {"column HorsePowerBoost: takes the car beyond the garage's scale of 1000",
     [](auto& t) { RowAt<VehiclePerformanceConfig>(t).set_maxenginehorsepower(990); }},
    {"column MaxEngineTorqueRPM: must lie between the lowest and the highest",
     [](auto& t) { RowAt<VehiclePerformanceConfig>(t).set_maxenginetorquerpm(20000); }},
    {"column ConsumeTuningTicketCount: the part needs a price",
     [](auto& t) { RowAt<VehicleUpgradeConfig>(t, 1).set_consumetuningticketcount(0); }},
    {"column AdjustRangeRight: must be above AdjustRangeLeft",
     [](auto& t) { RowAt<VehicleCustomConfig>(t).set_adjustrangeright(-10); }},
    {"column ID: is reserved", [](auto& t) { RowAt<VehicleUpgradeConfig>(t).set_id(888); }},
    {"column ID: an item, part or car of another table has it too",
     [](auto& t) { RowAt<VehicleUpgradeConfig>(t).set_id(101); }},

    {"column SceneType: must be RaceTrack", [](auto& t) { RowAt<SceneConfig>(t, 12).set_scenetype(1); }},
    {"column SceneID: must be the scene of the row's ID", [](auto& t) { RowAt<SceneConfig>(t, 12).set_sceneid(0); }},
    {"column SceneID: is no race track", [](auto& t) { RowAt<LevelMapConfig>(t).set_sceneid(0); }},
    {"column GoldMedalTime: times must rise from gold to bronze",
     [](auto& t) { EventOf(t, RaceMode::TimeTrial).set_silvermedaltime(1); }},
    {"column GoldMedalSpeed: speeds must fall from gold to bronze",
     [](auto& t) { EventOf(t, RaceMode::SpeedCamera).set_silvermedalspeed(500); }},
    {"column ChapterIndex: and ID must count 1, 2, 3", [](auto& t) { RowAt<ChapterConfig>(t, 1).set_chapterindex(3); }},
    {"column ChapterID: an event of the story needs a chapter",
     [](auto& t) { RowAt<RaceEventConfig>(t).set_chapterid(0); }},
    {"it must come before later ones", [](auto& t) { RowAt<RaceEventConfig>(t).set_chapterid(2); }},
    {"column SpecificVehicleID: is a car of another class",
     [](auto& t) { RowAt<RaceEventConfig>(t).set_specificvehicleid(1015); }},
    {"column UnlockStage: is above the highest level", [](auto& t) { RowAt<RaceEventConfig>(t).set_unlockstage(999); }},
    {"column UnlockStage: a new player has nothing to race",
     [](auto& t) {
       // A single event left at its shipped stage could still be open to a new player, so the loop
       // raises each row to 2. The template keyword is needed because t has a deduced type inside
       // the generic lambda.
       for (int i = 0; i < t.template Of<RaceEventConfig>().Count(); ++i)
         RowAt<RaceEventConfig>(t, i).set_unlockstage(2);
     }},

    {"column ItemType: must be Coin", [](auto& t) { RowAt<ItemConfig>(t, 1).set_itemtype(101); }},
    {"column IsRewardAddToItemBag: can't be kept in the bag",
     [](auto& t) { RowAt<ItemConfig>(t).set_isrewardaddtoitembag(true); }},
    {"column RewardDic: a box can't hold a box",
     [](auto& t) { EntryOf(*RowAt<RandomBoxConfig>(t).mutable_rewarddic(), RowAt<RandomBoxConfig>(t).id()); }},
    {"ConsumeModuleConfig: there is no row for the pay button OutOfProperty",
     [](auto& t) { RowAt<ConsumeModuleConfig>(t).set_consumemoduletype(3); }},
    {"column OutOfItemCount: duplicates an earlier row",
     [](auto& t) {
       RowAt<OutOfPropertyConfig>(t, 1).set_outofitemcount(RowAt<OutOfPropertyConfig>(t).outofitemcount());
     }},
    {"column ConsumeItemID: can't be paid with a video",
     [](auto& t) { RowAt<VehicleConfig>(t).set_consumeitemid(666); }},
    {"column GroupID: must be the promotion's weekday, 1 to 7", [](auto& t) { RowAt<StoreConfig>(t).set_groupid(0); }},

    {"column ModuleEntryType: duplicates an earlier row",
     [](auto& t) { RowAt<ModuleEntryConfig>(t, 1).set_moduleentrytype(0); }},
    {"column ID: levels must count 1, 2, 3", [](auto& t) { RowAt<GradeConfig>(t, 1).set_id(1000); }},
    {"column ExperienceGap: only the first level costs nothing",
     [](auto& t) { RowAt<GradeConfig>(t).set_experiencegap(5); }},
    {"column EndTime: is before its start", [](auto& t) { RowAt<NoticeConfig>(t).set_endtime("2000-01-01 00:00:00"); }},

    {"column Days: is past the end of its calendar", [](auto& t) { RowAt<CheckInConfig>(t).set_days(8); }},
    {"column Value: must be a number of days", [](auto& t) { RowAt<CheckInCommonConfig>(t).set_value("7 days"); }},
    {"column GroupID: this calendar must reward each of its days",
     [](auto& t) { RowAt<CheckInConfig>(t).set_groupid(9); }},
    {"column MaxAdCountPerDay: a mission takes 1000 videos",
     [](auto& t) { RowAt<AdsMissionConfig>(t, 2).set_consumeitemcount(1000); }},
    {"column Bet: the first row must be the smallest", [](auto& t) { RowAt<SpinBetConfig>(t).set_bet(100); }},
    {"column GroupIndex: must count 1, 2, 3", [](auto& t) { RowAt<AchievementConfig>(t).set_groupindex(2); }},
    {"column AchievementPoint: must rise from tier to tier",
     [](auto& t) { RowAt<AchievementConfig>(t).set_achievementpoint(1000000); }},
    {"column ConsumeItemCount: must rise from stage to stage",
     [](auto& t) { RowAt<AdsMissionConfig>(t).set_consumeitemcount(1000); }},
};

TEST(CheckTables, FindsEachViolation) {
  for (const Case& broken : kCases) {
    Faults faults;
    // Compiling inside the loop gives each case untouched rows. The corruptions edit the set in
    // place, so a shared set would carry them over into the cases that follow.
    const TableSet tables = CompileTables(FilesIn("content/tables"), faults).tables;
    broken.corrupt(tables);
    // CompileTables has already run this check and found nothing in the shipped rows, so the
    // expected fault can come only from this second run, after the corruption.
    CheckTables(tables, faults);
    // One corruption may break several rules, hence Contains. Pointing the first painting at car
    // 5, for example, names a car that doesn't exist and also takes the default painting away from
    // the car that had it.
    EXPECT_THAT(faults.lines, testing::Contains(testing::EndsWith(broken.fault)));
  }
}

// The version cases cover too few parts (1), too many (1.2.3.4.5) and a part that isn't a number
// (1.x). A plain http address is refused as a link.
TEST(CheckTables, ValidatesTheKeysThatTheGameReads) {
  const struct {
    std::string key;
    std::string value;
    std::string fault;
  } cases[] = {
      {"MinAndroidLoginVersion", "1", "column Value: must be a version like 1.4"},
      {"MinAndroidLoginVersion", "1.2.3.4.5", "column Value: must be a version like 1.4"},
      {"MinAndroidLoginVersion", "1.x", "column Value: must be a version like 1.4"},
      {"PrivacyPolicyUrl", "http://plain.example", "column Value: must be a link"},
      {"NeedShowEarlyAccessTips", "maybe", "column Value: must be True or False"},
  };
  for (const auto& [key, value, fault] : cases) {
    Faults faults;
    const TableSet tables = CompileTables(FilesIn("content/tables"), faults).tables;
    // The pointer is used unchecked, so each key in the cases must exist in the shipped table.
    // Only the value changes; renamed keys are left to the next test.
    const_cast<AppCommonConfig*>(tables.Of<AppCommonConfig>().GetConfigByKey(key))->set_value(value);
    CheckTables(tables, faults);
    // ElementsAre demands this fault and no other: a bad value in one of these rows must not set
    // off further rules.
    EXPECT_THAT(faults.lines, testing::ElementsAre(testing::EndsWith(fault)));
  }
}

TEST(CheckTables, FindsRowsThatAreMissingOrMustNotShip) {
  // The first match of from in the table's file is replaced by to. A leading newline, as in the
  // first case, ties the match to the start of a line. An empty from stands for the whole file, as
  // in the NickNameConfig case, which leaves a single name.
  const struct {
    std::string table;
    std::string from;
    std::string to;
    std::string fault;
  } cases[] = {
      {"AppCommonConfig", "\n9,EulaUrl", "\n99,KeyaliasPSW,,,secret\n9,EulaUrl",
       "AppCommonConfig, row 99, column Key: the key that signs the app must not be shipped with it"},
      {"AppCommonConfig", "EulaUrl", "Eula", "AppCommonConfig: the key EulaUrl is missing"},
      {"CheckInCommonConfig", "MaxTotal", "Total", "CheckInCommonConfig: the key MaxTotalCheckInDays is missing"},
      {"ItemConfig", "104,Heat,Heat", "109,Heat,RaceTicket", "ItemConfig: there is no row 104 for Heat"},
      {"SceneConfig", "0,SplashScene,Spash,Scenes/,Start\n", "", "SceneConfig: there is no row for SplashScene"},
      {"ModuleEntryConfig", "10,Store,true,\n", "",
       "ModuleEntryConfig: there is no row for Store, which a closed entry needs too"},
      {"NickNameConfig", "", "ID,NickName\n1,Ada\n",
       "RaceEventConfig, row 101, column AICount: NickNameConfig has too few names"},
  };
  for (const auto& broken : cases) {
    const auto sources = [&](const std::string& file) {
      auto text = FilesIn("content/tables")(file);
      // An empty from is found at position 0, and the length is then the size of the file, so
      // everything is replaced. If a non-empty from isn't in the file, find gives npos and replace
      // throws, so a case that no longer fits the shipped text fails instead of passing unnoticed.
      if (file == broken.table + ".csv")
        text->replace(text->find(broken.from), broken.from.empty() ? text->size() : broken.from.size(), broken.to);
      return text;
    };
    Faults faults;
    // The edited text must still parse: CompileTables doesn't reach CheckTables once a column or
    // cell is wrong, and the expected fault would then be absent.
    CompileTables(sources, faults);
    // This compares whole lines, because these cases spell out the table and, where there is one,
    // the row and column.
    EXPECT_THAT(faults.lines, testing::Contains(broken.fault));
  }
}

}  // namespace
}  // namespace tables
