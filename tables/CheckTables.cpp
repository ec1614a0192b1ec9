#include "tables/CheckTables.hpp"

#include <charconv>
#include <map>
#include <set>
#include <tuple>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "tables/ConfigKeys.hpp"

namespace tables {

using namespace records;

namespace {

constexpr int32_t kVideo = static_cast<int32_t>(ItemType::WatchAdsOnce);

template <class Enumeration>
std::string NameOf(int32_t value) {
  return std::string(records::NameOf(static_cast<Enumeration>(value)));
}

/// Reports each row whose `key` an earlier row has too.
template <class Row, class Key>
void CheckUnique(const ConfigTable<Row>& table, std::string_view column, Key key, Faults& faults) {
  std::set<decltype(key(*table.FirstConfig()))> seen;
  for (const Row& row : table.List())
    if (!seen.insert(key(row)).second) faults.Add(row, column, "an earlier row has the same");
}

void CheckCars(const TableSet& tables, Faults& faults) {
  const auto& cars = tables.Of<VehicleConfig>();
  CheckUnique(
      cars, "PrefabName", [](const VehicleConfig& car) { return car.prefabname(); }, faults);
  CheckUnique(
      cars, "CarName", [](const VehicleConfig& car) { return car.carname(); }, faults);

  std::map<std::pair<int32_t, int32_t>, int> stockParts, customs;  // by car and kind
  std::map<int32_t, int> defaultPaints;
  std::map<std::pair<int32_t, int32_t>, float> bestBoost;  // torque, by car and kind
  for (const VehicleUpgradeConfig& part : tables.Of<VehicleUpgradeConfig>().List()) {
    const std::pair kind(part.vehicleid(), part.upgradetype());
    if (part.isstock()) ++stockParts[kind];
    if (part.isstock() && part.consumeitemid() != 0) faults.Add(part, "ConsumeItemID", "a stock part has no price");
    bestBoost[kind] = std::max(bestBoost[kind], part.horsepowerboost());
  }
  for (const VehicleCustomConfig& custom : tables.Of<VehicleCustomConfig>().List())
    ++customs[{custom.vehicleid(), custom.vehiclecustomtype()}];
  for (const PaintingConfig& paint : tables.Of<PaintingConfig>().List())
    defaultPaints[paint.vehicleid()] += paint.isdefault();

  for (const VehicleConfig& car : cars.List()) {
    if (car.prefabname().find(' ') != std::string::npos) faults.Add(car, "PrefabName", "must not have blanks");
    const VehiclePerformanceConfig* performance = tables.Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
    if (!performance) faults.Add(car, "ID", "VehiclePerformanceConfig has no row for this car");
    float torque = performance ? performance->maxenginetorque() : 0;
    for (const NamedValue& kind : ValuesOf<UpgradeType>()) {
      torque += bestBoost[{car.id(), kind.value}];
      if (stockParts[{car.id(), kind.value}] != 1)
        faults.Add(car, "ID",
                   "VehicleUpgradeConfig needs exactly one stock " + std::string(kind.name) + " for this car");
    }
    if (torque > 800) faults.Add(car, "ID", "with its best parts the car has more than 800 Nm, which no tyre holds");
    const int wanted = car.vehicleclass() == static_cast<int>(VehicleClass::F1) ? 0 : 1;
    for (const NamedValue& kind : ValuesOf<VehicleCustomType>())
      if (customs[{car.id(), kind.value}] != wanted)
        faults.Add(
            car, "ID",
            "VehicleCustomConfig needs " + std::to_string(wanted) + " " + std::string(kind.name) + " for this car");
    if (defaultPaints[car.id()] != 1) faults.Add(car, "ID", "PaintingConfig needs exactly one default for this car");
  }
  for (const VehiclePerformanceConfig& row : tables.Of<VehiclePerformanceConfig>().List())
    if (!cars.GetConfigByID(row.id())) faults.Add(row, "ID", "VehicleConfig has no such car");
}

/// Bought parts lie in the bag beside items, and cars are won like them.
void CheckNumberSpace(const TableSet& tables, Faults& faults) {
  std::set<int32_t> taken;
  const auto check = [&](const auto& table) {
    for (const auto& row : table.List())
      if (!taken.insert(row.id()).second) faults.Add(row, "ID", "an item, part or car of another table has it too");
  };
  check(tables.Of<ItemConfig>());
  check(tables.Of<VehicleConfig>());
  check(tables.Of<VehicleUpgradeConfig>());
}

void CheckRaces(const TableSet& tables, Faults& faults) {
  const auto& scenes = tables.Of<SceneConfig>();
  for (const SceneConfig& scene : scenes.List()) {
    const bool track = scene.id() >= 100 || scene.id() == static_cast<int>(SceneID::TestScene);
    if (scene.id() != scene.sceneid()) faults.Add(scene, "SceneID", "must be the scene of the row's ID");
    if (track != (scene.scenetype() == static_cast<int>(SceneType::RaceTrack)))
      faults.Add(scene, "SceneType", track ? "must be RaceTrack" : "must not be RaceTrack");
  }
  for (const NamedValue& scene : ValuesOf<SceneID>())
    if (!scenes.GetConfigByID(scene.value)) faults.Add("SceneConfig", "there is no row for " + std::string(scene.name));

  const auto& tracks = tables.Of<LevelMapConfig>();
  CheckUnique(
      tracks, "PrefabName", [](const LevelMapConfig& track) { return track.prefabname(); }, faults);
  for (const LevelMapConfig& track : tracks.List())
    if (const SceneConfig* scene = scenes.GetConfigByID(track.sceneid()))
      if (scene->scenetype() != static_cast<int>(SceneType::RaceTrack))
        faults.Add(track, "SceneID", "is no race track");

  std::set<int32_t> chaptersWithEvents, classes = {0};
  for (const VehicleConfig& car : tables.Of<VehicleConfig>().List()) classes.insert(car.vehicleclass());
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List()) {
    const auto mode = static_cast<RaceMode>(event.racemode());
    const bool timed = mode == RaceMode::TimeTrial;
    if (timed && !(0 < event.goldmedaltime() && event.goldmedaltime() <= event.silvermedaltime() &&
                   event.silvermedaltime() <= event.bronzemedaltime()))
      faults.Add(event, "GoldMedalTime", "times must rise from gold to bronze");
    if (!timed && mode != RaceMode::ChampionShip &&
        !(event.goldmedalspeed() >= event.silvermedalspeed() && event.silvermedalspeed() >= event.bronzemedalspeed() &&
          event.bronzemedalspeed() > 0))
      faults.Add(event, "GoldMedalSpeed", "speeds must fall from gold to bronze");
    if (!classes.count(event.vehicleclass())) faults.Add(event, "VehicleClass", "has no car");
    if (event.raceeventtype() == static_cast<int>(RaceEventType::StoryMode))
      chaptersWithEvents.insert(event.chapterid());
  }
  if (chaptersWithEvents.count(0)) faults.Add("RaceEventConfig", "every event of the story needs a chapter");

