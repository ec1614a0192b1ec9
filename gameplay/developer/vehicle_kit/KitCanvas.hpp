#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/displays/DisplayCanvas.hpp"

namespace gameplay {

/// The vehicle kit's full driving overlay: controller choice, touch controls, tyre selector, and the panels for help,
/// telemetry and tuning, of which at most one is open. The game's tracks have only its bare base class.
class KitCanvas : public vehicle_view::DisplayCanvas {
 public:
  FIELDS_FROM(KitCanvas, vehicle_view::DisplayCanvas)

  void Start() override;
  void Frame() override;
  void MoveMarker(Control zone) override;
  void ToggleTireSelector(bool active) override;

  /// Opens that child of "Panels", or none for an empty name. The controller panel pauses the game.
  void OpenPanel(std::string_view name);
  void SelectController(vehicle_sim::QVC_Controller controller);
  void SelectMobileController(vehicle_sim::QVC_MobileController mode);
  void SelectTire(int tireType);

 private:
  void BindToolbar();
  void BindControllerPanel();
  void ChangeController();  ///< applies the choice stored in the kit's resources, and shows its touch controls
  void FillControllerPanel();
  void FillHelp();
  void PopulateTireSelector(vehicle_sim::QVC_Main& car);
  void UpdateGearboxSwitches(const vehicle_sim::QVC_Main& car) const;
  void ReleaseKeyFocus() const;

  engine::Asset<vehicle_sim::QVC_Resources> resources_;
  std::vector<vehicle_sim::QVC_MobileController> offeredModes_;
  std::string openPanel_;
  engine::Ref<vehicle_sim::QVC_Main> shownCar_;  ///< whose values the open panel shows
};

}  // namespace gameplay
