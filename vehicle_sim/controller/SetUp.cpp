// Initialisation of a car, and the values derived from its settings: gear ratios, torque curves, sprung mass.
#include "engine/core/Log.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"

namespace vehicle_sim {

/// Initial slope of the torque curves, relative to a straight line to the peak.
constexpr float kInitialTorqueSlope = 3;
constexpr float kTurboRise = 200;  // rpm between the turbo's onset and its peak

/// During Wake the children aren't active in the hierarchy yet, so their own flags are checked.
static bool WillBeActive(const Object& part) {
  return part.IsActiveSelf() && (!part.Parent() || WillBeActive(*part.Parent()));
}

// Runs the steps in order of need: FindParts supplies the kit and the body that later steps
// dereference, and MeasureAtStart records the body's mass and the start pose. Without a first
// wheel it logs an error and returns, so the wheel links, the counts, the centre of mass and the
// sprung masses are not set up.
void QVC_Main::Wake() {
  FindParts();
  MeasureAtStart();
  PrepareEffects();
  CentreModels();

  motorTorque = qvcVS.motorTorque;
  ResetState();
  UpdateGearLimits();
  if (kit->resources->changeFixedDeltaTime) GetWorld().physicsStep = kit->resources->fixedDeltaTime;
  vehicleRigidbody->maxAngularVelocity = kit->resources->maxRigidbodyAngularVelocity;
  InitLights();
  MaxSpeed_ms();
  if (qvc_wheels.empty() || !qvc_wheels.front())
    return LogError("Vehicle not installed correctly. Wheel models have not been added.");

  // Linking comes first because it drops empty wheel references, and the centre of mass is placed
  // before CalculateSprungMass, which reads it.
  LinkWheels();
  NumWheels();
  UpdateCOMPositions();
  CalculateSprungMass();
  UpdateWheelScale();
  SetQVSColliderParameters();
  if (trVehicleCOM && goAudioContainer.Get() != &GetObject())
    goAudioContainer->SetLocalPosition(trVehicleCOM->LocalPosition());
  ApplyMirrorCameraLayers();
  SetDisplayElements();
}

// An audio container, centre of mass marker, canvas manager or camera that is already assigned is
// kept. A body is added when the car has none, so later steps use vehicleRigidbody without a
// check.
void QVC_Main::FindParts() {
  World& world = GetWorld();
  Object& car = GetObject();
  kit = std::make_shared<const KitAssets>(world.Get<Resources>());
  vehicleRigidbody = car.Get<Body>();
  if (!vehicleRigidbody) vehicleRigidbody = &car.Add<Body>();
  if (!goAudioContainer) goAudioContainer = car;
  if (!trVehicleCOM) trVehicleCOM = car.Find("Vehicle COM");
  if (!qvcCanvasSceneManager) qvcCanvasSceneManager = world.Find<QVC_CanvasSceneManager>(true);
  if (!activeQVSCamera) activeQVSCamera = world.Find("QVS Camera");
  for (VehicleBone* bone : car.FindAll<VehicleBone>(Search::Children, true)) bones_.push_back(bone);
}

void QVC_Main::MeasureAtStart() {
  Object& car = GetObject();
  if (!CheckCustomVehicleColliders())
    LogWarning("Colliders not present in the vehicle. Add at least one convex collider for proper vehicle operation.");
  vehicleExtents = QVS_Utility::MaxBoundsExtent(car);
  vehicleStartPosition = car.Position();
  vehicleStartRotation = car.Rotation();
  vehicleRigidbodyMass = vehicleRigidbody->mass;
  rpmRangeRand = GetWorld().random.Range(0.85f, 1.0f);
}

void QVC_Main::PrepareEffects() {
  if (qvcVS.addReverbZone)
    if (auto* audio = GetWorld().FindService<VehicleAudio>())
      audio->AddReverbZone(*goAudioContainer, qvcVS.audioReverbPreset);
  if (auto* bodywork = GetObject().Get<VehicleBodywork>(); bodywork && qvcVS.enableVehicleDeformation)
    qvcVS.enableVehicleDeformation = bodywork->InitVehicleMeshFilters();
  InitContactParticles();
}

void QVC_Main::CentreModels() {
  for (Object* part : {trChassis.Get(), trChassisPivot.Get()}) {
    if (!part) continue;
    part->SetLocalPosition({});
    part->SetLocalRotation({});
  }
  for (QVC_Crankshaft& part : crankshaft)
    if (part.model) part.originalRotation = part.model->LocalRotation();
  if (trSteeringWheel) steeringWheelStartRot_ = trSteeringWheel->LocalRotation();
}

void QVC_Main::Start() {
  engineShuttingDown = false;
  GetTireWeatherElement();
  GetTerrainsProps();
  CalculateSprungMass();
  InstantiateTrailer();
  SetChassisInertiaType();
  for (VehicleCameraMount* mount : GetObject().FindAll<VehicleCameraMount>(Search::Children))
    if (mount->JointMass() > 0) InitCameraJoint(dynamic_cast<Component&>(*mount).GetObject(), mount->JointMass());
}

void QVC_Main::Disable() {
  // A gear change in progress is completed at once, so the car isn't left between gears.
  if (changingGear) currentGear = pendingGear_;
  changingGear = engineStarting = false;
  ReleaseBodies();
  StopAllSounds();
}

void QVC_Main::InitContactParticles() {
  constexpr int kEffects = 8;
  const Asset<Template> sparks = FindEffect(GetWorld(), kit->resources->qvc_ContactParticles);
  if (!sparks) return;
  Object& container = GetObject().AddChild("Contact Particles Container");
  for (int i = 0; i < kEffects; ++i) contactParticlesList.emplace_back(GetWorld().Copy(sparks->Root(), &container));
}

void QVC_Main::GetTireWeatherElement() {
  const QVC_Weather* weather = ElementAt(kit->resources->weatherElements, qvcVS.currentWeather);
  qvcTireWeatherElement = weather ? *weather : QVC_Weather{.relativeHumidity = 0};
}

void QVC_Main::GetTerrainsProps() {
  for (const TerrainCollider* terrain : GetWorld().FindAll<TerrainCollider>()) {
    // GetTerrainProps fills only missing entries, so calls from several cars and from the
    // manager's own Start do not overwrite one another.
    if (auto* manager = terrain->GetObject().Get<QVS_TerrainManager>())
      manager->GetTerrainProps();
    else
      LogInfo("Cars take all of a terrain for one surface: add a QVS_TerrainManager to it to tell road from grass.");
  }
}

void QVC_Main::ResetState() {
  currentGear = nextGear = 0;
  increaseGear = true;  // the way out of neutral
  genericDirection = rigidDirection = wheelDirection = 1;
  // Assigns only the ControlState base part; members declared outside it keep their values.
  static_cast<ControlState&>(*this) = {};
  for (float* speed : {&rigidSpeed_kph, &rigidSpeed_mph, &rigidSpeed_ms, &wheelSpeed_kph, &wheelSpeed_mph,
                       &wheelSpeed_ms, &wheelSpeedSmoothed_kph, &wheelSpeedSmoothed_mph, &wheelSpeedSmoothed_ms,
                       &genericSpeed_kph, &genericSpeed_mph, &genericSpeed_ms})
    *speed = 0;
}

void QVC_Main::LinkWheels() {
  const auto type = qvcVS.suspensionType == SuspensionType::QVSFrictionsQVSSuspensions
                        ? Q3DW_SuspensionType::QVSSuspensions
                        : Q3DW_SuspensionType::BuiltinSuspension;
  // Empty references are removed before the loop, which dereferences each entry.
  std::erase_if(qvc_wheels, [](const Ref<QVC_Wheel>& wheel) { return !wheel; });
  qvcVS.qvcWheelSettings.resize(std::max(qvcVS.qvcWheelSettings.size(), qvc_wheels.size()));
  for (size_t i = 0; i < qvc_wheels.size(); ++i) {
    QVC_Wheel& wheel = *qvc_wheels[i];
    wheel.Link(*this, static_cast<int>(i));
    wheel.wheelCollider.qvsWheelCollider->m_suspensionType = type;
    if (i < wheelMeshes.size() && wheelMeshes[i]) {
      wheel.wheelModel = wheelMeshes[i];
      // UpdateWheelScale works from these originals, so repeated scaling does not add up.
      wheel.wheelOriginalScale = wheelMeshes[i]->LocalScale();
      wheel.wheelOriginalPosition = wheelMeshes[i]->LocalPosition();
    }
    if (i >= calipersMeshes.size() || !calipersMeshes[i]) continue;
    Object& pivot = wheel.GetObject().AddChild("pivot_" + calipersMeshes[i]->name);
    Object& caliper = *calipersMeshes[i];
    if (wheel.wheelModel) pivot.SetPosition(wheel.wheelModel->Position());  // it will follow the hub
    caliper.SetParent(&pivot, Keep::World);
    // The caliper has kept its place in the world while changing its parent. Now its position and
    // rotation are both turned back by the axle's X angle around the pivot: an angle of 5 degrees
    // turns both by -5.
    const Quat untilted = Quat::AxisAngle(Vec3::kRight, -wheel.Axle().xAxisAngle);
    caliper.SetLocalPosition(untilted * caliper.LocalPosition());
    caliper.SetLocalRotation(untilted * caliper.LocalRotation());
    wheel.caliperPivot = pivot;
  }
}

// ---- derived values ----

bool QVC_Main::CheckCustomVehicleColliders() {
  vehicleColliders.clear();
  for (Collider* collider : GetObject().FindAll<Collider>(Search::Children, true)) {
    if (!WillBeActive(collider->GetObject())) continue;
    if (collider->trigger || !collider->IsEnabled() || BelongsToDriver(collider->GetObject())) continue;
    if (auto* hull = dynamic_cast<MeshCollider*>(collider)) {
      if (!hull->mesh && hull->points.empty()) continue;
      if (!hull->IsHull()) {  // dynamic bodies need convex hulls
        hull->convex = true;
        hull->Changed();
      }
    }
    collider->GetObject().layer = kit->layers->layerVehicle;
    if (collider->material.empty()) collider->material = kit->resources->qvc_physicMaterial_Vehicle;
    vehicleColliders.emplace_back(collider);
  }
  return !vehicleColliders.empty();
}

// Rebuilds the gear table from numberOfGears, the top speed in km/h and rpmRangeBoundary, then
// marks the torque curves for rebuilding. A trailer returns before any of this.
void QVC_Main::UpdateGearLimits() {
  if (qvcVS.isTrailer) return;
  // Row n - 1 holds the ratios of a gearbox with n gears; the rest of the row is zero and not
  // read.
  constexpr float kRatios[8][8] = {{1},
                                   {2, 1},
                                   {2, 1.5f, 1},
                                   {2.86f, 1.62f, 1, 0.72f},
                                   {3.909f, 2.238f, 1.52f, 1.56f, 0.872f},
                                   {3.818f, 2.158f, 1.475f, 1.067f, 0.875f, 0.744f},
                                   {4, 2.35f, 1.66f, 1.23f, 1, 0.9f, 0.8f},
                                   {4.1f, 2.4f, 1.86f, 1.43f, 1.23f, 1.05f, 0.9f, 0.72f}};
  qvcVS.numberOfGears = std::clamp(qvcVS.numberOfGears, 1, 8);
  const int count = qvcVS.numberOfGears;
  qvcVS.rpmRangeBoundary = std::clamp(qvcVS.rpmRangeBoundary, 0.15f, 0.97f);
  // Gears that no longer exist fall back to the highest one left. absCurrentGear stops one lower,
  // at count - 1.
  currentGear = std::min(currentGear, count);
  pendingGear_ = std::min(pendingGear_, count);
  absCurrentGear = std::min(absCurrentGear, count - 1);
  qvcVS.gearLimits.clear();
  for (int i = 1; i <= count; ++i) {
    constexpr float kSpacing = 1.5f;  // exponent; above 1, the low gears are closer together
    // With five gears and a top speed of 140 km/h, gear 1 ends at 0.2^1.5 = 0.089 of it, or 12.5
    // km/h, and gear 5 at 140. The target speed is that end times rpmRangeBoundary, which is at
    // most 0.97, so the shift point comes before the band ends.
    const float top =
        qvcVS.maximumSpeed_kph * Clamp01(std::pow(static_cast<float>(i) / static_cast<float>(count), kSpacing));
    qvcVS.gearLimits.push_back({kRatios[count - 1][i - 1], top * qvcVS.rpmRangeBoundary, top});
  }
  ResetMotorTorqueFunction();
}

// Only sets a flag. UpdateTorqueCurves does the work when next called, so several changes in a row
// cost one rebuild.
void QVC_Main::ResetMotorTorqueFunction() {
  torqueStale_ = true;
}

/// Both curves rise steeply, level off at their peak and end beyond the highest revs.
void QVC_Main::UpdateTorqueCurves() {
  if (!std::exchange(torqueStale_, false)) return;
  const auto curve = [&](float from, float peak, float torque) {
    // The last key must lie behind the peak. With 7200 as the highest revs the curve ends at 8640
    // rpm, but a peak beyond that moves the end to peak + 1.
    const float end = std::max(qvcVS.maximumRPM * 1.2f, peak + 1);
    // For 430 N m at 4800 rpm the slope is 3 * 430 / 4800 = 0.27 N m per rpm. The divisor is at
    // least 1, so a peak at the very start does not divide by zero.
    const float rise = kInitialTorqueSlope * torque / std::max(peak - from, 1.0f);
    return Curve{std::vector<CurveKey>{{from, 0, 0, rise}, {peak, torque, 0, 0}, {end, 0, 0, 0}}};
  };
  qvcVS.motorTorqueFunction = curve(0, qvcVS.maxEngineTorqueAtRPM, motorTorque);
  qvcVS.turboMotorTorqueFunction =
      curve(qvcVS.maxTurboTorqueAtRPM - kTurboRise, qvcVS.maxTurboTorqueAtRPM, qvcVS.turboMotorTorque);
}

void QVC_Main::SetMotorTorque() {
  motorTorque = qvcVS.motorTorque;
  UpdateGearLimits();
}

// Truncation makes both offsets whole. From 800 to 7200 rpm the range is 6400: the enter threshold
// is 800 + 640 = 1440 and the exit threshold 800 + 12 = 812, as 12.8 loses its fraction.
void QVC_Main::UpdateNeutralThresholds() {
  const float range = qvcVS.maximumRPM - qvcVS.minimumRPM;
  qvcVS.neutroEnterThreshold = qvcVS.minimumRPM + std::trunc(range / 10);
  qvcVS.neutroExitThreshold = qvcVS.minimumRPM + std::trunc(range / 500);
}

void QVC_Main::MaxSpeed_ms() {
  // Rounded to whole m/s: 302 km/h is 83.9 m/s and becomes 84. Only the figure in the chosen unit
  // is read.
  maximumSpeed_ms = std::nearbyint(qvcVS.speedType == SpeedType::KPH ? qvcVS.maximumSpeed_kph * QVS_Utility::kph_to_ms
                                                                     : qvcVS.maximumSpeed_mph * QVS_Utility::mph_to_ms);
}

// The figure in the chosen unit is the source and overwrites the other. UpdateGearLimits reads the
// km/h figure and is not run from here.
void QVC_Main::ConvertSpeed() {
  if (qvcVS.speedType == SpeedType::KPH)
    qvcVS.maximumSpeed_mph = std::nearbyint(qvcVS.maximumSpeed_kph * QVS_Utility::kph_to_mph);
  else
    qvcVS.maximumSpeed_kph = std::nearbyint(qvcVS.maximumSpeed_mph * QVS_Utility::mph_to_kph);
  MaxSpeed_ms();
}

void QVC_Main::NumWheels() {
  numWheelMotorTorque = numWheelBrakeTorque = numWheelHandbrakeTorque = numWheelSteer = 0;
  ForEachWheel([&](const QVC_Wheel&, const QVC_WheelSettings& settings) {
    numWheelMotorTorque += settings.isMotorTorque;
    numWheelBrakeTorque += settings.isBrakeTorque;
    numWheelHandbrakeTorque += settings.isHandbrakeTorque;
    numWheelSteer += settings.isSteer;
  });
  ChangeVehicleSpeedType();
}

// Sets the isMotorTorque flags from the drive type, then recounts them. A wheel at z = 0 is driven
// by neither front- nor rear-wheel drive.
void QVC_Main::UpdateVehicleDriveType() {
  qvcVS.qvcWheelSettings.resize(std::max(qvcVS.qvcWheelSettings.size(), qvc_wheels.size()));
  ForEachWheel([&](const QVC_Wheel& wheel, QVC_WheelSettings& settings) {
    settings.isMotorTorque =
        IsDriven(qvcVS.vehicleDriveType, static_cast<size_t>(wheel.index), wheel.originalPosition.z);
  });
  NumWheels();
}

// When all wheels are driven there is no free wheel to measure, so the speed is taken from all of
// them. Nothing here switches back when the drive type changes. It must run after the driven
// wheels are counted.
void QVC_Main::ChangeVehicleSpeedType() {
  if (qvcVS.vehicleSpeedType == VehicleSpeedType::non_driving_wheels &&
      numWheelMotorTorque == static_cast<int>(qvc_wheels.size()))
    qvcVS.vehicleSpeedType = VehicleSpeedType::wheels_all;
}

void QVC_Main::UpdateWheelScale() {
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    const AxleSettings axle = wheel.Axle();
    const Vec3 scale{axle.wheelWidthScale, axle.wheelRadiusScale, axle.wheelRadiusScale};
    if (wheel.caliperPivot) wheel.caliperPivot->SetLocalScale(scale);
    if (!wheel.wheelModel) return;
    wheel.wheelModel->SetLocalScale(wheel.wheelOriginalScale * scale);
    // A larger wheel is moved down and a smaller one up, by half the change in scale: 1.1 gives (1
    // - 1.1) / 2 = -0.05.
    wheel.wheelModel->SetLocalPosition(wheel.wheelOriginalPosition + Vec3::kUp * ((1 - axle.wheelRadiusScale) / 2));
  });
  UpdateSuspensionSettings();
}

