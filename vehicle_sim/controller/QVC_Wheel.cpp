/*
 * Feeds one wheel's axle settings and the grip of the ground below it into its colliders, and
 * poses the mount and the wheel model. Link comes first, because it sets the car pointer, the
 * colliders and the wheel's side, which the other methods rely on; Start then writes the full
 * settings. Each physics step poses the mount, reads the ground hit and derives ground material,
 * friction and random bumps from it, in that order. The frame step runs the effects and moves the
 * visible model.
 */
#include "vehicle_sim/controller/QVC_Wheel.hpp"

#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/controller/QVS_TerrainManager.hpp"

namespace vehicle_sim {

// The order counts: the mount position must be known before SetLRFR, and the side before Axle()
// can pick an axle. The wheel keeps a bare pointer to the car, so the car has to outlive its use.
void QVC_Wheel::Link(QVC_Main& main, int wheelIndex) {
  qvcMain = &main;
  index = wheelIndex;
  wheelCollider.qvsWheelCollider = &GetObject().GetOrAdd<Q3DW_WheelCollider>();
  if (main.qvcVS.suspensionType == SuspensionType::QVSFrictionsBuiltinSuspension) {
    wheelCollider.builtinWheelCollider = &GetObject().GetOrAdd<BuiltinWheel>();
    wheelCollider.qvsWheelCollider->builtinWheelCollider = *wheelCollider.builtinWheelCollider;
  }
  originalPosition = QVS_Utility::RelativePosition(main.GetObject(), GetObject());
  SetLRFR();
  // The baseline for the height scale in UpdateSuspensionSettings. It has to be taken before the
  // garage changes the travel, or the scale would come out as 1 for a changed car.
  templateDistance_ = Axle().BuiltinSuspension_Distance;
}

// Judges by the sign of the mount position on the car: x = -0.8, z = 1.4 is front left. A wheel
// exactly on an axis counts as left or rear.
void QVC_Wheel::SetLRFR() {
  isFront = originalPosition.z > 0;
  isRight = originalPosition.x > 0;
}

void QVC_Wheel::Start() {
  constexpr float kSettlingTime = 1;  // s, without bumps: a whole field set down on its grid would make a bang
  lastWheelBumpTime_ = static_cast<float>(GetWorld().Time()) + kSettlingTime;
  // Without a car there are no settings, and Axle() would follow a null pointer.
  if (qvcMain) UpdateSuspensionSettings();
}

// The struct holds references into the car's settings, so a write through it, such as the clamps
// in UpdateSuspensionSettings, changes them for all wheels of that axle.
AxleSettings QVC_Wheel::Axle() const {
  return qvcMain->qvcVS.Axle(isFront ? AxlePosition::Front : AxlePosition::Rear);
}

// A wheel without its own entry in qvcWheelSettings doesn't steer.
bool QVC_Wheel::Steers() const {
  const QVC_WheelSettings* own = ElementAt(qvcMain->qvcVS.qvcWheelSettings, index);
  return own && own->isSteer;
}

// ---- settings ----

void QVC_Wheel::UpdateSuspensionSettings() {
  QVC_VehicleSettings& settings = qvcMain->qvcVS;
  const AxleSettings axle = Axle();
  const bool usesRaycasts = UsesRaycasts();
  // The garage's ride height changes the builtin travel; scale the raycast travel to match.
  const float heightScale = templateDistance_ > 0 ? axle.BuiltinSuspension_Distance / templateDistance_ : 1;
  // With a template travel of 0.2 m and a garage value of 0.25 m the scale is 1.25, and a raycast
  // travel of 0.3 m becomes 0.375 m.
  const float distance = usesRaycasts ? axle.QVSSuspension_Distance * heightScale : axle.BuiltinSuspension_Distance;
  const float target =
      usesRaycasts ? axle.QVSSuspension_Spring_TargetPosition : axle.BuiltinSuspension_Spring_TargetPosition;
  // Comes first as the fallback: UpdateWheelDistance replaces this value, but returns early when
  // it has no usable mass.
  UpdateForceAppPointDistance();
  // The clamped values go back into the car's settings. The lower bounds keep springs above zero
  // and dampers from turning negative.
  axle.QVSSuspension_Spring_y = std::clamp(axle.QVSSuspension_Spring_y, 1.0f, 1e7f);
  axle.QVSSuspension_Spring_z = std::clamp(axle.QVSSuspension_Spring_z, 1.0f, 1e8f);
  axle.QVSSuspension_Spring_Damper_y = std::clamp(axle.QVSSuspension_Spring_Damper_y, 0.0f, 1e5f);
  axle.QVSSuspension_Spring_Damper_z = std::clamp(axle.QVSSuspension_Spring_Damper_z, 0.0f, 1e4f);
  if (settings.setForceAppPointDistanceSpringDamper) {
    UpdateWheelDistance();
    // Read back and written whole, so that the derived spring and damper survive.
    // UpdateWheelDistance works with the target it finds in the collider and picks up this one on
    // its next run, in the physics step.
    Q3DW_JointSpring spring = wheelCollider.suspensionSpring();
    spring.targetPosition = target;
    wheelCollider.SetSuspensionSpring(spring);
    if (!settings.setSuspensionDistance) wheelCollider.SetSuspensionDistance(distance);
  } else {
    if (usesRaycasts)
      wheelCollider.SetSuspensionSpring({{0, axle.QVSSuspension_Spring_y, axle.QVSSuspension_Spring_z},
                                         {0, axle.QVSSuspension_Spring_Damper_y, axle.QVSSuspension_Spring_Damper_z},
                                         target});
    else
      wheelCollider.SetSuspensionSpring(
          {{0, axle.BuiltinSuspension_Spring, 0}, {0, axle.BuiltinSuspension_Spring_Damper, 0}, target});
    wheelCollider.SetSuspensionDistance(distance);
  }
  const Vec3& center = usesRaycasts ? axle.QVSSuspension_Center : axle.BuiltinSuspension_Center;
  // The centre is stored for a right wheel; a left one mirrors x, so 0.1 becomes -0.1.
  wheelCollider.SetCenter({isRight ? center.x : -center.x, center.y, center.z});
  UpdateDampingRate();

  Q3DW_WheelCollider& collider = *wheelCollider.qvsWheelCollider;
  const float newRadius = axle.wheelRadiusScale * axle.Suspension_Radius;
  const float newWidth = axle.wheelWidthScale * axle.Suspension_Width;
  // Compare before the old sizes are overwritten. Both start at 0, so the first call with real
  // sizes also builds the rim and top tyre colliders.
  const bool isResized = radius != newRadius || width != newWidth;
  radius = newRadius;
  width = newWidth;
  wheelCollider.SetMass(axle.Suspension_Mass);
  wheelCollider.SetRadius(radius);
  collider.SetBorderRadius(axle.wheelRadiusScale * axle.Suspension_BorderRadius);
  collider.SetWidth(width);
  collider.SetAngularInertia(axle.Suspension_AngularInertia);
  collider.wheelFriction = axle.wheelFriction * (settings.tireSystem ? currentWheelFrictionAmplifier : 1);
  constexpr float kSecondsPerMinute = 60;
  // Circumference divided by 60: a radius of 0.3 m gives about 0.0314, so 1000 rpm is about 31.4
  // m/s.
  sizeFactor = 2 * kPi * radius / kSecondsPerMinute;
  if (isResized) {
    collider.UpdateRimCollider();
    collider.UpdateTopTireCollider();
  }

  collider.forwardFriction.SetShape(axle.forwardFriction);
  collider.sidewaysFriction.SetShape(axle.sidewaysFriction);
  // On known ground, UpdateFrictions replaces both values in each step with the full product, tyre
  // grip included.
  if (qvc_groundMaterial) {
    collider.forwardFriction.Stiffness() *= qvc_groundMaterial->forwardFriction_Stiffness;
    collider.sidewaysFriction.Stiffness() *= qvc_groundMaterial->sidewaysFriction_Stiffness;
  }
  collider.RebuildRays();
}

void QVC_Wheel::UpdateDampingRate() {
  const AxleSettings axle = Axle();
  const float own = UsesRaycasts() ? axle.QVSSuspension_WheelDampingRate : axle.BuiltinSuspension_WheelDampingRate;
  wheelCollider.SetWheelDampingRate(own * (qvc_groundMaterial ? qvc_groundMaterial->wheelDampingRate : 1));
}

// A scaled wheel shifts the point by its change in radius: 0.3 m at a scale of 1.2 adds 0.06 m.
void QVC_Wheel::UpdateForceAppPointDistance() {
  const AxleSettings axle = Axle();
  wheelCollider.SetForceAppPointDistance(
      (axle.wheelRadiusScale - 1) * axle.Suspension_Radius +
      (UsesRaycasts() ? axle.QVSSuspension_ForceAppPointDistance : axle.QVSBuiltinSuspension_ForceAppPointDistance));
}

/// Derives spring rate, damping and force application point from the natural frequency and damping ratio.
void QVC_Wheel::UpdateWheelDistance() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  const float mass = wheelCollider.sprungMass();
  // The spring is proportional to the mass, and the travel is divided by the spring, so a mass
  // near zero must not get through. The collider then keeps its former values.
  if (!settings.setForceAppPointDistanceSpringDamper || !qvcMain->vehicleRigidbody || mass <= 0.001f) return;
  constexpr float kRigidSpring = 1.5e7f;
  const float frequency = settings.naturalFrequency;
  // The frequency is angular, in radians/s. 400 kg at 10 gives a spring of 40000 N/m, and a
  // damping ratio of 0.8 gives a damper of 2 * 0.8 * 10 * 400 = 6400.
  const float spring = mass * frequency * frequency;
  const float target = wheelCollider.suspensionSpring().targetPosition;
  wheelCollider.SetSuspensionSpring({{kRigidSpring, spring, kRigidSpring},
                                     {kRigidSpring, 2 * settings.dampingRatio * frequency * mass, kRigidSpring},
                                     target});
  // Height of the centre of mass above the bottom of a wheel centred on its mount, less
  // forceShift: 0.5 - 0.4 + 0.3 is 0.4 m before the shift.
  wheelCollider.SetForceAppPointDistance(qvcMain->vehicleRigidbody->CentreOfMass().y - originalPosition.y +
                                         wheelCollider.Radius(0) - settings.forceShift);
  // Picks the travel at which the spring carries the weight at its target: 400 kg * 9.81 / (0.5 *
  // 40000) is about 0.196 m. A target of 0 would divide by zero.
  if (target > 0 && settings.setSuspensionDistance)
    wheelCollider.SetSuspensionDistance(mass * GetWorld().Get<engine::Physics>().gravity.Length() / (target * spring));
}

