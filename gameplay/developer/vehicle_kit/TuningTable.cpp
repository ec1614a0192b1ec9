/*
 * Describes the tunable car settings as data: where a row goes, its name, label and range, how to
 * read and write the value, and what to update afterwards. Edit turns a field into a getter and
 * setter that work in floats, and the functions that add rows group them by panel. No row holds a
 * car; it is passed in at each call, so one table serves whichever car is followed. The table is
 * built once, and its order matters because TuningPanels refers to rows by index.
 */
#include "gameplay/developer/vehicle_kit/TuningTable.hpp"

#include "vehicle_view/effects/QVC_BoneConnector.hpp"

namespace gameplay {

namespace {

using Car = TuningRow::Car;
using Rows = std::vector<TuningRow>;
using Settings = vehicle_sim::QVC_VehicleSettings;

// For rows that hold a flag and so have no limits or precision to give.
constexpr TuningRow::Range kSwitch{};

/// `field` returns a reference to a number or a flag of a car.
template <class Field>
TuningRow::Setting Edit(Field field) {
  using Type = std::remove_reference_t<decltype(field(std::declval<Car&>()))>;
  // The field's own type is restored on writing: a flag reads as 0 or 1 and any nonzero number
  // sets it, while an integer drops the fraction, 5.9 becoming 5. Since the setter assigns through
  // `field`, that must return a reference into the car, not a copy.
  return {[field](Car& car) { return static_cast<float>(field(car)); },
          [field](Car& car, float value) { field(car) = static_cast<Type>(value); }};
}

// Owner is deduced separately because a pointer to an inherited member carries the base class as
// its type.
template <class Type, class Owner>
TuningRow::Setting Edit(Type Owner::*member) {
  return Edit([member](Car& car) -> Type& { return car.qvcVS.*member; });
}

// Also the update of the friction rows, whose curves reach the wheels through the same call.
void UpdateWheels(Car& car) {
  car.CheckSprungMass();
  car.UpdateWheelScale();  // also pushes suspension and friction settings to the wheels
}

void UpdateGears(Car& car) {
  car.UpdateGearLimits();
  car.ResetMotorTorqueFunction();
}

void UpdateTopSpeed(Car& car) {
  car.ConvertSpeed();
  car.MaxSpeed_ms();
  car.UpdateGearLimits();
}

// Copies all body settings, including those without a row, such as drag. The chassis body and both
// centre of mass transforms are optional. The transforms are placed before UpdateCOMPositions, and
// the sprung mass is calculated last, when masses and positions are in place.
void UpdateBodies(Car& car) {
  const Settings& settings = car.qvcVS;
  car.vehicleRigidbody->mass = car.vehicleRigidbodyMass = settings.vehicleRigidbody_mass;
  car.vehicleRigidbody->drag = settings.vehicleRigidbody_drag;
  car.vehicleRigidbody->angularDrag = settings.vehicleRigidbody_angularDrag;
  if (car.chassisRigidbody) {
    car.chassisRigidbody->mass = settings.chassisRigidbody_mass;
    car.chassisRigidbody->drag = settings.chassisRigidbody_drag;
    car.chassisRigidbody->angularDrag = settings.chassisRigidbody_angularDrag;
  }
  if (car.trVehicleCOM) car.trVehicleCOM->SetLocalPosition(settings.vehicleCOMPosition);
  if (car.trChassisCOM) car.trChassisCOM->SetLocalPosition(settings.chassisCOMPosition);
  car.UpdateCOMPositions();
  car.CalculateSprungMass();
}

void UpdateBones(Car& car) {
  for (auto* bone : car.GetObject().FindAll<vehicle_view::QVC_BoneConnector>(engine::Search::Children, true)) {
    bone->isEnable = car.qvcVS.enableBones;
    bone->updateFromMainScript = car.qvcVS.updateFromMainScript;
  }
}

/// Adds the rows of one axle.
struct AxleRows {
  // Refers to the caller's list, which must outlive this object; BuildTable only makes temporaries
  // of it.
  Rows& rows;
  vehicle_sim::AxlePosition axle;

