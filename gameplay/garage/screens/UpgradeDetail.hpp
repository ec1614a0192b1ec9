#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/garage/screens/GaragePanel.hpp"

namespace gameplay {

class UpgradeDetailItem : public framework::EntityBase {
 public:
  UpgradeDetailItem() : EntityBase(framework::PrefabPathConst::UpgradeDetailItem) {}
  void Show(const records::VehicleUpgradeConfig& part);

 private:
  Bound<engine::Button> selectButton_{this, "Select_Button"};
  Bound<engine::Text> descText_{this, "Select_Button/Desc_Text"};
  Bound<engine::Image> iconImage_{this, "Select_Button/Icon_Image"};
  Bound<engine::Object> usingMark_{this, "Select_Button/Using_Image"};
  Bound<engine::Object> ownedMark_{this, "Select_Button/Owned_Image"};
  Bound<engine::Object> selectedMark_{this, "Select_Button/Selected_Image"};
};

/// The parts of one kind for a car: compares the selected one with the stock part, and buys and installs it.
class UpgradeDetailPanel : public GaragePanel {
 public:
  explicit UpgradeDetailPanel(framework::UIModuleBase& module) : GaragePanel(module, {GarageView::BesidePanel}) {}
  void Awake() override;

 private:
  void Refresh(const records::VehicleConfig& car) override;
  void RefreshPerformanceInfo(const records::VehicleUpgradeConfig& part);

  framework::CellList<UpgradeDetailItem> cells_;
  framework::EntityRef<CommonConsumeButton> consumeButton_;
  framework::EntityRef<CommonConsumeButton> consumeTicketButton_;

#define ACTIONS "BottomWindow/VehicleModifyButtons_Transform"
#define GROUP(kind) "RightWindow/OperationWindow/Display/" kind "Info_VerticalLayoutGroup"
#define ENGINE_TEXT(name) {this, GROUP("Engine") "/" name "/" name "_Text"}
#define SCORE_TEXT(kind, name) \
  { this, GROUP(kind) "/" name "/" name "Value_Text" }
  Bound<engine::LoopScrollRect> strip_{this, "BottomWindow/ItemRoot/Item_LoopHorizontalScrollRect"};
  Bound<engine::Object> actionRoot_{this, ACTIONS};
  Bound<engine::Object> priceRoot_{this, ACTIONS "/ConsumeButtonRoot_Transform"};
  Bound<engine::Object> ticketRoot_{this, ACTIONS "/ConsumeTicketButtonRoot_Transform"};
  Bound<engine::Button> installButton_{this, ACTIONS "/Install_Button"};
  Bound<engine::Text> titleText_{this, "RightWindow/OperationWindow/InfoTitle_Text"};
  Bound<engine::Object> installedMark_{this, "RightWindow/OperationWindow/Installed_Text"};
  Bound<engine::Object> ownedMark_{this, "RightWindow/OperationWindow/Owned_Text"};
  Bound<engine::Object> engineGroup_{this, GROUP("Engine")};
  Bound<engine::Object> transmissionGroup_{this, GROUP("Transmission")};
  Bound<engine::Object> brakeGroup_{this, GROUP("Brake")};
  Bound<engine::Object> nosGroup_{this, GROUP("NOS")};
  Bound<engine::Text> engineType_ ENGINE_TEXT("EngineType");
  Bound<engine::Text> cylinderVolume_ ENGINE_TEXT("CylinderVolume");
  Bound<engine::Text> horsePower_ ENGINE_TEXT("HorsePower");
  Bound<engine::Text> rpm_ ENGINE_TEXT("RPM");
  Bound<engine::Text> shiftSpeed_ SCORE_TEXT("Transmission", "ShiftSpeed");
  Bound<engine::Text> accuracy_ SCORE_TEXT("Transmission", "Accuracy");
  Bound<engine::Text> responseTime_ SCORE_TEXT("Transmission", "ResponseTime");
  Bound<engine::Text> stoppingPower_ SCORE_TEXT("Brake", "StoppingPower");
  Bound<engine::Text> durability_ SCORE_TEXT("Brake", "Durability");
  Bound<engine::Text> handling_ SCORE_TEXT("Brake", "Handling");
  Bound<engine::Text> powerBoost_ SCORE_TEXT("NOS", "PowerBoost");
  Bound<engine::Text> capacity_ SCORE_TEXT("NOS", "Capacity");
  Bound<engine::Text> refillTime_ SCORE_TEXT("NOS", "RefillTime");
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
