/*
 * Runs one screen in three roles, chosen by the list type: the player's garage, the auto show and
 * the choice of a car for a race. VehicleListModel holds the cars and the selection; a cell's
 * click changes the selection there, and Refresh redraws the names, ratings, buttons, strip and
 * the car in the scene from it. Awake builds the parts that stay, such as the strip, rating bars
 * and purchase button, and Refresh relies on them. The module opens the panel only if a car is
 * selected.
 */
#include "gameplay/garage/screens/VehicleList.hpp"

#include "engine/core/Text.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/economy/widgets/Theme.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

namespace {

// Passed to FirstCellShowing, which picks the strip's starting cell so that the selected car is in
// view.
constexpr int kCarsInView = 5;

std::string ListTitle(VehicleListType type) {
  if (type == VehicleListType::Garage) return "GARAGE";
  if (type == VehicleListType::AutoShow) return "AUTO SHOW";
  // Only the choice of a car for a race gets this far. An event that fixes the vehicle reads as a
  // test drive; no event, or a vehicle id of 0, gives the general title.
  const records::RaceEventConfig* event = RaceEventModel::Instance().CurrentSelectedRaceEventConfig;
  return event && event->specificvehicleid() != 0 ? "TEST DRIVE" : "SELECT VEHICLE";
}

// The result is both the label and the end of a theme key, so a new abbreviation also needs a
// "class" colour under that name. Classes without a case of their own share "P".
std::string ClassAbbreviation(const records::VehicleConfig& car) {
  switch (static_cast<records::VehicleClass>(car.vehicleclass())) {
    case records::VehicleClass::Sport: return "S";
    case records::VehicleClass::SuperCar: return "SS";
    case records::VehicleClass::HyperCar: return "HS";
    case records::VehicleClass::F1: return "F";
    default: return "P";
  }
}

void OnVehiclePurchaseSuccess() {
  framework::PopupMessageManager::Instance().ShowTip("Purchase Success");
  // Ownership has just changed, and the refresh lets the owned mark take the place of the price.
  framework::Send(framework::PanelMessageID::VehicleListPanel_Refresh);
}

void StartRaceWithSelectedCar() {
  if (RaceManager::Instance().IsStarting()) return;  // another car would race than the server was told
  // The driving car has to be set before the race starts, as StartAndEnterRace is given no car.
  RaceSceneModel::Instance().SetDrivingVehicleConfig(VehicleListModel::Instance().CurrentVehicleConfig);
  RaceManager::Instance().StartAndEnterRace();
}

}  // namespace

void VehicleListItem::Show(const records::VehicleConfig& car) {
  const VehicleListModel& list = VehicleListModel::Instance();
  gameObject->name = "VehicleListItem_" + std::to_string(car.id());
  vehicleImage->picture = VehicleListModel::GetVehiclePreviewSprite(car);
  // Selection goes by address, so the car must be the same record the model points to. The two
  // outlines are exact opposites.
  selectedOutline->SetActive(&car == list.CurrentVehicleConfig);
  notSelectedOutline->SetActive(&car != list.CurrentVehicleConfig);
  // The tag appears in the auto show only, the one list where owning a car decides whether it can
  // be bought.
  ownedTag->SetActive(list.CurrentListType == VehicleListType::AutoShow && VehicleListModel::HasOwnVehicle(car.id()));
  OnClick(selectButton, [&car] { VehicleListModel::Instance().SelectVehicle(car); });
}

void PerformanceInfoItem::Show(const records::VehicleConfig& car, PerformanceInfoType type) {
  // Turns a score into the 0 to 1 share of a bar. With a maximum of 10, say, a stock score of 6
  // and an upgraded one of 7.5 fill 0.6 and 0.75, so 0.15 of the bar shows as gain.
  const auto fraction = [&](bool includeUpgraded) {
    return VehicleUpgradeModel::GetPerformanceScore(car, type, includeUpgraded) /
           VehicleUpgradeModel::kMaxPerformanceScore;
  };
  titleText->text = VehicleListModel::GetPerformanceInfoTitle(type);
  fill->fillAmount = fraction(false);
  boostedFill->fillAmount = fraction(true);
}

