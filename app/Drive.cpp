#include "app/Drive.hpp"

#include <algorithm>
#include <charconv>

#include "engine/objects/Templates.hpp"
#include "framework/GameWorld.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/launch/FatalError.hpp"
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

constexpr float kPlayersHelp = 0.3f;  // share of the driving that the game does for the player

/// The row whose prefab has this in its name, whatever the letters' case.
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

const records::VehiclePerformanceConfig& FiguresOf(const records::VehicleConfig& car) {
  return *framework::VehiclePerformanceConfigModel::Instance().GetConfigByID(car.id());
}

/// The player's car, and others of its class.
std::vector<const records::VehicleConfig*> ChooseField(const DriveOptions& options) {
  const records::VehicleConfig& own = Pick<records::VehicleConfig>(options.car);
  std::vector<const records::VehicleConfig*> kinds, field{&own};
  for (const records::VehicleConfig& car : framework::VehicleConfigModel::Instance().List())
    if (car.vehicleclass() == own.vehicleclass()) kinds.push_back(&car);
  for (int i = 0; i < options.opponents; ++i)
    field.push_back(kinds[static_cast<size_t>(GameWorld().raceRandom.Range(0, static_cast<int>(kinds.size())))]);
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
  rules.maximumPilotSteeringAI = rules.maximumPilotThrottleAI = false;
  rules.steeringDrivingLevelHelp = rules.throttleBrakeDrivingLevelHelp = kPlayersHelp;

  const std::vector<const records::VehicleConfig*> field = ChooseField(options);
  race.vehicleList.clear();
  for (const records::VehicleConfig* car : field) {
    const auto made = Load("Prefabs/GameSystem/QVAIVehicle/QVAI_" + car->prefabname());
    vehicle_sim::QVAI_VehicleSettings& entry = race.vehicleList.emplace_back();
    entry.DefaultSettingsValues(FiguresOf(*car).maxspeed());
    entry.raceValues =
        gameplay::VehicleValues(FiguresOf(*car), gameplay::StockParts(framework::ConfigTables(), car->id()));
    entry.qvaiWaypointManager = paths;
    entry.vehiclePrefab = *made->Root().Find<QVAI_Main>(Search::Children, true);
  }
  if (!race.StartGame()) throw std::runtime_error("The race can't start");

  RaceSceneModel& model = RaceSceneModel::Instance();
  model.CurrentDrivingVehicleConfig = field[0];
  model.SetPlayerVehicle(*race.spawnedVehicles.at(static_cast<size_t>(race.cameraVehicleIndex - 1)));
  Object& camera =
      world.Copy(Load("Prefabs/GameSystem/RaceSceneCommonComponent/RaceCameraComponent/RaceCameraEntity")->Root());
  auto& view = *camera.Find<gameplay::QVS_Camera>(Search::Children, true);
  for (gameplay::QVS_ThirdPersonCamera& place : view.qvs_thirdPersonCameras) place.height = field[0]->cameraheight();
  race.qvsCamera = view.GetObject();
  // Nothing on the screen changes the view or puts the car back, so the cars' own keys do.
  view.qvcCanvasSceneManager = race.qvc_CanvasSceneManager;
  view.qvcCanvasSceneManager->qvc_controller = vehicle_sim::QVC_Controller::Keyboard;
  model.SetQVCCamera(view);
  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Open);
  model.SetEnableVehicleControl(true);
}

/// Calls; what goes wrong ends the program with a text.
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
  const auto text = [](std::string& to) { return [&to](const std::string& value) { return !(to = value).empty(); }; };
  const auto number = [](int& to, int least, int most) {
    return [&to, least, most](const std::string& value) {
      const char* last = value.data() + value.size();
      const auto [end, error] = std::from_chars(value.data(), last, to);
      return error == std::errc() && end == last && to >= least && to <= most;
    };
  };
  line.Add({"--drive", "TRACK", "straight to the grid of that track, without launch and login", text(track)});
  line.Add({"--car", "NAME", "with --drive: your car", text(car)});
  line.Add({"--opponents", "N", "with --drive: 0 to 23", number(opponents, 0, 23)});
  line.Add({"--laps", "N", "with --drive: 1 to 99", number(laps, 1, 99)});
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
