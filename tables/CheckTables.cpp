/*
 * Checks rules that span several columns, rows or tables, such as cars with their parts, events
 * with their chapters and boxes with their contents. CheckTables is the entry point: it first
 * makes sure that IDs are unique and that the needed tables have rows, and stops if not, because
 * the later checks build on both. Then it runs CheckColumns and one function per subject, which
 * all take the same TableSet and append to the same Faults. They don't pass results to each other,
 * but some skip a dangling ID because CheckColumns reports it.
 */
#include "tables/CheckTables.hpp"

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <tuple>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "tables/ConfigKeys.hpp"
#include "tables/Rules.hpp"
#include "tables/Values.hpp"

namespace tables {

using namespace records;

namespace {

constexpr int32_t kVideo = static_cast<int32_t>(ItemType::WatchAdsOnce);
constexpr int32_t kReservedItem = 888;
constexpr int kRatingScale = 1000;  // full scale of the garage's power and brake bars
constexpr int kHandBrakeScale = 4500;
// The message in CheckParts spells out this number, so change both together.
constexpr float kMaxTorque = 800;  // Nm
// Scenes from this ID on must be race tracks and those below must not, except for TestScene.
constexpr int32_t kFirstTrackSceneId = 100;
constexpr int kDaysPerWeek = 7;

// Relies on the currencies being consecutive values of ItemType, from Cash to TuningTicket. A type
// inserted between them would count as a currency. It works for item IDs as well as types, because
// CheckItems demands that a currency's row has its type as its ID.
bool IsCurrency(int32_t item) {
  return item >= static_cast<int>(ItemType::Cash) && item <= static_cast<int>(ItemType::TuningTicket);
}

// The call is qualified with records:: so that it doesn't find this template again.
template <class Enumeration>
std::string NameOf(int32_t value) {
  return std::string(records::NameOf(static_cast<Enumeration>(value)));
}

/// Reports every row whose `key` duplicates an earlier row's.
template <class Row, class Key>
void CheckUnique(const ConfigTable<Row>& table, int column, Key key, Faults& faults) {
  // The key may be an accessor or a lambda, hence std::invoke. An accessor can return a reference,
  // and decay_t makes the set hold values instead. For the keys 5, 7, 5, 5 the third and fourth
  // rows are reported, not the first.
  std::set<std::decay_t<std::invoke_result_t<Key, const Row&>>> seen;
  for (const Row& row : table.List())
    if (!seen.insert(std::invoke(key, row)).second) faults.Add(row, column, "duplicates an earlier row");
}

// The column is a member function that ranges::find applies to each row before it compares the
// result with the value.
template <class Row, class Column>
bool HasRowWith(const ConfigTable<Row>& table, Column column, int32_t value) {
  return std::ranges::find(table.List(), value, column) != table.List().end();
}

/// Callers use the first or a random row of these tables without checking.
template <class... Rows>
void CheckHaveRows(const TableSet& tables, Faults& faults) {
  // The fold expression below calls this once for each listed row type, so a further table only
  // needs to be added to the caller's list.
  const auto check = [&]<class Row>(const ConfigTable<Row>& table) {
    if (table.Count() == 0) faults.Add(Row::descriptor()->name(), "needs at least one row");
  };
  (check(tables.Of<Rows>()), ...);
}

// Goes through the parts of one car kind by kind, to count the stock parts, hold each part's
// boosts against the garage's scales and add up the best boosts for the torque limit.
void CheckParts(const TableSet& tables, const VehicleConfig& car, Faults& faults) {
  const VehiclePerformanceConfig* performance = tables.Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
  // Everything below reads the performance row, so without it there is nothing more to check for
  // this car.
  if (!performance) return faults.Add(COLUMN(car, ID), "VehiclePerformanceConfig has no row for this car");
  float torque = performance->maxenginetorque();
  for (const NamedValue& kind : ValuesOf<UpgradeType>()) {
    int stock = 0;
    // Starts at 0, so a kind without parts, or with negative boosts only, leaves the torque as it
    // is.
    float bestBoost = 0;
    for (const VehicleUpgradeConfig& part : tables.Of<VehicleUpgradeConfig>().List()) {
      if (part.vehicleid() != car.id() || part.upgradetype() != kind.value) continue;
      stock += part.isstock();
      bestBoost = std::max(bestBoost, part.horsepowerboost());
      // Reaching the scale exactly is allowed. With 700 horsepower, a boost of 300 gives 1000 and
      // passes, while 301 is a fault.
      const auto checkScale = [&](int column, float sum, int scale) {
        if (sum > static_cast<float>(scale))
          faults.Add(part, column, "takes the car beyond the garage's scale of " + std::to_string(scale));
      };
      checkScale(part.kHorsePowerBoostFieldNumber, performance->maxenginehorsepower() + part.horsepowerboost(),
                 kRatingScale);
      checkScale(part.kNOSPowerBoostFieldNumber, performance->maxenginehorsepower() + part.nospowerboost(),
                 kRatingScale);
      checkScale(part.kBrakeStoppingPowerBoostFieldNumber,
                 performance->maxbraketorque() + part.brakestoppingpowerboost(), kRatingScale);
      // The same boost counts for both brakes, so it is held against the hand brake's larger scale
      // as well. A part can fail one or both.
      checkScale(part.kBrakeStoppingPowerBoostFieldNumber,
                 performance->maxhandbraketorque() + part.brakestoppingpowerboost(), kHandBrakeScale);
    }
    // Adds just the best part of each kind. From 500 Nm, best boosts of 120 and 200 lead to 820,
    // which is over the limit, though each alone would be within it.
    torque += bestBoost;
    // Both none and two are faults. The test is inside the loop over the kinds, so a car can get
    // one fault for each kind.
    if (stock != 1)
      faults.Add(COLUMN(car, ID),
                 "VehicleUpgradeConfig needs exactly one stock " + std::string(kind.name) + " for this car");
  }
  if (torque > kMaxTorque)
    faults.Add(COLUMN(car, ID), "with its best parts the car has more than 800 Nm, which no tyre holds");
}

// A car needs one row for each kind of customization, but an F1 car must have none at all. The
// default paint is required for both.
void CheckCustomization(const TableSet& tables, const VehicleConfig& car, Faults& faults) {
  const int wanted = car.vehicleclass() == static_cast<int>(VehicleClass::F1) ? 0 : 1;
  for (const NamedValue& kind : ValuesOf<VehicleCustomType>()) {
    const auto isOfKind = [&](const VehicleCustomConfig& row) {
      return row.vehicleid() == car.id() && row.vehiclecustomtype() == kind.value;
    };
    // The test is for the exact number, so a surplus row is a fault just like a missing one.
    if (std::ranges::count_if(tables.Of<VehicleCustomConfig>().List(), isOfKind) != wanted)
      faults.Add(COLUMN(car, ID), "VehicleCustomConfig needs " + std::to_string(wanted) + " " + std::string(kind.name) +
                                      " for this car");
  }
  const auto isDefault = [&](const PaintingConfig& row) { return row.vehicleid() == car.id() && row.isdefault(); };
  if (std::ranges::count_if(tables.Of<PaintingConfig>().List(), isDefault) != 1)
    faults.Add(COLUMN(car, ID), "PaintingConfig needs exactly one default for this car");
}

// Checks the cars first, each with its parts and paint, and then the rows of the other car tables
// on their own. The second half also finds rows whose car doesn't exist, which a loop over cars
// can't see.
void CheckCars(const TableSet& tables, Faults& faults) {
  const auto& cars = tables.Of<VehicleConfig>();
  CheckUnique(cars, VehicleConfig::kPrefabNameFieldNumber, &VehicleConfig::prefabname, faults);
  CheckUnique(cars, VehicleConfig::kCarNameFieldNumber, &VehicleConfig::carname, faults);
  for (const VehicleConfig& car : cars.List()) {
    if (car.prefabname().find(' ') != std::string::npos) faults.Add(COLUMN(car, PrefabName), "must not contain spaces");
    CheckParts(tables, car, faults);
    CheckCustomization(tables, car, faults);
  }
  for (const VehiclePerformanceConfig& row : tables.Of<VehiclePerformanceConfig>().List()) {
    if (!cars.GetConfigByID(row.id())) faults.Add(COLUMN(row, ID), "VehicleConfig has no such car");
    // Both ends are excluded: between 800 and 7000, the value 801 passes but 800 doesn't. If the
    // lowest isn't below the highest, no value can pass, so swapped limits are reported here too.
    if (row.maxenginetorquerpm() <= row.lowestenginerpm() || row.maxenginetorquerpm() >= row.highestenginerpm())
      faults.Add(COLUMN(row, MaxEngineTorqueRPM), "must lie between the lowest and the highest");
  }
  for (const VehicleUpgradeConfig& part : tables.Of<VehicleUpgradeConfig>().List()) {
    // Stock parts and the others have opposite rules: a stock part must not name an item to pay
    // with, while any other part needs both amounts.
    if (part.isstock() && part.consumeitemid() != 0)
      faults.Add(COLUMN(part, ConsumeItemID), "a stock part has no price");
    // The garage shows a button for each of the two prices.
    if (!part.isstock() && part.consumeitemcount() == 0)
      faults.Add(COLUMN(part, ConsumeItemCount), "the part needs a price");
    if (!part.isstock() && part.consumetuningticketcount() == 0)
      faults.Add(COLUMN(part, ConsumeTuningTicketCount), "the part needs a price");
  }
  // A licence plate needs no range. For the other kinds the range must not be empty, so equal ends
  // are a fault.
  for (const VehicleCustomConfig& custom : tables.Of<VehicleCustomConfig>().List())
    if (custom.vehiclecustomtype() != static_cast<int>(VehicleCustomType::LicensePlate) &&
        custom.adjustrangeright() <= custom.adjustrangeleft())
      faults.Add(COLUMN(custom, AdjustRangeRight), "must be above AdjustRangeLeft");
}

/// Items, parts and cars share one ID space, because all of them can appear in the bag or in rewards.
void CheckSharedIdSpace(const TableSet& tables, Faults& faults) {
  // One set serves all three tables. IDs are already unique within each table, or CheckTables
  // would have stopped, so a failed insert means that another table has the ID.
  std::set<int32_t> taken;
  const auto check = [&](const auto& table) {
    for (const auto& row : table.List()) {
      // 0 stands for "none" in prices and optional references, so a real row with this ID could
      // not be told from no row.
      if (row.id() == 0 || row.id() == kReservedItem) faults.Add(COLUMN(row, ID), "is reserved");
      if (!taken.insert(row.id()).second)
        faults.Add(COLUMN(row, ID), "an item, part or car of another table has it too");
    }
  };
  // The order decides which row gets the fault. If an item and a car share an ID, the car is
  // reported.
  check(tables.Of<ItemConfig>());
  check(tables.Of<VehicleConfig>());
  check(tables.Of<VehicleUpgradeConfig>());
}

// Ties three things together: a scene's ID must match its SceneID, the ID range must match the
// scene type, and a track may only use a scene of type RaceTrack.
void CheckScenesAndTracks(const TableSet& tables, Faults& faults) {
  const auto& scenes = tables.Of<SceneConfig>();
  for (const SceneConfig& scene : scenes.List()) {
    const bool track = scene.id() >= kFirstTrackSceneId || scene.id() == static_cast<int>(SceneID::TestScene);
    if (scene.id() != scene.sceneid()) faults.Add(COLUMN(scene, SceneID), "must be the scene of the row's ID");
    // Compares two flags, so it catches both directions: a track ID with another type, and another
    // ID with the type RaceTrack.
    if (track != (scene.scenetype() == static_cast<int>(SceneType::RaceTrack)))
      faults.Add(COLUMN(scene, SceneType), track ? "must be RaceTrack" : "must not be RaceTrack");
  }
  for (const NamedValue& scene : ValuesOf<SceneID>())
    if (!scenes.GetConfigByID(scene.value)) faults.Add("SceneConfig", "there is no row for " + std::string(scene.name));

  const auto& tracks = tables.Of<LevelMapConfig>();
  CheckUnique(tracks, LevelMapConfig::kPrefabNameFieldNumber, &LevelMapConfig::prefabname, faults);
  // A track whose scene doesn't exist is passed over here, because CheckColumns reports that as a
  // broken foreign key.
  for (const LevelMapConfig& track : tracks.List())
    if (const SceneConfig* scene = scenes.GetConfigByID(track.sceneid()))
      if (scene->scenetype() != static_cast<int>(SceneType::RaceTrack))
        faults.Add(COLUMN(track, SceneID), "is no race track");
}

// Which medal columns count depends on the mode: times for a time trial, speeds for the other
// modes, and neither for ChampionShip. The columns that don't count are not checked.
void CheckEvents(const TableSet& tables, Faults& faults) {
  const auto& cars = tables.Of<VehicleConfig>();
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List()) {
    const auto mode = static_cast<RaceMode>(event.racemode());
    const bool timed = mode == RaceMode::TimeTrial;
    // A smaller time is better, so 60, 70, 80 is valid and 80, 70, 60 is not. Equal times pass.
    // Gold must be above 0, and the order then makes the others positive too.
    if (timed && !(0 < event.goldmedaltime() && event.goldmedaltime() <= event.silvermedaltime() &&
                   event.silvermedaltime() <= event.bronzemedaltime()))
      faults.Add(COLUMN(event, GoldMedalTime), "times must rise from gold to bronze");
    // A higher speed is better, so the order is the reverse of the times. Requiring bronze to be
    // above 0 covers all three, as it is the lowest.
    if (!timed && mode != RaceMode::ChampionShip &&
        !(event.goldmedalspeed() >= event.silvermedalspeed() && event.silvermedalspeed() >= event.bronzemedalspeed() &&
          event.bronzemedalspeed() > 0))
      faults.Add(COLUMN(event, GoldMedalSpeed), "speeds must fall from gold to bronze");
    // Class 0 means that any class may enter, so no car needs to match it.
    if (event.vehicleclass() != 0 && !HasRowWith(cars, &VehicleConfig::vehicleclass, event.vehicleclass()))
      faults.Add(COLUMN(event, VehicleClass), "has no car");
    // This is null when the event prescribes no car, and also for an unknown ID, which
    // CheckColumns reports.
    const VehicleConfig* prescribed = cars.GetConfigByID(event.specificvehicleid());
    if (prescribed && event.vehicleclass() != 0 && event.vehicleclass() != prescribed->vehicleclass())
      faults.Add(COLUMN(event, SpecificVehicleID), "is a car of another class");
  }
}

// Collects the chapters in the order in which the story's events first name them, and then
// compares them with ChapterConfig. Events outside the story are ignored.
void CheckStory(const TableSet& tables, Faults& faults) {
  int lastChapter = 0;
  std::set<int32_t> chapters;
  const RaceEventConfig* easiest = nullptr;  // of the first chapter
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List()) {
    if (event.raceeventtype() != static_cast<int>(RaceEventType::StoryMode)) continue;
    if (event.chapterid() == 0) faults.Add(COLUMN(event, ChapterID), "an event of the story needs a chapter");
    // The order is tested only when a chapter appears for the first time, because && skips the
    // exchange for known ones. Events in chapters 1, 1, 3, 2 give one fault: at 2 the exchange
    // returns 3. A later event of chapter 1 would pass.
    if (chapters.insert(event.chapterid()).second && event.chapterid() < std::exchange(lastChapter, event.chapterid()))
      faults.Add(COLUMN(event, ChapterID), "chapters are listed as their events are: it must come before later ones");
    if (event.chapterid() == 1 && (!easiest || event.unlockstage() < easiest->unlockstage())) easiest = &event;
  }
  // A new player starts at level 1, so at least one event of the first chapter must be open at
  // that level or below.
  if (easiest && easiest->unlockstage() > 1)
    faults.Add(COLUMN(*easiest, UnlockStage), "a new player has nothing to race");

