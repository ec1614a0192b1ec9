#pragma once
#include "engine/objects/World.hpp"

namespace framework {

/// Drag detection for the orbit controls. A drag starts a moment after the press, so a tap never rotates the view.
class DragPointer {
 public:
  bool Poll(engine::World& world);  ///< polls the input; true while dragging
  void Reset() { holdTimer_ = 0; }

  engine::Vec2 delta;  ///< this frame's delta; the full screen width is about 29

 private:
  float holdTimer_ = 0;  ///< s
  engine::Vec2 last_;
};

/// An orbit control: rotates its object about the vertical axis by touch or mouse drag, with inertia.
class CameraHorizontalPivot : public engine::Component {
 public:
  FIELDS(CameraHorizontalPivot)
  FIELD(float, rotationSpeed, 5);
  FIELD(float, lerpSpeed, 2);

  void Wake() override;
  void Frame() override;
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }

  // The game doesn't use this yet.
  void ResetRotation();

 private:
  DragPointer drag_;
  engine::Quat horizontalStartRotation_;
  float speed_ = 0;
  size_t lastTouch_ = 0;
  bool isLocked_ = false;
};

/// An orbit control with yaw and a clamped pitch.
class CameraVerticalSphere : public engine::Component {
 public:
  FIELDS(CameraVerticalSphere)
  FIELD(float, rotationSpeed, 5);
  FIELD(float, lerpSpeed, 2);
  FIELD(float, minimumTilt, 0);   ///< degrees
  FIELD(float, maximumTilt, 90);  ///< degrees

  void Wake() override;
  void Frame() override;
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }
  static float ClampAngle(float angle, float min, float max);

  // The game doesn't use this yet.
  void ResetRotation();

 private:
  DragPointer drag_;
  engine::Quat originalRotation_;
  float vertSpeed_ = 0;
  float horiSpeed_ = 0;
  float rotationY_ = 0;  ///< pitch, in degrees
  bool isLocked_ = false;
};

/// Marks the pitch pivot of a camera rig.
class CameraVerticalPivot : public engine::Component {
 public:
  FIELDS(CameraVerticalPivot)
};

/// Changes its camera's field of view by pinch or mouse wheel, except over a list.
class CameraPinchZoom : public engine::Component {
 public:
  FIELDS(CameraPinchZoom)
  FIELD(int, speed, 3);   ///< degrees per frame
  FIELD(int, maxIn, 15);  ///< field of view, in degrees
  FIELD(int, maxOut, 40);

  void Frame() override;
  void Lock() { isLocked_ = true; }
  void UnLock() { isLocked_ = false; }

 private:
  void Zoom(int change);
  bool isLocked_ = false;
};

}  // namespace framework
