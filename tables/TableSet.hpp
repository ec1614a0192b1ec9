#pragma once
#include <tuple>

#include "records/Tables.pb.h"
#include "tables/ConfigTable.hpp"

namespace tables {

/// All tables of the game, as the game and its server read them: `tables.Of<VehicleConfig>().GetConfigByID(1001)`
class TableSet {
 public:
  template <class Row>
  const ConfigTable<Row>& Of() const {
    return std::get<ConfigTable<Row>>(tables_);
  }

  /// Calls `visit(table)` with each table, in the order in which they load.
  template <class Visitor>
  void ForEach(Visitor visit) {
    std::apply([&](auto&... table) { (visit(table), ...); }, tables_);
  }
  template <class Visitor>
  void ForEach(Visitor visit) const {
    std::apply([&](const auto&... table) { (visit(table), ...); }, tables_);
  }

 private:
  template <class... Rows>
  using Tables = std::tuple<ConfigTable<Rows>...>;

  Tables<records::AchievementConfig, records::AdsMissionConfig, records::AppCommonConfig, records::ChapterConfig,
         records::CheckInConfig, records::CheckInCommonConfig, records::ConsumeModuleConfig, records::GradeConfig,
         records::ItemConfig, records::LanguageCommonConfig, records::LevelMapConfig, records::LoginGiftConfig,
         records::ModuleEntryConfig, records::NickNameConfig, records::NoticeConfig, records::OutOfPropertyConfig,
         records::PopupPanelConfig, records::RaceEventConfig, records::RandomBoxConfig, records::SceneConfig,
         records::ShareConfig, records::SpinConfig, records::SpinBetConfig, records::StoreConfig,
         records::VehicleConfig, records::VehicleCustomConfig, records::PaintingConfig,
         records::VehiclePerformanceConfig, records::VehicleUpgradeConfig>
      tables_;
};

}  // namespace tables