  // The ID must equal the row's position, starting at 1, and so must ChapterIndex. The count goes
  // on after a fault, so for the IDs 1, 3, 4 both the second and the third row are reported.
  for (int i = 0; const ChapterConfig& chapter : tables.Of<ChapterConfig>().List()) {
    if (chapter.id() != ++i || chapter.chapterindex() != i)
      faults.Add(COLUMN(chapter, ChapterIndex), "and ID must count 1, 2, 3");
    if (!chapters.count(chapter.id())) faults.Add(COLUMN(chapter, ID), "no event of the story is in this chapter");
  }
}

void CheckLevels(const TableSet& tables, Faults& faults) {
  // After the first loop this is the number of rows and thereby the highest level, which the two
  // loops below use as their limit. They must stay behind it.
  int level = 0;
  for (const GradeConfig& grade : tables.Of<GradeConfig>().List()) {
    if (grade.id() != ++level) faults.Add(COLUMN(grade, ID), "levels must count 1, 2, 3");
    // Compares two flags, so a cost at level 1 is a fault, and so is a higher level without a
    // cost.
    if ((level == 1) != (grade.experiencegap() == 0))
      faults.Add(COLUMN(grade, ExperienceGap), "only the first level costs nothing");
  }
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List())
    if (event.unlockstage() > level) faults.Add(COLUMN(event, UnlockStage), "is above the highest level");
  for (const VehicleConfig& car : tables.Of<VehicleConfig>().List())
    if (car.unlocklevel() > level) faults.Add(COLUMN(car, UnlockLevel), "is above the highest level");
}

