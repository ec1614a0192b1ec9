/*
 * Builds the wheel mounts of a car from its wheel meshes and derives other positions, such as the
 * centre of mass and the exhaust, from the wheels. The container for the wheel colliders comes
 * first, then one call per mesh fills the car's wheel list and the matching settings, which the
 * position functions read afterwards. Objects are found by name under the car, so running a tool
 * again reuses them. Most functions leave the car as it is when a part they need is absent.
 */
#include "vehicle_sim/authoring/CarRig.hpp"

namespace vehicle_sim::CarRig {

namespace {

constexpr float kChassisCOMHeight = 0.5f;  // m above that of the car

// Resets the transform of a child that already exists, too, but keeps its components and children.
Object& ChildAtOrigin(Object& parent, const std::string& name) {
  Object* child = parent.Find(name);
  if (!child) child = &parent.AddChild(name);
  child->SetLocalPosition({});
  child->SetLocalRotation({});
  child->SetLocalScale(Vec3::kOne);
  return *child;
}

template <class GetPosition>
Vec3 MeanOverWheels(const QVC_Main& car, const GetPosition& position) {
  Vec3 sum;
  for (const Ref<QVC_Wheel>& wheel : car.qvc_wheels)
    if (wheel) sum += position(*wheel);
  // Dividing by at least 1 gives a car without wheels the origin instead of a division by zero.
  return sum / static_cast<float>(std::max<size_t>(car.qvc_wheels.size(), 1));
}

// ToWorld yields a point, so the car's own position is taken off again to leave an offset that
// tilts with the car.
Vec3 Upwards(const QVC_Main& car, float metres) {
  return car.GetObject().ToWorld(Vec3::kUp * metres) - car.GetObject().Position();
}

Object* ChassisCOM(const QVC_Main& car) {
  return car.trChassisPivot ? car.trChassisPivot->Find("Chassis COM") : nullptr;
}

void DeleteCamera(QVC_Main& car, Object* container, size_t index) {
  if (container && index < container->Children().size()) car.GetWorld().Destroy(*container->Children()[index], true);
}

}  // namespace

// ---- wheels ----

Object& CreateWheelCollidersContainer(QVC_Main& car) {
  return ChildAtOrigin(car.GetObject(), "Wheel Colliders");
}

QVC_Wheel* GenerateWheelCollider(QVC_Main& car, size_t index, Object& container) {
  const Object* mesh = index < car.wheelMeshes.size() ? car.wheelMeshes[index].Get() : nullptr;
  // Returns before the lists are resized, so an index without a mesh changes nothing.
  if (!mesh) return nullptr;
  QVC_VehicleSettings& settings = car.qvcVS;
  // The lists only ever grow, so wheels may be generated in any order: starting with index 3 makes
  // four entries, with the first three still empty.
  settings.qvcWheelSettings.resize(std::max(settings.qvcWheelSettings.size(), index + 1));
  car.qvc_wheels.resize(std::max(car.qvc_wheels.size(), index + 1));

  // The mesh's name identifies its mount. Two meshes of the same name would share one.
  Object& mount = ChildAtOrigin(container, mesh->name);
  const Vec3 position = car.GetObject().ToLocal(mesh->Position());
  mount.SetLocalPosition(position);
  // The rotation is relative to the car, which fits because the container sits unrotated at the
  // car's origin.
  mount.SetLocalRotation(car.GetObject().Rotation().Inverse() * mesh->Rotation());
  // Must be tested before the collider is added below, or a new wheel would look like an existing
  // one and get no roles.
  if (!mount.Get<QVC_Wheel>()) {
    QVC_WheelSettings& roles = settings.qvcWheelSettings[index];
    roles.isSteer = position.z > 0;
    roles.steerInverted = false;
    roles.isBrakeTorque = true;
    // Uses the mesh's position within its own parent, whereas steering and drive go by its
    // position in the car's frame.
    roles.isHandbrakeTorque = mesh->LocalPosition().z < 0;
    roles.isMotorTorque = IsDriven(settings.vehicleDriveType, index, position.z);
  }
  car.qvc_wheels[index] = mount.GetOrAdd<QVC_Wheel>();
  return car.qvc_wheels[index].Get();
}

void InitWheelCollider(QVC_Main& car, const Object& wheelMesh) {
  const bool isFront = car.GetObject().ToLocal(wheelMesh.Position()).z > 0;
  // The members refer to the car's settings, so the assignments below write through. They hold for
  // the whole axle: calling this for one wheel resets its partner too. A wheel at exactly z = 0
  // counts as rear.
  const AxleSettings axle = car.qvcVS.Axle(isFront ? AxlePosition::Front : AxlePosition::Rear);
  axle.QVSSuspension_Spring_y = axle.BuiltinSuspension_Spring = 40000;
  axle.QVSSuspension_Spring_Damper_y = axle.BuiltinSuspension_Spring_Damper = 300;
  axle.QVSSuspension_Spring_z = 150000;
  axle.QVSSuspension_Spring_Damper_z = 3000;
  axle.QVSSuspension_Spring_TargetPosition = 0.5f;
  axle.QVSSuspension_Center = {};
  axle.QVSSuspension_Distance = 0.15f;
  axle.QVSSuspension_ForceAppPointDistance = axle.QVSBuiltinSuspension_ForceAppPointDistance = 0.1f;
  axle.QVSSuspension_WheelDampingRate = 1;
  axle.forwardFriction = axle.sidewaysFriction = {.staticSlip = 1,
                                                  .extremumSlip = 3,
                                                  .extremumValue = 6000,
                                                  .asymptoteSlip = 4,
                                                  .asymptoteValue = 5500,
                                                  .stiffness = 1};
}

// Taking off a full turn makes a forward tilt read as 335 degrees into -25.
void SetFront_xAxisAngle(QVC_Main& car) {
  if (car.trSteeringWheel)
    car.qvcVS.front_xAxisAngle = car.trSteeringWheel->LocalRotation().EulerAngles().x - kFullTurn;
}

// A hull counts when it has either a mesh or a list of points; an empty collider doesn't.
bool CheckGenerateWheelCollider(const QVC_Main& car) {
  const Object* generated = car.trChassis ? car.trChassis->Find("GeneratedMeshCollider") : nullptr;
  const MeshCollider* hull = generated ? generated->Get<MeshCollider>() : nullptr;
  return hull && (hull->mesh || !hull->points.empty());
}

// ---- positions ----

Vec3 GetVehicleCOMDefaultPosition(const QVC_Main& car) {
  // The drop follows the world's vertical and the 0.1 m added below the car's own, so the two line
  // up only while the car stands level.
  const auto halfWayDown = [](const QVC_Wheel& wheel) {
    return wheel.GetObject().Position() - Vec3::kUp * (wheel.wheelCollider.suspensionDistance() / 2);
  };
  return MeanOverWheels(car, halfWayDown) + Upwards(car, 0.1f);
}

// Looks both objects up again and stores them on the car. One that isn't found is left null and
// skipped.
void SetVehicleCOMDefaultPosition(QVC_Main& car) {
  const Vec3 position = GetVehicleCOMDefaultPosition(car);
  car.trVehicleCOM = car.GetObject().Find("Vehicle COM");
  car.trChassisCOM = ChassisCOM(car);
  if (car.trVehicleCOM) car.trVehicleCOM->SetPosition(position);
  if (car.trChassisCOM) car.trChassisCOM->SetPosition(position + Upwards(car, kChassisCOMHeight));
}

// Compares with a position worked out afresh, so moving a wheel or changing its suspension travel
// later makes this false. A car with fewer than four wheels never counts as default.
bool IsVehicleCOMDefaultPosition(const QVC_Main& car) {
  const Object* own = car.GetObject().Find("Vehicle COM");
  const Object* chassis = ChassisCOM(car);
  if (!own || !chassis || car.qvc_wheels.size() <= 3) return false;
  const Vec3 position = GetVehicleCOMDefaultPosition(car);
  return own->Position() == position && chassis->Position() == position + Upwards(car, kChassisCOMHeight);
}

Vec3 GetGroundFloor(const QVC_Main& car) {
  return MeanOverWheels(car,
                        [](const QVC_Wheel& wheel) { return wheel.GetObject().Position() - Vec3::kUp * wheel.radius; });
}

// Reads the position stored for each wheel, not the current one that GetGroundFloor uses.
Vec3 GetLocalGroundFloor(const QVC_Main& car) {
  return MeanOverWheels(car, [](const QVC_Wheel& wheel) { return wheel.originalPosition - Vec3::kUp * wheel.radius; });
}

// Takes wheels 2 and 3 as the rear pair and does nothing with fewer than four. The half turn
// points the exhaust backwards.
void SetExhaustDefaultPosition(const QVC_Main& car, Object& exhaust) {
  const auto& wheels = car.qvc_wheels;
  if (wheels.size() <= 3) return;
  const Vec3 rearAxle = (wheels[2]->GetObject().Position() + wheels[3]->GetObject().Position()) / 2;
  exhaust.SetLocalRotation(Quat::Euler(0, 180, 0));
  exhaust.SetPosition(rearAxle - car.GetObject().Forward() * (2 * wheels[1]->radius));
}

// Throws for an index past the end of either list; a wheel without a pivot is left alone.
void SetPivotPosition(const QVC_Main& car, size_t wheel) {
  if (const Ref<Object>& pivot = car.qvc_wheels.at(wheel)->pivot)
    pivot->SetLocalPosition(car.qvcVS.qvcWheelSettings.at(wheel).pivotLocalPosition);
}

// Sets the pose alone; speeds aren't touched here.
void RestorePosition(QVC_Main& car) {
  car.GetObject().SetPositionAndRotation(car.vehicleStartPosition, car.vehicleStartRotation);
}

// ---- cameras ----

CameraTransforms GetCameraTransforms(QVC_Main& car) {
  Object* pivot = car.GetObject().Find("Chassis/pivot");
  if (!pivot) return {};
  Object& cameras = ChildAtOrigin(*pivot, "Cameras");
  return {&cameras, &ChildAtOrigin(cameras, "First person"), &ChildAtOrigin(cameras, "External fixed")};
}

void FirstPersonCameraDelete(QVC_Main& car, size_t index) {
  DeleteCamera(car, GetCameraTransforms(car).firstPerson, index);
}

void ExternalFixedCameraDelete(QVC_Main& car, size_t index) {
  DeleteCamera(car, GetCameraTransforms(car).externalFixed, index);
}

bool ExistSceneCamera(QVC_Main& car) {
  // Stored even when the search fails, so a camera found earlier doesn't linger.
  car.activeQVSCamera = car.GetWorld().Find("QVS Camera");
  return static_cast<bool>(car.activeQVSCamera);
}

// ---- lines ----

std::optional<ClosestPoint> GetMinDistance(const Line& first, const Line& second, int iterations, float stepSize,
                                           float length) {
  // Steps start half a length before the midpoint: 100 steps of 0.01 with length 1 cover -0.5 to
  // 0.49. The direction must be a unit vector for the step to be in metres.
  const auto at = [&](const Line& line, int step) {
    return line.middle + line.direction * (static_cast<float>(step) * stepSize - length / 2);
  };
  // Tries up to iterations squared pairs, 10,000 for 100, and returns the first that is close
  // enough, which needn't be the closest.
  for (int i = 0; i < iterations; ++i)
    for (int k = 0; k < iterations; ++k)
      if (const float distance = Distance(at(first, i), at(second, k)); distance < stepSize)
        return ClosestPoint{at(second, k), distance};
  return std::nullopt;
}

}  // namespace vehicle_sim::CarRig
