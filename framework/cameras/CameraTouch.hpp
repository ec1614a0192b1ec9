#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// What both turning components know of the player's finger or mouse: a drag begins with the fourth frame of holding,
/// so that a tap never turns the view.
class DragPointer {
 public:
  bool Follow(engine::World& world);  ///< looks at this frame's input; true while the view follows the pointer
  void Reset() { holdTimer_ = 0; }

  engine::Vec2 moved;  ///< in this frame; a drag over the whole width of the screen is about 29

 private:
  int holdTimer_ = 0;
  engine::Vec2 last_;
};

/// Lets the player turn the view around what stands in its middle, with one finger or the mouse. It coasts to a stop.
class CameraHorizontalPivot : public engine::Component {
 public:
  FIELDS(CameraHorizontalPivot)
  FIELD(float, rotationSpeed, 5);
  FIELD(float, lerpSpeed, 2);

  void Wake() override;
  void Frame() override;
  void ResetRotation();
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }

 private:
  DragPointer drag_;
  engine::Quat horizontalStartRotation_;
  float speed_ = 0;
  size_t lastTouch_ = 0;
  bool isLocked_ = false;
};

/// The same with a tilt between two limits.
class CameraVerticalSphere : public engine::Component {
 public:
  FIELDS(CameraVerticalSphere)
  FIELD(float, rotationSpeed, 5);
  FIELD(float, lerpSpeed, 2);
  FIELD(float, minimumTilt, 0);   ///< degrees
  FIELD(float, maximumTilt, 90);  ///< degrees

  void Wake() override;
  void Frame() override;
  void ResetRotation();
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }
  static float ClampAngle(float angle, float min, float max);

 private:
  DragPointer drag_;
  engine::Quat originalRotation_;
  float vertSpeed_ = 0, horiSpeed_ = 0;
  float rotationY_ = 0;  ///< the tilt, in degrees
  bool isLocked_ = false;
};

/// Marks the joint of a camera rig that tilts.
class CameraVerticalPivot : public engine::Component {
 public:
  FIELDS(CameraVerticalPivot)
};

/// Zooms the camera on its object with two fingers or the mouse wheel.
class CameraPinchZoom : public engine::Component {
 public:
  FIELDS(CameraPinchZoom)
  FIELD(int, speed, 3);   ///< degrees a frame
  FIELD(int, maxIn, 15);  ///< degrees of the view's angle
  FIELD(int, maxOut, 40);

  void Frame() override;
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }

 private:
  void Zoom(int change);
  bool isLocked_ = false;
};

}  // namespace framework
