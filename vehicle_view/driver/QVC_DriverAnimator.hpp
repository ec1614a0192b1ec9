#pragma once
#include <optional>

#include "engine/render/Drawable.hpp"
#include "vehicle_view/driver/DriverRig.hpp"

namespace vehicle_view {

/// Poses a skeleton of rigid meshes (no skinning) by analytic two-bone inverse kinematics (IK) and a look-at, and
/// restores its seated pose after a ragdoll. It is a Drawable only to learn whether a camera sees the avatar.
class QVC_DriverAnimator : public engine::Drawable {
 public:
  FIELDS_FROM(QVC_DriverAnimator, engine::Drawable)

  enum Limb { kLeftFoot, kRightFoot, kLeftHand, kRightHand, kLimbCount };
  static constexpr size_t kBonesPerHand = 15;  ///< thumb to little finger, each proximal to distal

  // Goals and hints are in world space and hold for one Solve. A limb without a goal keeps its local pose.
  void SetIKGoalValues(Limb limb, const engine::Pose& goal) { limbs_[limb].goal = goal; }
  void SetIKHintValues(Limb limb, const engine::Vec3& pole) { limbs_[limb].hint = pole; }
  void Solve();
  /// Aims the head at a point, leaning it to that side, then adds `yaw` degrees.
  void LookAt(const engine::Vec3& target, float yaw);
  void SetFingerRotation(Limb hand, size_t bone, const engine::Vec3& eulerAngles);

  void ResetPositions();
  bool IsOffScreen() const { return lastVisibleFrame_ != lastDrawnFrame_; }

  void Wake() override;
  void Draw(engine::DrawList& list) override;

 private:
  struct Chain {
    ObjectRef upper;
    ObjectRef lower;
    ObjectRef end;
    engine::Vec3 restPosition;  ///< of `upper`, in its parent's space
    std::array<ObjectRef, kBonesPerHand> fingers;
    std::optional<engine::Pose> goal;
    std::optional<engine::Vec3> hint;
  };
  struct RestPose {
    ObjectRef object;
    engine::Vec3 position;
    engine::Quat rotation;
  };

  void Record(engine::Object& object);
  void Bind(Limb limb, const ObjectRef& upper, const ObjectRef& lower, const ObjectRef& end);
  void SolveTwoBones(const Chain& chain, bool isArm) const;

  std::array<Chain, kLimbCount> limbs_;
  ObjectRef head_;
  std::vector<RestPose> restPoses_;
  uint32_t lastDrawnFrame_ = 0;
  uint32_t lastVisibleFrame_ = 0;
};

}  // namespace vehicle_view
