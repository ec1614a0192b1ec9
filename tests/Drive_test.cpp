#include "app/KeyDriver.hpp"
#include "gameplay/race/RaceSceneModel.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"
#include "tests/GameRun.hpp"

namespace tests {
namespace {

using gameplay::RaceSceneModel;

class Lap : public GameRun, public testing::WithParamInterface<const char*> {};

/// A player with nothing but four keys, whom the game helps as it helps all players.
TEST_P(Lap, IsDrivenWithKeys) {
  gameOptions.drive = {.track = GetParam(), .opponents = 0, .laps = 3};
  Start();
  Until("VehicleControlsPanel_Open");
  const RaceSceneModel& race = RaceSceneModel::Instance();
  const vehicle_sim::QVAI_Main& driver = *race.PlayerVehicle->Get<vehicle_sim::QVAI_Main>();
  race.PlayerQVCCamera->ActiveCamera()->SetEnabled(false);  // nobody looks

  constexpr float kSlowest = 15;  // m/s, on the average
  const auto points = static_cast<float>(driver.RaceTrack().qvaiWaypointSpeed.size());
  const float time = points * vehicle_sim::QVAI_WaypointInstance::kSpacing / kSlowest;
  app::KeyDriver keys;
  engine::Vec3 place = race.PlayerVehicle->Position();
  for (int frame = 0; driver.qvaiCore.lap < 1; ++frame) {
    ASSERT_LT(frame, 30 * time + 300) << "at point " << driver.qvaiCore.waypointRaceIndex;
    keys.Look();
    host->GetWorld().Frame(1 / 30.0f);
    const engine::Vec3 before = std::exchange(place, race.PlayerVehicle->Position());
    ASSERT_LT(Distance(before, place), 5) << "it was put back on the road";
    ASSERT_LT(Distance(race.PlayerQVCCamera->GetObject().Position(), place), 15);
  }
  EXPECT_THAT(errors, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OnAllTracks, Lap, testing::Values("GreenLands", "Iceland", "InnerStreet", "ExpressWay"));

}  // namespace
}  // namespace tests
