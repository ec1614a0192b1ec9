#include "tables/TableSet.hpp"

#include <gmock/gmock.h>

namespace tables {
namespace {

using records::AppCommonConfig;
using records::VehicleConfig;

/// A table built from these IDs and keys, with the log lines that building it produced.
template <class Row>
struct Logged {
  explicit Logged(const std::vector<std::pair<int, std::string>>& source) {
    const engine::LogSink before =
        engine::SetLogSink([this](engine::LogLevel, std::string_view line) { log.emplace_back(line); });
    typename ConfigTable<Row>::Rows rows;
    for (const auto& [id, key] : source) {
      Row& row = *rows.Add();
      row.set_id(id);
      if constexpr (requires { row.key(); }) row.set_key(key);
    }
    table = ConfigTable<Row>(std::move(rows));
    engine::SetLogSink(before);
  }
  ConfigTable<Row> table;
  std::vector<std::string> log;
};

TEST(ConfigTable, FindsRowsByIdPositionAndKey) {
  const Logged<AppCommonConfig> logged({{5, "a"}, {3, "A"}, {5, "b"}, {7, "a"}});
  const auto& table = logged.table;
  EXPECT_THAT(logged.log, testing::ElementsAre("ID重复, ID: 5", "Key重复, Key: a"));
  EXPECT_EQ(table.Count(), 4);
  EXPECT_EQ(table.GetConfigByID(5), table.FirstConfig());
  EXPECT_EQ(table.GetConfigByKey("a"), table.FirstConfig());
  EXPECT_EQ(table.GetConfigByKey("A"), table.GetConfigByIndex(1));
  EXPECT_EQ(table.GetConfigByKey("b"), table.GetConfigByIndex(2));  // its key is new, though its ID isn't
  EXPECT_EQ(table.GetConfigByID(7), table.LastConfig());
  EXPECT_EQ(table.GetConfigByIndex(4), nullptr);
  EXPECT_EQ(table.GetConfigByIndex(-1), nullptr);
  EXPECT_EQ(table.GetConfigByID(4), nullptr);
}

TEST(ConfigTable, OnlyTablesOfKeysHaveThem) {
  EXPECT_EQ(Logged<VehicleConfig>({{1, ""}}).table.GetConfigByKey(""), nullptr);
}

TEST(ConfigTable, IsEmptyBeforeLoading) {
  const TableSet tables;
  EXPECT_EQ(tables.Of<VehicleConfig>().Count(), 0);
  EXPECT_EQ(tables.Of<VehicleConfig>().FirstConfig(), nullptr);
  EXPECT_EQ(tables.Of<VehicleConfig>().LastConfig(), nullptr);
  EXPECT_EQ(tables.Of<AppCommonConfig>().GetConfigByKey("a"), nullptr);
}

TEST(TableSet, KeepsTheAddressesOfItsRows) {
  Logged<VehicleConfig> logged({{1, ""}, {2, ""}});
  const VehicleConfig* row = logged.table.GetConfigByID(2);
  const ConfigTable<VehicleConfig> moved = std::move(logged.table);
  EXPECT_EQ(moved.GetConfigByID(2), row);
  EXPECT_EQ(moved.LastConfig(), row);
}

}  // namespace
}  // namespace tables
