/*
 * Puts the selected car on show in the garage and frames it with the camera. InitEntity starts a
 * thread that reads the listed cars' templates, while RefreshEntity spawns the selected car on
 * first use, hides the one before and shows the new one. Spawned cars stay in a map by ID until
 * the component is destroyed. Edits reach the car through CustomisableVehicle, which holds them
 * back in the auto show.
 */
#include "gameplay/garage/scene/GarageComponents.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "gameplay/garage/scene/Showroom.hpp"
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

namespace {

bool IsAutoShow() {
  return VehicleListModel::Instance().CurrentListType == VehicleListType::AutoShow;
}

}  // namespace

void GarageCameraComponent::SetView(const GarageView& view) {
  ShowroomCamera* camera = framework::GameWorld().Find<ShowroomCamera>();
  if (!camera) return;
  camera->framing = view.framing;
  // An empty azimuth is passed on too, and ends a swing that is still under way.
  camera->SwingTo(view.azimuth);
}

/// The scene may stay: entering the garage from the garage only replaces its components.
GarageVehicleComponent::~GarageVehicleComponent() {
  for (const auto& [id, vehicle] : loadedVehicles_)
    if (vehicle.qvcMain) vehicle.qvcMain->GetWorld().Destroy(vehicle.qvcMain->GetObject());
}

/// Reads the listed cars' files in the background, so that switching cars doesn't stall.
void GarageVehicleComponent::InitEntity() {
  std::vector<std::string> paths;
  for (const records::VehicleConfig* car : VehicleListModel::Instance().AllConfigList)
    paths.push_back(framework::PrefabPathConst::OfVehicle(car->prefabname()));
  engine::Resources& resources = framework::GameWorld().Get<engine::Resources>();
  // The thread gets its own copy of the paths. Its member is declared last and so destroyed first,
  // which stops and joins it before prefetched_ goes. The stop is checked between files, so a load
  // in progress is finished first.
  prefetcher_ = std::jthread([this, paths, &resources](const std::stop_token& stop) {
    for (const std::string& path : paths)
      if (!stop.stop_requested()) prefetched_.push_back(resources.Load<engine::Template>(path));
  });
}

void GarageVehicleComponent::RefreshEntity() {
  const records::VehicleConfig* car = VehicleListModel::Instance().CurrentVehicleConfig;
  if (!car) return;
  if (!loadedVehicles_.contains(car->id())) LoadVehicle(*car);
  // Looked up again because LoadVehicle adds no entry when the spawn fails.
  if (const auto loaded = loadedVehicles_.find(car->id()); loaded != loadedVehicles_.end())
    ActiveVehicle(loaded->second);
}

void GarageVehicleComponent::LoadVehicle(const records::VehicleConfig& car) {
  vehicle_sim::QVC_Main* controller = DisplayedCar::Spawn(car);
  if (!controller) return;  // the car from before stays
  // A std::map never moves its entries, so shown_ stays valid as more cars are added.
  const VehicleQVCDefaultInfo& vehicle = loadedVehicles_.try_emplace(car.id(), car, *controller).first->second;
  // Done once at loading, since ActiveVehicle leaves the paint alone in the auto show.
  if (IsAutoShow()) vehicle.ApplyPaintingConfig(CustomPaintingModel::GetDefaultPaintingConfig(car));
}

void GarageVehicleComponent::ActiveVehicle(const VehicleQVCDefaultInfo& vehicle) {
  if (shown_ && shown_ != &vehicle) shown_->qvcMain->GetObject().SetActive(false);
  shown_ = &vehicle;
  vehicle.qvcMain->GetObject().SetActive(true);
  // Past this point the player's settings are applied at every showing, which also wipes a dropped
  // preview off the car.
  if (IsAutoShow()) return;
  vehicle.ApplyPlayerStance();
  vehicle.ApplyPlayerPainting();
  vehicle.ApplyPlayerLicensePlate();
}

const VehicleQVCDefaultInfo* GarageVehicleComponent::CustomisableVehicle() const {
  // After a failed load the earlier car is still on show, and must not take edits meant for the
  // selected one.
  const bool isSelected = shown_ && shown_->vehicleConfig == VehicleListModel::Instance().CurrentVehicleConfig;
  return isSelected && !IsAutoShow() ? shown_ : nullptr;
}

void GarageVehicleComponent::UpdateForVehicleCustom(records::VehicleCustomType /*type*/) {
  if (const VehicleQVCDefaultInfo* vehicle = CustomisableVehicle()) vehicle->ApplyPlayerStance();
}

void GarageVehicleComponent::UpdateForLicensePlate() {
  if (const VehicleQVCDefaultInfo* vehicle = CustomisableVehicle()) vehicle->ApplyPlayerLicensePlate();
}

void GarageVehicleComponent::RefreshForPainting() {
  if (const VehicleQVCDefaultInfo* vehicle = CustomisableVehicle()) vehicle->ApplyPlayerPainting();
}

}  // namespace gameplay
