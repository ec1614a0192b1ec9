/*
 * Turns goals for hands and feet into bone rotations, and aims the head. Waking records the local
 * pose of the avatar's whole hierarchy and binds three bones per limb, plus the fingers. In a
 * posing pass the caller sets goals and hints and then calls Solve, which clears them, so they
 * must be set again for the next pass. Draw notes when the avatar was last drawn and last seen,
 * which is how the caller can skip posing it off screen.
 */
#include "vehicle_view/driver/QVC_DriverAnimator.hpp"

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void QVC_DriverAnimator::Wake() {
  // Must run before anything poses the bones, since this is the pose that ResetPositions brings
  // back. Without a QVC_DriverJoint the limbs and head stay unbound, and Solve and LookAt leave
  // them alone.
  Record(GetObject());
  const auto* bones = GetObject().Find<QVC_DriverJoint>(Search::Parents, true);
  if (!bones) return;
  head_ = bones->trHead;
  Bind(kLeftFoot, bones->trLeftHips, bones->trLeftKnee, bones->trLeftFoot);
  Bind(kRightFoot, bones->trRightHips, bones->trRightKnee, bones->trRightFoot);
  Bind(kLeftHand, bones->trLeftArm, bones->trLeftElbow, bones->trLeftHand);
  Bind(kRightHand, bones->trRightArm, bones->trRightElbow, bones->trRightHand);
}

void QVC_DriverAnimator::Record(Object& object) {
  restPoses_.push_back({object, object.LocalPosition(), object.LocalRotation()});
  for (const auto& child : object.Children()) Record(*child);
}

void QVC_DriverAnimator::ResetPositions() {
  for (const RestPose& rest : restPoses_) {
    if (!rest.object) continue;
    rest.object->SetLocalPosition(rest.position);
    rest.object->SetLocalRotation(rest.rotation);
  }
}

void QVC_DriverAnimator::Bind(Limb limb, const ObjectRef& upper, const ObjectRef& lower, const ObjectRef& end) {
  // An incomplete limb keeps an empty `end`, which makes Solve pass over it.
  if (!upper || !lower || !end) return;
  Chain& chain = limbs_[limb];
  chain.upper = upper;
  chain.lower = lower;
  chain.end = end;
  // Solve may move a shoulder, so it starts from this stored position; starting from the current
  // one would let the shoulder creep forward.
  chain.restPosition = upper->LocalPosition();
  auto slot = chain.fingers.begin();
  for (const char* finger : {"Thumb", "Index", "Middle", "Ring", "Little"}) {
    Object* bone = end->Find(finger);
    for (const char* segment : {"Proximal", "Intermediate", "Distal"}) {
      // The slot advances even for a missing bone, which keeps the numbering fixed: the middle
      // segment of the index finger is 1 * 3 + 1 = 4. A missing segment also leaves those beyond
      // it empty.
      if (bone) bone = bone->Find(segment);
      *slot++ = bone;
    }
  }
}

void QVC_DriverAnimator::SetFingerRotation(Limb hand, size_t bone, const Vec3& eulerAngles) {
  if (Object* finger = limbs_[hand].fingers[bone].Get()) finger->SetLocalRotation(Quat::Euler(eulerAngles));
}

void QVC_DriverAnimator::Solve() {
  for (int limb = 0; limb < kLimbCount; ++limb) {
    Chain& chain = limbs_[static_cast<size_t>(limb)];
    // Telling arms from legs by number relies on the feet coming before the hands in Limb.
    if (chain.goal && chain.end) SolveTwoBones(chain, limb >= kLeftHand);
    chain.goal.reset();
    chain.hint.reset();
  }
}

void QVC_DriverAnimator::SolveTwoBones(const Chain& chain, bool isArm) const {
  constexpr float kMaxExtension = 0.98f;  // a straight limb would have no bend plane
  constexpr float kShoulderReach = 0.1f;  // m that a shoulder comes forward for a far goal
  const float upperLength = chain.lower->LocalPosition().Length();
  const float lowerLength = chain.end->LocalPosition().Length();
  const float maxReach = (upperLength + lowerLength) * kMaxExtension;
  // A shorter distance can't close the triangle. The extra centimetre also keeps the divisor below
  // above zero when both bones are equally long. Bones of 0.3 and 0.25 m reach from 0.06 to 0.539
  // m.
  const float minReach = std::abs(upperLength - lowerLength) + 0.01f;

  Vec3 root = chain.upper->Parent()->ToWorld(chain.restPosition);
  const Vec3 target = chain.goal->position;
  const Vec3 direction = (target - root).Normalized();
  // With a reach of 0.539 m, a goal 0.6 m away draws the shoulder 0.061 m forward. At 0.7 m the
  // shift stops at 0.1 m and the hand falls short.
  if (isArm) root += direction * std::clamp(Distance(target, root) - maxReach, 0.0f, kShoulderReach);
  const float reach = std::clamp(Distance(target, root), minReach, maxReach);

  // Elbows point down and knees up, unless a hint says otherwise.
  const float side = isArm ? -1 : 1;
  const Vec3 towardsHint = chain.hint ? *chain.hint - root : GetObject().Up() * side;
  const Vec3 pole = ProjectOnPlane(towardsHint, direction).Normalized();

  // Law of cosines: where the middle joint lies along and beside the line to the target.
  const float along = (Square(upperLength) - Square(lowerLength) + Square(reach)) / (2 * reach);
  // Bones of 0.3 and 0.25 m at a reach of 0.4 m put the joint about 0.234 m along and 0.187 m
  // beside the line. The max keeps rounding from producing the root of a negative number.
  const float beside = std::sqrt(std::max(Square(upperLength) - Square(along), 0.0f));
  const Vec3 upperBone = direction * along + pole * beside;
  const Vec3 lowerBone = direction * reach - upperBone;
  const Vec3 hinge = Cross(pole * side, direction);
  // Goes from the root outwards, because turning a bone carries those below it along and would
  // spoil a world rotation set earlier.
  chain.upper->SetPositionAndRotation(root, Quat::Look(upperBone, Cross(upperBone, hinge)));
  chain.lower->SetRotation(Quat::Look(lowerBone, Cross(lowerBone, hinge)));
  chain.end->SetRotation(chain.goal->rotation);
}

void QVC_DriverAnimator::LookAt(const Vec3& target, float yaw) {
  constexpr float kLeanPerYaw = 0.45f;
  if (!head_) return;
  const Object& body = GetObject();
  const Vec3 gaze = target - head_->Position();
  // Flattening the gaze leaves height out of the angle. A point 20 degrees to one side rolls the
  // head by 9 degrees.
  const float glance = SignedAngle(body.Forward(), ProjectOnPlane(gaze, body.Up()), body.Up());
  head_->SetRotation(Quat::Look(gaze, body.Up()) * Quat::Euler(0, yaw, -glance * kLeanPerYaw));
}

void QVC_DriverAnimator::Draw(DrawList& list) {
  constexpr float kBoundingRadius = 1.5f;  // m, with a margin because the answer is a frame old
  // A shadow pass says nothing about what a camera sees, so it must not touch either frame number.
  if (list.IsShadowPass()) return;
  lastDrawnFrame_ = GetWorld().FrameCount();
  if (list.IsVisible(GetObject().Position(), kBoundingRadius)) lastVisibleFrame_ = lastDrawnFrame_;
}

}  // namespace vehicle_view
