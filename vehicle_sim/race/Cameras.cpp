// The followed car, automatic camera switching, and the toggles of a race.
#include "vehicle_sim/common/VehicleDevices.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

// cameraVehicleIndex counts from 1, and 0 or less means that no car is followed; ranking, info
// strip and camera switching then rest. It is capped after the keys are read because the list of
// cars may have become shorter.
void QVAI_SceneManager::Frame() {
  if (spawnedVehicles.empty()) return;
  if (semaphoreActive) SemaphoreSystem();
  ReadKeys();
  cameraVehicleIndex = std::min(cameraVehicleIndex, static_cast<int>(spawnedVehicles.size()));
  if (cameraVehicleIndex <= 0) return;
  AutoSwitchCamera();
  SetRanking();
  DriverInfoStrip();
}

// Null without a camera object, so callers have to check the result.
RaceCamera* QVAI_SceneManager::Camera() const {
  return qvsCamera ? qvsCamera->Get<RaceCamera>() : nullptr;
}

// enableChangeVehicleKeys also governs the TV key. The key bindings of the canvas settings take
// precedence over the manager's own ones when that canvas exists.
void QVAI_SceneManager::ReadKeys() {
  const auto* devices = GetWorld().FindService<VehicleDevices>();
  if (!enableChangeVehicleKeys || !devices) return;
  if (qvai_canvasSceneManager && devices->WentDown(toggleTVCamera)) PressTVButton();
  const auto* canvas = qvc_CanvasSceneManager.Get();
  if (devices->WentDown(canvas ? canvas->settings->kb.ChangeVehicleDn : changeVehicleDn)) ChangeVehicle(false);
  if (devices->WentDown(canvas ? canvas->settings->kb.ChangeVehicleUp : changeVehicleUp)) ChangeVehicle(true);
}

/// Spectator mode: cycles through car cameras, TV cameras and cars on timers.
void QVAI_SceneManager::AutoSwitchCamera() {
  QVAI_Main* followed = Driver(static_cast<size_t>(cameraVehicleIndex - 1));
  RaceCamera* camera = Camera();
  if (!followed || !autoChangeVehicleCamera || semaphoreActive || !followed->Settings().activeAIControl ||
      !followed->IsControlledOnlyByAI() || !camera)
    return;
  // Seconds until a timer runs out, cut off at exactly 0, which is what the comparisons with 0
  // below rely on. Started at 100 s with an interval of 8 s, it gives 5 at 103 s and 0 from 108 s
  // on.
  const auto left = [&](double last, float interval) {
    return std::max(0.0f, static_cast<float>(last + static_cast<double>(interval) - Now()));
  };
  const QVAI_CanvasSceneManager* canvas = qvai_canvasSceneManager.Get();
  const float vehicleInterval = Rules().autoChangeVehicleCameraTimeInterval;
  if (tvCameraActive) {
    changeTVCameraTimeRemain = left(autoChangeTVCameraLastTime_, Rules().autoChangeTVCameraTimeInterval);
    if (changeTVCameraTimeRemain == 0) {
      autoChangeTVCameraLastTime_ = Now();
      // With three camera groups the index runs 0, 1, 2, and the next expiry returns to the car
      // cameras. Without a canvas it stays with the TV cameras and goes on switching.
      if (!canvas || currentTVCameraInstance_ < camera->TVCameraContainers() - 1) {
        ++currentTVCameraInstance_;
        camera->ChangeCamera(1);
      } else {
        PressTVButton();
        // A start time of 0 makes the car camera timer count as expired once the clock has passed
        // one interval, so the first car camera change doesn't wait a full interval.
        autoChangeVehicleCameraLastTime_ = 0;
      }
    }
  } else {
    changeVehicleCameraTimeRemain = left(autoChangeVehicleCameraLastTime_, vehicleInterval);
    if (changeVehicleCameraTimeRemain == 0) {
      // The time for one pass through the car's cameras: 4 cameras at 10 s each give 40 s. TV
      // cameras get their next turn after that, measured from the last press of the TV button.
      const double round = static_cast<double>(vehicleInterval) * camera->GetTotalVehicleCameraNumber();
      if (autoChangeTVCamera && canvas && Now() > autoChangeTVCameraLastTime_ + round) {
        currentTVCameraInstance_ = 0;
        camera->SetTVCameraContainer(0);
        PressTVButton();
      } else {
        camera->ChangeCamera(1);
        autoChangeVehicleCameraLastTime_ = Now();
      }
    }
  }
  // Cars change on a timer of their own, whichever kind of camera is showing.
  if (!autoChangeVehicle) return;
  changeVehicleTimeRemain = left(autoChangeVehicleLastTime_, Rules().autoChangeVehicleTimeInterval);
  if (changeVehicleTimeRemain > 0) return;
  ChangeVehicle(false);
  autoChangeVehicleLastTime_ = Now();
}

