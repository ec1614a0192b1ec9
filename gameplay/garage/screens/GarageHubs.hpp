#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/garage/screens/GaragePanel.hpp"

/// The garage's screens that only lead on to others.
namespace gameplay {

/// The main menu's Vehicles tab: enters the garage with the player's cars, or with all cars.
class VehiclesPanel : public framework::PanelBase {
 public:
  explicit VehiclesPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;

 private:
  void EnterGarage(VehicleListType type);

#define CONTENT "Scroll View/Viewport/Content_VerticalLayoutGroup"
#define TILES CONTENT "/FirstLine_HorizontalLayout/"
  Bound<engine::Element> content{this, CONTENT};
  Bound<engine::Button> garageButton{this, TILES "Garage_Button"};
  Bound<engine::Image> garageCar{this, TILES "Garage_Button/Car_Image"};
  Bound<engine::Text> garageNote{this, TILES "Garage_Button/Note_Text"};
  Bound<engine::Button> autoShowButton{this, TILES "AutoShow_Button"};
  Bound<engine::Text> autoShowNote{this, TILES "AutoShow_Button/Note_Text"};
#undef TILES
#undef CONTENT
};
class VehiclesModule : public framework::PanelModule<VehiclesPanel> {};

/// The zoom view: nothing but the car and a back button.
class VehicleCapturePanel : public GaragePanel {
 public:
  explicit VehicleCapturePanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::CloseUp}) {}
  void Awake() override;
};
class VehicleCaptureModule : public framework::PanelModule<VehicleCapturePanel> {};

#define HUB_BUTTON(name) \
  { this, "BottomWindow/ButtonRoot_GridLayoutGroup/" name "_Button" }

class VehicleUpgradePanel : public GaragePanel {
 public:
  explicit VehicleUpgradePanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::AboveCells}) {}
  void Awake() override;

 private:
  Bound<engine::Button> engineButton HUB_BUTTON("Engine");
  Bound<engine::Button> transmissionButton HUB_BUTTON("Transmission");
  Bound<engine::Button> brakeButton HUB_BUTTON("Brake");
  Bound<engine::Button> nosButton HUB_BUTTON("NOS");
};
class VehicleUpgradeModule : public framework::PanelModule<VehicleUpgradePanel> {};

class VehicleCustomizationPanel : public GaragePanel {
 public:
  explicit VehicleCustomizationPanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::AboveCells}) {}
  void Awake() override;

 private:
  Bound<engine::Button> paintingButton HUB_BUTTON("Painting");
  Bound<engine::Button> plateButton HUB_BUTTON("LisencePlate");
  Bound<engine::Button> suspensionButton HUB_BUTTON("Suspension");
  Bound<engine::Button> camberButton HUB_BUTTON("Camber");
  Bound<engine::Button> rimSizeButton HUB_BUTTON("RimSize");
};
class VehicleCustomizationModule : public framework::PanelModule<VehicleCustomizationPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;  ///< discards unsaved slider values
};

#undef HUB_BUTTON

/// Names the car of the new-car scene.
class GetNewCarPanel : public framework::PanelBase {
 public:
  explicit GetNewCarPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;

 private:
  Bound<engine::Text> brandText{this, "BottomWindow/Brand_Text"};
  Bound<engine::Text> nameText{this, "BottomWindow/Name_Text"};
  Bound<engine::Button> continueButton{
      this, "BottomWindow/MainButton_HorizontalLayoutGroup/Right_VerticalLayoutGroup/Continue_Button"};
};
class GetNewCarModule : public framework::PanelModule<GetNewCarPanel> {};

}  // namespace gameplay