void CheckItems(const TableSet& tables, Faults& faults) {
  const auto& items = tables.Of<ItemConfig>();
  // Currencies and the video are found by a fixed ID that equals their type's value, so each needs
  // its own row. Other types may have no item at all.
  for (const NamedValue& type : ValuesOf<ItemType>())
    if ((IsCurrency(type.value) || type.value == kVideo) && !items.GetConfigByID(type.value))
      faults.Add("ItemConfig", "there is no row " + std::to_string(type.value) + " for " + std::string(type.name));
  for (const ItemConfig& item : items.List()) {
    const bool box = item.itemtype() == static_cast<int>(ItemType::RandomBox);
    const bool fixed = IsCurrency(item.id()) || item.id() == kVideo;
    // For these items the ID and the type must be the same number. IsCurrency depends on it, as it
    // is used for both.
    if (fixed && item.itemtype() != item.id())
      faults.Add(COLUMN(item, ItemType), "must be " + NameOf<ItemType>(item.id()));
    if ((fixed || box) && item.isrewardaddtoitembag())
      faults.Add(COLUMN(item, IsRewardAddToItemBag), "can't be kept in the bag");
    // Together with the loop over RandomBoxConfig below, this makes the two tables match in both
    // directions: no box without contents and no contents without a box.
    if (box && !tables.Of<RandomBoxConfig>().GetConfigByID(item.id()))
      faults.Add(COLUMN(item, ID), "RandomBoxConfig has no such box");
  }
  // An unknown ID counts as no box. If it is a reward, CheckColumns reports it as a missing item.
  const auto isBox = [&](int32_t id) {
    const ItemConfig* item = items.GetConfigByID(id);
    return item && item->itemtype() == static_cast<int>(ItemType::RandomBox);
  };
  for (const RandomBoxConfig& box : tables.Of<RandomBoxConfig>().List()) {
    if (!isBox(box.id())) faults.Add(COLUMN(box, ID), "ItemConfig has no such box");
    for (const ItemAmount& reward : box.rewarddic())
      if (isBox(reward.key())) faults.Add(COLUMN(box, RewardDic), "a box can't hold a box");
    // The offsets adjust the rewards of the same box, so an offset may only use a key of
    // RewardDic. A reward without an offset is fine.
    for (const NumberEntry& offset : box.offsetpercentdic())
      if (!Find(box.rewarddic(), offset.key()))
        faults.Add(COLUMN(box, OffsetPercentDic), "names an item that isn't in the box");
  }
}

