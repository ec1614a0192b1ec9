#pragma once
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/CellList.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"

namespace gameplay {

/// A screen over the garage scene. At every opening it frames the car and refreshes; it also refreshes when the player
/// record is replaced after a lost link.
class GaragePanel : public framework::PanelBase {
 public:
  GaragePanel(framework::UIModuleBase& module, const GarageView& view) : PanelBase(module, {}), view_(view) {}
  void RegisterListener() override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override;
  void RefreshPanel(const MessageParams& parameters) final;

 protected:
  using MessageID = framework::PanelMessageID;

  static const records::VehicleConfig* SelectedCar() { return VehicleListModel::Instance().CurrentVehicleConfig; }
  /// Only called while the panel is open and a car is selected.
  virtual void Refresh(const records::VehicleConfig& /*car*/) {}
  void GoTo(std::string_view openMessage);  ///< closes this screen and opens another

  /// Fills a strip of cells whose ends line up with the screen's content.
  template <class Cell, class Fill>
  static void ShowStrip(framework::CellList<Cell>& cells, engine::LoopScrollRect& strip, size_t count, Fill fill,
                        int firstIndex = 0) {
    PadStrip(strip);
    cells.Show(strip, count, std::move(fill), firstIndex);
  }
  /// The first cell to show so that the one at `index` is in view.
  static int FirstCellShowing(ptrdiff_t index, size_t count, int cellsInView);

 private:
  static void PadStrip(engine::LoopScrollRect& strip);

  GarageView view_;
  bool wasOpened_ = false;
};

}  // namespace gameplay