// ---- steps ----

void QVC_Wheel::Physics() {
  if (!qvcMain) return;
  PoseMount();
  wheelCollider.GetGroundHit(wheelHit);
  // hitPosition_ takes the mount position of the step before, stepPosition_ the current one.
  hitPosition_ = std::exchange(stepPosition_, GetObject().Position());
  UpdateGroundMaterial();
  UpdateFrictions();
  ApplyBouncinessForces();
}

void QVC_Wheel::Frame() {
  if (!qvcMain) return;
  ChangePhysicsMaterial();
  CheckTireImpact();
  UpdateWheelAudio();
  UpdateSkidTrail();
  UpdateParticles();
  UpdateWheelTransform();
}

// Writes the whole product instead of multiplying the old value, so repeated steps don't add up:
// 0.9 grip * 0.8 ground * 2 axle is 1.44.
void QVC_Wheel::UpdateFrictions() {
  if (qvc_groundMaterial) {
    const AxleSettings axle = Axle();
    const float grip = qvcMain->qvcVS.tireSystem ? totalGripReduction : 1;
    Q3DW_WheelCollider& collider = *wheelCollider.qvsWheelCollider;
    collider.forwardFriction.Stiffness() =
        grip * qvc_groundMaterial->forwardFriction_Stiffness * axle.forwardFriction.stiffness;
    collider.sidewaysFriction.Stiffness() =
        grip * qvc_groundMaterial->sidewaysFriction_Stiffness * axle.sidewaysFriction.stiffness;
  }
  // Runs in each step, in the air too, because the derived spring follows the current sprung mass.
  UpdateWheelDistance();
}