// ---- mass ----

/// Static weight distribution by the lever rule.
void QVC_Main::CalculateSprungMass() {
  if (qvcVS.suspensionType != SuspensionType::QVSFrictionsQVSSuspensions) return;
  float foremost = 0;
  float rearmost = 0;
  float front = 0;
  float rear = 0;
  ForEachWheel([&](const QVC_Wheel& wheel, const QVC_WheelSettings&) {
    const float z = wheel.originalPosition.z;
    foremost = std::max(foremost, z);
    rearmost = std::min(rearmost, z);
    if (z >= 0)
      ++front;
    else
      ++rear;
  });
  const float mass = vehicleRigidbody->mass;
  const float centreOfMassZ = vehicleRigidbody->CentreOfMass().z;
  const float wheelbase = foremost - rearmost;
  ForEachWheel([&](QVC_Wheel& wheel, const QVC_WheelSettings&) {
    float sprungMass = mass / static_cast<float>(qvc_wheels.size());
    // The closer an axle is to the centre of mass, the more it carries. With wheels at 1.3 and
    // -1.3 m, 1000 kg and the centre at 0.26 m, the front gets 1.56 / 2.6 * 1000 = 600 kg, 300 for
    // each of two wheels, and the rear 1.04 / 2.6 * 1000 = 400 kg, 200 each. A wheelbase of 0
    // leaves the even share.
    if (wheelbase > 0)
      sprungMass = wheel.isFront ? std::abs(centreOfMassZ - rearmost) * mass / wheelbase / std::max(front, 1.0f)
                                 : std::abs(centreOfMassZ - foremost) * mass / wheelbase / std::max(rear, 1.0f);
    wheel.wheelCollider.SetSprungMass(sprungMass);
  });
}

