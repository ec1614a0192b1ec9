/*
 * Puts the player's painting, plate and stance on one car in a scene. The choices are asked from
 * the models at each call, so calling again after an edit shows the new state. The stance is
 * always worked out from the settings captured at construction, not from what the car has now.
 */
#include "gameplay/race/vehicles/VehicleQVCDefaultInfo.hpp"

#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/race/vehicles/CustomLicensePlateModel.hpp"
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/effects/VehicleParts.hpp"

namespace gameplay {

using vehicle_sim::AxlePosition;

namespace {

// The order has to match the fields of AxleChoice: camber, suspension distance, wheel scale.
vehicle_sim::AxleChoice StanceOf(const vehicle_sim::AxleSettings& axle) {
  return {axle.Camber_StartAngle, axle.BuiltinSuspension_Distance, axle.wheelRadiusScale};
}

}  // namespace

// Reads the stock stance from the controller, so it has to run before a customised stance is
// applied to that car. Otherwise the customised values would count as stock and the offsets would
// be added twice.
VehicleQVCDefaultInfo::VehicleQVCDefaultInfo(const records::VehicleConfig& config, vehicle_sim::QVC_Main& controller)
    : vehicleConfig(&config),
      qvcMain(controller),
      defaultFront(StanceOf(controller.qvcVS.Axle(AxlePosition::Front))),
      defaultRear(StanceOf(controller.qvcVS.Axle(AxlePosition::Rear))) {}

void VehicleQVCDefaultInfo::ApplyPaintingConfig(const records::PaintingConfig* painting) const {
  if (!painting) return framework::LogUtils::Error("no painting for the vehicle", vehicleConfig->id());
  // A car without a painting part is left as it is, without an error.
  if (auto* part = qvcMain->GetObject().Find<vehicle_view::VehiclePaintingPart>(engine::Search::Children, true))
    part->ChangeColor(framework::ColorUtils::HexToColor(painting->mainpaintinghexcolor()));
}

void VehicleQVCDefaultInfo::ApplyPlayerPainting() const {
  ApplyPaintingConfig(CustomPaintingModel::Instance().GetGarageShowingPaintingConfig(*vehicleConfig));
}

void VehicleQVCDefaultInfo::ApplyPlayerLicensePlate() const {
  const std::string number = CustomLicensePlateModel::Instance().GetPlayerCurrentLicensePlate();
  // A car can have several plates, such as front and rear, and they all get the same text.
  for (auto* plate : qvcMain->GetObject().FindAll<vehicle_view::LicensePlateText>(engine::Search::Children, true))
    plate->ApplyLicenseNumber(number);
}

vehicle_sim::AxleChoice VehicleQVCDefaultInfo::PlayerStance(AxlePosition axle) const {
  using Type = records::VehicleCustomType;
  const bool isRear = axle == AxlePosition::Rear;
  const vehicle_sim::AxleChoice& stock = isRear ? defaultRear : defaultFront;
  const VehicleCustomModel& model = VehicleCustomModel::Instance();
  // With a stock wheel scale of 1, a range from 0.8 to 1.2 and a progress of 0.5 the result is 1 +
  // 0.5 * 0.4 = 1.2. Applying it again gives 1.2 again, not 1.4.
  return {model.GetActualValue(*vehicleConfig, Type::CamberStartAngle, stock.camber, isRear),
          model.GetActualValue(*vehicleConfig, Type::SpringDistance, stock.suspensionDistance, isRear),
          model.GetActualValue(*vehicleConfig, Type::WheelScale, stock.wheelRadiusScale, isRear)};
}

void VehicleQVCDefaultInfo::ApplyPlayerStance() const {
  for (const AxlePosition position : {AxlePosition::Front, AxlePosition::Rear}) {
    const vehicle_sim::AxleChoice stance = PlayerStance(position);
    // The assignments below go through a const object, so its members refer to the controller's
    // own settings rather than holding copies.
    const vehicle_sim::AxleSettings axle = qvcMain->qvcVS.Axle(position);
    axle.Camber_StartAngle = stance.camber;
    axle.BuiltinSuspension_Distance = stance.suspensionDistance;
    axle.wheelRadiusScale = stance.wheelRadiusScale;
  }
  // Has to follow the loop, so that it works with the new values of both axles.
  qvcMain->UpdateWheelScale();  // also updates the suspension
}

}  // namespace gameplay