/// The surface is the collider's material, or on terrain the splat map's material at the contact.
std::string_view QVC_Wheel::GroundName(Collider& collider) const {
  const std::vector<QVC_GroundMaterial>& grounds = qvcMain->kit->resources->qvc_groundMaterial;
  if (collider.GetObject().layer != qvcMain->kit->layers->layerTerrain || !collider.GetObject().Get<TerrainCollider>())
    return collider.material;
  if (const auto* manager = collider.GetObject().Get<QVS_TerrainManager>())
    return manager->GetTerrainMaterial(wheelHit.point);
  // Terrain without a manager counts as the fallback ground. front() needs a filled list, which
  // UpdateGroundMaterial checks before it calls this.
  return grounds.front().physicMaterial;
}

void QVC_Wheel::UpdateGroundMaterial() {
  const std::vector<QVC_GroundMaterial>& grounds = qvcMain->kit->resources->qvc_groundMaterial;
  Collider* collider = wheelHit.collider.Get();
  // Clearing the pointer also forces a new lookup, and with it a new damping rate, at the next
  // contact.
  if (!collider || grounds.empty()) {
    groundMaterialIndex = -1;
    qvc_groundMaterial = nullptr;
    return;
  }
  constexpr std::string_view kCopy = " (Copy)";
  std::string_view name = GroundName(*collider);
  // "Asphalt (Copy)" is looked up as "Asphalt".
  if (name.ends_with(kCopy)) name.remove_suffix(kCopy.size());
  // Skips the search while the surface stays the same. An unlisted surface never matches the
  // fallback's name, so it is searched for again in each step.
  if (qvc_groundMaterial && qvc_groundMaterial->physicMaterial == name) return;
  const auto found =
      std::find_if(grounds.begin(), grounds.end(), [&](const auto& ground) { return ground.physicMaterial == name; });
  groundMaterialIndex = found == grounds.end() ? 0 : static_cast<int>(found - grounds.begin());
  qvc_groundMaterial = &grounds[static_cast<size_t>(groundMaterialIndex)];
  UpdateDampingRate();
}

