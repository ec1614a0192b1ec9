#pragma once
#include <random>

#include "engine/render/Camera.hpp"
#include "engine/render/Mesh.hpp"
#include "gameplay/race/camera/QVS_ThirdPersonCamera.hpp"
#include "gameplay/race/camera/TVView.hpp"
#include "gameplay/race/camera/Views.hpp"
#include "vehicle_sim/common/Presentation.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {

using vehicle_sim::Camera_Type;

/// Whether a view shows the road ahead wherever the car goes. Nobody can drive in the others.
constexpr bool IsForDriving(Camera_Type type) {
  return type <= Camera_Type::EXTERNAL_FIXED;
}

/// Which view is chosen. A change is seen after the frame's steps, and the new view is entered then.
struct CameraSelection {
  Camera_Type currentCameraType = Camera_Type::THIRD_PERSON;
  int currentVehicleCameraIndex = 0;     ///< index among all views of the car
  int currentTVCameraInstanceIndex = 0;  ///< index among the groups beside the track
  // The index within each kind.
  int thirdPersonCameraIndex = 0;
  int firstPersonCameraIndex = 0;
  int externalFixedCameraIndex = 0;
  int externalFloatingCameraIndex = 0;
  int tvCameraIndex = 0;

  bool operator==(const CameraSelection&) const = default;
};

