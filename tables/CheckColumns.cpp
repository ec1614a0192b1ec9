/*
 * Checks the config tables cell by cell through protobuf reflection, so that rules keyed by table
 * and column names work on rows of different types. CheckColumns first holds the rule lists
 * against the real schemas, then builds a validator that collects the row IDs of the whole
 * TableSet, and only then feeds it the rows. The validator picks a check by the column's type:
 * number, text or map of items to amounts. A broken rule doesn't end the run but is added to the
 * shared Faults, so one pass can report many mistakes.
 */
#include <google/protobuf/descriptor.h>

#include <algorithm>
#include <cctype>
#include <iomanip>
#include <limits>
#include <map>
#include <set>
#include <sstream>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "tables/CheckTables.hpp"
#include "tables/Times.hpp"

namespace tables {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;
using records::NumberEntry;

namespace {

/// Any column of this name holds a row ID of that table.
struct ForeignKey {
  std::string_view column;
  std::string_view table;
  bool isOptional;  ///< 0 means none
};
// ChapterID may be 0 because only events of the story need a chapter, and CheckStory enforces that
// for them.
constexpr ForeignKey kForeignKeys[] = {
    {"OutOfItemID", "ItemConfig", false},         {"VehicleID", "VehicleConfig", false},
    {"SpecificVehicleID", "VehicleConfig", true}, {"ChapterID", "ChapterConfig", true},
    {"LevelMapID", "LevelMapConfig", false},      {"SceneID", "SceneConfig", false},
};

/// The inclusive valid range of a column. The ranges of part ratings are the scales that the garage shows.
struct Range {
  std::string_view table;  ///< empty: any table
  std::string_view column;
  double min;
  // kUnbounded leaves the upper end open. Describe has no wording for an open lower end, so give
  // min a real number.
  double max;
};
constexpr double kUnbounded = std::numeric_limits<double>::infinity();
// The entries that match a column all apply, so a range for any table can be narrowed by one for a
// single table. They are compared with numbers only: an entry for a text, a flag or a map would
// have no effect.
constexpr Range kRanges[] = {
    {"", "MaxConsumePerDay", 0, kUnbounded},
    {"AchievementConfig", "AchievementPoint", 1, kUnbounded},
    {"CheckInConfig", "Days", 1, 366},
    {"CheckInConfig", "GroupID", 1, kUnbounded},  // in the player's record 0 is no calendar
    {"ConsumeModuleConfig", "MaxAdCountPerDay", 0, kUnbounded},
    {"GradeConfig", "ID", 1, 1000},
    {"GradeConfig", "ExperienceGap", 0, 1e12},
    {"LevelMapConfig", "MapDistancePerLap", 100, 100000},
    {"LoginGiftConfig", "AliveDaysInWeek", 1, 7},
    {"LoginGiftConfig", "DiscountPercent", 0, 100},
    {"OutOfPropertyConfig", "OutOfItemCount", 1, kUnbounded},
    {"PaintingConfig", "ID", 1, kUnbounded},  // 0 is the default paint
    {"PaintingConfig", "MainPaintingMetallic", 0, 1},
    {"PaintingConfig", "MainPaintingSmooth", 0, 1},
    {"PopupPanelConfig", "DialyPopupCount", -1, kUnbounded},
    {"RaceEventConfig", "AICount", 0, 29},  // tracks have 30 grid slots
    {"RaceEventConfig", "LapCount", 1, 100},
    {"RaceEventConfig", "UnlockStage", 0, 1000},
    {"ShareConfig", "ShareScene", 0, 5},
    {"ShareConfig", "RewardMaxCountPerDay", 0, kUnbounded},
    {"SpinBetConfig", "Bet", 1, 1000},
    {"SpinConfig", "RateCount", 0, 1000000},
    {"VehicleConfig", "CameraHeight", 0.5, 3},
    {"VehicleConfig", "UnlockLevel", 0, 1000},
    {"VehiclePerformanceConfig", "Weight", 300, 5000},
    {"VehiclePerformanceConfig", "MaxEngineHorsePower", 1, 1000},
    {"VehiclePerformanceConfig", "MaxEngineTorque", 100, 800},
    {"VehiclePerformanceConfig", "MaxBrakeTorque", 1, 1000},
    {"VehiclePerformanceConfig", "MaxHandBrakeTorque", 1, 4500},
    {"VehiclePerformanceConfig", "MaxSpeed", 60, 500},
    {"VehiclePerformanceConfig", "LowestEngineRPM", 300, 6000},
    {"VehiclePerformanceConfig", "HighestEngineRPM", 3000, 20000},
    {"VehicleUpgradeConfig", "ShiftSpeed", 0, 3},
    {"VehicleUpgradeConfig", "ShiftAccuracy", 0, 10},
    {"VehicleUpgradeConfig", "ShiftResponseTime", 0, 0.5},
    {"VehicleUpgradeConfig", "BrakeDurability", 0, 10},
    {"VehicleUpgradeConfig", "BrakeHandling", 0, 10},
    {"VehicleUpgradeConfig", "NOSPowerBoost", 0, 100},
    {"VehicleUpgradeConfig", "NOSCapacity", 0, 10},
    {"VehicleUpgradeConfig", "NOSRefillTime", 0, 50},
};

/// Tables whose rows must have a reward.
constexpr std::string_view kRequiredRewards[] = {"AchievementConfig", "AdsMissionConfig",    "CheckInConfig",
                                                 "LoginGiftConfig",   "OutOfPropertyConfig", "RandomBoxConfig",
                                                 "SpinConfig",        "StoreConfig"};

/// Asset names and display names, which must not be empty.
constexpr std::pair<std::string_view, std::string_view> kRequiredTexts[] = {
    {"ChapterConfig", "ChapterMapSprite"}, {"ItemConfig", "IconName"},       {"LevelMapConfig", "PrefabName"},
    {"LevelMapConfig", "DisplayName"},     {"NickNameConfig", "NickName"},   {"NoticeConfig", "Title"},
    {"PopupPanelConfig", "PanelName"},     {"StoreConfig", "StoreItemName"}, {"VehicleConfig", "CarName"},
    {"VehicleConfig", "EngineSounds"},     {"VehicleConfig", "PrefabName"},  {"VehicleUpgradeConfig", "IconName"},
    {"VehicleUpgradeConfig", "Title"},     {"AchievementConfig", "Title"},   {"AdsMissionConfig", "GroupTitle"},
    {"LoginGiftConfig", "Title"},
};

// Accepts exactly six hex digits in either case, so FF8000 passes but #FF8000, with seven
// characters, doesn't. The lambda takes unsigned char because isxdigit is undefined for negative
// values, which a plain char can have outside ASCII.
bool IsColor(std::string_view text) {
  return text.size() == 6 && std::all_of(text.begin(), text.end(), [](unsigned char c) { return std::isxdigit(c); });
}

std::string Describe(const Range& range) {
  std::ostringstream text;
  // The default precision of 6 digits would print 1000000 as 1e+06. With 15 digits even the bound
  // 1e12 appears in full.
  text << std::setprecision(15) << "must be ";
  if (range.max == kUnbounded) {
    text << "at least " << range.min;
  } else {
    text << "from " << range.min << " to " << range.max;
  }
  return text.str();
}

// Widens a cell to double so that the callers need a single comparison for all numeric types. The
// default case reads a float, and protobuf reflection aborts on a type mismatch, so a numeric
// column must be int32, int64 or float.
double NumberIn(const Message& row, const FieldDescriptor* column) {
  const Reflection& reflection = *row.GetReflection();
  switch (column->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return reflection.GetInt32(row, column);
    case FieldDescriptor::CPPTYPE_INT64: return static_cast<double>(reflection.GetInt64(row, column));
    default: return reflection.GetFloat(row, column);
  }
}

/// Validates each cell of a row on its own, through protobuf reflection.
class ColumnValidator {
 public:
  // Collects the IDs of all tables before any row is checked, because a row may refer to a table
  // that is visited later.
  ColumnValidator(const TableSet& tables, Faults& faults) : faults_(faults) {
    tables.ForEach([&]<class Row>(const ConfigTable<Row>& table) {
      std::set<int32_t>& ids = ids_[Row::descriptor()->name()];
      for (const Row& row : table.List()) ids.insert(row.id());
    });
  }

