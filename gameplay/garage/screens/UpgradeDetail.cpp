#include "gameplay/garage/screens/UpgradeDetail.hpp"

#include "engine/core/Text.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

using records::UpgradeType;

namespace {

std::string UpgradeTitle(UpgradeType type) {
  switch (type) {
    case UpgradeType::Engine: return "ENGINE";
    case UpgradeType::Transmission: return "TRANSMISSION";
    case UpgradeType::BrakeSystem: return "BRAKE SYSTEM";
    case UpgradeType::NOS: return "NITROUS SYSTEM";
  }
  return "";
}

void InstallSelectedPart() {
  VehicleUpgradeModel::Instance().InstallCurrentSelectedUpgrade();
}

}  // namespace

void UpgradeDetailItem::Show(const records::VehicleUpgradeConfig& part) {
  const bool isInstalled = VehicleUpgradeModel::IsUpgradeConfigInUse(part);
  gameObject->name = "UpgradeDetailItem_" + std::to_string(part.id());
  descText_->text = part.title();
  iconImage_->picture = VehicleUpgradeModel::GetUpgradeDetailIconSprite(part);
  iconImage_->SetNativeSize();
  selectedMark_->SetActive(&part == VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig);
  usingMark_->SetActive(isInstalled);
  ownedMark_->SetActive(!isInstalled && VehicleUpgradeModel::IsUpgradeConfigOwned(part));
  OnClick(selectButton_, [&part] { VehicleUpgradeModel::Instance().SelectUpgradeConfig(part); });
}

void UpgradeDetailPanel::Awake() {
  const VehicleUpgradeModel& model = VehicleUpgradeModel::Instance();
  CommonBackButton::Create(*gameObject, UpgradeTitle(model.CurrentUpgradeType),
                           [this] { GoTo(MessageID::VehicleUpgradePanel_Open); });
  OnClick(installButton_, InstallSelectedPart);
  const std::vector<const records::VehicleUpgradeConfig*> parts = model.CurrentUpgradeTypeConfigList;
  ShowStrip(cells_, *strip_, parts.size(), [parts](UpgradeDetailItem& cell, int index) { cell.Show(*parts[index]); });

  const auto createPayButton = [&](engine::Object& root, records::ConsumeModuleType type) {
    return framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
        &root, type, model.CurrentSelectedUpgradeConfig->id(), Callback(InstallSelectedPart));
  };
  consumeButton_ = createPayButton(*priceRoot_, records::ConsumeModuleType::VehicleUpgrade);
  consumeTicketButton_ = createPayButton(*ticketRoot_, records::ConsumeModuleType::VehicleUpgradeWithTicket);
}

void UpgradeDetailPanel::Refresh(const records::VehicleConfig& /*car*/) {
  const records::VehicleUpgradeConfig* part = VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig;
  if (!part) return;
  const bool isOwned = VehicleUpgradeModel::IsUpgradeConfigOwned(*part);
  const bool isInstalled = VehicleUpgradeModel::IsUpgradeConfigInUse(*part);
  cells_.Refresh();
  installedMark_->SetActive(isInstalled);
  ownedMark_->SetActive(isOwned && !isInstalled);
  consumeButton_->UpdateAssociatedConfigID(part->id());
  consumeTicketButton_->UpdateAssociatedConfigID(part->id());
  actionRoot_->SetActive(!isInstalled);
  installButton_->GetObject().SetActive(isOwned);
  priceRoot_->SetActive(!isOwned);
  ticketRoot_->SetActive(!isOwned);
  titleText_->text = part->title();
  RefreshPerformanceInfo(*part);
}

/// These scales are this screen's own, and differ from those of the car's rating.
void UpgradeDetailPanel::RefreshPerformanceInfo(const records::VehicleUpgradeConfig& part) {
  const auto type = static_cast<UpgradeType>(part.upgradetype());
  engineGroup_->SetActive(type == UpgradeType::Engine);
  transmissionGroup_->SetActive(type == UpgradeType::Transmission);
  brakeGroup_->SetActive(type == UpgradeType::BrakeSystem);
  nosGroup_->SetActive(type == UpgradeType::NOS);
  const auto* car = framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(part.vehicleid());
  const auto* stock = VehicleUpgradeModel::GetStockConfigForVehicle(part.vehicleid(), type);
  if (!car || !stock) return;

  const float power = car->maxenginehorsepower();
  const float boost = part.horsepowerboost();
  engineType_->text = car->enginetype();
  cylinderVolume_->text = engine::FormatFixed(car->enginesize(), 1) + "L";
  horsePower_->text = engine::FormatFixed(power, 0) + "HP";
  if (boost != 0) horsePower_->text += " " + ColoredByGain(engine::FormatFixed(boost, 1) + "HP ", boost);
  rpm_->text = engine::FormatFixed(car->highestenginerpm(), 0);

  shiftSpeed_->text = ScoreScale{3, 0}.Text(stock->shiftspeed(), part.shiftspeed());
  accuracy_->text = ScoreScale{0, 10}.Text(stock->shiftaccuracy(), part.shiftaccuracy());
  responseTime_->text = ScoreScale{0.8f, 0}.Text(stock->shiftresponsetime(), part.shiftresponsetime());

  const float torque = car->maxhandbraketorque();
  stoppingPower_->text = ScoreScale{0, 4500}.Text(torque, torque + part.brakestoppingpowerboost());
  durability_->text = ScoreScale{0, 10}.Text(stock->brakedurability(), part.brakedurability());
  handling_->text = ScoreScale{0, 10}.Text(stock->brakehandling(), part.brakehandling());

  powerBoost_->text = ScoreScale{0, 1000}.Text(power, power + part.nospowerboost());
  capacity_->text = ScoreScale{0, 10}.Text(stock->noscapacity(), part.noscapacity());
  refillTime_->text = ScoreScale{50, 0}.Text(stock->nosrefilltime(), part.nosrefilltime());
}

void UpgradeDetailModule::OpenPanel(const framework::MessageParams& parameters) {
  if (VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig) PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
