/*
 * Works out from the tables how a car performs in a race and how the opposition is arranged.
 * VehicleValues starts from a car's row and adds the given parts, for which StockParts can supply
 * the factory set. The functions keep no state.
 */
#include "gameplay/race/flow/VehicleValues.hpp"

#include <algorithm>

#include "records/Enumerations.hpp"

namespace gameplay {

// The pointers refer to rows of the table set, so they must not outlive it.
std::vector<const records::VehicleUpgradeConfig*> StockParts(const tables::TableSet& tables, int vehicleID) {
  std::vector<const records::VehicleUpgradeConfig*> parts;
  for (const records::VehicleUpgradeConfig& part : tables.Of<records::VehicleUpgradeConfig>().List())
    if (part.vehicleid() == vehicleID && part.isstock()) parts.push_back(&part);
  return parts;
}

void SortGrid(std::span<const records::VehicleConfig*> field) {
  if (field.empty()) return;
  const auto pace = [](const records::VehicleConfig* car) {
    return std::pair(car->vehicleclass(), car->consumeitemamount());
  };
  // Compares the class first and the amount second: opponents (2, 300), (3, 100) and (2, 900) line
  // up as (3, 100), (2, 900), (2, 300). Equal cars keep their order.
  std::ranges::stable_sort(field.subspan(1), std::greater(), pace);
}

vehicle_sim::RaceValues VehicleValues(const records::VehiclePerformanceConfig& row,
                                      std::span<const records::VehicleUpgradeConfig* const> installed) {
  vehicle_sim::RaceValues values;
  values.mass = row.weight();
  values.maximumSpeed_kph = row.maxspeed();
  values.motorTorque = row.maxenginetorque();
  values.maxEngineTorqueAtRPM = row.maxenginetorquerpm();
  values.minimumRPM = row.lowestenginerpm();
  values.maximumRPM = row.highestenginerpm();
  values.brakeTorque = row.maxbraketorque();
  values.handbrakeTorque = row.maxhandbraketorque();
  const bool hasMode = row.drivemode() >= 1 && row.drivemode() <= 3;  // FWD, RWD, AWD
  // Mode 3 becomes drive type 2; a mode outside 1 to 3 falls back to type 0.
  values.driveType = static_cast<vehicle_sim::VehicleDriveType>(hasMode ? row.drivemode() - 1 : 0);

  // Torque boosts add up over the parts, but shift speed and the NOS values are replaced, so the
  // last such part wins.
  for (const records::VehicleUpgradeConfig* part : installed) {
    values.motorTorque += part->horsepowerboost();  // whatever its kind
    switch (static_cast<records::UpgradeType>(part->upgradetype())) {
      case records::UpgradeType::Transmission: values.transmissionShiftSpeed = part->shiftspeed(); break;
      case records::UpgradeType::BrakeSystem:
        values.brakeTorque += part->brakestoppingpowerboost();
        values.handbrakeTorque += part->brakestoppingpowerboost();
        break;
      case records::UpgradeType::NOS:
        values.hasBoost = !part->isstock();
        values.boostTorque = part->nospowerboost();
        break;
      default: break;
    }
  }
  // Engine torque relative to the bare row: 400 with parts that add 100 gives 1.25. Needs a row
  // torque other than 0.
  values.tuning = values.motorTorque / row.maxenginetorque();
  return values;
}

float MatchedPartsShare(int chapter) {
  constexpr float kByChapter[] = {0, 0, 0, 0, 0.4f, 0.75f, 0.75f};  // the first is for events without a chapter
  // Chapter 4 gives 0.4, and chapter 9 is capped to the last entry, 0.75. A negative chapter turns
  // into a huge size_t and also ends there.
  return kByChapter[std::min(static_cast<size_t>(chapter), std::size(kByChapter) - 1)];
}

}  // namespace gameplay
