/*
 * Finds the parts that fit a car, tells which one is installed or owned, and rates the car with
 * them. The vehicle to upgrade has to be set before a type is chosen, since that fills the list
 * and selects the part in use. Lookups of installed parts fall back to the stock part, and the
 * scores build on the same lookups, so a car that isn't owned is rated as stock.
 */
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

#include "engine/core/Text.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/items/ItemModel.hpp"
#include "gameplay/race/vehicles/VehicleProxy.hpp"

namespace gameplay {

using records::UpgradeType;

namespace {

bool IsPartOf(const records::VehicleUpgradeConfig& part, int vehicleID, UpgradeType type) {
  return part.vehicleid() == vehicleID && part.upgradetype() == static_cast<int>(type);
}

// Each type has its own field in the record. The 0 at the end is for a value outside the
// enumeration.
int InstalledPartID(const records::VehicleInfo& car, UpgradeType type) {
  switch (type) {
    case UpgradeType::Engine: return car.inusingengineupgradeid();
    case UpgradeType::Transmission: return car.inusingtransmissionupgradeid();
    case UpgradeType::BrakeSystem: return car.inusingbrakeupgradeid();
    case UpgradeType::NOS: return car.inusingnosupgradeid();
  }
  return 0;
}

}  // namespace

std::string ColoredByGain(const std::string& text, float gain) {
  // Green for a gain, red for everything else, including a gain of exactly 0.
  return framework::RichTextUtils::GetColoredString(text, gain > 0 ? "2BB248" : "EC2E2B");
}

std::string ScoreScale::Text(float stock, float value) const {
  const std::string score = engine::FormatFixed(Score(value), 1);
  // An unchanged value shows its score alone, without a "+0.0".
  if (value == stock) return score;
  const float gain = Score(value) - Score(stock);
  // Scores of 7 for the stock value and 7.5 for the new one give "7.5 +0.5". A loss needs no sign
  // here, as the number brings its own minus. The gain is taken before rounding, so it can differ
  // by 0.1 from the rounded scores.
  return score + " " + ColoredByGain((gain > 0 ? "+" : "") + engine::FormatFixed(gain, 1), gain);
}

void VehicleUpgradeModel::SetUpgradeType(UpgradeType type) {
  CurrentUpgradeType = type;
  // List and selection are emptied before the vehicle is checked, so that without a vehicle no
  // parts of the previous type remain.
  CurrentUpgradeTypeConfigList.clear();
  CurrentSelectedUpgradeConfig = nullptr;
  if (!CurrentUpgradeVehicleConfig) return;
  const int vehicleID = CurrentUpgradeVehicleConfig->id();
  for (const Part& part : framework::VehicleUpgradeConfigModel::Instance().List())
    if (IsPartOf(part, vehicleID, type)) CurrentUpgradeTypeConfigList.push_back(&part);
  // The selection starts at the installed part, or the stock part if none is recorded. It is null
  // if the car has neither.
  CurrentSelectedUpgradeConfig = GetInUseConfigForVehicle(vehicleID, type);
}

void VehicleUpgradeModel::SelectUpgradeConfig(const Part& part) {
  CurrentSelectedUpgradeConfig = &part;
  framework::Send(framework::PanelMessageID::UpgradeDetailPanel_Refresh);
}

bool VehicleUpgradeModel::IsCurrentSelectedUpgradeConfigOwned() const {
  return CurrentSelectedUpgradeConfig && IsUpgradeConfigOwned(*CurrentSelectedUpgradeConfig);
}

void VehicleUpgradeModel::InstallCurrentSelectedUpgrade() {
  if (!CurrentSelectedUpgradeConfig) return;
  // The id is read when the request is made, so selecting another part while waiting doesn't
  // change what gets installed. The callback captures nothing and so doesn't depend on this
  // object.
  VehicleUpgradeProxy::Instance().SendUpgradeVehicleRequest(CurrentSelectedUpgradeConfig->id(), [](bool succeeded) {
    framework::PopupMessageManager::Instance().ShowTip(succeeded ? "Successfully Installed" : "Failed to Install");
    // Also after a failure: the part may have just been paid for.
    framework::Send(framework::PanelMessageID::UpgradeDetailPanel_Refresh);
  });
}

const records::VehicleUpgradeConfig* VehicleUpgradeModel::GetStockConfigForVehicle(int vehicleID, UpgradeType type) {
  const Part* stock = nullptr;
  // The loop doesn't stop at a match: if several parts are marked as stock, the last one in the
  // table counts.
  for (const Part& part : framework::VehicleUpgradeConfigModel::Instance().List())
    if (part.isstock() && IsPartOf(part, vehicleID, type)) stock = &part;
  // A missing stock part is logged, but null is still returned, so callers have to check for it.
  if (!stock) framework::LogUtils::Error("no stock part for the vehicle", vehicleID, "of the type", type);
  return stock;
}

const records::VehicleUpgradeConfig* VehicleUpgradeModel::GetInUseConfigForVehicle(int vehicleID, UpgradeType type) {
  if (const records::VehicleInfo* car = VehicleListModel::GetVehicleInfo(vehicleID)) {
    const Part* part = framework::VehicleUpgradeConfigModel::Instance().GetConfigByID(InstalledPartID(*car, type));
    // The recorded id counts only if its part fits this car and this type. An id that no row has,
    // or one of another car's part, leads to the stock part.
    if (part && IsPartOf(*part, vehicleID, type)) return part;
  }
  return GetStockConfigForVehicle(vehicleID, type);
}

std::vector<const records::VehicleUpgradeConfig*> VehicleUpgradeModel::GetInUseConfigs(int vehicleID) {
  std::vector<const Part*> parts;
  // The result follows the order of kUpgradeTypes, but types without a part are skipped, so a
  // position in it doesn't tell the type.
  for (const UpgradeType type : kUpgradeTypes)
    if (const Part* part = GetInUseConfigForVehicle(vehicleID, type)) parts.push_back(part);
  return parts;
}

// Also true for the stock part of a car that isn't owned or has nothing else recorded, as that is
// what the lookup falls back to.
bool VehicleUpgradeModel::IsUpgradeConfigInUse(const Part& part) {
  const Part* installed = GetInUseConfigForVehicle(part.vehicleid(), static_cast<UpgradeType>(part.upgradetype()));
  return installed && installed->id() == part.id();
}

bool VehicleUpgradeModel::IsUpgradeConfigOwned(const Part& part) {
  // Stock parts count as owned even if the car isn't, so this check comes before the one for the
  // car.
  if (part.isstock()) return true;
  // Parts are counted in the inventory under their own id, so part ids and item ids have to agree.
  // Having the part isn't enough without the car.
  return VehicleListModel::HasOwnVehicle(part.vehicleid()) && ItemModel::Instance().GetItemAmount(part.id()) > 0;
}

engine::Asset<engine::Sprite> VehicleUpgradeModel::GetUpgradeDetailIconSprite(const Part& part) {
  return framework::ResourcesManager::Instance().LoadSprite("Sprites/UpgradeDetail/" + part.iconname());
}

// Rates one kind of performance from the car's base values and its parts, either those in use or
// the stock ones. Without a performance row the score is 0.
float VehicleUpgradeModel::GetPerformanceScore(const Car& car, PerformanceInfoType type, bool includeUpgraded) {
  const auto* performance = framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car.id());
  if (!performance) return 0;
  const auto part = [&](UpgradeType kind) -> const Part& {
    const Part* found =
        includeUpgraded ? GetInUseConfigForVehicle(car.id(), kind) : GetStockConfigForVehicle(car.id(), kind);
    // default_instance() is protobuf's shared empty message. It lives as long as the program, so
    // the returned reference stays valid, and its numbers are 0 unless the schema sets other
    // defaults.
    return found ? *found : Part::default_instance();
  };
  const Part& gearbox = part(UpgradeType::Transmission);
  const Part& brakes = part(UpgradeType::BrakeSystem);
  // The stock rating leaves out the boosts to power and braking, even if the stock part has one.
  // With 400 horsepower and a boost of 50, 450 is rated with upgrades and 400 without.
  const float powerBoost = includeUpgraded ? part(UpgradeType::Engine).horsepowerboost() : 0;
  const float brakeBoost = includeUpgraded ? brakes.brakestoppingpowerboost() : 0;

