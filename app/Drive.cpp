/*
 * Starts a race or a vehicle kit demo straight from command-line options. Drive waits for the
 * tables, then StartRace finds the track and the car by parts of their names, fills in an event
 * row and hands both to the race model before it enters the track. A name that matches nothing
 * ends as text on the fatal error screen.
 */
#include "app/Drive.hpp"

#include <algorithm>

#include "engine/core/Text.hpp"
#include "framework/FatalError.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/developer/vehicle_kit/KitDemos.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "records/Enumerations.hpp"

namespace app {

namespace {

/// The first row whose prefab name contains `wanted`, ignoring case.
template <class Row>
const Row& Pick(const std::string& wanted) {
  // Gathers the names passed over, so that the error for a miss lists the whole table. An empty
  // `wanted` matches the first row.
  std::string all;
  for (const Row& row : framework::ConfigTables().Of<Row>().List()) {
    if (engine::ToLower(row.prefabname()).find(engine::ToLower(wanted)) != std::string::npos) return row;
    all += "\n" + row.prefabname();
  }
  throw std::runtime_error("There is no \"" + wanted + "\". There are:" + all);
}

/// The race as an event of the car's class, which no table has.
void StartRace(const DriveOptions& options) {
  const auto& car = Pick<records::VehicleConfig>(options.car);
  // Static, so that the address given to SetRaceEventConfig stays valid after this function
  // returns. The car needs no such care, as its row belongs to the tables.
  static records::RaceEventConfig event;
  event.set_levelmapid(Pick<records::LevelMapConfig>(options.track).id());
  event.set_raceeventtype(static_cast<int>(records::RaceEventType::StoryMode));
  event.set_racemode(static_cast<int>(records::RaceMode::ChampionShip));
  event.set_vehicleclass(car.vehicleclass());
  event.set_aicount(options.opponents);
  event.set_lapcount(options.laps);

  gameplay::RaceSceneModel& race = gameplay::RaceSceneModel::Instance();
  race.IsOffline = true;
  race.SetRaceEventConfig(&event);
  race.SetDrivingVehicleConfig(&car);
  gameplay::RaceManager::EnterEventTrack();
}

}  // namespace

void DriveOptions::AddTo(engine::CommandLine& line) {
  using engine::CommandLine;
  line.Add(
      {"--drive", "TRACK", "starts a race on that track, without launch screens or login", CommandLine::Text(track)});
  line.Add({"--car", "NAME", "with --drive: your car", CommandLine::Text(car)});
  line.Add({"--opponents", "N", "with --drive: 0 to 23", CommandLine::Number(opponents, 0, 23)});
  line.Add({"--laps", "N", "with --drive: 1 to 99", CommandLine::Number(laps, 1, 99)});
  line.Add({"--demo", "car|race", "opens the vehicle kit's screens for tuning cars or AI paths, without login",
            [this](const std::string& value) {
              demo = value;
              return demo == "car" || demo == "race";
            }});
}

void Drive(const DriveOptions& options) {
  // The callback holds a copy of the options, so it doesn't depend on how long the caller keeps
  // them.
  framework::ConfigDataManager::Instance().LoadAllConfigDatas([options] {
    try {
      if (options.demo.empty())
        StartRace(options);
      else
        gameplay::StartKitDemo(framework::GameWorld(), options.demo);
    } catch (const std::runtime_error& error) {
      // For a misspelt track or car, this text includes the names to choose from.
      framework::ShowFatalError(error.what());
    }
  });
}

}  // namespace app