  // Picks the check by type. Flags are skipped since both values are valid, and so are repeated
  // columns of plain values. What is left goes to CheckNumber, so it has to be a type that
  // NumberIn can read.
  void Check(const Message& row) {
    for (int i = 0; i < row.GetDescriptor()->field_count(); ++i) {
      const FieldDescriptor* column = row.GetDescriptor()->field(i);
      if (column->is_repeated()) {
        if (column->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE) CheckMap(row, column);
      } else if (column->cpp_type() == FieldDescriptor::CPPTYPE_STRING) {
        CheckText(row, column);
      } else if (column->cpp_type() != FieldDescriptor::CPPTYPE_BOOL) {
        CheckNumber(row, column);
      }
    }
  }

 private:
  // Runs the number through ranges, foreign keys, prices and enumerations in turn. These don't
  // exclude each other, so one cell can get several faults.
  void CheckNumber(const Message& row, const FieldDescriptor* column) {
    const std::string& table = column->containing_type()->name();
    const double number = NumberIn(row, column);
    const auto id = static_cast<int32_t>(number);
    // The condition is a negated "inside" rather than an "outside" test, so NaN, which fails every
    // comparison, is reported too.
    for (const Range& range : kRanges)
      if ((range.table.empty() || range.table == table) && range.column == column->name() &&
          !(number >= range.min && number <= range.max))
        faults_.Add(row, column->number(), Describe(range));

    // For an optional key, 0 skips the lookup. For the others 0 is looked up like any ID and
    // reported if there is no such row.
    for (const ForeignKey& foreignKey : kForeignKeys)
      if (foreignKey.column == column->name() && !(foreignKey.isOptional && id == 0) && !Exists(foreignKey.table, id))
        faults_.Add(row, column->number(), std::string(foreignKey.table) + " has no row " + std::to_string(id));

    // A price is two adjacent columns: the item and its amount.
    if (column->name() == "ConsumeItemID" || column->name() == "ConsumeTuningTicketID") {
      // The amount is found by position, so in the schema it must directly follow its item column.
      // Inserting a column between them would make this read the wrong one.
      const FieldDescriptor* count = column->containing_type()->field(column->index() + 1);
      const double amount = NumberIn(row, count);
      if (amount < 0) faults_.Add(row, count->number(), "must be at least 0");
      // Item 0 with amount 0 means no price and passes. Item 0 with amount 50 is looked up, and so
      // is item 7 with amount 0, so a half-filled price can't name a missing item.
      if ((id != 0 || amount != 0) && !Exists("ItemConfig", id))
        faults_.Add(row, column->number(), "ItemConfig has no row " + std::to_string(id));
    }

    // The column's name selects the enumeration. An empty result means that the column isn't an
    // enumeration, and then any number passes.
    const auto& names = records::FindEnumeration(column->name());
    // In an event, class 0 stands for any class, although it needn't be a named value. In other
    // tables it gets no such exception.
    const bool isAnyClass = table == "RaceEventConfig" && column->name() == "VehicleClass" && id == 0;
    if (!names.empty() && !isAnyClass &&
        std::none_of(names.begin(), names.end(), [&](const records::NamedValue& value) { return value.value == id; }))
      faults_.Add(row, column->number(), "has no value " + std::to_string(id));
  }

