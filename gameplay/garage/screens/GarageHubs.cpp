#include "gameplay/garage/screens/GarageHubs.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

void VehiclesPanel::Awake() {
  OnClick(garageButton, [this] { EnterGarage(VehicleListType::Garage); });
  OnClick(autoShowButton, [this] { EnterGarage(VehicleListType::AutoShow); });
  content->pad.left = static_cast<float>(MainMenuModel::Instance().MainMenuLeftGap());
  content->pad.right = content->pad.left;
  autoShowButton->GetObject().SetActive(
      ModuleEntryModel::Instance().IsModuleEntryOpen(records::ModuleEntryType::AutoShow));

  const auto cars = [](size_t count) { return std::to_string(count) + (count == 1 ? " car" : " cars"); };
  const std::vector<const records::VehicleConfig*> owned = VehicleListModel::GetPlayerOwnedVehicleConfigList();
  const auto total = static_cast<size_t>(framework::VehicleConfigModel::Instance().Count());
  garageNote->text = cars(owned.size()) + " to upgrade and customize";
  autoShowNote->text = owned.size() < total ? cars(total - owned.size()) + " for sale" : "You own them all";
  if (!owned.empty()) garageCar->picture = VehicleListModel::GetVehiclePreviewSprite(*owned.back());
}

void VehiclesPanel::EnterGarage(VehicleListType type) {
  Module.ClosePanel({});
  framework::Send(framework::PanelMessageID::MainMenuPanel_Close);
  VehicleListModel::Instance().SetListType(type);
  GarageSceneSystem::Instance().EnterGarageScene({}, [] { GamePlaySceneSystem::Instance().EnterGamePlayScene(true); });
}

void VehicleCapturePanel::Awake() {
  CommonBackButton::Create(*gameObject, "", [this] { GoTo(MessageID::VehicleListPanel_Open); });
}

void VehicleUpgradePanel::Awake() {
  CommonBackButton::Create(*gameObject, "UPGRADE", [this] { GoTo(MessageID::VehicleListPanel_Open); });
  const auto listsParts = [this](const Bound<engine::Button>& button, records::UpgradeType type) {
    OnClick(button, [this, type] {
      VehicleUpgradeModel::Instance().SetUpgradeType(type);
      GoTo(MessageID::UpgradeDetailPanel_Open);
    });
  };
  listsParts(engineButton, records::UpgradeType::Engine);
  listsParts(transmissionButton, records::UpgradeType::Transmission);
  listsParts(brakeButton, records::UpgradeType::BrakeSystem);
  listsParts(nosButton, records::UpgradeType::NOS);
}

void VehicleCustomizationPanel::Awake() {
  CommonBackButton::Create(*gameObject, "CUSTOMIZATION", [this] { GoTo(MessageID::VehicleListPanel_Open); });
  OnClick(paintingButton, [this] { GoTo(MessageID::CustomPaintingPanel_Open); });
  OnClick(plateButton, [this] { GoTo(MessageID::CustomLicensePlatePanel_Open); });
  OnClick(suspensionButton, [this] { GoTo(MessageID::CustomSuspensionPanel_Open); });
  OnClick(camberButton, [this] { GoTo(MessageID::CustomCamberPanel_Open); });
  OnClick(rimSizeButton, [this] { GoTo(MessageID::CustomRimSizePanel_Open); });
}

void VehicleCustomizationModule::OpenPanel(const framework::MessageParams& parameters) {
  VehicleCustomModel::Instance().ResetChange();
  PanelModule::OpenPanel(parameters);
}

void GetNewCarPanel::Awake() {
  OnClick(continueButton, [this] { Module.OnCloseClick(); });
  if (const records::VehicleConfig* car = GetNewCarModel::Instance().NewCarConfig) {
    brandText->text = car->brandname();
    nameText->text = car->carname();
  }
}

}  // namespace gameplay