void VehicleListPanel::Awake() {
  const VehicleListModel& list = VehicleListModel::Instance();
  CommonBackButton::Create(*gameObject, ListTitle(list.CurrentListType), [this] {
    if (RaceManager::Instance().IsStarting()) return;  // the answer is about to load the track
    // Leaving comes first: it notifies the scene's components and runs the exit callback, and then
    // the panel closes.
    GarageSceneSystem::Instance().LeaveGarage();
    Module.ClosePanel({});
  });
  OnClick(zoomButton, [this] { OnZoomClick(); });
  OnClick(customizationButton, [this] { OpenSubScreen(MessageID::VehicleCustomizationPanel_Open); });
  OnClick(upgradeButton, [this] {
    // The model must know the car before the upgrade screen opens, since the message carries no
    // car.
    VehicleUpgradeModel::Instance().SetUpgradeVehicleConfig(SelectedCar());
    OpenSubScreen(MessageID::VehicleUpgradePanel_Open);
  });
  OnClick(selectButton, StartRaceWithSelectedCar);

  const std::vector<const records::VehicleConfig*> cars = list.AllConfigList;
  // The index of the selected car, for example 3 for the fourth; a car that isn't in the list
  // gives cars.size().
  const ptrdiff_t selected = std::ranges::find(cars, SelectedCar()) - cars.begin();
  // The cells work from a copy of the pointer list, which stays valid after Awake returns.
  ShowStrip(
      cells_, *strip, cars.size(), [cars](VehicleListItem& cell, int index) { cell.Show(*cars[index]); },
      FirstCellShowing(selected, cars.size(), kCarsInView));
  // Adds only the bars still lacking, one for each rating type, in the order of
  // kPerformanceInfoTypes that RefreshPerformanceInfo indexes by.
  while (infoItems_.size() < std::size(kPerformanceInfoTypes))
    infoItems_.push_back(framework::MakeEntity<PerformanceInfoItem>(*infoItemRoot));
  consumeButton_ = framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
      priceRoot.Get(), records::ConsumeModuleType::VehiclePurchase, SelectedCar()->id(),
      Callback(OnVehiclePurchaseSuccess));
}

void VehicleListPanel::OpenSubScreen(std::string_view openMessage) {
  // Hides the list instead of closing it, unlike the zoom button, which closes it.
  Module.HidePanel({});
  framework::Send(openMessage);
}

void VehicleListPanel::OnZoomClick() {
  Module.ClosePanel({});
  // The property bar goes too; VehicleListModule::OpenPanel asks for it again when the list is
  // next opened.
  framework::Send(MessageID::PropertyPanel_Close);
  framework::Send(MessageID::VehicleCapturePanel_Open);
}

void VehicleListPanel::Refresh(const records::VehicleConfig& car) {
  brandText->text = car.brandname();
  nameText->text = car.carname();
  RefreshPerformanceInfo(car);
  RefreshButtons(car);
  cells_.Refresh();
  GarageSceneSystem::Instance().RefreshEntity();
}

void VehicleListPanel::RefreshPerformanceInfo(const records::VehicleConfig& car) {
  const auto* performance = framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car.id());
  driveFormText->text = performance ? records::NameOf(static_cast<records::DriveMode>(performance->drivemode())) : "";
  // Icons are found by name: each child is active only if it is called after the drive mode's text
  // plus "_Image". The text must therefore be set first.
  for (const auto& icon : driveFormIcons->Children()) icon->SetActive(icon->name == driveFormText->text + "_Image");
  classText->text = ClassAbbreviation(car);
  // Class "SS" looks up the theme colour "classSS".
  classPlate->color = ThemeValue<engine::Color>("class" + classText->text);
  // In the auto show the score is that of the stock car; the other lists count installed parts.
  // The bars below show both values in every list.
  const bool includeUpgraded = VehicleListModel::Instance().CurrentListType != VehicleListType::AutoShow;
  scoreText->text = engine::FormatFixed(VehicleUpgradeModel::GetVehiclePerformanceScore(car, includeUpgraded), 0);
  for (size_t i = 0; i < infoItems_.size(); ++i) infoItems_[i]->Show(car, kPerformanceInfoTypes[i]);
}

void VehicleListPanel::RefreshButtons(const records::VehicleConfig& car) {
  const VehicleListType type = VehicleListModel::Instance().CurrentListType;
  garageRoot->SetActive(type == VehicleListType::Garage);
  autoShowRoot->SetActive(type == VehicleListType::AutoShow);
  selectRoot->SetActive(type == VehicleListType::SelectVehicle);
  customizationButton->GetObject().SetActive(car.vehicleclass() != static_cast<int>(records::VehicleClass::F1));
  consumeButton_->UpdateAssociatedConfigID(car.id());
  const bool isOwned = VehicleListModel::HasOwnVehicle(car.id());
  // Set for every list type, yet seen only in the auto show, because both roots lie under
  // autoShowRoot.
  priceRoot->SetActive(!isOwned);
  ownedRoot->SetActive(isOwned);
}

void VehicleListModule::OpenPanel(const framework::MessageParams& parameters) {
  // Awake dereferences the selected car for the purchase button, so without one neither the
  // property bar nor the panel is asked to open.
  if (!VehicleListModel::Instance().CurrentVehicleConfig) return;
  framework::Send(framework::PanelMessageID::PropertyPanel_Open);
  PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
