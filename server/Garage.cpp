#include <cmath>

#include "server/Commands.hpp"
#include "server/Economy.hpp"

namespace server {

constexpr float kMostOffset = 0.5f;
constexpr size_t kLongestPlate = 8;
constexpr std::string_view kPlateCharacters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ1234567890";

/// A car that the player owns, or null.
static records::VehicleInfo* CarOf(Turn& turn, int id) {
  auto& cars = *turn.Player().mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap();
  return records::Find(cars, id) ? records::EntryOf(cars, id).mutable_value() : nullptr;
}

SERVER_COMMAND(VehicleUpgrade) {
  const auto* part = turn.Find<records::VehicleUpgradeConfig>(request.vehicleupgradeconfigid());
  records::VehicleInfo* car = part ? CarOf(turn, part->vehicleid()) : nullptr;
  if (!car) return Refuse("You don't own the car for this part.");
  if (!part->isstock() && AmountOf(turn.Player(), part->id()) == 0) return Refuse("You don't own this part.");
  switch (static_cast<records::UpgradeType>(part->upgradetype())) {
    case records::UpgradeType::Engine: car->set_inusingengineupgradeid(part->id()); break;
    case records::UpgradeType::Transmission: car->set_inusingtransmissionupgradeid(part->id()); break;
    case records::UpgradeType::BrakeSystem: car->set_inusingbrakeupgradeid(part->id()); break;
    case records::UpgradeType::NOS: car->set_inusingnosupgradeid(part->id()); break;
    default: return Refuse("This part can't be installed.");
  }
  return {};
}

SERVER_COMMAND(VehicleCustom) {
  const auto* row = turn.Find<records::VehicleCustomConfig>(request.vehiclecustomconfigid());
  records::VehicleInfo* car = row ? CarOf(turn, row->vehicleid()) : nullptr;
  if (!car) return Refuse("You don't own this car.");
  const auto kind = static_cast<records::VehicleCustomType>(row->vehiclecustomtype());
  const float front = request.frontvalue(), rear = request.rearvalue();
  const std::string& plate = request.customlicenseplate();
  if (kind == records::VehicleCustomType::LicensePlate) {
    if (plate.empty() || plate.size() > kLongestPlate || plate.find_first_not_of(kPlateCharacters) != plate.npos)
      return Refuse("A plate has 1 to 8 letters and digits.");
  } else if (!(std::abs(front) <= kMostOffset && std::abs(rear) <= kMostOffset)) {  // also refuses what isn't a number
    return Refuse("The car can't be adjusted that far.");
  }
  if (Outcome paid = Spend(turn, row->consumeitemid(), row->consumeitemamount()); paid.Failed()) return paid;
  switch (kind) {
    case records::VehicleCustomType::CamberStartAngle:
      car->set_frontcamberstartangle(front);
      car->set_rearcamberstartangle(rear);
      break;
    case records::VehicleCustomType::SpringDistance:
      car->set_frontspringdistance(front);
      car->set_rearspringdistance(rear);
      break;
    case records::VehicleCustomType::WheelScale:
      car->set_frontwheelscale(front);
      car->set_rearwheelscale(rear);
      break;
    case records::VehicleCustomType::LicensePlate:
      turn.Player().mutable_playervehicledata()->set_inusinglicenseplate(plate);
      break;
    default: return Refuse("This can't be adjusted.");
  }
  return {};
}

SERVER_COMMAND(VehiclePainting) {
  const auto* paint = turn.Find<records::PaintingConfig>(request.paintingconfigid());
  records::VehicleInfo* car = paint ? CarOf(turn, paint->vehicleid()) : nullptr;
  if (!car) return Refuse("You don't own this car.");
  if (Outcome paid = Spend(turn, paint->consumeitemid(), paint->consumeitemamount()); paid.Failed()) return paid;
  car->set_inusingpaintingid(paint->id());
  return {};
}

}  // namespace server