// Moves the camera to the neighbouring car and swaps roles: the car left behind gets its opponent
// behaviour and engine power back, the new one gets the player behaviour and full power. With
// fewer than two cars, or no followed car, nothing happens.
void QVAI_SceneManager::ChangeVehicle(bool up) {
  const int count = static_cast<int>(spawnedVehicles.size());
  if (count < 2 || cameraVehicleIndex < 1 || cameraVehicleIndex > count) return;
  const auto setPower = [](const QVAI_Main& driver, float power) {
    QVC_Main* car = driver.GetObject().Get<QVC_Main>();
    if (!car) return;
    // Starts from the configured torque rather than the current one, so repeated changes don't
    // multiply the factors.
    car->motorTorque = car->qvcVS.motorTorque * power;
    car->ResetMotorTorqueFunction();
  };
  if (QVAI_Main* left = Driver(static_cast<size_t>(cameraVehicleIndex - 1))) {
    QVAICore& core = left->qvaiCore;
    core.qvaiVS.maximumPilotThrottleAI = core.qvaiVS.maximumPilotSteeringAI = true;
    // The cast assigns just the RandomBehavior part of the settings and leaves the other fields as
    // they are.
    static_cast<RandomBehavior&>(core.qvaiVS) = core.opponentBehavior;
    setPower(*left, core.opponent.enginePower);
  }
  // Steps on zero-based numbers and goes back to counting from 1. With 5 cars, up from 5 gives 4 +
  // 1 = 5, modulo 5 is 0, so car 1; down from 1 gives 0 + 4, so car 5.
  cameraVehicleIndex = (cameraVehicleIndex - 1 + (up ? 1 : count - 1)) % count + 1;
  if (QVAI_Main* next = Driver(static_cast<size_t>(cameraVehicleIndex - 1))) {
    static_cast<RandomBehavior&>(next->qvaiCore.qvaiVS) = next->qvaiCore.playerBehavior;
    setPower(*next, 1);
  }
  SetVehicleTags(false);
}

// ---- toggles ----

void QVAI_SceneManager::ToggleTVCamera() {
  // The race rules hold the state that is flipped, and tvCameraActive mirrors it. Permission
  // matters just for switching on: when the TV camera is active, the result is false in either
  // case.
  const RaceCamera* camera = Camera();
  const bool isAllowed = camera && (Rules().autoChangeVehicleCamera ? autoChangeTVCamera : camera->UseTVCameras());
  tvCameraActive = Rules().tvCameraActive = isAllowed && !Rules().tvCameraActive;
}

// The time stamp serves both directions: it starts the first TV camera's interval when TV goes on,
// and the wait for the next TV turn when it goes off.
void QVAI_SceneManager::PressTVButton() {
  autoChangeTVCameraLastTime_ = Now();
  ToggleTVCamera();
  if (RaceCamera* camera = Camera()) camera->ChangeCamera(0);
}

// The rules hold the switch, and each driver gets a copy in its settings and in its own flag. On
// switching off, the followed car's arrows are also reset.
void QVAI_SceneManager::ToggleHelpArrows() {
  const bool on = Rules().showHelpArrows = !Rules().showHelpArrows;
  for (size_t slot = 0; slot < spawnedVehicles.size(); ++slot) {
    QVAI_Main* driver = Driver(slot);
    if (!driver) continue;
    driver->qvaiCore.qvaiVS.showHelpArrows = driver->showArrows = on;
    if (!on && static_cast<int>(slot) + 1 == cameraVehicleIndex) driver->ResetHelpArrows();
  }
}

// Flips the rule first and then copies it, so drivers that had differing values agree afterwards.
void QVAI_SceneManager::ToggleInfoStrip() {
  Rules().showInfoStripOnVehicles = !Rules().showInfoStripOnVehicles;
  for (size_t slot = 0; slot < spawnedVehicles.size(); ++slot)
    if (QVAI_Main* driver = Driver(slot)) driver->showDriverInfoStrip = Rules().showInfoStripOnVehicles;
}

// The canvas gets a copy of the new value if there is one; the rule changes regardless.
void QVAI_SceneManager::ToggleRanking() {
  Rules().rankingActive = !Rules().rankingActive;
  if (qvai_canvasSceneManager) qvai_canvasSceneManager->rankingActive = Rules().rankingActive;
}

// Flips the value in the rules; the manager's own field, which AutoSwitchCamera reads, just
// follows it.
void QVAI_SceneManager::ToggleAutoChangeCamera() {
  autoChangeVehicleCamera = Rules().autoChangeVehicleCamera = !Rules().autoChangeVehicleCamera;
}

// A toggle in spite of its name: a second call returns to normal speed.
void QVAI_SceneManager::EnableSlowMotion() {
  enableSlowMotion = !enableSlowMotion;
  SetSlowMotion();
}

// Applies the current setting without flipping it, so it can also be called after slowMotionValue
// has changed.
void QVAI_SceneManager::SetSlowMotion() {
  World& world = GetWorld();
  world.timeScale = enableSlowMotion ? slowMotionValue : 1;
  constexpr float kPhysicsStep = 0.02f;   // s
  constexpr float kMaxFrameTime = 0.15f;  // s
  // Scaling the step with time keeps physics at 50 steps per real second. At a time scale of 0.25
  // the step is 0.005 s, so motion stays smooth in slow motion.
  world.physicsStep = world.timeScale * kPhysicsStep;
  world.maxFrameDelta = world.timeScale * kMaxFrameTime;
}

// Copies the weather once to the cars that exist now; a car spawned later needs another call.
void QVAI_SceneManager::ChangeWeather() {
  for (const Ref<Object>& car : spawnedVehicles)
    if (QVC_Main* main = car ? car->Get<QVC_Main>() : nullptr) main->qvcVS.currentWeather = currentWeather;
}

}  // namespace vehicle_sim
