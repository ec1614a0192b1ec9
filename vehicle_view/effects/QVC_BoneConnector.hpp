#pragma once
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_view {

enum class SpringDirectionDeformation { X, Y, Z };
constexpr auto NamesOf(SpringDirectionDeformation) {
  return std::to_array<const char*>({"X", "Y", "Z"});
}

/// A rigid or stretching part between two moving joints, such as a suspension arm or spring (an aim and stretch
/// constraint). Its object's transform in the template is the rest pose.
class QVC_BoneConnector : public engine::Component, public vehicle_sim::VehicleBone {
 public:
  FIELDS(QVC_BoneConnector)
  FIELD(SpringDirectionDeformation, springDirectionDeformation, SpringDirectionDeformation::Y);
  FIELD(bool, deformation);  ///< stretches along that axis, and bulges when compressed
  FIELD(bool, isEnable);     ///< on a car, this and the next come from its settings
  FIELD(bool, updateFromMainScript, true);
  FIELD(engine::Ref<engine::Object>, joint1);
  FIELD(engine::Ref<engine::Object>, joint2);
  FIELD(bool, fixed1);  ///< anchored to joint 1; with both or neither it stays midway
  FIELD(bool, fixed2);
  FIELD(float, originaRelativeDistance);                ///< m between the joints at rest
  FIELD(engine::Vec3, originalJointRelativePosition1);  ///< at rest, in the part's space
  FIELD(engine::Vec3, originalJointRelativePosition2);
  FIELD(engine::Vec3, translation);  ///< offsets in the part's space: midway, at joint 1, at joint 2
  FIELD(engine::Vec3, translation1);
  FIELD(engine::Vec3, translation2);
  FIELD(engine::Vec3, currentAxysRotation);  ///< Euler degrees, applied last
  FIELD(engine::Quat, quatDiff);             ///< from the joint-to-joint frame to the part's
  FIELD(int, upwardsIndex);                  ///< up vector for aiming: 0 forward, 1 left, 2 down

  void Wake() override;
  void Start() override;
  void Frame() override;
  void UpdateBone() override;
  void SetAxisRotation(const engine::Vec3& degrees) override { currentAxysRotation = degrees; }

 private:
  void Stretch(float distance);

  engine::Pose rest_;
};

}  // namespace vehicle_view
