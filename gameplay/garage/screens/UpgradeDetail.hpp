/*
 * Declares the screen for choosing a part of one upgrade type, with its strip cells and the module
 * that opens it. The module lets the panel open only with a part selected; the panel then fills a
 * recycling strip with items and keeps two pay buttons whose target follows the selection. The
 * widgets are bound by path, and short-lived macros build the repeated parts of those paths.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/garage/screens/GaragePanel.hpp"

namespace gameplay {

// One cell of the strip. Show sets every mark anew on each call, so nothing remains from a part
// the cell showed before.
class UpgradeDetailItem : public framework::EntityBase {
 public:
  void Show(const records::VehicleUpgradeConfig& part);

 private:
  Bound<engine::Button> selectButton{this, "Select_Button"};
  Bound<engine::Text> descText{this, "Select_Button/Desc_Text"};
  Bound<engine::Image> iconImage{this, "Select_Button/Icon_Image"};
  Bound<engine::Object> usingMark{this, "Select_Button/Using_Image"};
  Bound<engine::Object> ownedMark{this, "Select_Button/Owned_Image"};
  Bound<engine::Object> selectedMark{this, "Select_Button/Selected_Image"};
};

/// The parts of one kind for a car: compares the selected one with the stock part, and buys and installs it.
class UpgradeDetailPanel : public GaragePanel {
 public:
  explicit UpgradeDetailPanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::BesidePanel}) {}
  void Awake() override;

 private:
  // Does nothing while no part is selected. The car argument is unused, since the part itself
  // names its vehicle.
  void Refresh(const records::VehicleConfig& car) override;
  void RefreshPerformanceInfo(const records::VehicleUpgradeConfig& part);

  framework::CellList<UpgradeDetailItem> cells_;
  // Made in Awake, one under priceRoot and one under ticketRoot; Refresh uses both without a null
  // check, so Awake has to come first.
  framework::EntityRef<CommonConsumeButton> consumeButton_;
  framework::EntityRef<CommonConsumeButton> consumeTicketButton_;

#define ACTIONS "BottomWindow/VehicleModifyButtons_Transform"
// The arguments must be string literals, as the path is joined by the compiler. GROUP("NOS") ends
// in "Display/NOSInfo_VerticalLayoutGroup".
#define GROUP(kind) "RightWindow/OperationWindow/Display/" kind "Info_VerticalLayoutGroup"
// Names the row and its text alike: "RPM" gives "RPM/RPM_Text" below the engine group.
#define ENGINE_TEXT(name) {this, GROUP("Engine") "/" name "/" name "_Text"}
// Differs from the engine rows in the ending: "Capacity" gives "Capacity/CapacityValue_Text" below
// the given group.
#define SCORE_TEXT(kind, name) \
  { this, GROUP(kind) "/" name "/" name "Value_Text" }
  Bound<engine::LoopScrollRect> strip{this, "BottomWindow/ItemRoot/Item_LoopHorizontalScrollRect"};
  // Parent of the install, price and ticket widgets, so hiding it hides all three whatever their
  // own state.
  Bound<engine::Object> actionRoot{this, ACTIONS};
  Bound<engine::Object> priceRoot{this, ACTIONS "/ConsumeButtonRoot_Transform"};
  Bound<engine::Object> ticketRoot{this, ACTIONS "/ConsumeTicketButtonRoot_Transform"};
  Bound<engine::Button> installButton{this, ACTIONS "/Install_Button"};
  Bound<engine::Text> titleText{this, "RightWindow/OperationWindow/InfoTitle_Text"};
  Bound<engine::Object> installedMark{this, "RightWindow/OperationWindow/Installed_Text"};
  Bound<engine::Object> ownedMark{this, "RightWindow/OperationWindow/Owned_Text"};
  // At most one of these four groups is active at a time, chosen by the part's upgrade type.
  Bound<engine::Object> engineGroup{this, GROUP("Engine")};
  Bound<engine::Object> transmissionGroup{this, GROUP("Transmission")};
  Bound<engine::Object> brakeGroup{this, GROUP("Brake")};
  Bound<engine::Object> nosGroup{this, GROUP("NOS")};
  Bound<engine::Text> engineType ENGINE_TEXT("EngineType");
  Bound<engine::Text> cylinderVolume ENGINE_TEXT("CylinderVolume");
  Bound<engine::Text> horsePower ENGINE_TEXT("HorsePower");
  Bound<engine::Text> rpm ENGINE_TEXT("RPM");
  Bound<engine::Text> shiftSpeed SCORE_TEXT("Transmission", "ShiftSpeed");
  Bound<engine::Text> accuracy SCORE_TEXT("Transmission", "Accuracy");
  Bound<engine::Text> responseTime SCORE_TEXT("Transmission", "ResponseTime");
  Bound<engine::Text> stoppingPower SCORE_TEXT("Brake", "StoppingPower");
  Bound<engine::Text> durability SCORE_TEXT("Brake", "Durability");
  Bound<engine::Text> handling SCORE_TEXT("Brake", "Handling");
  Bound<engine::Text> powerBoost SCORE_TEXT("NOS", "PowerBoost");
  Bound<engine::Text> capacity SCORE_TEXT("NOS", "Capacity");
  Bound<engine::Text> refillTime SCORE_TEXT("NOS", "RefillTime");
#undef SCORE_TEXT
#undef ENGINE_TEXT
#undef GROUP
#undef ACTIONS
};

class UpgradeDetailModule : public framework::PanelModule<UpgradeDetailPanel> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;  ///< only with a part selected
};

}  // namespace gameplay