// Covers the ways to pay: the pay buttons, the offers shown when an item runs out, prices in
// videos and the weekday of promotions.
void CheckPrices(const TableSet& tables, Faults& faults) {
  const auto& modules = tables.Of<ConsumeModuleConfig>();
  CheckUnique(modules, ConsumeModuleConfig::kConsumeModuleTypeFieldNumber, &ConsumeModuleConfig::consumemoduletype,
              faults);
  for (const NamedValue& type : ValuesOf<ConsumeModuleType>()) {
    // RaceEndAd is the one type that may do without a row.
    const bool shown = type.value != static_cast<int>(ConsumeModuleType::RaceEndAd);
    if (shown && !HasRowWith(modules, &ConsumeModuleConfig::consumemoduletype, type.value))
      faults.Add("ConsumeModuleConfig", "there is no row for the pay button " + std::string(type.name));
  }
  const auto& offers = tables.Of<OutOfPropertyConfig>();
  // Builds the key for CheckUnique. Two single offers of 100 of item 5 both give (0, 5, 100) and
  // clash. In a pack the row's own ID comes first, so rows 7 and 8 give (7, 5, 100) and (8, 5,
  // 100) and may repeat an amount.
  const auto size = [](const OutOfPropertyConfig& row) {
    // Only single offers must differ.
    return std::tuple(row.packid() ? row.id() : 0, row.outofitemid(), row.outofitemcount());
  };
  CheckUnique(offers, OutOfPropertyConfig::kOutOfItemCountFieldNumber, size, faults);

  // The row type is generic because these four tables have the same price column but no common
  // type. Missions are left out, since CheckAdsMissions demands a video there.
  const auto noVideo = [&](const auto& table) {
    for (const auto& row : table.List())
      if (row.consumeitemid() == kVideo) faults.Add(COLUMN(row, ConsumeItemID), "can't be paid with a video");
  };
  noVideo(tables.Of<VehicleConfig>());
  noVideo(tables.Of<VehicleUpgradeConfig>());
  noVideo(tables.Of<VehicleCustomConfig>());
  noVideo(tables.Of<PaintingConfig>());
  // For promotions GroupID holds the weekday. In other store groups it isn't limited here.
  for (const StoreConfig& offer : tables.Of<StoreConfig>().List())
    if (offer.storegrouptype() == static_cast<int>(StoreGroupType::Promoting) &&
        (offer.groupid() < 1 || offer.groupid() > kDaysPerWeek))
      faults.Add(COLUMN(offer, GroupID), "must be the promotion's weekday, 1 to 7");
}

