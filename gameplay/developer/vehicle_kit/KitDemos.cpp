/*
 * Sets up two demos: one with a single car that can be swapped, and one with a race among cars of
 * a chosen model. StartKitDemo adds a DemoSession to the world and then loads the scene, whose
 * manager spawns the cars, at once or when a button is clicked. A car gets its race values first
 * and its DemoEquipment after them. The manager then sets the overlay's isActive, without which it
 * stays invisible and ignores Tab. A car's index is its position in the configuration list, and
 * the drop-down and the buttons share that order.
 */
#include "gameplay/developer/vehicle_kit/KitDemos.hpp"

#include "engine/input/Input.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/ui/controls/Dropdown.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/RawImage.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/developer/vehicle_kit/KitCanvas.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"
#include "gameplay/developer/vehicle_kit/RaceControls.hpp"
#include "gameplay/race/flow/StockVehicleModel.hpp"
#include "vehicle_view/race/Signs.hpp"

namespace gameplay {

using engine::Vec3;
using vehicle_sim::QVC_Main;

namespace {

const auto& AllCars() {
  return framework::VehicleConfigModel::Instance().List();
}

// Steps through the list from its start without a range check, so index must be below CarCount().
const records::VehicleConfig& CarAt(size_t index) {
  return *std::next(AllCars().begin(), static_cast<std::ptrdiff_t>(index));
}

// Signed, to match the int indices that are wrapped around with it.
int CarCount() {
  return static_cast<int>(AllCars().size());
}

/// A stock car's values, plus the boost that is otherwise an upgrade.
vehicle_sim::RaceValues DemoValues(const records::VehicleConfig& car) {
  constexpr float kBoostShare = 0.3f;  // of the engine's torque
  vehicle_sim::RaceValues values = StockVehicleModel::Values(car.id());
  values.hasBoost = true;
  // A motorTorque of 500 gives a boostTorque of 150.
  values.boostTorque = kBoostShare * values.motorTorque;
  return values;
}

/// Stands in for the game's race, so that the kit's own controls drive. It also keeps the kit's settings loaded, and
/// with them the demo's choices, when a scene is reset.
struct DemoSession : engine::System, vehicle_sim::RaceGame {
  explicit DemoSession(engine::World& owner) : world(owner), assets(owner.Get<engine::Resources>()) {}

  // Turns the followed car's own reading of the player's input into the form that the race
  // interface expects. Without a car it returns default controls.
  Controls VehicleControls() const override {
    QVC_Main* car = kit::FollowedCar(world);
    if (!car) return {};
    Controls controls;
    float steer = 0;
    car->CaptureUserInputs(steer, controls.throttle, controls.brake, controls.handBrake);
    if (car->currentGear < 0) std::swap(controls.throttle, controls.brake);  // the driver swaps them again
    // Splits the signed steering into two values of zero or more: -0.4 becomes left 0.4 and right
    // 0.
    controls.left = std::max(-steer, 0.0f);
    controls.right = std::max(steer, 0.0f);
    controls.boost = car->nosInput;
    return controls;
  }

