/*
 * Handles requests to install parts and to customise or paint cars. A request names a row of the
 * game tables, and that row, not the client, decides which car is changed and what it costs. Each
 * command looks up the row, finds the car in the player's record, checks the request, takes the
 * payment if there is one, and then changes the record in place.
 */
#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"

// Installing parts, customising and painting cars.
namespace server {

// Returns null if the player doesn't own the car. Otherwise the pointer leads into the player's
// record, so setting a field through it changes the record itself.
static records::VehicleInfo* FindOwnedCar(CommandContext& context, int id) {
  auto& cars = *context.Player().mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap();
  return records::Find(cars, id) ? records::EntryOf(cars, id).mutable_value() : nullptr;
}

SERVER_COMMAND(VehicleUpgrade) {
  const auto* part = context.Find<records::VehicleUpgradeConfig>(request.vehicleupgradeconfigid());
  records::VehicleInfo* car = part ? FindOwnedCar(context, part->vehicleid()) : nullptr;
  if (!car) return Reject("You don't own the car for this part.");
  // Stock parts can be refitted without being in the inventory; other parts need an amount above
  // 0. Installing doesn't use the part up.
  if (!part->isstock() && AmountOf(context.Player(), part->id()) == 0) return Reject("You don't own this part.");
  switch (static_cast<records::UpgradeType>(part->upgradetype())) {
    case records::UpgradeType::Engine: car->set_inusingengineupgradeid(part->id()); break;
    case records::UpgradeType::Transmission: car->set_inusingtransmissionupgradeid(part->id()); break;
    case records::UpgradeType::BrakeSystem: car->set_inusingbrakeupgradeid(part->id()); break;
    case records::UpgradeType::NOS: car->set_inusingnosupgradeid(part->id()); break;
    default: return Reject("This part can't be installed.");
  }
  return {};
}

SERVER_COMMAND(VehicleCustom) {
  const auto* row = context.Find<records::VehicleCustomConfig>(request.vehiclecustomconfigid());
  records::VehicleInfo* car = row ? FindOwnedCar(context, row->vehicleid()) : nullptr;
  if (!car) return Reject("You don't own this car.");
  const auto kind = static_cast<records::VehicleCustomType>(row->vehiclecustomtype());
  const float front = request.frontvalue();
  const float rear = request.rearvalue();
  const std::string& plate = request.customlicenseplate();
  // A plate is checked as text, while the other kinds need both the front and the rear value in
  // range, even if only one was changed.
  if (kind == records::VehicleCustomType::LicensePlate) {
    if (plate.empty() || plate.size() > tables::kMaxPlateLength ||
        plate.find_first_not_of(tables::kPlateCharacters) != plate.npos)
      return Reject("A plate has 1 to 8 letters and digits.");
  } else if (!tables::IsAdjustment(front) || !tables::IsAdjustment(rear)) {
    return Reject("The car can't be adjusted that far.");
  }
  // Comes after the value checks, so a bad plate or adjustment is refused before anything is paid.
  if (Outcome paid = Spend(context, row->consumeitemid(), row->consumeitemamount()); paid.Failed()) return paid;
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
      // The plate is stored once per player, not on the car.
      context.Player().mutable_playervehicledata()->set_inusinglicenseplate(plate);
      break;
    default: return Reject("This can't be adjusted.");
  }
  return {};
}

SERVER_COMMAND(VehiclePainting) {
  const auto* paint = context.Find<records::PaintingConfig>(request.paintingconfigid());
  records::VehicleInfo* car = paint ? FindOwnedCar(context, paint->vehicleid()) : nullptr;
  if (!car) return Reject("You don't own this car.");
  // A failed payment returns here, leaving the old paint in place.
  if (Outcome paid = Spend(context, paint->consumeitemid(), paint->consumeitemamount()); paid.Failed()) return paid;
  car->set_inusingpaintingid(paint->id());
  return {};
}

}  // namespace server