void CheckFrontEnd(const TableSet& tables, Faults& faults) {
  const auto& entries = tables.Of<ModuleEntryConfig>();
  CheckUnique(entries, ModuleEntryConfig::kModuleEntryTypeFieldNumber, &ModuleEntryConfig::moduleentrytype, faults);
  // With the uniqueness check above, this gives exactly one row for each entry type.
  for (const NamedValue& type : ValuesOf<ModuleEntryType>())
    if (!HasRowWith(entries, &ModuleEntryConfig::moduleentrytype, type.value))
      faults.Add("ModuleEntryConfig",
                 "there is no row for " + std::string(type.name) + ", which a closed entry needs too");

  const auto& names = tables.Of<NickNameConfig>();
  CheckUnique(names, NickNameConfig::kNickNameFieldNumber, &NickNameConfig::nickname, faults);
  // An event needs one name more than it has opponents: with an AICount of 29 the table must have
  // at least 30 rows. The names are already known to differ, or the duplicates have been reported.
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List())
    if (event.aicount() + 1 > names.Count()) faults.Add(COLUMN(event, AICount), "NickNameConfig has too few names");

  // Texts like 2026-01-31 18:00:00 go from the year down to the second, so comparing them as text
  // gives the order in time. Equal times pass here, unlike in CheckAdsMissions.
  for (const NoticeConfig& notice : tables.Of<NoticeConfig>().List())
    if (notice.starttime() > notice.endtime()) faults.Add(COLUMN(notice, EndTime), "is before its start");
}