  engine::World& world;
  vehicle_sim::KitAssets assets;
};

/// Springs and masses that the car derives by itself become plain settings, so that sliders can change them.
void ExposeDerivedSettings(QVC_Main& car) {
  // Copies what the live wheels and body have now into the settings, and applies the settings at
  // the end.
  vehicle_sim::QVC_VehicleSettings& settings = car.qvcVS;
  for (const auto& wheel : car.qvc_wheels) {
    const vehicle_sim::AxleSettings axle = wheel->Axle();
    const vehicle_sim::Q3DW_JointSpring& spring = wheel->wheelCollider.suspensionSpring();
    // The y spring and damper are rounded to whole numbers, while the z values are copied as they
    // are.
    axle.QVSSuspension_Spring_y = std::round(spring.spring.y);
    axle.QVSSuspension_Spring_Damper_y = std::round(spring.damper.y);
    axle.QVSSuspension_Spring_z = spring.spring.z;
    axle.QVSSuspension_Spring_Damper_z = spring.damper.z;
    axle.QVSSuspension_ForceAppPointDistance = wheel->wheelCollider.qvsWheelCollider->forceAppPointDistance;
  }
  // Switched off after the loop has copied the distances and springs, so the settings start from
  // the car's present numbers.
  settings.setForceAppPointDistanceSpringDamper = false;
  settings.vehicleRigidbody_mass = car.vehicleRigidbody->mass;
  settings.vehicleRigidbody_drag = car.vehicleRigidbody->drag;
  settings.vehicleRigidbody_angularDrag = car.vehicleRigidbody->angularDrag;
  // A car without one of these centre-of-mass objects keeps the position that its settings already
  // had.
  if (car.trVehicleCOM) settings.vehicleCOMPosition = car.trVehicleCOM->LocalPosition();
  if (car.trChassisCOM) settings.chassisCOMPosition = car.trChassisCOM->LocalPosition();
  car.UpdateSuspensionSettings();
}

/// Appends a speed preset and a racing line for the PathRecorder to overwrite, and makes the entry's drivers use them.
void AddRecordingPresets(vehicle_sim::QVAI_WaypointManager& paths, vehicle_sim::QVAI_VehicleSettings& entry) {
  vehicle_sim::QVAI_WaypointInstance& track = paths.qvaiWaypointInstances.at(0);
  // A waypoint's list holds one value per preset, so each point must get a new one before the
  // counts go up. The new speed value starts at 0, and the new racing line as a copy of the first.
  for (auto& point : track.qvaiWaypointSpeed) point.curveStraightnessForSpeedList.push_back(0);
  for (auto& point : track.qvaiWaypointNavigator) point.valuesList.push_back(point.valuesList.at(0));
  // The old count is the index of the new preset: with 3 presets, the entry uses index 3 and the
  // count becomes 4.
  entry.speedPresetIndexPathList = {track.numberOfSpeedPreset++};
  entry.navigatorPresetIndexPathList = {track.numberOfNavigatorPreset++};
  // Emptied so that the drivers are left with just the new presets.
  entry.randomSpeedPresetArray = entry.randomNavigatorPresetArray = {};
  paths.SetWaypontNavigatorColors(0);
}

/// A grid of quads, since haze is interpolated between vertices.
void AddBoxFace(engine::Mesh& mesh, const Vec3& normal, const Vec3& halfSize) {
  constexpr float kTileSize = 8;    // m per texture repeat
  constexpr float kQuadSize = 100;  // m at most
  // Rotating the components gives a perpendicular direction just for normals along an axis: (1, 0,
  // 0) gives u = (0, 0, 1) and v = (0, -1, 0).
  const Vec3 u{normal.y, normal.z, normal.x};
  const Vec3 v = Cross(normal, u);
  // Rounding up keeps a quad within the limit: a half size of 125 m makes 250 m, or 2.5, so 3
  // quads of about 83 m. A positive size gives at least one quad, so coordinate doesn't divide by
  // zero.
  const auto quadsAlong = [&halfSize](const Vec3& axis) {
    return static_cast<uint32_t>(std::ceil(2 * (axis * halfSize).Length() / kQuadSize));
  };
  const auto coordinate = [](uint32_t line, uint32_t quads) {
    return 2 * static_cast<float>(line) / static_cast<float>(quads) - 1;
  };
  const uint32_t columns = quadsAlong(u);
  const uint32_t rows = quadsAlong(v);
  // Both limits are included, because n quads need n + 1 lines of vertices.
  for (uint32_t row = 0; row <= rows; ++row)
    for (uint32_t column = 0; column <= columns; ++column) {
      const Vec3 position = (normal + u * coordinate(column, columns) + v * coordinate(row, rows)) * halfSize;
      // Read before the vertex is added, so it is that vertex's index. It also counts the faces
      // already in the mesh, which lets several faces share one index list.
      const auto last = static_cast<uint32_t>(mesh.vertices.size());
      // Texture coordinates come from metres, not from the grid, so the pattern has the same scale
      // on a box of any size: 20 m along u is 2.5 repeats.
      mesh.vertices.push_back({position, normal, engine::Vec2{Dot(position, u), Dot(position, v)} / kTileSize});
      if (row == 0 || column == 0) continue;
      // This is the vertex of the same column in the row before. With 3 columns, vertex 5 has
      // below = 1, and its quad is the triangles 0, 1, 5 and 0, 5, 4.
      const uint32_t below = last - (columns + 1);
      mesh.indices.insert(mesh.indices.end(), {below - 1, below, last, below - 1, last, last - 1});
    }
}

/// Starts behind the followed car, and gives the automatic camera all of the demo's views to cycle through.
void SetUpCameras(vehicle_sim::QVAI_SceneManager& race) {
  constexpr float kShotLength = 6;  // s
  vehicle_sim::QVAI_Resources& rules = race.Rules();
  race.tvCameraActive = rules.tvCameraActive = rules.tvCameraStartActive = false;
  race.useAutoThirdPersonCameras = race.useAutoFirstPersonCameras = race.useAutoExternalFixedCameras = true;
  rules.autoChangeTVCamera = true;
  rules.autoChangeVehicleCameraTimeInterval = rules.autoChangeTVCameraTimeInterval = kShotLength;
}

// Sets the height in all third-person views, so it stays right when the player changes the view.
// The scene must have a camera.
void AimCameraAt(const engine::World& world, const records::VehicleConfig& car) {
  for (QVS_ThirdPersonCamera& view : kit::SceneCamera(world)->qvs_thirdPersonCameras) view.height = car.cameraheight();
}

}  // namespace

void StartKitDemo(engine::World& world, const std::string& name) {
  DemoSession& session = world.AddSystem<DemoSession>(world);
  world.Provide<vehicle_sim::RaceGame>(session);
  const vehicle_sim::KitAssets& kit = session.assets;
  // Set before the scene loads, because KitCanvas::Start already applies the stored controller.
  // The reset button loads the scene without coming through here, so a controller chosen later
  // survives it.
  kit.resources->qvc_controller = vehicle_sim::QVC_Controller::Keyboard;
  kit.cameras->useFirstPersonCameras = kit.cameras->useExternalFixedCameras = kit.cameras->useTVCameras = true;
  // Any name other than "car" starts the race demo.
  world.LoadScene(name == "car" ? "Scenes/KitCarDemo" : "Scenes/KitRaceDemo");
}

// Changes a car that already has its race values. The tyre types must be in place before the first
// one is selected, and the derived settings are read last, from the car as the earlier steps leave
// it.
void DemoEquipment::FitTo(QVC_Main& car) const {
  vehicle_sim::QVC_VehicleSettings& settings = car.qvcVS;
  settings.tireTypes = tireTypes;
  settings.tireSystem = true;
  car.SelectTires(0);
  settings.useFuelConsumption = settings.useEngineHeat = true;
  settings.fuelConsumptionRate = fuelConsumptionRate;
  settings.detachDriverOnCollision = true;
  auto* bodywork = car.GetObject().Get<vehicle_sim::VehicleBodywork>();
  // Dents are switched on only if the car has bodywork and its meshes could be set up.
  settings.enableVehicleDeformation = bodywork && bodywork->InitVehicleMeshFilters();

  settings.engineSoundType = vehicle_sim::EngineSoundType::QVC;
  const auto& presets = car.kit->resources->qvc_engineSound;
  // The preset is found by the name of the car's current sound. If no name matches, the selected
  // preset stays as it was.
  const auto preset = std::ranges::find(presets, settings.qvc_engineSound.engineSoundName,
                                        &vehicle_sim::QVC_EngineSound::engineSoundName);
  if (preset != presets.end()) settings.selectedEngineSoundPreset = static_cast<int>(preset - presets.begin());
  ExposeDerivedSettings(car);
}

// ---- the overlay ----

void QVS_CanvasManager::Start() {
  kit::OnClick(*this, "Overlay/Kit/Toolbar/ResetScene", [this] {
    // The controller panel may have stopped time, so it is set running again before the load.
    GetWorld().timeScale = 1;
    GetWorld().LoadScene(scene);
  });
}

void QVS_CanvasManager::Frame() {
  // Tab does nothing until a car has been spawned, and flips guiActive_ after that.
  if (isActive && enableToggleGUI && GetWorld().Get<engine::Input>().WentDown(engine::Key::Tab)) guiActive_ ^= true;
  // The drag surface ignores guiActive_, so it stays active while the overlay is hidden with Tab.
  kit::Child(GetObject(), "DragSurface").SetActive(isActive);
  // Hidden, not deactivated: the car still reads the canvas's controls.
  auto& overlay = kit::Control<engine::CanvasGroup>(GetObject(), "Overlay");
  overlay.alpha = isActive && guiActive_ ? 1 : 0;
  overlay.hitTest = isActive && guiActive_;
  // The race canvas follows Tab alone, and gets its CanvasGroup here if it has none.
  if (auto* raceCanvas = GetWorld().Find<vehicle_sim::QVAI_CanvasSceneManager>())
    raceCanvas->GetObject().GetOrAdd<engine::CanvasGroup>().alpha = guiActive_ ? 1 : 0;
}

// ---- the car demo ----

void QVC_VehicleManager::Start() {
  std::vector<std::string> names;
  // The names keep the list's order, so an option's number can be used as the index for CarAt.
  for (const records::VehicleConfig& car : AllCars()) names.push_back(car.prefabname());
  auto& selector = *GetObject().Get<engine::Dropdown>();
  selector.SetOptions(std::move(names));
  selector.onValueChanged.Add([this](int index) { VehicleSelected(index); }, *this);
  // Called directly, since there is no earlier car for ReplaceVehicle to remove.
  SpawnVehicle(GetWorld().Find("Spawn")->GetPose());
}

void QVC_VehicleManager::Frame() {
  const auto& input = GetWorld().Get<engine::Input>();
  // Adding the count before the step back avoids a negative remainder: with 10 cars, index 0 gives
  // 9, and index 4 gives 13, which wraps to 3.
  if (input.WentDown(engine::Key::Z)) VehicleSelected(currentVehicleIndex_ + CarCount() - 1);
  if (input.WentDown(engine::Key::X)) VehicleSelected(currentVehicleIndex_ + 1);
  constexpr float kFallHeight = -10;  // m; the car has left the ground's edge
  // A fallen car is replaced by a new one of the same model at the spawn point.
  if (car_->GetObject().Position().y < kFallHeight) ReplaceVehicle(GetWorld().Find("Spawn")->GetPose());
}

void QVC_VehicleManager::VehicleSelected(int index) {
  currentVehicleIndex_ = index % CarCount();
  // Set without notice, or the drop-down would call this method again.
  GetObject().Get<engine::Dropdown>()->SetWithoutNotify(currentVehicleIndex_);
  GetWorld().Find<KitCanvas>(true)->OpenPanel("");
  const engine::Object& old = car_->GetObject();
  // Takes off the old car's height above the ground, which SpawnVehicle adds for the new one. With
  // spawnQuote 0.5 a car at height 10.5 stands on 10, and a successor with 0.7 is put at 10.7.
  ReplaceVehicle({old.Position() - old.Up() * car_->spawnQuote, old.Rotation()});
}

void QVC_VehicleManager::ReplaceVehicle(const engine::Pose& ground) {
  engine::World& world = GetWorld();
  engine::Object& old = car_->GetObject();
  // The camera lets go of the car before it is destroyed. The trailer is reached through the car,
  // so it has to go first.
  kit::SceneCamera(world)->RemoveTarget();
  if (car_->trailer_qvc_VehicleController) world.Destroy(car_->trailer_qvc_VehicleController->GetObject(), true);
  world.Destroy(old, true);
  SpawnVehicle(ground);
}

void QVC_VehicleManager::SpawnVehicle(const engine::Pose& ground) {
  engine::World& world = GetWorld();
  const records::VehicleConfig& config = CarAt(static_cast<size_t>(currentVehicleIndex_));
  engine::Object& object = kit::Instantiate(world, framework::PrefabPathConst::OfVehicle(config.prefabname()), nullptr);
  object.name = config.prefabname();
  QVC_Main& car = *object.Get<QVC_Main>();
  car_ = car;
  car.ApplyRaceValues(DemoValues(config));
  world.Find<DemoEquipment>(true)->FitTo(car);
  // Measured after the values and equipment are applied. The negated result is the distance by
  // which the car is raised, along the ground's own up direction, so it also fits on a slope.
  car.spawnQuote = -car.SetSpownQuote();
  object.SetPositionAndRotation(ground.position + ground.rotation * Vec3::kUp * car.spawnQuote, ground.rotation);
  car.SetMirrorVehicleStatus(true);
  car.SetDisplayVehicleStatus(true);
  AimCameraAt(world, config);
  kit::SceneCamera(world)->qvcCanvasSceneManager = car.qvcCanvasSceneManager;
  car.LinkToMainSceneCamera(false);

  KitCanvas& canvas = *world.Find<KitCanvas>(true);
  canvas.ShowPanel(KitCanvas::LedDisplay, displays.showLedDisplay);
  canvas.ShowPanel(KitCanvas::NeedleDisplay, displays.showNeedleDisplay);
  canvas.ShowPanel(KitCanvas::WarningButtons, displays.showWarningButtonsDisplay);
  canvas.ShowPanel(KitCanvas::LightButtons, displays.showLightButtonsDisplay);
  canvas.ShowPanel(KitCanvas::FourWheelsInput, displays.showInputsDisplay);
  // The boost display depends on the car's settings, unlike the others, which follow the displays
  // field.
  canvas.ShowPanel(KitCanvas::NOSDisplay, car.qvcVS.useNOS);
  world.Find<QVS_CanvasManager>()->isActive = true;
}

void DemoBlock::Wake() {
  const Vec3 half = GetObject().Get<engine::BoxCollider>()->size / 2;
  auto mesh = std::make_shared<engine::Mesh>();
  // The three axes and their opposites make the six sides. The sides share no vertices, so each
  // keeps its own normal and the edges stay sharp.
  for (const Vec3& axis : {Vec3{1, 0, 0}, Vec3{0, 1, 0}, Vec3{0, 0, 1}})
    for (const Vec3& normal : {axis, -axis}) AddBoxFace(*mesh, normal, half);
  mesh->submeshes.push_back({0, static_cast<uint32_t>(mesh->indices.size())});
  mesh->Changed();
  GetObject().Get<engine::MeshView>()->mesh = mesh;
}

// ---- the race demo ----

void QVAI_DemoManager::Start() {
  engine::World& world = GetWorld();
  race_ = world.Find<vehicle_sim::QVAI_SceneManager>();
  world.Find("Track/Small map")->SetActive(false);  // the game's own minimap shares the circuit camera's layer
  const engine::Object& line = race_->GetObject();
  const Vec3 viewpoint{0, 4, -30};  // behind the start line
  // The viewpoint is in the race object's own space, so it turns with the object: 4 up and 30
  // back.
  kit::SceneCamera(world)->GetObject().SetPositionAndRotation(line.ToWorld(viewpoint), line.Rotation());

  for (size_t i = 0; i < static_cast<size_t>(CarCount()); ++i) {
    engine::Object& button = kit::Instantiate(world, "Prefabs/VehicleKit/CarButton", &kit::Child(GetObject(), "Cars"));
    button.name = CarAt(i).prefabname();
    kit::SetText(button, "Name_Text", button.name);
    // The button keeps its own copy of i, the same index that gave it its name.
    button.Get<engine::Button>()->onClick.Add([this, i] { SelectVehicle(i); }, *this);
  }
  // Comes after the buttons are made, because a successful start hides this whole object.
  if (directStart) SelectVehicle(0);
}

void QVAI_DemoManager::SelectVehicle(size_t index) {
  engine::World& world = GetWorld();
  const records::VehicleConfig& config = CarAt(index);
  const auto prefab = world.Get<engine::Resources>().Load<engine::Template>(
      framework::PrefabPathConst::OfAIVehicle(config.prefabname()));
  // Without an AI prefab for this model nothing has been changed yet, and the start screen stays.
  if (!prefab) return;
  vehicle_sim::QVAI_VehicleSettings& entry = race_->vehicleList.emplace_back();
  entry.raceValues = DemoValues(config);
  // The defaults depend on the top speed, so raceValues has to be set first.
  entry.DefaultSettingsValues(entry.raceValues->maximumSpeed_kph);
  entry.infoStripLocalPosition = vehicle_view::QVAI_InfoStrip::ClearOf(prefab->Root(), entry.infoStripLocalPosition);
  // The cast limits the assignment to the display part of the entry, and leaves its other settings
  // alone.
  static_cast<vehicle_sim::QVAI_VehicleDisplaySettings&>(entry) = displays;
  entry.vehiclePrefab = prefab->Root().Get<vehicle_sim::QVAI_Main>();
  entry.qvaiWaypointManager = world.Find<vehicle_sim::QVAI_WaypointManager>();
  entry.numberOfVehicles = race_->cameraVehicleIndex = numberOfVehicles;
  // Needs the waypoint manager that was stored in the entry just above.
  AddRecordingPresets(*entry.qvaiWaypointManager, entry);

  AimCameraAt(world, config);
  race_->qvc_CanvasSceneManager = kit::SceneCamera(world)->qvcCanvasSceneManager = *world.Find<KitCanvas>(true);
  SetUpCameras(*race_);
  if (!race_->StartGame()) return;
  // The cars exist only once the game has started, so the equipment is fitted to them here and not
  // through the entry.
  for (const auto& car : race_->spawnedVehicles) world.Find<DemoEquipment>(true)->FitTo(*car->Get<QVC_Main>());

  auto& overlay = *world.Find<QVS_CanvasManager>();
  overlay.isActive = true;
  kit::Control<engine::RawImage>(overlay.GetObject(), "Overlay/Race/Map").texture =
      world.Find<CircuitCamera>()->camMarker->picture;
  GetObject().SetActive(false);
}

}  // namespace gameplay
