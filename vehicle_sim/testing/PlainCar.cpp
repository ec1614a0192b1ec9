/*
 * Builds a complete car in code, with a box as its hull and empty objects for its chassis and
 * wheels. Assemble creates it inactive and fills in the settings; the factory from PlainCar then
 * applies the caller's change and activates it. MakePlainCar runs such a factory once, without a
 * change.
 */
#include "vehicle_sim/testing/PlainCar.hpp"

#include "vehicle_sim/authoring/CarRig.hpp"

namespace vehicle_sim {

namespace {

/// Sets what differs from a default wheel.
void SetAxle(const AxleSettings& axle) {
  // The members of AxleSettings refer to the vehicle's own settings, so these writes reach the car
  // although the axle is const. The damper is set for both kinds of suspension, as the caller
  // chooses the type.
  axle.Suspension_Mass = 20;
  axle.Suspension_AngularInertia = 1;
  axle.Suspension_Width = 0.24f;
  axle.Suspension_Radius = axle.Suspension_BorderRadius = 0.33f;
  axle.Suspension_ChamberVolume = 0.04f;
  axle.QVSSuspension_Spring_Damper_y = axle.BuiltinSuspension_Spring_Damper = 4000;
  axle.BuiltinSuspension_Distance = 0.15f;
  axle.BuiltinSuspension_Spring_TargetPosition = 0.5f;
  axle.BuiltinSuspension_WheelDampingRate = 0.25f;
  // Both directions get the same curve: past its peak the grip falls from 4000 to 3667, about 8
  // percent.
  for (Q3DW_GenericWheelFrictionCurve* curve : {&axle.forwardFriction, &axle.sidewaysFriction}) {
    curve->extremumValue = 4000;
    curve->asymptoteValue = 3667;
  }
}

QVC_Main& Assemble(World& world, SuspensionType type) {
  Object& car = world.Create("Plain car");
  car.SetActive(false);
  car.SetPosition({0, 0.6f, 0});
  Body& body = car.Add<Body>();
  body.mass = 1300;
  body.continuous = body.interpolate = true;
  auto& hull = car.AddChild("Hull").Add<BoxCollider>();
  hull.size = {1.8f, 0.8f, 4.2f};
  hull.centre = {0, 0.35f, 0};

  QVC_Main& main = car.Add<QVC_Main>();
  main.trVehicleCOM = car.AddChild("Vehicle COM");
  main.trVehicleCOM->SetLocalPosition({0, 0.1f, 0});
  main.trChassis = car.AddChild("Chassis");
  main.trChassisPivot = main.trChassis->AddChild("pivot");
  main.trChassisPivot->AddChild("Chassis COM");
  Object& mounts = CarRig::CreateWheelCollidersContainer(main);
  // The order is front left, front right, rear left, rear right. The axles are 2.6 m apart, and
  // the slalom's kWheelbase must match this.
  for (float ahead : {1.3f, -1.3f})
    for (float lateralOffset : {-0.78f, 0.78f}) {
      // Read before the mesh is added, so it is the new wheel's index; the collider is generated
      // for that entry.
      const size_t index = main.wheelMeshes.size();
      Object& model = car.AddChild("Wheel " + std::to_string(index));
      model.SetLocalPosition({lateralOffset, 0, ahead});
      main.wheelMeshes.emplace_back(model);
      CarRig::GenerateWheelCollider(main, index, mounts);
      CarRig::InitWheelCollider(main, model);
    }
  QVC_VehicleSettings& settings = main.qvcVS;
  settings.suspensionType = type;
  settings.qvc_chassisInertiaType = QVC_ChassisInertiaType::Off;
  SetAxle(settings.Axle(AxlePosition::Front));
  SetAxle(settings.Axle(AxlePosition::Rear));
  settings.endOfStrokeVerticalSpring = 1500;
  settings.motorTorque = 280;
  settings.tcsAmount = 0.95f;
  settings.engineOverRevsTorqueExtraRPM = 30;
  settings.neutroEnterThreshold = 1470;
  settings.neutroExitThreshold = 813;
  settings.steerBooster = false;  // its extra force would mask the tyres' grip
  return main;
}

}  // namespace

QVC_Main& MakePlainCar(World& world, SuspensionType type) {
  return PlainCar(type)(world);
}

ProvingGround::CarFactory PlainCar(SuspensionType type, const std::function<void(QVC_Main&)>& change) {
  // The captures are copies, so the factory can outlive this call and build any number of cars. An
  // empty change is skipped, since calling it would throw.
  return [type, change](World& world) -> QVC_Main& {
    QVC_Main& main = Assemble(world, type);
    if (change) change(main);
    main.GetObject().SetActive(true);
    return main;
  };
}

}  // namespace vehicle_sim