  for (int i = 0; const ChapterConfig& chapter : tables.Of<ChapterConfig>().List()) {
    if (chapter.id() != ++i || chapter.chapterindex() != i)
      faults.Add(chapter, "ChapterIndex", "and ID must count 1, 2, 3");
    if (!chaptersWithEvents.count(chapter.id())) faults.Add(chapter, "ID", "no event of the story is in this chapter");
  }
}

void CheckItems(const TableSet& tables, Faults& faults) {
  const auto& items = tables.Of<ItemConfig>();
  for (const NamedValue& type : ValuesOf<ItemType>()) {
    const bool currency = type.value >= 101 && type.value <= 108;
    if ((currency || type.value == kVideo) && !items.GetConfigByID(type.value))
      faults.Add("ItemConfig", "there is no row " + std::to_string(type.value) + " for " + std::string(type.name));
  }
  for (const ItemConfig& item : items.List()) {
    const bool box = item.itemtype() == static_cast<int>(ItemType::RandomBox);
    const bool fixed = item.id() <= 108 || item.id() == kVideo;
    if (fixed && item.itemtype() != item.id()) faults.Add(item, "ItemType", "must be " + NameOf<ItemType>(item.id()));
    if ((fixed || box) && item.isrewardaddtoitembag()) faults.Add(item, "IsRewardAddToItemBag", "can't lie in the bag");
    if (box && !tables.Of<RandomBoxConfig>().GetConfigByID(item.id()))
      faults.Add(item, "ID", "RandomBoxConfig has no such box");
  }
  const auto isBox = [&](int32_t id) {
    const ItemConfig* item = items.GetConfigByID(id);
    return item && item->itemtype() == static_cast<int>(ItemType::RandomBox);
  };
  for (const RandomBoxConfig& box : tables.Of<RandomBoxConfig>().List()) {
    if (!isBox(box.id())) faults.Add(box, "ID", "ItemConfig has no such box");
    if (box.rewarddic().empty()) faults.Add(box, "RewardDic", "the box is empty");
    for (const ItemAmount& reward : box.rewarddic())
      if (isBox(reward.key())) faults.Add(box, "RewardDic", "a box can't hold a box");
    for (const NumberEntry& offset : box.offsetpercentdic())
      if (!Find(box.rewarddic(), offset.key()))
        faults.Add(box, "OffsetPercentDic", "names an item that isn't in the box");
  }
}

void CheckPrices(const TableSet& tables, Faults& faults) {
  const auto& modules = tables.Of<ConsumeModuleConfig>();
  CheckUnique(
      modules, "ConsumeModuleType", [](const ConsumeModuleConfig& row) { return row.consumemoduletype(); }, faults);
  for (const NamedValue& type : ValuesOf<ConsumeModuleType>()) {
    const auto hasIt = [&](const ConsumeModuleConfig& row) { return row.consumemoduletype() == type.value; };
    const bool shown = type.value != static_cast<int>(ConsumeModuleType::RaceEndAd);
    if (shown && std::none_of(modules.List().begin(), modules.List().end(), hasIt))
      faults.Add("ConsumeModuleConfig", "there is no row for the pay button " + std::string(type.name));
  }
  const auto& offers = tables.Of<OutOfPropertyConfig>();
  const auto size = [](const OutOfPropertyConfig& row) {
    // Only single offers must differ.
    return std::tuple(row.packid() ? row.id() : 0, row.outofitemid(), row.outofitemcount());
  };
  CheckUnique(offers, "OutOfItemCount", size, faults);

  const auto noVideo = [&](const auto& table) {
    for (const auto& row : table.List())
      if (row.consumeitemid() == kVideo) faults.Add(row, "ConsumeItemID", "can't be paid with a video");
  };
  noVideo(tables.Of<VehicleConfig>());
  noVideo(tables.Of<VehicleUpgradeConfig>());
  noVideo(tables.Of<VehicleCustomConfig>());
  noVideo(tables.Of<PaintingConfig>());
  for (const StoreConfig& offer : tables.Of<StoreConfig>().List())
    if (offer.storegrouptype() == static_cast<int>(StoreGroupType::Promoting) &&
        (offer.groupid() < 1 || offer.groupid() > 7))
      faults.Add(offer, "GroupID", "a promotion stands under its weekday, 1 to 7");
}

void CheckFrontEnd(const TableSet& tables, Faults& faults) {
  const auto& entries = tables.Of<ModuleEntryConfig>();
  CheckUnique(
      entries, "ModuleEntryType", [](const ModuleEntryConfig& row) { return row.moduleentrytype(); }, faults);
  if (entries.Count() < static_cast<int>(ValuesOf<ModuleEntryType>().size()))
    faults.Add("ModuleEntryConfig", "every entry needs a row, also a closed one");

  const auto& names = tables.Of<NickNameConfig>();
  CheckUnique(
      names, "NickName", [](const NickNameConfig& row) { return row.nickname(); }, faults);
  for (const RaceEventConfig& event : tables.Of<RaceEventConfig>().List())
    if (event.aicount() + 1 > names.Count()) faults.Add(event, "AICount", "NickNameConfig has too few names");

  for (int level = 0; const GradeConfig& grade : tables.Of<GradeConfig>().List()) {
    if (grade.id() != ++level) faults.Add(grade, "ID", "levels must count 1, 2, 3");
    if ((level == 1) != (grade.experiencegap() == 0))
      faults.Add(grade, "ExperienceGap", "only the first level costs nothing");
  }
  for (const NoticeConfig& notice : tables.Of<NoticeConfig>().List())
    if (notice.starttime() > notice.endtime()) faults.Add(notice, "EndTime", "is before its start");
}

bool IsVersion(std::string_view text) {
  int numbers = 0;
  while (true) {
    unsigned number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || ++numbers > 4) return false;
    text.remove_prefix(static_cast<size_t>(end - text.data()));
    if (text.empty()) return numbers >= 2;
    if (text[0] != '.') return false;
    text.remove_prefix(1);
  }
}