/// Random impulses from rough ground, more frequent and stronger with speed.
void QVC_Wheel::ApplyBouncinessForces() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  if (!settings.useExternalBouncinessForces || !qvc_groundMaterial) return;
  constexpr float kStepsBetween = 50;  // two kicks, on average, at a standstill
  constexpr float kKick = 3;           // m/s
  // With a frequency of 0.5 and a normalized speed of 0.25 this is 50 * 0.75, cut to 37. From half
  // speed on it stays at 25.
  const int chances =
      TruncateToInt(kStepsBetween * (1 - settings.bouncinessForcesFrequency * Clamp01(2 * qvcMain->normalizedSpeed)));
  // A frequency above 1 can make chances negative, hence the floor. The draw comes before the test
  // of the normal; swapping them would change how many numbers are taken from the world's
  // generator and so shift later results.
  if (GetWorld().raceRandom.Range(0, std::max(chances, 0)) != 0 || wheelHit.normal.SquaredLength() == 0) return;
  const float bounce = GetWorld().Get<engine::Physics>().Rules().Material(qvc_groundMaterial->physicMaterial).bounce;
  // Mass times speed: 3 m/s * 400 kg * 0.5 bounce * 0.5 speed at an amount of 1 is 300 N s. At a
  // standstill it is zero.
  Vec3 impulse = wheelHit.normal * (kKick * wheelCollider.sprungMass() * bounce * qvcMain->normalizedSpeed *
                                    settings.bouncinessForcesAmount);
  // Can strengthen a kick up to double, never weaken it: 1.4 gives 1.4, 3 gives 2, and 0.5 gives
  // 1.
  if (settings.useBouncinessAmplifier) impulse *= 1 + Clamp01(currentBouncinessAmplifier - 1);
  qvcMain->vehicleRigidbody->AddImpulseAt(impulse, wheelHit.point);
}