/// The race camera. It follows one car and shows it in one of several views, which it moves after all cars have moved.
/// Below its object lies "Pivot", and there the camera itself.
///
/// The views of the car are numbered in one list, kind by kind, for stepping through them. Race control may switch to
/// trackside (TV) cameras instead. What a race offers and what it showed last lies in the cars' shared settings, so
/// that a new camera goes on where the old one was.
class QVS_Camera : public engine::Component,
                   public CameraSelection,
                   public vehicle_sim::VehicleCamera,
                   public vehicle_sim::RaceCamera {
 public:
  FIELDS(QVS_Camera)
  FIELD(engine::Ref<engine::Object>, goVehicleTarget);
  FIELD(engine::Ref<vehicle_sim::QVC_CanvasSceneManager>, qvcCanvasSceneManager);  ///< without it, a car's keys are off
  FIELD(bool, enableKeyboardInputs, true);
  FIELD(bool, useDragHandler, true);
  FIELD(std::vector<QVS_ThirdPersonCamera>, qvs_thirdPersonCameras);
  FIELD(std::vector<QVS_ExternalFloatingCamera>, qvc_externalFloatingCameras);
  FIELD(float, minimunDragX, -180);  ///< degrees that a drag turns the view
  FIELD(float, maximumDragX, 180);
  FIELD(float, minimunDragY, -20);
  FIELD(float, maximumDragY, 80);
  FIELD(float, dragXMultiplier, 2);
  FIELD(float, dragYMultiplier, 1);

  engine::Ref<vehicle_sim::QVC_Main> qvcMainPlayer;  ///< absent when the target is any other body
  engine::Ref<engine::Camera> activeCamera;
  bool pointerPressed = false;       ///< a drag is in progress
  std::function<bool()> isBoosting;  ///< set by the race; boost widens the field of view

  void Wake() override;
  void Start() override;
  void Frame() override;
  void AfterFrame() override;

  // ---- its car ----
  void Follow(engine::Object& car, engine::Object* /*steeringWheel*/) override { goVehicleTarget = car; }
  void LookAt(engine::Object& target) override { goVehicleTarget = target; }
  void Init(bool firstActivation) override;  ///< binds it to its target, and enters the first view of the chosen kind
  vehicle_sim::QVC_Main* FollowedCar() const override { return qvcMainPlayer.Get(); }
  void RemoveTarget();
  void SetVehicleAsPlayer();  ///< takes the arrows off the target's path
  int NumWheelGrounded() const { return qvcMainPlayer ? qvcMainPlayer->numWheelGrounded : kWheels; }
  bool CheckIsGrounded(int minWheels) const { return minWheels > kWheels || NumWheelGrounded() >= minWheels; }

  // ---- choosing a view (ChooseView.cpp) ----
  void SetCameraStatus() override;            ///< takes up what was chosen last, also by another camera
  void ChangeCamera(int direction) override;  ///< the next or previous one; 0: the present one anew
  void SkipCamera(int direction);             ///< the same, when there is any
  void SelectCameraType(Camera_Type type, int internalIndex);
  void ShowVehicleView(Camera_Type type, int internalIndex = 0);  ///< the player's choice; also ends the TV cameras
  void SetCurrentVehicleCameraIndex(Camera_Type type);            ///< stepping goes on from the kind's first view
  void SetCurrentCameraIndex(Camera_Type type);                   ///< the same, unless the TV cameras are on
  int CountOf(Camera_Type type) const;                            ///< its views; 0 while the kind isn't offered
  int GetTotalVehicleCameraNumber() override;

  // ---- beside the track (ChooseView.cpp) ----
  bool GetTVCameraActive() const { return qvai_sceneManager_ && qvai_sceneManager_->tvCameraActive; }
  bool SetTVCameraActive(bool value);  ///< gives what it is now: off where there is no race control
  int GettotalTVCameraInstanceNumber() const;
  int TVCameraContainers() const override { return static_cast<int>(qvcTVCameraContainers_.size()); }
  void SetTVCameraContainer(int index) override { currentTVCameraInstanceIndex = index; }
  bool UseTVCameras() const override { return kit_->cameras->useTVCameras; }

  // ---- input (CameraInputs.cpp) ----
  void OnDrag(engine::Vec2 delta);  ///< pixels

  // The game doesn't use this yet.
  std::string GetCurrentCameraName(Camera_Type type) const;

 private:
  static constexpr int kWheels = 4;
  static constexpr engine::Vec3 kBoundCenter{0, 0.3f, 0.3f};  ///< in car space

  bool HasTarget() const { return goVehicleTarget && rigidbodyPlayerGeneric_ && activeCamera; }
  engine::Vec3 BoundCenter() const { return goVehicleTarget->ToWorld(kBoundCenter); }
  void SetFiledOfView();
  float SpeedFieldOfView(float atRest, float atSpeed) const;
  float GyroTilt() const;
  void UpdateView();
  void UpdateVehicleView();
  std::optional<TVView::Shot> CurrentTVShot();  ///< none without a group that has posts
  void NotifyCut();

  // ---- EnterView.cpp ----
  void ResetCamera();
  bool EnterVehicleView();  ///< false: it can't be shown
  bool EnterTVView();
  void SetClipPlanes(float near, float far, bool showHelmet = true);
  void Detach() { GetObject().SetParent(nullptr, engine::Keep::World); }

  // ---- ChaseView.cpp ----
  void EnterThirdPerson(QVS_ThirdPersonCamera& view);
  void UpdateThirdPerson(QVS_ThirdPersonCamera& view);
  void RotateThirdPerson(const QVS_ThirdPersonCamera& view);
  void PoseThirdPerson(QVS_ThirdPersonCamera& view, const engine::Vec3& position, float distance);
  void FollowDirection(bool wasReset);
  void CheckCrash(bool isGrounded);

  // ---- MountedViews.cpp ----
  void UpdateFirstPerson(QVS_FirstPersonCamera& mount);
  void UpdateLookRotation(const QVS_FirstPersonCamera& mount);
  void UpdateExternalFixed(QVS_ExternalFixedCamera& mount);
  void UpdateExternalFloating(QVS_ExternalFloatingCamera& view);
  void ShakeCamera(vehicle_view::CameraMount& mount, const engine::Vec3& position, const engine::Quat& rotation);
  void AdvanceShake(vehicle_view::CameraMount& mount, const vehicle_sim::QVC_Main& car);
  void PosePivot(const engine::Vec3& position, const engine::Quat& rotation);

  // ---- Obstacles.cpp ----
  /// A position from which the car is visible: pulls in quickly in front of an obstacle, and eases back out.
  engine::Vec3 CheckObstacles(const engine::Vec3& camPos, engine::Vec3& obstacleTranslation) const;

  // ---- ChooseView.cpp ----
  bool GetAutoChangeCamera() const { return qvai_sceneManager_ && qvai_sceneManager_->autoChangeVehicleCamera; }
  bool IsOffered(Camera_Type type) const;
  bool IsOffered(const vehicle_sim::QVAI_TVCameraContainer& group) const;
  bool AreTVCamerasOffered() const;
  int RecordsOf(Camera_Type type) const;
  int FirstOf(Camera_Type type) const;  ///< its first index in the list of all views
  void ChangeVehicleCamera(int direction);
  void ChangeTVCamera(int direction);
  void GetTVCamerasCameras();
  void SetInternalExternalStatus();

  // ---- CameraInputs.cpp ----
  void ReadInputs();
  void KeyboardInputs(const vehicle_sim::KeyboardKeys& keys);
  float LookAngle();  ///< degrees that keys and pad turn the view about the car
  float ScrollWheel() const;
  void UpdateDrag();
  void ResetDrag();

  std::optional<vehicle_sim::KitAssets> kit_;
  engine::Ref<vehicle_sim::QVAI_SceneManager> qvai_sceneManager_;
  engine::Ref<engine::Body> rigidbodyPlayerGeneric_;
  engine::Ref<engine::Object> pivot_;
  std::vector<engine::Ref<QVS_FirstPersonCamera>> qvs_firstPersonCameras_;  ///< the car's own
  std::vector<engine::Ref<QVS_ExternalFixedCamera>> qvs_externalFixedCameras_;
  std::vector<engine::Ref<vehicle_sim::QVAI_TVCameraContainer>> qvcTVCameraContainers_;  ///< along the car's path
  CameraSelection last_;                                                                 ///< what was entered last
  bool lastTVCameraActive_ = false;

  // ---- the car, as last seen ----
  float speedKph_ = 0;           ///< smoothed
  engine::Vec3 velocityPlayer_;  ///< m/s, in its own axes
  int targetDirection_ = 1;      ///< 1 forwards, -1 backwards, 0 neutral
  int lastDirection_ = 1;
  engine::Vec3 vehiclePosition_;  ///< its centre

  // ---- the view ----
  float targetFieldOfViewSpeed_ = 60;  ///< degrees
  engine::Quat thirdPersonRotationCamera_;
  float thirdPersonRotationView_ = 0;  ///< degrees: 0 from behind, -180 from the front
  double startGoBackTime_ = 0;         ///< s; 0 while it doesn't drive that way
  double startGoForwardTime_ = 0;
  bool isCrashing_ = false;
  double startCrashTime_ = 0;
  double endCrashTime_ = 0;
  float dragX_ = 0;  ///< degrees
  float dragY_ = 0;
  int adQuadrant_ = 0;  ///< eighths of a turn about the car
  engine::Quat firstPersonRotationCamera_;
  float gyroAngle_ = 0;  ///< degrees, as are the next two
  float slideYaw_ = 0;
  float shakeFrames_ = 0;  ///< of 1/60 s, that the shake lags behind
  float shakePitch_ = 0;
  engine::Vec3 shakeOffset_;
  std::minstd_rand shakeRandom_;  ///< its own, so that the view has no influence on the race
  TVView tvView_;
};

/// The record or mount at an index; none outside the list, or when it is gone.
template <class Record>
Record* RecordAt(std::vector<Record>& list, int index) {
  return index >= 0 && static_cast<size_t>(index) < list.size() ? &list[static_cast<size_t>(index)] : nullptr;
}
template <class Mount>
Mount* MountAt(const std::vector<engine::Ref<Mount>>& list, int index) {
  return index >= 0 && static_cast<size_t>(index) < list.size() ? list[static_cast<size_t>(index)].Get() : nullptr;
}

}  // namespace gameplay