void CheckKeys(const TableSet& tables, Faults& faults) {
  const auto keysAreUnique = [&](const auto& table) {
    CheckUnique(
        table, "Key", [](const auto& row) { return row.key(); }, faults);
  };
  const auto& common = tables.Of<AppCommonConfig>();
  keysAreUnique(common);
  keysAreUnique(tables.Of<CheckInCommonConfig>());
  keysAreUnique(tables.Of<LanguageCommonConfig>());

  using Key = AppCommonConfigKey;
  const auto isLink = [](std::string_view text) { return text.starts_with("https://"); };
  const auto isSwitch = [](std::string_view text) { return text == "True" || text == "False"; };
  const auto isText = [](std::string_view text) { return !text.empty(); };
  const std::tuple<std::string_view, bool (*)(std::string_view), const char*> needed[] = {
      {Key::GooglePlayLink, isLink, "a link"},
      {Key::AppStoreLink, isLink, "a link"},
      {Key::FollowUsOnFacebookLink, isLink, "a link"},
      {Key::DiscordLink, isLink, "a link"},
      {Key::ContactForHelpLink, isLink, "a link"},
      {Key::BugReportLink, isLink, "a link"},
      {Key::PrivacyPolicyUrl, isLink, "a link"},
      {Key::TermOfUseUrl, isLink, "a link"},
      {Key::EulaUrl, isLink, "a link"},
      {Key::MinAndroidLoginVersion, IsVersion, "a version like 1.4"},
      {Key::MiniOSLoginVersion, IsVersion, "a version like 1.4"},
      {Key::SettingsPanelVersionInfo, isText, "a text"},
      {Key::SettingsPanelFollowUs, isText, "a text"},
      {Key::NeedShowEarlyAccessTips, isSwitch, "True or False"},
  };
  for (const auto& [key, isRight, what] : needed) {
    const AppCommonConfig* row = common.GetConfigByKey(key);
    if (!row) faults.Add("AppCommonConfig", "the key " + std::string(key) + " is missing");
    if (row && !isRight(row->value())) faults.Add(*row, "Value", "must be " + std::string(what));
  }
  for (const std::string_view secret : {Key::KeyaliasName, Key::KeyaliasPSW})
    if (const AppCommonConfig* row = common.GetConfigByKey(secret))
      faults.Add(*row, "Key", "the key that signs the app must not be shipped with it");
}

