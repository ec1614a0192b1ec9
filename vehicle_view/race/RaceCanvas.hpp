#pragma once
#include "vehicle_sim/race/QVAI_CanvasSceneManager.hpp"

namespace vehicle_view {

/// Race control's canvas. It lays out the ranking rows below the child "RankingHeader" of `ranking`.
class RaceCanvas : public vehicle_sim::QVAI_CanvasSceneManager {
 public:
  FIELDS_FROM(RaceCanvas, vehicle_sim::QVAI_CanvasSceneManager)

  void AfterFrame() override;  ///< keeps the scale of the game's UI, whose countdown stands beside the start lamps
  void OpenRanking(size_t cars) override;
  void ShowRanking(const std::vector<vehicle_sim::RankingLine>& lines) override;

 private:
  engine::Task ShowRankingEnumerator();

  engine::Ref<engine::Object> rankingHeader_;
  std::vector<engine::Ref<engine::Object>> rankingLines_;
};

}  // namespace vehicle_view