// Checks the tables that hold settings as pairs of key and text. The values have no column type of
// their own, so each required key comes with a function that tests its text.
void CheckKeys(const TableSet& tables, Faults& faults) {
  const auto& common = tables.Of<AppCommonConfig>();
  CheckUnique(common, AppCommonConfig::kKeyFieldNumber, &AppCommonConfig::key, faults);
  CheckUnique(tables.Of<CheckInCommonConfig>(), CheckInCommonConfig::kKeyFieldNumber, &CheckInCommonConfig::key,
              faults);
  CheckUnique(tables.Of<LanguageCommonConfig>(), LanguageCommonConfig::kKeyFieldNumber, &LanguageCommonConfig::key,
              faults);

  using Key = AppCommonConfigKey;
  const auto isLink = [](std::string_view text) {
    return text.empty() || text.starts_with("https://") || text.starts_with("Pages/");
  };
  const auto isBool = [](std::string_view text) { return ParseSwitch(text).has_value(); };
  const auto isVersion = [](std::string_view text) { return ParseVersion(text).has_value(); };
  const auto isText = [](std::string_view text) { return !text.empty(); };
  // The lambdas capture nothing and so convert to plain function pointers, which lets one array
  // hold them all. The third element completes the message "must be ...".
  const std::tuple<std::string_view, bool (*)(std::string_view), const char*> required[] = {
      {Key::GooglePlayLink, isLink, "a link"},
      {Key::AppStoreLink, isLink, "a link"},
      {Key::FollowUsOnFacebookLink, isLink, "a link"},
      {Key::DiscordLink, isLink, "a link"},
      {Key::ContactForHelpLink, isLink, "a link"},
      {Key::BugReportLink, isLink, "a link"},
      {Key::PrivacyPolicyUrl, isLink, "a link"},
      {Key::TermOfUseUrl, isLink, "a link"},
      {Key::EulaUrl, isLink, "a link"},
      {Key::MinAndroidLoginVersion, isVersion, "a version like 1.4"},
      {Key::MiniOSLoginVersion, isVersion, "a version like 1.4"},
      {Key::SettingsPanelVersionInfo, isText, "a text"},
      {Key::SettingsPanelFollowUs, isText, "a text"},
      {Key::NeedShowEarlyAccessTips, isBool, "True or False"},
  };
  for (const auto& [key, isValid, what] : required) {
    // A missing key gets just the first of the two faults, since there is no value to test.
    const AppCommonConfig* row = common.GetConfigByKey(key);
    if (!row) faults.Add("AppCommonConfig", "the key " + std::string(key) + " is missing");
    if (row && !isValid(row->value())) faults.Add(COLUMN(*row, Value), "must be " + std::string(what));
  }
  // These keys are forbidden, so the test is reversed: the row is a fault by being there, whatever
  // its value.
  for (const std::string_view secret : {Key::KeyaliasName, Key::KeyaliasPSW})
    if (const AppCommonConfig* row = common.GetConfigByKey(secret))
      faults.Add(COLUMN(*row, Key), "the key that signs the app must not be shipped with it");
}