/// The number under a key of the check-in settings; 0 when it isn't one.
int CheckInDays(const TableSet& tables, std::string_view key, Faults& faults) {
  const CheckInCommonConfig* row = tables.Of<CheckInCommonConfig>().GetConfigByKey(key);
  const std::string text = row ? row->value() : "";
  int days = 0;
  std::from_chars(text.data(), text.data() + text.size(), days);
  if (days < 1 || std::to_string(days) != text)
    faults.Add("CheckInCommonConfig", std::string(key) + " must be there and a number of days");
  return days;
}

void CheckDailyFeatures(const TableSet& tables, Faults& faults) {
  const int streak = CheckInDays(tables, CheckInCommonConfigKey::MaxContinuousCheckInDays, faults);
  const int total = CheckInDays(tables, CheckInCommonConfigKey::MaxTotalCheckInDays, faults);
  std::map<int32_t, int> streakRows;
  const auto& days = tables.Of<CheckInConfig>();
  CheckUnique(
      days, "Days", [](const CheckInConfig& row) { return std::tuple(row.checkintype(), row.groupid(), row.days()); },
      faults);
  for (const CheckInConfig& day : days.List()) {
    const bool continuous = day.checkintype() == static_cast<int>(CheckInType::Continuous);
    if (continuous) ++streakRows[day.groupid()];
    if (day.days() > (continuous ? streak : total)) faults.Add(day, "Days", "is past the end of its calendar");
  }
  for (const auto& [group, rows] : streakRows)
    if (rows != streak)
      faults.Add("CheckInConfig", "calendar " + std::to_string(group) + " must reward each of its days");

  const auto& bets = tables.Of<SpinBetConfig>();
  for (const SpinBetConfig& bet : bets.List())
    if (bet.bet() < bets.FirstConfig()->bet()) faults.Add(bet, "Bet", "the first row must be the smallest");

  std::map<int32_t, const AchievementConfig*> tiers;
  for (const AchievementConfig& tier : tables.Of<AchievementConfig>().List()) {
    if (!tier.isactive()) continue;
    const AchievementConfig* before = std::exchange(tiers[tier.achievementtype()], &tier);
    if (tier.groupindex() != (before ? before->groupindex() : 0) + 1)
      faults.Add(tier, "GroupIndex", "must count 1, 2, 3");
    if (before && tier.achievementpoint() <= before->achievementpoint())
      faults.Add(tier, "AchievementPoint", "must rise from tier to tier");
  }
  std::map<int32_t, int32_t> videos;
  for (const AdsMissionConfig& stage : tables.Of<AdsMissionConfig>().List()) {
    if (stage.consumeitemid() != kVideo) faults.Add(stage, "ConsumeItemID", "must be a video");
    if (stage.consumeitemcount() <= std::exchange(videos[stage.groupid()], stage.consumeitemcount()))
      faults.Add(stage, "ConsumeItemCount", "must rise from stage to stage");
  }
}

}  // namespace

void CheckTables(const TableSet& tables, Faults& faults) {
  CheckColumns(tables, faults);
  CheckCars(tables, faults);
  CheckNumberSpace(tables, faults);
  CheckRaces(tables, faults);
  CheckItems(tables, faults);
  CheckPrices(tables, faults);
  CheckFrontEnd(tables, faults);
  CheckKeys(tables, faults);
  CheckDailyFeatures(tables, faults);
}

}  // namespace tables
