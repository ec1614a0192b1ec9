#pragma once
#include "engine/objects/Object.hpp"

/// Data-only components that name the bones and IK targets of a driver. Every reference is optional unless noted.
namespace vehicle_view {

using ObjectRef = engine::Ref<engine::Object>;

/// The runtime offset of a target point: the press of a pedal, or the glance of the head.
class QVC_IKDriverTarget : public engine::Component {
 public:
  FIELDS(QVC_IKDriverTarget)
  FIELD(engine::Vec3, translation);  ///< car space
  FIELD(engine::Quat, rotation);
};

/// The skeleton, on the object that holds the avatar. All bones are required. A limb bone points along its z axis at
/// its first child and bends about its x axis.
class QVC_DriverJoint : public engine::Component {
 public:
  FIELDS(QVC_DriverJoint)
  FIELD(ObjectRef, avatar);  ///< has the QVC_DriverAnimator
  FIELD(ObjectRef, trPelvis);
  FIELD(ObjectRef, trMiddleSpine);
  FIELD(ObjectRef, trHead);
  FIELD(ObjectRef, trLeftHips);
  FIELD(ObjectRef, trLeftKnee);
  FIELD(ObjectRef, trLeftFoot);
  FIELD(ObjectRef, trRightHips);
  FIELD(ObjectRef, trRightKnee);
  FIELD(ObjectRef, trRightFoot);
  FIELD(ObjectRef, trLeftArm);
  FIELD(ObjectRef, trLeftElbow);
  FIELD(ObjectRef, trLeftHand);
  FIELD(ObjectRef, trRightArm);
  FIELD(ObjectRef, trRightElbow);
  FIELD(ObjectRef, trRightHand);
};

/// Target points, all children of this component's object, which lies at the chassis' origin.
class QVC_IKPositions : public engine::Component {
 public:
  FIELDS(QVC_IKPositions)
  FIELD(ObjectRef, avatarIdle);       ///< the seated pose of the avatar's holder
  FIELD(ObjectRef, handShift);        ///< the wrist at the gear lever
  FIELD(ObjectRef, handShiftTarget);  ///< travels between wheel and lever
  FIELD(ObjectRef, leftFootIdle);
  FIELD(ObjectRef, rightFootIdle);
  FIELD(ObjectRef, leftFootTarget);  ///< travels between idle point and pedal
  FIELD(ObjectRef, rightFootTarget);
  FIELD(ObjectRef, clutchPosition);  ///< the ankle at the pedal; has a QVC_IKDriverTarget
  FIELD(ObjectRef, brakePosition);
  FIELD(ObjectRef, throttlePosition);
  FIELD(ObjectRef, leftKnee);  ///< pole targets
  FIELD(ObjectRef, rightKnee);
  FIELD(ObjectRef, leftElbow);
  FIELD(ObjectRef, rightElbow);
  FIELD(ObjectRef, lookAtPosition);  ///< has a QVC_IKDriverTarget
};

/// The wrists' four grip points, children of the steering wheel; "Inv" is the crossed-over grip. All are required.
class QVC_SteeringWheelHand : public engine::Component {
 public:
  FIELDS(QVC_SteeringWheelHand)
  FIELD(float, steerRadius, 0.168f);  ///< m
  FIELD(ObjectRef, leftHand);
  FIELD(ObjectRef, rightHand);
  FIELD(ObjectRef, leftHandInv);
  FIELD(ObjectRef, rightHandInv);
};

/// The pedal models that the feet move.
class QVC_InputPedals : public engine::Component {
 public:
  FIELDS(QVC_InputPedals)
  FIELD(ObjectRef, clutchPedalModel);
  FIELD(ObjectRef, brakePedalModel);
  FIELD(ObjectRef, throttlePedalModel);
};

}  // namespace vehicle_view
