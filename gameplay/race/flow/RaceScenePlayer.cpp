/*
 * Sets up one car of the grid: looks up its simulation parts, adds an odometer, names the object
 * and dresses it. The path then splits by driver. An opponent gets a randomly drawn painting and
 * is done, while the player's car is registered in RaceSceneModel and gets the player's own
 * painting and licence plate.
 */
#include "gameplay/race/flow/RaceScenePlayer.hpp"

#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace gameplay {

void RaceScenePlayer::Init(int index, const records::VehicleConfig& car, std::string nickName) {
  engine::Object& object = GetObject();
  SpawnedIndex = index;
  NickName = std::move(nickName);
  vehicleConfig = &car;
  qvcMain = object.Get<vehicle_sim::QVC_Main>();
  qvaiMain = object.Get<vehicle_sim::QVAI_Main>();
  vehicleOdometerPart = object.Add<VehicleOdometerPart>();
  IsPlayer = qvaiMain->IsPlayer();
  object.name = std::to_string(index) + "_QVAI_" + car.prefabname() + (IsPlayer ? "_Self" : "");

  for (auto* sound : object.FindAll<vehicle_view::LayeredEngineSound>(engine::Search::Children, true)) {
    sound->engineShakeSetting = vehicle_view::EngineShake::Off;
    sound->isOpponent = !IsPlayer;
  }
  constexpr float kFloatingTextScale = 2;
  if (qvaiMain->tmDriverInfo) qvaiMain->tmDriverInfo->SetLocalScale(engine::Vec3::kOne * kFloatingTextScale);
  // Reads qvaiMain, so it has to come after the lookups above.
  SetFloatingText("");
  const VehicleQVCDefaultInfo vehicle(car, *qvcMain);
  if (!IsPlayer) {
    const auto paintings = CustomPaintingModel::GetPaintingConfigList(car);
    // An opponent whose model has no paintings keeps the look it was spawned with.
    if (paintings.empty()) return;
    const int drawn = GetWorld().random.Range(0, static_cast<int>(paintings.size()));
    return vehicle.ApplyPaintingConfig(paintings[static_cast<size_t>(drawn)]);
  }
  RaceSceneModel::Instance().SetPlayerVehicle(object);
  vehicle.ApplyPlayerPainting();
  vehicle.ApplyPlayerLicensePlate();
}

// Needs Init to have set qvaiMain. A car without tmDriverInfo, or without a VehicleText on it, is
// skipped silently.
void RaceScenePlayer::SetFloatingText(const std::string& text) {
  if (auto* label = qvaiMain->tmDriverInfo ? qvaiMain->tmDriverInfo->Get<vehicle_sim::VehicleText>() : nullptr)
    label->SetText(text);
}

}  // namespace gameplay
