// The start lights: five lamps light up one per second, each with its number of the countdown. A second after the last
// they go out, and the race starts.
#include "vehicle_sim/common/Presentation.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

constexpr int kLamps = 5;

void QVAI_SceneManager::StartSmaphoreSystem() {
  if (Semaphore2D) Semaphore2D->SetActive(show2DSemaphore);
  for (int lamp = 1; lamp <= kLamps; ++lamp) SetLamp(lamp, false);
  mySemaphoreStatus = SemaphoreStatus::Start;
  semaphoreTimeStart_ = Now();
  semaphoreActive = true;
}

void QVAI_SceneManager::SemaphoreSystem() {
  if (Now() < semaphoreTimeStart_ + 1) return;
  semaphoreTimeStart_ += 1;  // not to the current time, or late frames would add up
  auto* game = GetWorld().FindService<RaceGame>();
  mySemaphoreStatus = static_cast<SemaphoreStatus>(static_cast<int>(mySemaphoreStatus) + 1);
  if (mySemaphoreStatus == SemaphoreStatus::End) {
    semaphoreActive = false;
    for (int lamp = 1; lamp <= kLamps; ++lamp) SetLamp(lamp, false);
    if (Semaphore2D) Semaphore2D->SetActive(false);
    autoChangeVehicleCameraLastTime_ = autoChangeTVCameraLastTime_ = autoChangeVehicleLastTime_ = Now();
    for (size_t slot = 0; slot < spawnedVehicles.size(); ++slot)
      if (QVAI_Main* driver = Driver(slot)) driver->Release();
    if (game) game->RaceStart();
  } else {
    SetLamp(static_cast<int>(mySemaphoreStatus), true);
  }
  if (game) game->RaceReadyPanel_Refresh(mySemaphoreStatus);
}

void QVAI_SceneManager::SetLamp(int number, bool on) {
  const auto set = [&](Object* lamp) {
    if (auto* shown = lamp ? lamp->Get<VehicleLamp>() : nullptr) shown->SetEmission(0, on);
  };
  const auto index = static_cast<size_t>(number - 1);
  if (index < Lights2D.size()) set(Lights2D[index].Get());
  for (const Ref<Object>& lights : Semaphores3D)
    if (const Object* lamps = lights ? lights->Find("Lights") : nullptr; lamps && index < lamps->Children().size())
      set(lamps->Children()[index].get());
}

}  // namespace vehicle_sim