  const float power = ScoreScale{0, 1000}.Score(performance->maxenginehorsepower() + powerBoost);
  const float nitrous = ScoreScale{0, 100}.Score(part(UpgradeType::NOS).nospowerboost());
  // The order of a scale's bounds matters: this one runs downwards from 3 to 0, while the one for
  // accuracy runs upwards.
  const float shiftSpeed = ScoreScale{3, 0}.Score(gearbox.shiftspeed());
  const float shiftAccuracy = ScoreScale{0, 10}.Score(gearbox.shiftaccuracy());
  const float shiftResponse = ScoreScale{0.5f, 0}.Score(gearbox.shiftresponsetime());
  const float stoppingPower = ScoreScale{0, 1000}.Score(performance->maxbraketorque() + brakeBoost);
  const float durability = ScoreScale{10, 0}.Score(brakes.brakedurability());
  const float handling = ScoreScale{0, 10}.Score(brakes.brakehandling());
  // The weights of each kind add up to 25.
  switch (type) {
    case PerformanceInfoType::TopSpeed: return 20 * power + 5 * nitrous;
    // The factor 5 applies to three scores, which makes the weights 10 + 3 * 5 = 25.
    case PerformanceInfoType::Acceleration: return 10 * power + 5 * (shiftSpeed + shiftAccuracy + shiftResponse);
    case PerformanceInfoType::Brake: return 15 * stoppingPower + 5 * (durability + handling);
    case PerformanceInfoType::Handle: return 15 * stoppingPower + 10 * handling;
  }
  return 0;
}

float VehicleUpgradeModel::GetVehiclePerformanceScore(const Car& car, bool includeUpgraded) {
  float sum = 0;
  // Four kinds with weights of 25 each make 100 in total. A kind added to the enumeration counts
  // here only once it is in kPerformanceInfoTypes too.
  for (const PerformanceInfoType type : kPerformanceInfoTypes) sum += GetPerformanceScore(car, type, includeUpgraded);
  return sum;
}

}  // namespace gameplay