  void CheckText(const Message& row, const FieldDescriptor* column) {
    const std::string& name = column->name();
    const std::string text = row.GetReflection()->GetString(row, column);
    // This comes before the early return below, so that StoreItemName is still required although
    // other empty texts of StoreConfig are accepted.
    for (const auto& [table, required] : kRequiredTexts)
      if (table == column->containing_type()->name() && required == name && text.empty())
        faults_.Add(row, column->number(), "must not be empty");
    // In these columns an empty text means "not used", while a text that is filled in must still
    // have the right format.
    const bool isUnused = column->containing_type()->name() == "StoreConfig" || name == "SecondPaintingHexColor";
    if (isUnused && text.empty()) return;
    if ((name == "StartTime" || name == "EndTime") && !ParseTime(text))
      faults_.Add(row, column->number(), "'" + text + "' is no time like 2026-01-31 18:00:00");
    if ((name.ends_with("HexColor") || name == "ThemeColor") && !IsColor(text))
      faults_.Add(row, column->number(), "'" + text + "' is no colour like FF8000");
  }

  // Handles a map stored as a list of entries, so protobuf itself doesn't prevent duplicate keys.
  // The first field of an entry must be the item and the second its amount.
  void CheckMap(const Message& row, const FieldDescriptor* column) {
    if (row.GetReflection()->FieldSize(row, column) == 0 && column->name().starts_with("Reward") &&
        std::ranges::count(kRequiredRewards, column->containing_type()->name()))
      faults_.Add(row, column->number(), "must not be empty");
    std::set<int32_t> keys;
    for (int i = 0; i < row.GetReflection()->FieldSize(row, column); ++i) {
      const Message& entry = row.GetReflection()->GetRepeatedMessage(row, column, i);
      const auto key = static_cast<int32_t>(NumberIn(entry, entry.GetDescriptor()->field(0)));
      const double amount = NumberIn(entry, entry.GetDescriptor()->field(1));
      const std::string item = std::to_string(key);
      // insert() reports false for a key that is already there. For the keys 3, 5, 3 the third
      // entry is reported.
      if (!keys.insert(key).second) faults_.Add(row, column->number(), "names " + item + " twice");
      if (!Exists("ItemConfig", key) || key == kVideo) faults_.Add(row, column->number(), item + " is no item to win");
      // The entry's type decides what the amount means. In a NumberEntry it is a percentage from 0
      // to 100, in other entries a quantity of at least 1, so 0 is valid for the first and a fault
      // for the second.
      const bool percent = entry.GetDescriptor() == NumberEntry::descriptor();
      if (amount < (percent ? 0 : 1) || (percent && amount > 100))
        faults_.Add(row, column->number(), "gives a wrong amount of " + item);
    }
  }

