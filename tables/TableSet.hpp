#pragma once
#include <memory>

#include "records/Tables.pb.h"
#include "tables/ConfigTable.hpp"

/// The list of tables, in the order in which they load.
#define TABLES(TABLE)             \
  TABLE(AchievementConfig)        \
  TABLE(AdsMissionConfig)         \
  TABLE(AppCommonConfig)          \
  TABLE(ChapterConfig)            \
  TABLE(CheckInConfig)            \
  TABLE(CheckInCommonConfig)      \
  TABLE(ConsumeModuleConfig)      \
  TABLE(GradeConfig)              \
  TABLE(ItemConfig)               \
  TABLE(LanguageCommonConfig)     \
  TABLE(LevelMapConfig)           \
  TABLE(LoginGiftConfig)          \
  TABLE(ModuleEntryConfig)        \
  TABLE(NickNameConfig)           \
  TABLE(NoticeConfig)             \
  TABLE(OutOfPropertyConfig)      \
  TABLE(PopupPanelConfig)         \
  TABLE(RaceEventConfig)          \
  TABLE(RandomBoxConfig)          \
  TABLE(SceneConfig)              \
  TABLE(ShareConfig)              \
  TABLE(SpinConfig)               \
  TABLE(SpinBetConfig)            \
  TABLE(StoreConfig)              \
  TABLE(VehicleConfig)            \
  TABLE(VehicleCustomConfig)      \
  TABLE(PaintingConfig)           \
  TABLE(VehiclePerformanceConfig) \
  TABLE(VehicleUpgradeConfig)

namespace tables {

/// All tables of the game, as the game and its server read them: `tables.Of<VehicleConfig>().GetConfigByID(1001)`
///
/// The tables are hidden in the source file, so that a file that reads one needn't compile all.
class TableSet {
 public:
  TableSet();
  TableSet(TableSet&& other) noexcept;
  TableSet& operator=(TableSet&& other) noexcept;  ///< replaces the rows; references to the tables stay valid
  ~TableSet();

  template <class Row>
  const ConfigTable<Row>& Of() const;
  template <class Row>
  ConfigTable<Row>& Of();

  /// Calls `visit(table)` with each table, in the order in which they load.
  template <class Visitor>
  void ForEach(Visitor visit);
  template <class Visitor>
  void ForEach(Visitor visit) const;

 private:
  struct Tables;
  std::unique_ptr<Tables> tables_;
};

#define DECLARE_ACCESS(Row)                              \
  template <>                                            \
  const ConfigTable<records::Row>& TableSet::Of() const; \
  template <>                                            \
  ConfigTable<records::Row>& TableSet::Of();
TABLES(DECLARE_ACCESS)
#undef DECLARE_ACCESS

#define VISIT(Row) visit(Of<records::Row>());
template <class Visitor>
void TableSet::ForEach(Visitor visit) {
  TABLES(VISIT)
}
template <class Visitor>
void TableSet::ForEach(Visitor visit) const {
  TABLES(VISIT)
}
#undef VISIT

}  // namespace tables
