#include "app/Drive.hpp"

#include <algorithm>

#include "engine/objects/Templates.hpp"
#include "framework/FatalError.hpp"
#include "framework/GameWorld.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race/VehicleValues.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"
#include "vehicle_sim/common/KitAssets.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace app {

using engine::Object;
using engine::Search;
using engine::Template;
using framework::GameWorld;
using gameplay::RaceSceneModel;
using gameplay::RaceSceneState;
using vehicle_sim::QVAI_Main;
using vehicle_sim::QVAI_SceneManager;

namespace {

constexpr float kAssistLevel = 0.3f;  // fraction of the AI's input that is blended into the player's

/// The first row whose prefab name contains `wanted`, ignoring case.
template <class Row>
const Row& Pick(const std::string& wanted) {
  const auto lower = [](std::string text) {
    for (char& letter : text) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
    return text;
  };
  std::string all;
  for (const Row& row : framework::ConfigTables().Of<Row>().List()) {
    if (lower(row.prefabname()).find(lower(wanted)) != std::string::npos) return row;
    all += "\n" + row.prefabname();
  }
  throw std::runtime_error("There is no \"" + wanted + "\". There are:" + all);
}

engine::Asset<Template> Load(const std::string& path) {
  auto loaded = GameWorld().Get<engine::Resources>().Load<Template>(path);
  if (!loaded) throw std::runtime_error("There is no " + path);
  return loaded;
}

const records::VehiclePerformanceConfig& PerformanceOf(const records::VehicleConfig& car) {
  return *framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car.id());
}

/// The player's car, and others of its class.
std::vector<const records::VehicleConfig*> ChooseField(const DriveOptions& options) {
  const records::VehicleConfig& own = Pick<records::VehicleConfig>(options.car);
  std::vector<const records::VehicleConfig*> sameClass;
  for (const records::VehicleConfig& car : framework::VehicleConfigModel::Instance().List())
    if (car.vehicleclass() == own.vehicleclass()) sameClass.push_back(&car);
  std::vector<const records::VehicleConfig*> field{&own};
  for (int i = 0; i < options.opponents; ++i)
    field.push_back(
        sameClass[static_cast<size_t>(GameWorld().raceRandom.Range(0, static_cast<int>(sameClass.size())))]);
  return field;
}

void StartRace(const DriveOptions& options, const records::LevelMapConfig& track) {
  engine::World& world = GameWorld();
  for (const std::string& path : vehicle_sim::KitAssets(world.Get<engine::Resources>()).missing)
    throw std::runtime_error("There is no " + path);
  Object& map = world.Copy(Load("Prefabs/GameSystem/LevelMap/" + track.prefabname())->Root());
  QVAI_SceneManager* found = map.Find<QVAI_SceneManager>(Search::Children, true);
  QVAI_SceneManager& race = found ? *found : map.Add<QVAI_SceneManager>();
  race.shuffleVehiclePositions = false;  // the player's car is the first
  race.enableChangeVehicleKeys = false;
  auto& paths = *map.Find<vehicle_sim::QVAI_WaypointManager>(Search::Children, true);

  vehicle_sim::QVAI_Resources& rules = race.Rules();
  rules.lapNumber = options.laps;
  rules.showInfoStripOnVehicles = false;
  rules.maximumPilotSteeringAI = false;
  rules.maximumPilotThrottleAI = false;
  rules.steeringDrivingLevelHelp = kAssistLevel;
  rules.throttleBrakeDrivingLevelHelp = kAssistLevel;

  const std::vector<const records::VehicleConfig*> field = ChooseField(options);
  race.vehicleList.clear();
  for (const records::VehicleConfig* car : field) {
    const auto prefab = Load("Prefabs/GameSystem/QVAIVehicle/QVAI_" + car->prefabname());
    vehicle_sim::QVAI_VehicleSettings& entry = race.vehicleList.emplace_back();
    entry.DefaultSettingsValues(PerformanceOf(*car).maxspeed());
    entry.raceValues =
        gameplay::VehicleValues(PerformanceOf(*car), gameplay::StockParts(framework::ConfigTables(), car->id()));
    entry.qvaiWaypointManager = paths;
    entry.vehiclePrefab = *prefab->Root().Find<QVAI_Main>(Search::Children, true);
  }
  if (!race.StartGame()) throw std::runtime_error("The race can't start");

  RaceSceneModel& model = RaceSceneModel::Instance();
  model.CurrentDrivingVehicleConfig = field[0];
  model.SetPlayerVehicle(*race.spawnedVehicles.at(static_cast<size_t>(race.cameraVehicleIndex - 1)));
  Object& camera =
      world.Copy(Load("Prefabs/GameSystem/RaceSceneCommonComponent/RaceCameraComponent/RaceCameraEntity")->Root());
  auto& view = *camera.Find<gameplay::QVS_Camera>(Search::Children, true);
  for (gameplay::QVS_ThirdPersonCamera& chase : view.qvs_thirdPersonCameras) chase.height = field[0]->cameraheight();
  race.qvsCamera = view.GetObject();
  // There is no HUD to switch the view or reset the car, so the vehicle's own key bindings do that.
  view.qvcCanvasSceneManager = race.qvc_CanvasSceneManager;
  view.qvcCanvasSceneManager->qvc_controller = vehicle_sim::QVC_Controller::Keyboard;
  model.SetQVCCamera(view);
  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Open);
  model.SetEnableVehicleControl(true);
}

/// Turns an exception into the fatal error screen.
template <class Call>
void OrFail(const Call& call) {
  try {
    call();
  } catch (const std::exception& error) {
    framework::ShowFatalError(error.what());
  }
}

}  // namespace

void DriveOptions::AddTo(engine::CommandLine& line) {
  using engine::CommandLine;
  line.Add(
      {"--drive", "TRACK", "starts a race on that track, without launch screens or login", CommandLine::Text(track)});
  line.Add({"--car", "NAME", "with --drive: your car", CommandLine::Text(car)});
  line.Add({"--opponents", "N", "with --drive: 0 to 23", CommandLine::Number(opponents, 0, 23)});
  line.Add({"--laps", "N", "with --drive: 1 to 99", CommandLine::Number(laps, 1, 99)});
}

void Drive(const DriveOptions& options) {
  framework::ConfigDataManager::Instance().LoadAllConfigDatas([options] {
    OrFail([&options] {
      const auto& track = Pick<records::LevelMapConfig>(options.track);
      RaceSceneModel::Instance().ChangeState(RaceSceneState::Loading);
      framework::AppSceneManager::Instance().EnterScene(
          static_cast<records::SceneID>(track.sceneid()),
          [options, &track] { OrFail([&] { StartRace(options, track); }); });
    });
  });
}

}  // namespace app