// Checks the two calendar lengths first and then the days against them. A continuous calendar is
// limited by the streak length, any other by the total.
void CheckCalendars(const TableSet& tables, Faults& faults) {
  using Key = CheckInCommonConfigKey;
  for (const std::string_view key : {Key::MaxContinuousCheckInDays, Key::MaxTotalCheckInDays}) {
    const CheckInCommonConfig* row = tables.Of<CheckInCommonConfig>().GetConfigByKey(key);
    if (!row) faults.Add("CheckInCommonConfig", "the key " + std::string(key) + " is missing");
    // value_or(0) makes a text that is no number fail in the same way as 0 or a negative number.
    if (row && ParseInteger(row->value()).value_or(0) < 1) faults.Add(COLUMN(*row, Value), "must be a number of days");
  }
  const int streak = MaxContinuousCheckInDays(tables);
  const int total = MaxTotalCheckInDays(tables);
  const auto& days = tables.Of<CheckInConfig>();
  // A day may appear once in each calendar, which is given by its type and group. Day 1 of group 1
  // and day 1 of group 2 don't clash.
  const auto calendarSlot = [](const CheckInConfig& row) {
    return std::tuple(row.checkintype(), row.groupid(), row.days());
  };
  CheckUnique(days, CheckInConfig::kDaysFieldNumber, calendarSlot, faults);
  std::map<int32_t, std::vector<const CheckInConfig*>> streaks;
  for (const CheckInConfig& day : days.List()) {
    const bool continuous = day.checkintype() == static_cast<int>(CheckInType::Continuous);
    if (continuous) streaks[day.groupid()].push_back(&day);
    if (day.days() > (continuous ? streak : total)) faults.Add(COLUMN(day, Days), "is past the end of its calendar");
  }
  // Counting the rows is enough, because the other checks report repeated days and days outside
  // the calendar. With a streak of 7, seven different days from 1 to 7 leave no gap, while six
  // rows do. A group gets its entry with its first row, so front() is valid.
  for (const auto& [group, rows] : streaks)
    if (std::ssize(rows) != streak)
      faults.Add(COLUMN(*rows.front(), GroupID), "this calendar must reward each of its days");
}