  // The table must be one of the TableSet, because the result of find() is used directly. A table
  // without rows is fine, as the constructor gives it an empty set.
  bool Exists(std::string_view table, int32_t id) const { return ids_.find(table)->second.count(id) > 0; }

  static constexpr int32_t kVideo = 666;

  Faults& faults_;
  // Row IDs by table name. std::less<> allows a lookup by string_view without building a string.
  std::map<std::string, std::set<int32_t>, std::less<>> ids_;
};

}  // namespace

/// A rule with a misspelt name would never apply. An empty table name stands for any.
static void CheckRules(const TableSet& tables, Faults& faults) {
  // Holds three kinds of names: "GradeConfig", "ID" and "GradeConfig.ID". That way one set answers
  // for rules that give a table, a column or both.
  std::set<std::string, std::less<>> columns;
  tables.ForEach([&]<class Row>(const ConfigTable<Row>&) {
    const google::protobuf::Descriptor& table = *Row::descriptor();
    columns.insert(table.name());
    for (int i = 0; i < table.field_count(); ++i) {
      columns.insert(table.field(i)->name());
      columns.insert(table.name() + "." + table.field(i)->name());
    }
  });
  // Either part may be empty, and the dot is added only between two given parts: ("GradeConfig",
  // "ID") looks for "GradeConfig.ID", but ("", "MaxConsumePerDay") for "MaxConsumePerDay".
  const auto require = [&](std::string_view table, std::string_view column) {
    std::string name(table);
    if (!table.empty() && !column.empty()) name += '.';
    name += column;
    if (!columns.contains(name))
      faults.Add("tables/CheckColumns.cpp", "a rule names " + name + ", which doesn't exist");
  };
  // Column and table are looked up separately, since the column belongs to the referring table and
  // not to the one it points to.
  for (const ForeignKey& key : kForeignKeys) {
    require("", key.column);
    require(key.table, "");
  }
  for (const Range& range : kRanges) require(range.table, range.column);
  for (const std::string_view table : kRequiredRewards) require(table, "");
  for (const auto& [table, column] : kRequiredTexts) require(table, column);
}

// The rules come first, so a misspelt name is listed ahead of the faults in the data. The
// validator must be complete before the loop starts, as its ID sets cover the tables that come
// later.
void CheckColumns(const TableSet& tables, Faults& faults) {
  CheckRules(tables, faults);
  ColumnValidator check(tables, faults);
  tables.ForEach([&](const auto& table) {
    for (const Message& row : table.List()) check.Check(row);
  });
}

}  // namespace tables