  /// `field` picks a setting from an AxleSettings, and is told whether the car has the raycast suspension.
  template <class Field>
  void Add(const std::string& panel, const std::string& name, const std::string& label, TuningRow::Range range,
           Field field) const {
    // The axle is copied into the lambda, since the table keeps the lambda long after this
    // AxleRows is gone.
    const auto setting = Edit([axle = axle, field](Car& car) -> float& {
      // Checked at each read and write, not when the table is built, so the same row edits the
      // other field once the followed car has the other suspension type.
      const bool usesRaycasts = car.qvcVS.suspensionType == vehicle_sim::SuspensionType::QVSFrictionsQVSSuspensions;
      // The callbacks take the AxleSettings by value, so its members have to refer to the car's
      // settings for the returned pointer to stay valid.
      return *field(car.qvcVS.Axle(axle), usesRaycasts);
    });
    const bool isFront = axle == vehicle_sim::AxlePosition::Front;
    // For the front axle, "RadiusScale" in "Wheels" becomes the object "frontRadiusScale" under
    // "Wheels/Rows", labelled "Front radius scale".
    rows.push_back({panel + "/Rows", (isFront ? "front" : "rear") + name, (isFront ? "Front " : "Rear ") + label, range,
                    setting, UpdateWheels});
  }
};

void AddWheelRows(const AxleRows& rows) {
  rows.Add("Wheels", "RadiusScale", "radius scale", {0.5f, 2, 0.1f},
           [](auto axle, bool) { return &axle.wheelRadiusScale; });
  rows.Add("Wheels", "WidthScale", "width scale", {0.5f, 3, 0.1f},
           [](auto axle, bool) { return &axle.wheelWidthScale; });
  rows.Add("Wheels", "CamberStartAngle", "camber, °", {-15, 15, 0.1f},
           [](auto axle, bool) { return &axle.Camber_StartAngle; });
  rows.Add("Wheels", "CamberAngleVariation", "camber gain, °/cm", {-2, 2, 0.1f},
           [](auto axle, bool) { return &axle.Camber_AngleVariation; });
}

void AddSuspensionRows(const AxleRows& rows) {
  // Each suspension row stands for two fields, one for the raycast suspension and one for the
  // built-in one. They share the label and range, and only the active one is shown and changed.
  rows.Add("Suspension", "Distance", "travel, m", {0.02f, 0.5f, 0.01f}, [](auto axle, bool usesRaycasts) {
    return usesRaycasts ? &axle.QVSSuspension_Distance : &axle.BuiltinSuspension_Distance;
  });
  rows.Add("Suspension", "SpringTargetPosition", "rest position", {0, 1, 0.01f}, [](auto axle, bool usesRaycasts) {
    return usesRaycasts ? &axle.QVSSuspension_Spring_TargetPosition : &axle.BuiltinSuspension_Spring_TargetPosition;
  });
  rows.Add("Suspension", "Spring", "spring, N/m", {5000, 150000, 1}, [](auto axle, bool usesRaycasts) {
    return usesRaycasts ? &axle.QVSSuspension_Spring_y : &axle.BuiltinSuspension_Spring;
  });
  rows.Add("Suspension", "Damper", "damper, N s/m", {200, 15000, 1}, [](auto axle, bool usesRaycasts) {
    return usesRaycasts ? &axle.QVSSuspension_Spring_Damper_y : &axle.BuiltinSuspension_Spring_Damper;
  });
}

void AddBodyRows(Rows& rows) {
  const std::string group = "Suspension/Rows";
  rows.push_back({group, "mass", "Mass, kg", {400, 3000, 1}, Edit(&Settings::vehicleRigidbody_mass), UpdateBodies});
  // The height is a component of a vector inside the settings, which a member pointer to Settings
  // can't reach, so this row uses a function.
  rows.push_back({group,
                  "comHeight",
                  "Centre of mass height, m",
                  {0, 1, 0.01f},
                  Edit([](Car& car) -> float& { return car.qvcVS.vehicleCOMPosition.y; }),
                  UpdateBodies});
  rows.push_back({group, "bones", "Animate suspension arms", kSwitch, Edit(&Settings::enableBones), UpdateBones});
}

void AddEngineRows(Rows& rows) {
  // Without an update the row only stores its value; TuningPanels tests for an empty function
  // before calling it.
  const auto add = [&](const char* name, const char* label, TuningRow::Range range, TuningRow::Setting setting,
                       std::function<void(Car&)> update = {}) {
    rows.push_back({"Engine/Rows", name, label, range, std::move(setting), std::move(update)});
  };
  // Not backed by one field. An engine that is starting counts as on and one that is shutting down
  // as off, so the switch keeps showing what was asked for while the engine is still changing
  // state.
  add("engineRunning", "Engine running", kSwitch,
      {[](Car& car) { return (car.engineRunning && !car.engineShuttingDown) || car.engineStarting ? 1.0f : 0.0f; },
       [](Car& car, float on) { on != 0 ? car.StartEngine() : car.StopEngine(); }});
  add("turbo", "Turbo", kSwitch, Edit(&Settings::useTurbo), &Car::ResetMotorTorqueFunction);
  add("motorTorque", "Motor torque, N m", {50, 2000, 1}, Edit(&Settings::motorTorque), &Car::SetMotorTorque);
  add("brakeTorque", "Brake torque, N m", {100, 4000, 1}, Edit(&Settings::brakeTorque));
  add("handbrakeTorque", "Handbrake torque, N m", {0, 10000, 1}, Edit(&Settings::handbrakeTorque));
  add("maximumSpeed", "Top speed, km/h", {50, 500, 1}, Edit(&Settings::maximumSpeed_kph), UpdateTopSpeed);
  // This range ends at 4000 and the limiter's begins at 4500, so the sliders can't put idle above
  // the limiter.
  add("minimumRPM", "Idle, rpm", {500, 4000, 1}, Edit(&Settings::minimumRPM), UpdateGears);
  add("maximumRPM", "Limiter, rpm", {4500, 20000, 1}, Edit(&Settings::maximumRPM), UpdateGears);
  add("maximumEngineTorqueRPM", "Peak torque at, rpm", {2000, 18000, 1}, Edit(&Settings::maxEngineTorqueAtRPM),
      UpdateGears);
  // The current gear is lowered first: a car in 6th that is cut to four gears is in 4th when the
  // limits are recalculated.
  add("numberOfGears", "Gears", {1, 8, 1}, Edit(&Settings::numberOfGears), [](Car& car) {
    car.currentGear = std::min(car.currentGear, car.qvcVS.numberOfGears);
    UpdateGears(car);
  });
  add("finalGearRatio", "Final ratio", {1, 8, 0.01f}, Edit(&Settings::finalRatio), UpdateGears);
  add("rpmRangeBoundary", "Shift point", {0.15f, 0.97f, 0.01f}, Edit(&Settings::rpmRangeBoundary));
  add("gearShiftDelayTime", "Shift time, s", {0, 1, 0.01f}, Edit(&Settings::gearShiftingDelay));
  add("automaticGear", "Automatic gearbox", kSwitch, Edit(&Settings::automaticGear));
  add("fuelConsumption", "Fuel consumption", kSwitch, Edit(&Settings::useFuelConsumption));
  add("engineHeat", "Engine heat", kSwitch, Edit(&Settings::useEngineHeat));
}

void AddFrictionRows(Rows& rows, const std::string& curveName,
                     vehicle_sim::Q3DW_GenericWheelFrictionCurve Settings::*curve) {
  using Curve = vehicle_sim::Q3DW_GenericWheelFrictionCurve;
  // The row for static slip of "fwdFront" is named "fwdFrontStaticSlip" and goes under
  // "Friction/Curves/fwdFront/Rows". Its accessor first picks the curve from the settings, then
  // the number from the curve, and copies both member pointers because it outlives this call.
  const auto add = [&](const char* name, const char* label, TuningRow::Range range, float Curve::*member) {
    rows.push_back({"Friction/Curves/" + curveName + "/Rows", curveName + name, label, range,
                    Edit([=](Car& car) -> float& { return car.qvcVS.*curve.*member; }), UpdateWheels});
  };
  add("StaticSlip", "Static slip", {0, 1, 0.01f}, &Curve::staticSlip);
  add("ExtremumSlip", "Peak slip", {0.1f, 5, 0.01f}, &Curve::extremumSlip);
  add("ExtremumValue", "Peak force", {100, 18000, 0.01f}, &Curve::extremumValue);
  add("AsymptoteSlip", "Plateau slip", {0.2f, 10, 0.01f}, &Curve::asymptoteSlip);
  add("AsymptoteValue", "Plateau force", {100, 18000, 0.01f}, &Curve::asymptoteValue);
  add("Stiffness", "Stiffness", {0, 3, 0.01f}, &Curve::stiffness);
}

void AddSoundRows(Rows& rows) {
  using Sound = vehicle_sim::QVC_EngineSound;
  // The minimum is 0 for all of these, so only the maximum is passed. They have no update
  // function.
  const auto add = [&](const char* name, const char* label, float max, float Sound::*member) {
    rows.push_back({"Sound/Rows", name, label, {0, max, 0.01f}, Edit([=](Car& car) -> float& {
                      return car.qvcVS.qvc_engineSound.*member;
                    })});
  };
  rows.push_back({"Sound/Rows", "engineSound", "Engine sound", kSwitch, Edit(&Settings::engineSoundOn)});
  add("engineSoundVolume", "Volume", 2, &Sound::engineSoundVolume);
  add("engineSoundLowPitchMultiplier", "Low band pitch", 2, &Sound::pitchEngineLow);
  add("engineSoundMinimumPitch", "Minimum pitch", 4, &Sound::pitchEngineMainMin);
  add("engineSoundMaximumPitch", "Maximum pitch", 8, &Sound::pitchEngineMainMax);
}

Rows BuildTable() {
  Rows rows;
  // TuningPanels creates controls in table order, so within a panel the front axle's rows come
  // before the rear's, and the body rows follow the suspension rows of both axles.
  for (const auto axle : {vehicle_sim::AxlePosition::Front, vehicle_sim::AxlePosition::Rear}) {
    AddWheelRows({rows, axle});
    AddSuspensionRows({rows, axle});
  }
  AddBodyRows(rows);
  AddEngineRows(rows);
  AddFrictionRows(rows, "fwdFront", &Settings::qvsFrontForwardWheelFrictionCurve);
  AddFrictionRows(rows, "sdwFront", &Settings::qvsFrontSidewaysWheelFrictionCurve);
  AddFrictionRows(rows, "fwdRear", &Settings::qvsRearForwardWheelFrictionCurve);
  AddFrictionRows(rows, "sdwRear", &Settings::qvsRearSidewaysWheelFrictionCurve);
  AddSoundRows(rows);
  return rows;
}

}  // namespace

const std::vector<TuningRow>& TuningTable() {
  // Built on the first call and kept until the program ends, so references and indices into it
  // stay valid.
  static const Rows rows = BuildTable();
  return rows;
}

}  // namespace gameplay
