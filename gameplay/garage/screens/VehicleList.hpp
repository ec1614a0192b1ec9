/*
 * Declares the car list screen: its strip cells, its rating bars, the panel that owns both, and
 * the module that guards its opening. The panel keeps what Awake creates and redraws it whenever
 * Refresh is given a car. Three button groups are bound side by side, and the type of the list
 * decides which one is active, so one layout serves the garage, the auto show and the choice of a
 * race car.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/garage/screens/GaragePanel.hpp"

namespace gameplay {

// One car in the strip. It holds no car of its own: Show sets the picture, outlines and tag, and
// hands the car to the click handler.
class VehicleListItem : public framework::EntityBase {
 public:
  void Show(const records::VehicleConfig& car);

 private:
  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Image> vehicleImage{this, "Select_Button/MaskImage/Vehicle_Image"};
  Bound<engine::Object> selectedOutline{this, "Select_Button/SelectedOutline_Image"};
  Bound<engine::Object> notSelectedOutline{this, "Select_Button/NotSelectedOutline_Image"};
  Bound<engine::Object> ownedTag{this, "Select_Button/Owned_Image"};
};

/// One rating as a bar: the stock score, and in green what the installed parts add.
class PerformanceInfoItem : public framework::EntityBase {
 public:
  void Show(const records::VehicleConfig& car, PerformanceInfoType type);

 private:
  Bound<engine::Text> titleText{this, "Title_Text"};
  // Filled from the score with upgrades, while the other bar takes the score without them; what
  // sticks out beyond that one is the gain.
  Bound<engine::Image> boostedFill{this, "Progress/BoostedFill_Image"};
  Bound<engine::Image> fill{this, "Progress/Fill_Image"};
};

/// The garage's main screen: a strip of cars, the selected one's ratings, and the actions of the list's type.
class VehicleListPanel : public GaragePanel {
 public:
  explicit VehicleListPanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::BesidePanel}) {}
  void Awake() override;

 private:
  // Splits into the two methods below, then redraws the cells and the car in the scene, so the
  // whole screen follows a single selection.
  void Refresh(const records::VehicleConfig& car) override;
  void RefreshPerformanceInfo(const records::VehicleConfig& car);
  void RefreshButtons(const records::VehicleConfig& car);
  // The message is sent at once, before the call returns, so a view of the text is enough.
  void OpenSubScreen(std::string_view openMessage);
  void OnZoomClick();

  framework::CellList<VehicleListItem> cells_;
  std::vector<framework::EntityRef<PerformanceInfoItem>> infoItems_;  ///< by PerformanceInfoType
  // Created in Awake for the selected car; RefreshButtons gives it the new car's id, or it would
  // go on offering the former one.
  framework::EntityRef<CommonConsumeButton> consumeButton_;

// Path prefixes, joined to the literals after them by the compiler. This one ends in a slash and
// AUTO_SHOW doesn't, so paths below AUTO_SHOW begin with one.
#define TOP_INFO "RightWindow/PerformanceInfo/TopInfo/"
#define AUTO_SHOW "RightWindow/AutoShowButtonRoot_Transform"
  Bound<engine::Text> brandText{this, "LeftWindow/Brand_Text"};
  Bound<engine::Text> nameText{this, "LeftWindow/Name_Text"};
  Bound<engine::Button> zoomButton{this, "LeftWindow/LeftButtonRoot_Transform/Zoom_Button"};
  Bound<engine::Object> infoItemRoot{this, "RightWindow/PerformanceInfo/PerformanceItemRoot_Transform"};
  Bound<engine::Text> driveFormText{this, TOP_INFO "DriveForm_Text"};
  // Parent of the drive mode icons, whose names must match the drive mode's text.
  Bound<engine::Object> driveFormIcons{this, TOP_INFO "DriveFormIcon"};
  Bound<engine::Image> classPlate{this, TOP_INFO "PerformancePoint/ClassPlate_Image"};
  Bound<engine::Text> classText{this, TOP_INFO "PerformancePoint/VehicleClass_Text"};
  Bound<engine::Text> scoreText{this, TOP_INFO "PerformancePoint/PerformanceScore_Text"};
  // This root, autoShowRoot and selectRoot take turns: each is active for one list type.
  Bound<engine::Object> garageRoot{this, "RightWindow/GarageButtonRoot_Transform"};
  Bound<engine::Button> upgradeButton{this, "RightWindow/GarageButtonRoot_Transform/Upgrade_Button"};
  Bound<engine::Button> customizationButton{this, "RightWindow/GarageButtonRoot_Transform/Customization_Button"};
  Bound<engine::Object> autoShowRoot{this, AUTO_SHOW};
  Bound<engine::Object> priceRoot{this, AUTO_SHOW "/AutoShowConsumeButtonRoot_Transform"};
  Bound<engine::Object> ownedRoot{this, AUTO_SHOW "/AutoShowOwnedRoot_Transform"};
  Bound<engine::Object> selectRoot{this, "RightWindow/SelectCarButtonRoot_Transform"};
  Bound<engine::Button> selectButton{this, "RightWindow/SelectCarButtonRoot_Transform/SelectCar_Button"};
  Bound<engine::LoopScrollRect> strip{this, "BottomWindow/Item_LoopHorizontalScrollRect"};
#undef AUTO_SHOW
#undef TOP_INFO
};

class VehicleListModule : public framework::PanelModule<VehicleListPanel> {
 public:
  // Asks for the property bar before opening the list, and does neither without a selected car.
  void OpenPanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
