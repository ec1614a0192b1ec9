#pragma once
#include "engine/render/Camera.hpp"
#include "gameplay/race_camera/QVS_ThirdPersonCamera.hpp"
#include "vehicle_sim/common/Presentation.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/RaceCamera.hpp"

namespace gameplay {

/// The race camera. It follows one car and shows it in one of several views, which it moves, after all cars have moved.
/// Below its object lies "Pivot", and there the camera itself.
///
/// The views are numbered in one list, kind by kind, for stepping through them. What a race may show and what it showed
/// last lies in the cars' shared settings, so that a new camera goes on where the old one was.
class QVS_Camera : public engine::Component, public vehicle_sim::VehicleCamera, public vehicle_sim::RaceCamera {
 public:
  using Type = vehicle_sim::Camera_Type;
  FIELDS(QVS_Camera)
  FIELD(engine::Ref<engine::Object>, goVehicleTarget);
  FIELD(bool, enableKeyboardInputs, true);
  FIELD(bool, useDragHandler, true);
  FIELD(std::vector<QVS_ThirdPersonCamera>, qvs_thirdPersonCameras);
  FIELD(float, minimunDragX, -180);  ///< degrees that a drag turns the view
  FIELD(float, maximumDragX, 180);
  FIELD(float, minimunDragY, -20);
  FIELD(float, maximumDragY, 80);
  FIELD(float, dragXMultiplier, 2);
  FIELD(float, dragYMultiplier, 1);

  void Start() override;
  void Frame() override;
  void AfterFrame() override;

  // ---- as the car sees it ----
  void Follow(engine::Object& car, engine::Object* steeringWheel) override;
  void LookAt(engine::Object& target) override { goVehicleTarget = target; }
  void Init(bool firstActivation) override;  ///< binds it to its target
  void RemoveTarget();

  // ---- choosing a view (ChooseView.cpp) ----
  void ChangeCamera(int direction) override;  ///< the next or previous one; 0: the present one anew
  void SkipCamera(int direction);             ///< the same, when there is any
  void SelectCameraType(Type type, int internalIndex);
  int GetTotalVehicleCameraNumber() override { return Total(); }
  int TVCameraContainers() const override { return 0; }
  void SetTVCameraContainer(int) override {}
  bool UseTVCameras() const override { return false; }
  bool Has(Type type) const { return CountOf(type) > 0; }
  Type CurrentCameraType() const { return currentCameraType_; }
  int CurrentVehicleCameraIndex() const { return currentVehicleCameraIndex_; }
  std::string GetCurrentCameraName() const;
  void OnDrag(engine::Vec2 delta);  ///< pixels
  bool pointerPressed = false;      ///< a drag goes on

  engine::Camera* ActiveCamera() const { return activeCamera_.Get(); }
  const engine::Vec3& VehiclePosition() const { return vehiclePosition_; }

 private:
  struct Selection {
    Type type;
    int view, record;
    bool operator==(const Selection&) const = default;
  };
  Selection Selected() const { return {currentCameraType_, currentVehicleCameraIndex_, thirdPersonCameraIndex_}; }

  void ResetCamera();
  void FollowFieldOfView();
  engine::Vec3 BoundCenter() const;
  float DampValue(float damper) const { return (1 - damper) * 50 * GetWorld().Delta(); }

  // ---- the view from behind (ThirdPersonView.cpp) ----
  void EnterThirdPerson();
  void UpdateThirdPerson();
  void CheckCrash(bool isGrounded);
  float ViewAngle();
  void CheckObstacles(const engine::Vec3& cameraPosition, engine::Vec3& obstacleTranslation) const;

  // ---- ChooseView.cpp ----
  int CountOf(Type type) const;  ///< 0 while the kind isn't offered
  int FirstOf(Type type) const;  ///< its place in the list of all
  int Total() const;
  void SetInternalExternalStatus();
  void ReadKeys();
  void UpdateDrag();

  std::shared_ptr<const vehicle_sim::KitAssets> kit_;
  engine::Ref<vehicle_sim::QVC_Main> qvcMainPlayer_;
  engine::Ref<engine::Body> rigidbodyPlayer_;
  engine::Ref<engine::Camera> activeCamera_;
  engine::Ref<engine::Object> pivot_;

  Type currentCameraType_ = Type::THIRD_PERSON;
  int currentVehicleCameraIndex_ = 0, thirdPersonCameraIndex_ = 0;
  Selection last_{Type::THIRD_PERSON, -1, -1};  ///< what was entered last

  float speedKph_ = 0;                     ///< smoothed
  engine::Vec3 velocity_;                  ///< m/s, in the car's own axes
  int direction_ = 1, lastDirection_ = 1;  ///< 1 forwards, -1 backwards, 0 neutral
  engine::Vec3 vehiclePosition_;           ///< the middle of the car
  float targetFieldOfView_ = 60;           ///< degrees
  engine::Quat rotation_;                  ///< of the view, damped
  float viewAngle_ = 0;                    ///< degrees: 0 from behind, -180 from before
  double backTime_ = 0, forwardTime_ = 0;  ///< s, when the car began to drive that way
  bool isCrashing_ = false;
  double startCrashTime_ = 0, endCrashTime_ = 0;
  float dragX_ = 0, dragY_ = 0;  ///< degrees
};

}  // namespace gameplay