void QVC_Main::CheckSprungMass() {
  // With fuel consumption the mass must differ by more than 2 kg from the last one used. As
  // lastMass changes only then, small losses add up until they count: after 1300 kg, the next
  // calculation comes below 1298. Otherwise any difference is enough.
  float& lastMass = qvcVS.useFuelConsumption ? prevVehicleRigidbodyMass : vehicleRigidbodyMass;
  if (std::abs(vehicleRigidbody->mass - lastMass) <= (qvcVS.useFuelConsumption ? 2 : 0)) return;
  lastMass = vehicleRigidbody->mass;
  CalculateSprungMass();
}

void QVC_Main::UpdateCOMPositions() {
  const float drop = qvcVS.suspensionType == SuspensionType::QVSFrictionsQVSSuspensions ? 0 : 0.15f;  // m
  // The marker's position is converted to the body's space; without a body or a marker the centre
  // of mass is left alone. With the builtin suspension it is put 0.15 m lower.
  const auto apply = [&](Body* body, const Object* marker) {
    if (body && marker)
      body->SetCentreOfMass(QVS_Utility::RelativePosition(body->GetObject(), *marker) - Vec3{0, drop, 0});
  };
  apply(vehicleRigidbody, trVehicleCOM.Get());
  apply(chassisRigidbody, trChassisCOM.Get());
}

}  // namespace vehicle_sim
