#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/driver/QVC_DriverAnimator.hpp"

namespace vehicle_view {

/// The driver: procedural animation from the car's state. Each frame it sets IK goals for hands and feet, aims the head
/// and sways the body. A crash can turn it into a ragdoll. While seated it has no colliders and no effect on the car.
///
/// It sits on the object that QVC_Main calls `qvc_driver`; Prefabs/GameSystem/Cabin/Driver.yaml shows the hierarchy.
class QVC_Driver : public engine::Component, public vehicle_sim::VehicleDriver {
 public:
  FIELDS(QVC_Driver)
  FIELD(engine::Ref<QVC_DriverJoint>, qvc_DriverJoint);
  FIELD(engine::Ref<QVC_IKPositions>, qvc_IKPositions);
  FIELD(engine::Ref<QVC_InputPedals>, qvc_InputPedals);
  // Lean of a two-wheeler's rider; 0 in cars.
  FIELD(float, sign_twoWheelsAvatarShiftWithSteering_CurrentValue);
  FIELD(float, abs_twoWheelsAvatarShiftWithSteering_CurrentValue);
  FIELD(float, twoWheelsAvatarLowerAtHighSpeed_CurrentValue);

  engine::Ref<QVC_SteeringWheelHand> qvc_SteeringWheelHand;  ///< found below the car
  bool attached = true;                                      ///< false while a ragdoll
  bool inverted = false;                                     ///< the hands are crossed over
  bool changingGearHand = false;                             ///< a hand is working the lever or a paddle

  void AnimatorIK();             ///< one posing pass
  void Set_Hands_IKPositions();  ///< places the four grip points from the car's settings

  void InitRagDoll() override;
  void ResetPositions() override;
  void SetAnimated(bool animated) override { attached = animated; }
  engine::Object* MiddleSpine() override { return qvc_DriverJoint ? qvc_DriverJoint->trMiddleSpine.Get() : nullptr; }

  void Start() override;
  void Physics() override;
  void Frame() override;
  void Destroy() override;

  // The game doesn't use these yet.
  float FootPositionCurve(float inValue, bool goForward) const;
  /// Measure the meshes below a steering wheel or handlebar, in m.
  float GetSteeringRadius(const engine::Object& wheel) const;
  float GethandleBarsSemiWidth(const engine::Object& handlebar) const;
  engine::SphereCollider& AddCapsuleCollider();  ///< a trigger sphere for a rider's foot

 private:
  using Limb = QVC_DriverAnimator::Limb;
  struct Pedal;

  // ---- body and head (QVC_Driver.cpp) ----
  engine::Vec3 ShakeDriver();
  engine::Vec3 AvatarInertiaSymulation();
  void Set_IK_AvatarPositions();
  void Set_IK_KneePositions();
  void Set_IK_ElbowPosition();
  void HeadAnimations();

  // ---- Hands.cpp ----
  void SteeringAndHandlebarsAnimations();
  void SteeringWheelClutchAnimations();
  void FlickPaddle();
  void MoveToLever();
  void FingerAnimations();
  void SetHandGoal(Limb hand, const engine::Pose& local);

  // ---- Feet.cpp ----
  void FootAnimations();
  void PressPedal(const Pedal& pedal, Limb foot, engine::Object& target, const engine::Object& idle);
  void RestFoot(Limb foot, engine::Object& target, const engine::Object& idle);
  void PosePedal(const Pedal& pedal, float press) const;

  // ---- Ragdoll.cpp ----
  void AddRigidBodyAndCharterJoint(engine::Object& bone, float mass, const engine::Object* parentBone,
                                   const engine::Object* limits);

  const vehicle_sim::QVC_VehicleSettings& Settings() const { return qvcMain_->qvcVS; }
  bool IsAnimated(bool isOn, float cullingDistance) const { return isOn && qvcMain_->camDistance < cullingDistance; }
  float Now() const { return static_cast<float>(GetWorld().Time()); }

  vehicle_sim::QVC_Main* qvcMain_ = nullptr;
  engine::Ref<QVC_DriverAnimator> animator_;
  std::vector<ObjectRef> ragdollColliders_;

  // The hands on the wheel, in the space of the target points.
  engine::Pose finalLeftHand_;
  engine::Pose finalRightHand_;
  bool invL_ = false;            ///< they have crossed over at least once
  float inversionTime_ = -100;   ///< s, of the last grip change
  float changeGearTime_ = -100;  ///< s, of the last move to the lever
  int oldNextGearHand_ = 0;
  bool changingGearHandGo_ = false;         ///< the hand is on its way out
  float shiftButtonHandRotationParam_ = 0;  ///< degrees of the paddle flick

  float currentXPos_ = 0;      ///< m; sideways offset of the look-at point
  float headInclination_ = 0;  ///< degrees
  float windPhase_ = 0;        ///< radians
  float lastShakeTime_ = 0;
  engine::Vec3 prevVelocity_;  ///< car space, as are the next two
  engine::Vec3 acceleration_;
  engine::Vec3 inertiaForce_;
};

}  // namespace vehicle_view