// Checks the bets of the spin and the tiers of the achievements, where the order of the rows
// matters in both.
void CheckDailyFeatures(const TableSet& tables, Faults& faults) {
  const auto& bets = tables.Of<SpinBetConfig>();
  // Only the first row has to be the smallest; the rest may be in any order. Bets of 5, 20, 10
  // pass, but with 10, 5, 20 the second row is reported.
  for (const SpinBetConfig& bet : bets.List())
    if (bet.bet() < bets.FirstConfig()->bet()) faults.Add(COLUMN(bet, Bet), "the first row must be the smallest");

  // Holds the latest active tier of each achievement type, so the types may be mixed in the table
  // as long as each is in order by itself.
  std::map<int32_t, const AchievementConfig*> tiers;
  for (const AchievementConfig& tier : tables.Of<AchievementConfig>().List()) {
    // An inactive tier takes up no number. If the second of three is switched off, the remaining
    // ones must count 1, 2.
    if (!tier.isactive()) continue;
    // For a type that is new to the map, [] creates a null pointer. The exchange returns it, so
    // the first tier has nothing before it and must have index 1.
    const AchievementConfig* before = std::exchange(tiers[tier.achievementtype()], &tier);
    // Each tier is compared with the one before, not with a running count. For 1, 2, 4, 5 only the
    // third is reported, because 5 does follow 4.
    if (tier.groupindex() != (before ? before->groupindex() : 0) + 1)
      faults.Add(COLUMN(tier, GroupIndex), "must count 1, 2, 3");
    if (before && tier.achievementpoint() <= before->achievementpoint())
      faults.Add(COLUMN(tier, AchievementPoint), "must rise from tier to tier");
  }
}

// Follows the stages of each mission in table order, then makes sure that the daily limit for
// videos lets a player finish the longest mission.
void CheckAdsMissions(const TableSet& tables, Faults& faults) {
  std::map<int32_t, int32_t> videos;  // required by each mission
  for (const AdsMissionConfig& stage : tables.Of<AdsMissionConfig>().List()) {
    if (stage.consumeitemid() != kVideo) faults.Add(COLUMN(stage, ConsumeItemID), "must be a video");
    // A new mission starts at 0, so its first stage needs at least one video. For stages of 3, 5,
    // 5 the third is reported. The exchange stores the new count in any case, so the map ends up
    // with the last stage of each mission.
    if (stage.consumeitemcount() <= std::exchange(videos[stage.groupid()], stage.consumeitemcount()))
      faults.Add(COLUMN(stage, ConsumeItemCount), "must rise from stage to stage");
    // Equal times are a fault here, as the stage would have no duration.
    if (stage.starttime() >= stage.endtime()) faults.Add(COLUMN(stage, EndTime), "is before its start");
  }
  int maxVideos = 0;
  // The last stage has the highest count if the stages rise. Missions that end at 5 and 8 videos
  // give 8, so a daily limit of 7 is reported below.
  for (const auto& [mission, count] : videos) maxVideos = std::max(maxVideos, count);
  for (const ConsumeModuleConfig& row : tables.Of<ConsumeModuleConfig>().List())
    if (row.consumemoduletype() == static_cast<int>(ConsumeModuleType::AdsMissionAd) &&
        row.maxadcountperday() < maxVideos)
      faults.Add(COLUMN(row, MaxAdCountPerDay), "a mission takes " + std::to_string(maxVideos) + " videos");
}

}  // namespace

// Runs the checks in two steps and reports through faults alone, so the caller has to look there
// for the result. Faults that were already in the list don't matter: their number is noted first,
// and only new ones from the first step lead to the early return.
void CheckTables(const TableSet& tables, Faults& faults) {
  // Errors of this kind would cause many follow-up errors, so stop after them.
  const size_t known = faults.lines.size();
  tables.ForEach(
      [&]<class Row>(const ConfigTable<Row>& table) { CheckUnique(table, Row::kIDFieldNumber, &Row::id, faults); });
  // List a table here if code takes its first or a random row. Other tables may be empty as far as
  // this step is concerned.
  CheckHaveRows<AdsMissionConfig, ChapterConfig, CheckInConfig, GradeConfig, ItemConfig, LoginGiftConfig,
                RaceEventConfig, SpinBetConfig, SpinConfig, VehicleConfig>(tables, faults);
  if (faults.lines.size() > known) return;

  // A new check needs the same signature to fit in this list. CheckColumns comes first, so faults
  // in single cells are listed before those that may follow from them.
  for (const auto check :
       {CheckColumns, CheckCars, CheckSharedIdSpace, CheckScenesAndTracks, CheckEvents, CheckStory, CheckLevels,
        CheckItems, CheckPrices, CheckFrontEnd, CheckKeys, CheckCalendars, CheckDailyFeatures, CheckAdsMissions})
    check(tables, faults);
}

}  // namespace tables
