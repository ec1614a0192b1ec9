// Race distances, positions and the standings panel.
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace vehicle_sim {

namespace {

/// Row colours of the standings.
constexpr Color kOdd{0.36f, 0.48f, 0.48f, 0.7f};
constexpr Color kEven{0.21f, 0.28f, 0.28f, 0.7f};
constexpr Color kFollowed{0, 0.71f, 1, 0.8f};
constexpr Color kBlink{0.8f, 0.3f, 0.3f, 0.8f};

}  // namespace

// Distance raced, in metres, which orders the cars that haven't finished. It is 0 without a path
// or waypoints.
float QVAI_SceneManager::GetTotalMeters(const QVAI_Main& driver) const {
  const QVAICore& core = driver.qvaiCore;
  if (!driver.qvaiWaypointManager) return 0;
  const std::vector<QVAI_WaypointSpeed>& points = driver.RaceTrack().qvaiWaypointSpeed;
  const int count = static_cast<int>(points.size());
  if (count == 0) return 0;
  // Measured from the last waypoint passed.
  const int passed = core.waypointRaceIndex - 1;
  // Adding count wraps index 0, where passed is -1, to the last waypoint of the lap.
  const PathPoint& point = points[static_cast<size_t>((passed + count) % count)].transform;
  // Measured along the waypoint's direction, so a sideways offset adds nothing.
  const float since = Dot(driver.GetObject().Position() - point.position, point.Forward());
  // With 200 waypoints, index 10 after two crossings gives 9 + 200 = 209 spacings. Before the
  // first crossing a whole lap is taken off, so a car at index 195 on the grid counts 194 - 200 =
  // -6 and ranks behind those over the line.
  const float meters =
      since + QVAI_WaypointInstance::kSpacing * static_cast<float>(passed + (core.lineCrossings - 1) * count);
  return core.retired ? meters / 2 : meters;
}

void QVAI_SceneManager::GetRanking() {
  const size_t count = spawnedVehicles.size();
  listTotalMeter.assign(count, 0);
  listVehiclePosition.resize(count);
  // Infinity marks a car that is still racing, so any real finish time sorts before it.
  std::vector<double> finished(count, std::numeric_limits<double>::infinity());
  for (size_t slot = 0; slot < count; ++slot) {
    listVehiclePosition[slot] = static_cast<int>(slot);
    const QVAI_Main* driver = Driver(slot);
    // A slot without a driver keeps 0 m but stays in the list, which therefore holds every slot
    // once.
    if (!driver) continue;
    listTotalMeter[slot] = GetTotalMeters(*driver);
    if (driver->qvaiCore.raceEnded) finished[slot] = driver->qvaiCore.timeFinished;
  }
  // Finished cars stay ahead, however far the others drive. Ties go to the lower slot.
  std::stable_sort(listVehiclePosition.begin(), listVehiclePosition.end(), [&](int one, int other) {
    const auto a = static_cast<size_t>(one);
    const auto b = static_cast<size_t>(other);
    if (std::isfinite(finished[a]) || std::isfinite(finished[b])) return finished[a] < finished[b];
    return listTotalMeter[a] > listTotalMeter[b];
  });
}

// Ranks anew on each call and returns a place from 1. A slot that isn't in the list gets the
// number of cars plus one.
int QVAI_SceneManager::GetVehiclePosition(int slot) {
  GetRanking();
  const auto place = std::find(listVehiclePosition.begin(), listVehiclePosition.end(), slot);
  return static_cast<int>(place - listVehiclePosition.begin()) + 1;
}

// ---- standings ----

std::string QVAI_SceneManager::CalcMSTime(float seconds) {
  if (seconds == LapState::kNoLapTime || seconds <= 0) return "--:--.--";
  // The small addition keeps a product that lands just below a whole hundredth from losing it.
  // 75.5 s becomes 7550, which splits into 1 minute, 75 % 60 = 15 seconds and 50 hundredths.
  const int hundredths = static_cast<int>(seconds * 100 + 0.001f);
  char text[32];
  std::snprintf(text, sizeof text, "%02d:%02d.%02d", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
  return text;
}

void QVAI_SceneManager::SetRanking() {
  QVAI_CanvasSceneManager* canvas = qvai_canvasSceneManager.Get();
  if (!canvas) return;
  const bool isShown = canvas->rankingActive && !semaphoreActive;
  if (canvas->ranking) canvas->ranking->SetActive(isShown);
  // True only in the call where the panel changes from hidden to shown, so it is opened once for
  // each showing.
  if (!std::exchange(isRankingShown_, isShown) && isShown) {
    colorTime_ = 0;
    canvas->OpenRanking(spawnedVehicles.size());
  }
  constexpr double kRefresh = 0.25;  // s
  if (!isShown || Now() < lastRankingTime_ + kRefresh) return;
  lastRankingTime_ = Now();
  GetRanking();
  // After the finish the followed row blinks: one refresh in the normal colour sets colorTime_ a
  // second ahead, then the refreshes up to that time use the blink colour.
  const bool blinks = raceFinished && Now() <= colorTime_;
  if (raceFinished && !blinks) colorTime_ = Now() + 1;

  std::vector<RankingLine> lines;
  for (size_t place = 0; place < listVehiclePosition.size(); ++place) {
    // The ranking maps a place to a slot; names, scores and distances are indexed by slot.
    const int slot = listVehiclePosition[place];
    const auto i = static_cast<size_t>(slot);
    const QVAI_Main* driver = Driver(i);
    if (!driver) continue;
    const QVAICore& core = driver->qvaiCore;
    RankingLine& line = lines.emplace_back();
    line.pilotName = driverNames[i] + " " + driverSurnames[i];
    line.pilotFlag = worldFlags[i];
    line.teamLogo = teamLogos[i];
    // Without a slash rfind returns npos, and npos + 1 is 0, so the whole text is used.
    line.teamName = teamLogos[i].substr(teamLogos[i].rfind('/') + 1);
    line.pt = driverScores[i];
    line.posNumber = static_cast<int>(place) + 1;
    // Taken from the entry and not from the slot, so a car keeps its number when the grid is
    // shuffled.
    line.carNumber = "n." + std::to_string(indexShaffledList[i] + 1);
    line.lapNumber = std::clamp(core.lap + 1, 0, driver->Settings().lapNumber);
    line.gap = Gap(place, slot);
    line.bestLap = CalcMSTime(core.lapBestTime);
    line.color = place % 2 ? kOdd : kEven;
    if (slot + 1 == cameraVehicleIndex) line.color = blinks ? kBlink : kFollowed;
  }
  canvas->ShowRanking(lines);
}

// Needs a fresh GetRanking and a slot with a driver. Retirement and the pits come first, so they
// show even for the leader.
std::string QVAI_SceneManager::Gap(size_t place, int slot) const {
  const auto i = static_cast<size_t>(slot);
  const QVAICore& core = Driver(i)->qvaiCore;
  if (core.retired) return "OUT";
  if (core.waypointStatus == WaypointStatus::isInPitStop)
    return "T " + CalcMSTime(static_cast<float>(Now() - core.pitstopStartTime));
  // Relies on the order of WaypointStatus: whatever follows reduceSpeedBeforePitstop counts as
  // pits.
  if (core.waypointStatus > WaypointStatus::reduceSpeedBeforePitstop) return "PIT";
  const auto leader = static_cast<size_t>(listVehiclePosition[0]);
  if (place == 0) return "LAP " + std::to_string(std::clamp(core.lap + 1, 0, core.qvaiVS.lapNumber));
  constexpr const char* kUnknown = "--:--,--";
  if (!Driver(leader)) return kUnknown;
  const QVAICore& first = Driver(leader)->qvaiCore;
  if (first.raceEnded)
    return core.raceEnded ? "+" + CalcMSTime(static_cast<float>(core.timeFinished - first.timeFinished)) : kUnknown;
  constexpr float kKphPerMs = 3.6f;
  const float speed = core.rigidSpeed_kph / kKphPerMs;
  constexpr float kNever = 1000;  // s
  // The time this car needs to cover the gap at its own speed: 50 m at 90 km/h, or 25 m/s, shows
  // as 2 s. A standing car gets the unknown mark.
  const float seconds = speed > 0 ? (listTotalMeter[leader] - listTotalMeter[i]) / speed : kNever;
  return seconds < kNever ? "+" + CalcMSTime(seconds) : kUnknown;
}

void QVAI_SceneManager::DriverInfoStrip() {
  for (size_t slot = 0; slot < spawnedVehicles.size(); ++slot)
    if (const QVAI_Main* driver = Driver(slot); driver && driver->trDriverInfoStrip)
      driver->trDriverInfoStrip->SetActive(driver->showDriverInfoStrip && !driver->qvaiCore.isPlayer);
}

}  // namespace vehicle_sim
