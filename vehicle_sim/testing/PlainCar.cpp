#include "vehicle_sim/testing/PlainCar.hpp"

namespace vehicle_sim {

namespace {

constexpr float kRadius = 0.33f, kTravel = 0.15f;  // m

void SetAxle(AxleSettings axle) {
  axle.Suspension_Mass = 20;
  axle.Suspension_AngularInertia = 1;
  axle.Suspension_Width = 0.24f;
  axle.Suspension_Radius = axle.Suspension_BorderRadius = kRadius;
  axle.Suspension_ChamberVolume = 0.04f;
  axle.QVSSuspension_Distance = kTravel;
  axle.QVSSuspension_Spring_y = 40000;
  axle.QVSSuspension_Spring_Damper_y = 4000;
  axle.QVSSuspension_Spring_z = 150000;
  axle.QVSSuspension_Spring_Damper_z = 3000;
  axle.QVSSuspension_Spring_TargetPosition = 0.5f;
  axle.QVSSuspension_ForceAppPointDistance = 0.1f;
  axle.QVSSuspension_WheelDampingRate = 1;
  axle.BuiltinSuspension_Distance = kTravel;
  axle.BuiltinSuspension_Spring = 40000;
  axle.BuiltinSuspension_Spring_Damper = 4000;
  axle.BuiltinSuspension_Spring_TargetPosition = 0.5f;
  axle.BuiltinSuspension_WheelDampingRate = 0.25f;
  for (Q3DW_GenericWheelFrictionCurve* curve : {&axle.forwardFriction, &axle.sidewaysFriction}) {
    curve->staticSlip = 1;
    curve->extremumSlip = 3;
    curve->extremumValue = 4000;
    curve->asymptoteSlip = 4;
    curve->asymptoteValue = 3667;
    curve->stiffness = 1;
  }
}

}  // namespace

QVC_Main& MakePlainCar(World& world, SuspensionType type) {
  Object& car = world.Create("Plain car");
  car.SetActive(false);
  car.SetPosition({0, 0.6f, 0});
  Body& body = car.Add<Body>();
  body.mass = 1300;
  body.continuous = true;
  auto& hull = car.AddChild("Hull").Add<BoxCollider>();
  hull.size = {1.8f, 0.8f, 4.2f};
  hull.centre = {0, 0.35f, 0};

  QVC_Main& main = car.Add<QVC_Main>();
  main.trVehicleCOM = car.AddChild("Vehicle COM");
  main.trVehicleCOM->SetLocalPosition({0, 0.1f, 0});
  main.trChassis = car.AddChild("Chassis");
  QVC_VehicleSettings& settings = main.qvcVS;
  for (float ahead : {1.3f, -1.3f})
    for (float aside : {-0.78f, 0.78f}) {
      Object& mount = car.AddChild("Wheel");
      mount.SetLocalPosition({aside, 0, ahead});
      main.qvc_wheels.emplace_back(mount.Add<QVC_Wheel>());
      QVC_WheelSettings wheel;
      wheel.isSteer = ahead > 0;
      wheel.isMotorTorque = wheel.isBrakeTorque = true;
      wheel.isHandbrakeTorque = ahead < 0;
      settings.qvcWheelSettings.push_back(wheel);
    }
  settings.suspensionType = type;
  settings.qvc_chassisInertiaType = QVC_ChassisInertiaType::Off;
  SetAxle(settings.Axle(true));
  SetAxle(settings.Axle(false));
  settings.endOfStrokeVerticalSpring = 1500;
  settings.motorTorque = 280;
  settings.tcsAmount = 0.95f;
  settings.engineOverRevsTorqueExtraRPM = 30;
  settings.neutroEnterThreshold = 1470;
  settings.neutroExitThreshold = 813;
  settings.steerBooster = false;
  car.SetActive(true);
  return main;
}

}  // namespace vehicle_sim
