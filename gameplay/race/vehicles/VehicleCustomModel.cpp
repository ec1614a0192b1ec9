/*
 * Keeps unsaved stance edits apart from the saved ones and turns either into the value for the
 * car. A progress is looked up among the edits first and in the player record second, then scaled
 * by the car's table row and added to the car's own setting. Edits end by a reset, after a
 * successful save, or when a replaced player record turns out to hold them already.
 */
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"

#include <algorithm>

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "gameplay/race/vehicles/VehicleMessageID.hpp"
#include "gameplay/race/vehicles/VehicleProxy.hpp"

namespace gameplay {

namespace {

// Returns 0, which leaves the car's own setting as it is, for a car that isn't owned and for types
// without a stance value, such as the licence plate.
float SavedProgress(records::VehicleCustomType type, int vehicleID, bool isRear) {
  using Type = records::VehicleCustomType;
  const records::VehicleInfo* car = VehicleListModel::GetVehicleInfo(vehicleID);
  if (!car) return 0;
  switch (type) {
    case Type::CamberStartAngle: return isRear ? car->rearcamberstartangle() : car->frontcamberstartangle();
    case Type::SpringDistance: return isRear ? car->rearspringdistance() : car->frontspringdistance();
    case Type::WheelScale: return isRear ? car->rearwheelscale() : car->frontwheelscale();
    default: return 0;
  }
}

}  // namespace

void VehicleCustomModel::AddListener() {
  framework::Listen<&VehicleCustomModel::OnPlayerDataReplaced>(PlayerMessageID::PlayerDataReplaced, this);
}

/// A save whose answer was lost with the link may have gone through. It must not be offered, and paid for, again.
void VehicleCustomModel::OnPlayerDataReplaced() {
  const Car* car = VehicleListModel::Instance().CurrentVehicleConfig;
  // Without edits there is nothing to drop. The check is needed because all_of is true for an
  // empty map and would lead to a needless reset.
  if (!car || !IsChanged()) return;
  const auto isSaved = [&](const auto& change) {
    const auto [type, isRear] = change.first;
    // The comparison is exact, so a value that differs at all still counts as unsaved.
    return change.second == SavedProgress(type, car->id(), isRear);
  };
  // One mismatch keeps all the edits: with 0.2 in front and 0.1 at the rear, a record of 0.2 and 0
  // drops neither.
  if (std::ranges::all_of(unsaved_, isSaved)) ResetChange();
}

const records::VehicleCustomConfig* VehicleCustomModel::GetVehicleCustomConfig(Type type, const Car& car) {
  for (const records::VehicleCustomConfig& row : framework::VehicleCustomConfigModel::Instance().List())
    if (row.vehicleid() == car.id() && row.vehiclecustomtype() == static_cast<int>(type)) return &row;
  return nullptr;
}

float VehicleCustomModel::GetCurrentProgress(Type type, const Car& car, bool isRear) const {
  if (const auto change = unsaved_.find({type, isRear}); change != unsaved_.end()) return change->second;
  // A car without a row for the type can't be customised in it, so a saved value is ignored there.
  return GetVehicleCustomConfig(type, car) ? SavedProgress(type, car.id(), isRear) : 0;
}

float VehicleCustomModel::GetActualValue(const Car& car, Type type, float startValue, bool isRear) const {
  const records::VehicleCustomConfig* row = GetVehicleCustomConfig(type, car);
  if (!row) return startValue;
  // With a range from -10 to 10, a start value of 2 and a progress of 0.25 the result is 2 + 0.25
  // * 20 = 7. Only the width of the range counts, not where it lies.
  return startValue + GetCurrentProgress(type, car, isRear) * (row->adjustrangeright() - row->adjustrangeleft());
}

void VehicleCustomModel::ChangeCustomValue(Type type, float newProgress, bool isRear) {
  // The type edited last decides what a save sends and which panel a reset refreshes.
  SetCustomType(type);
  unsaved_[{type, isRear}] = newProgress;
  framework::Send(VehicleMessageID::StanceEdited, type);
}

void VehicleCustomModel::ResetChange() {
  using framework::PanelMessageID;
  // Cleared before the messages, so that listeners read the saved values again.
  unsaved_.clear();
  framework::Send(VehicleMessageID::EditsDropped);
  switch (CurrentCustomType) {
    case Type::CamberStartAngle: return framework::Send(PanelMessageID::CustomCamberPanel_Refresh);
    case Type::SpringDistance: return framework::Send(PanelMessageID::CustomSuspensionPanel_Refresh);
    case Type::WheelScale: return framework::Send(PanelMessageID::CustomRimSizePanel_Refresh);
    default: return;
  }
}

void VehicleCustomModel::SaveCurrentCustomValue() {
  const Car* car = VehicleListModel::Instance().CurrentVehicleConfig;
  const records::VehicleCustomConfig* row = car ? GetVehicleCustomConfig(CurrentCustomType, *car) : nullptr;
  if (!row || !VehicleListModel::HasOwnVehicle(car->id()))
    return framework::LogUtils::Error("the selected vehicle can't be customised");
  // One request carries both axles, so an axle without an edit is sent with its saved progress.
  VehicleCustomProxy::Instance().SetVehicleCustomValue(row->id(), GetCurrentProgress(CurrentCustomType, *car, false),
                                                       GetCurrentProgress(CurrentCustomType, *car, true),
                                                       CustomSaveHandler([this] { ResetChange(); }));
}

}  // namespace gameplay
