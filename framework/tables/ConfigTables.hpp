/*
 * Gives typed access to the data tables. Each alias below binds a record type to
 * ConfigModelSingleton, whose Instance() looks up that type's table in the one shared set. The
 * aliases hold no data of their own, so there is nothing to create or to refresh after a load.
 * Code that asks before the first load gets an empty table instead of an error, and has to be
 * ready for a row that isn't there.
 */
#pragma once
#include "tables/TableSet.hpp"

namespace framework {

/// The game's data tables; empty until loaded. A reload refills the same tables, and pointers to earlier rows stay
/// valid.
const tables::TableSet& ConfigTables();
// Replaces all tables in one step; a single table can't be exchanged. The earlier set is retired
// instead of destroyed, so each reload adds to the memory in use.
void SetConfigTables(tables::TableSet loaded);

/// One table: `VehicleConfigModel::Instance().GetConfigByID(1001)`
template <class Row>
struct ConfigModelSingleton {
  // The row type selects the table: VehicleConfigModel::Instance() is
  // ConfigTables().Of<records::VehicleConfig>(). The reference may be kept across a reload and
  // then shows the new rows.
  static const tables::ConfigTable<Row>& Instance() { return ConfigTables().Of<Row>(); }
};

using AchievementConfigModel = ConfigModelSingleton<records::AchievementConfig>;
using AdsMissionConfigModel = ConfigModelSingleton<records::AdsMissionConfig>;
using AppCommonConfigModel = ConfigModelSingleton<records::AppCommonConfig>;
using ChapterConfigModel = ConfigModelSingleton<records::ChapterConfig>;
using CheckInConfigModel = ConfigModelSingleton<records::CheckInConfig>;
using CheckInCommonConfigModel = ConfigModelSingleton<records::CheckInCommonConfig>;
using ConsumeModuleConfigModel = ConfigModelSingleton<records::ConsumeModuleConfig>;
using GradeConfigModel = ConfigModelSingleton<records::GradeConfig>;
using ItemConfigModel = ConfigModelSingleton<records::ItemConfig>;
using LanguageCommonConfigModel = ConfigModelSingleton<records::LanguageCommonConfig>;
using LevelMapConfigModel = ConfigModelSingleton<records::LevelMapConfig>;
using LoginGiftConfigModel = ConfigModelSingleton<records::LoginGiftConfig>;
using ModuleEntryConfigModel = ConfigModelSingleton<records::ModuleEntryConfig>;
using NickNameConfigModel = ConfigModelSingleton<records::NickNameConfig>;
using NoticeConfigModel = ConfigModelSingleton<records::NoticeConfig>;
using OutOfPropertyConfigModel = ConfigModelSingleton<records::OutOfPropertyConfig>;
using PaintingConfigModel = ConfigModelSingleton<records::PaintingConfig>;
using PopupPanelConfigModel = ConfigModelSingleton<records::PopupPanelConfig>;
using RaceEventConfigModel = ConfigModelSingleton<records::RaceEventConfig>;
using RandomBoxConfigModel = ConfigModelSingleton<records::RandomBoxConfig>;
using SceneConfigModel = ConfigModelSingleton<records::SceneConfig>;
using ShareConfigModel = ConfigModelSingleton<records::ShareConfig>;
using SpinConfigModel = ConfigModelSingleton<records::SpinConfig>;
using SpinBetConfigModel = ConfigModelSingleton<records::SpinBetConfig>;
using StoreConfigModel = ConfigModelSingleton<records::StoreConfig>;
using VehicleConfigModel = ConfigModelSingleton<records::VehicleConfig>;
using VehicleCustomConfigModel = ConfigModelSingleton<records::VehicleCustomConfig>;
using VehiclePerformanceConfigModel = ConfigModelSingleton<records::VehiclePerformanceConfig>;
using VehicleUpgradeConfigModel = ConfigModelSingleton<records::VehicleUpgradeConfig>;

}  // namespace framework
