/*
 * Shows the parts of the current upgrade type as a strip and lets the player select, pay for or
 * install one. The state lives in VehicleUpgradeModel: a click on a cell stores the selection
 * there, and Refresh reads it back to redraw the strip, marks, buttons and the comparison with the
 * stock part. A part must be selected before the panel is built, because Awake dereferences the
 * selection when it makes the pay buttons.
 */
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
  // Reached only by a value outside the four cases, which leaves the screen without a title.
  return "";
}

void InstallSelectedPart() {
  VehicleUpgradeModel::Instance().InstallCurrentSelectedUpgrade();
}

}  // namespace

void UpgradeDetailItem::Show(const records::VehicleUpgradeConfig& part) {
  const bool isInstalled = VehicleUpgradeModel::IsUpgradeConfigInUse(part);
  gameObject->name = "UpgradeDetailItem_" + std::to_string(part.id());
  descText->text = part.title();
  iconImage->picture = VehicleUpgradeModel::GetUpgradeDetailIconSprite(part);
  iconImage->SetNativeSize();
  // Compares addresses, so the part must be the very record the model points to; an equal copy
  // would never be marked.
  selectedMark->SetActive(&part == VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig);
  usingMark->SetActive(isInstalled);
  // An installed part shows only the using mark, even though it may be owned as well.
  ownedMark->SetActive(!isInstalled && VehicleUpgradeModel::IsUpgradeConfigOwned(part));
  // The handler keeps a reference to the record, so the record has to outlive it.
  OnClick(selectButton, [&part] { VehicleUpgradeModel::Instance().SelectUpgradeConfig(part); });
}

void UpgradeDetailPanel::Awake() {
  const VehicleUpgradeModel& model = VehicleUpgradeModel::Instance();
  CommonBackButton::Create(*gameObject, UpgradeTitle(model.CurrentUpgradeType),
                           [this] { GoTo(MessageID::VehicleUpgradePanel_Open); });
  OnClick(installButton, InstallSelectedPart);
  const std::vector<const records::VehicleUpgradeConfig*> parts = model.CurrentUpgradeTypeConfigList;
  // The lambda holds its own copy of the pointer list, so cells can still be filled after Awake
  // has returned.
  ShowStrip(cells_, *strip, parts.size(), [parts](UpgradeDetailItem& cell, int index) { cell.Show(*parts[index]); });

  // Both pay buttons get the install button's own action as their callback. It installs whatever
  // the model has selected when it runs, not the part whose id is passed here; Refresh therefore
  // moves both ids along with the selection.
  const auto createPayButton = [&](engine::Object& root, records::ConsumeModuleType type) {
    return framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
        &root, type, model.CurrentSelectedUpgradeConfig->id(), Callback(InstallSelectedPart));
  };
  consumeButton_ = createPayButton(*priceRoot, records::ConsumeModuleType::VehicleUpgrade);
  consumeTicketButton_ = createPayButton(*ticketRoot, records::ConsumeModuleType::VehicleUpgradeWithTicket);
}

void UpgradeDetailPanel::Refresh(const records::VehicleConfig& /*car*/) {
  const records::VehicleUpgradeConfig* part = VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig;
  if (!part) return;
  const bool isOwned = VehicleUpgradeModel::IsUpgradeConfigOwned(*part);
  const bool isInstalled = VehicleUpgradeModel::IsUpgradeConfigInUse(*part);
  cells_.Refresh();
  installedMark->SetActive(isInstalled);
  ownedMark->SetActive(isOwned && !isInstalled);
  consumeButton_->UpdateAssociatedConfigID(part->id());
  consumeTicketButton_->UpdateAssociatedConfigID(part->id());
  // An installed part hides the whole action row. Otherwise an owned part leaves just the install
  // button in it, and a part not yet owned leaves the price and ticket buttons.
  actionRoot->SetActive(!isInstalled);
  installButton->GetObject().SetActive(isOwned);
  priceRoot->SetActive(!isOwned);
  ticketRoot->SetActive(!isOwned);
  titleText->text = part->title();
  RefreshPerformanceInfo(*part);
}

/// These scales are this screen's own, and differ from those of the car's rating.
void UpgradeDetailPanel::RefreshPerformanceInfo(const records::VehicleUpgradeConfig& part) {
  const auto type = static_cast<UpgradeType>(part.upgradetype());
  engineGroup->SetActive(type == UpgradeType::Engine);
  transmissionGroup->SetActive(type == UpgradeType::Transmission);
  brakeGroup->SetActive(type == UpgradeType::BrakeSystem);
  nosGroup->SetActive(type == UpgradeType::NOS);
  const auto* car = framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(part.vehicleid());
  const auto* stock = VehicleUpgradeModel::GetStockConfigForVehicle(part.vehicleid(), type);
  // The groups are already switched by now, so without a car or stock record the right group
  // shows, with its texts left as they were.
  if (!car || !stock) return;

  const float power = car->maxenginehorsepower();
  const float boost = part.horsepowerboost();
  engineType->text = car->enginetype();
  cylinderVolume->text = engine::FormatFixed(car->enginesize(), 1) + "L";
  horsePower->text = engine::FormatFixed(power, 0) + "HP";
  // A power of 450 with a boost of 25 reads "450HP" followed by a coloured "25.0HP"; a boost of
  // zero adds nothing.
  if (boost != 0) horsePower->text += " " + ColoredByGain(engine::FormatFixed(boost, 1) + "HP ", boost);
  rpm->text = engine::FormatFixed(car->highestenginerpm(), 0);

  // Shift speed, response time and refill time have scales that run downwards, from 3, 0.8 and 50
  // to 0; the other scales run upwards from 0.
  shiftSpeed->text = ScoreScale{3, 0}.Text(stock->shiftspeed(), part.shiftspeed());
  accuracy->text = ScoreScale{0, 10}.Text(stock->shiftaccuracy(), part.shiftaccuracy());
  responseTime->text = ScoreScale{0.8f, 0}.Text(stock->shiftresponsetime(), part.shiftresponsetime());

  const float torque = car->maxhandbraketorque();
  // The part holds only an increase here, so it is added to the car's own figure: torque 3000 with
  // a boost of 200 compares 3000 with 3200. Power boost works likewise, while the remaining scores
  // compare the stock part's value with this part's.
  stoppingPower->text = ScoreScale{0, 4500}.Text(torque, torque + part.brakestoppingpowerboost());
  durability->text = ScoreScale{0, 10}.Text(stock->brakedurability(), part.brakedurability());
  handling->text = ScoreScale{0, 10}.Text(stock->brakehandling(), part.brakehandling());

  powerBoost->text = ScoreScale{0, 1000}.Text(power, power + part.nospowerboost());
  capacity->text = ScoreScale{0, 10}.Text(stock->noscapacity(), part.noscapacity());
  refillTime->text = ScoreScale{50, 0}.Text(stock->nosrefilltime(), part.nosrefilltime());
}

void UpgradeDetailModule::OpenPanel(const framework::MessageParams& parameters) {
  if (VehicleUpgradeModel::Instance().CurrentSelectedUpgradeConfig) PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