// ---- pose ----

/// Applies the kingpin offset and camber. Done in the physics step, because they affect the tyre forces.
void QVC_Wheel::PoseMount() {
  const AxleSettings axle = Axle();
  Object& object = GetObject();
  if (pivot && Steers()) {
    const Vec3& centre = pivot->LocalPosition();
    // Starts from originalPosition each time, so the turns don't add up over the steps.
    object.SetLocalPosition(centre +
                            Quat::AxisAngle(Vec3::kUp, wheelCollider.steerAngle()) * (originalPosition - centre));
  }
  const bool isTilted = axle.Camber_StartAngle != 0 || axle.Camber_AngleVariation != 0 || axle.xAxisAngle != 0;
  // The exchange has to stay on the left, where it runs in each step. It allows one more write
  // after the tilt has gone back to zero, which sets the mount upright again.
  if (std::exchange(wasTilted_, isTilted) || isTilted) object.SetLocalRotation(CalculateAxisShift());
}

Quat QVC_Wheel::CalculateAxisShift() const {
  const AxleSettings axle = Axle();
  const Vec3 hub = wheelCollider.HubPosition();
  const float compression = Dot(hub - GetObject().Position(), GetObject().Up()) * 100;  // cm
  // A hub 0.05 m above the mount is 5 cm of compression; with a start angle of -1 and a variation
  // of -0.3 the camber is -2.5 degrees. The left side flips the sign below, so both sides lean as
  // mirror images.
  const float camber = axle.Camber_StartAngle + axle.Camber_AngleVariation * compression;
  return Quat::AxisAngle(Vec3::kForward, isRight ? camber : -camber) * Quat::Euler(axle.xAxisAngle, 0, 0);
}

void QVC_Wheel::UpdateWheelTransform() {
  const Vec3 hub = wheelCollider.HubPosition();
  // fmod keeps the angle within one turn either way, so a long drive doesn't wear down its float
  // precision.
  visualRotation_ =
      std::fmod(visualRotation_ + wheelCollider.rpm() * kDegreesPerRpmSecond * GetWorld().Delta(), kFullTurn);
  const Quat& mount = GetObject().Rotation();
  const float steering = wheelCollider.steerAngle();
  if (wheelModel) wheelModel->SetPositionAndRotation(hub, mount * Quat::Euler(visualRotation_, steering, 0));
  // Turned from the ghost's rotation, not from its own, so the steering angle isn't added again in
  // each frame.
  if (qvcMain->qvcVS.useHandleBar && Steers() && qvcMain->trSteeringWheel && qvcMain->trSteeringWheelGhost)
    qvcMain->trSteeringWheel->SetRotation(qvcMain->trSteeringWheelGhost->Rotation() * Quat::Euler(0, steering, 0));
  if (caliperPivot) caliperPivot->SetPositionAndRotation(hub, mount * Quat::Euler(0, steering, 0));
}

}  // namespace vehicle_sim
