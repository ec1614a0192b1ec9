/*
 * Produces two kinds of balancing text files, both only while the tool is on. InitConfig runs a
 * RewardPlanner over the config tables and replaces the planner's files in a folder.
 * GenerateRaceEventTimeAndSpeed runs on the message that the game was entered: it goes through
 * medals and events, offsets the saved best lap by a random margin and writes a sheet of times and
 * a sheet of speeds.
 */
#include "gameplay/developer/economy_tool/ConfigResourceOutputManager.hpp"

#include <cmath>

#include "engine/storage/Files.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/developer/economy_tool/RewardPlanner.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"

namespace gameplay {

namespace {

using records::RaceMode;

bool IsEconomyToolOn() {
  return framework::AppReleaseMode::isEditor && framework::AppReleaseMode::isDebugMode;
}

/// How far a medal's threshold lies from the best lap, in seconds or km/h, and what stands in without a best lap.
struct MedalMargin {
  int rank;
  float min;
  float max;
  int defaultTime;
  int defaultSpeed;
};
// The margins of the three medals don't overlap, so whatever is drawn, gold stays stricter than
// silver and silver stricter than bronze before rounding.
constexpr MedalMargin kMedalMargins[] = {{1, 3, 5, 666, 100}, {2, 8, 13, 777, 80}, {3, 15, 25, 888, 60}};

int64_t MedalTime(const records::RaceEventConfig& event, const MedalMargin& medal, float margin) {
  const records::RaceEventInfo* best = RaceEventModel::Instance().GetServerSavedBestLapInfo(event.id());
  // Without a best lap the default is written whatever the race mode, even for events that aren't
  // timed.
  if (!best) {
    framework::LogUtils::Yellow("服务器最佳赛事时间记录不存在，Rank: ", medal.rank, ", raceEventID: ", event.id());
    return medal.defaultTime;
  }
  const bool isTimed = static_cast<RaceMode>(event.racemode()) == RaceMode::TimeTrial;
  // A best time of 60.2 s and a margin of 4.1 s give 64. Untimed events still get a line, with 0,
  // so that lines keep matching events.
  return isTimed ? std::llrint(best->raceresulttime() + margin) : 0;
}

int64_t MedalSpeed(const records::RaceEventConfig& event, const MedalMargin& medal, float margin) {
  const records::RaceEventInfo* best = RaceEventModel::Instance().GetServerSavedBestLapInfo(event.id());
  if (!best) {
    framework::LogUtils::Yellow("服务器最佳赛事速度记录不存在，Rank: ", medal.rank, ", raceEventID: ", event.id());
    return medal.defaultSpeed;
  }
  switch (static_cast<RaceMode>(event.racemode())) {
    // A higher speed is better, so the margin is subtracted here, whereas it is added to times.
    case RaceMode::SpeedCamera: return std::llrint(best->finishlinespeed() - margin);
    case RaceMode::AverageSpeed: return std::llrint(best->averagespeed() - margin);
    default: return 0;
  }
}

/// One section per medal, one line per event.
std::string MedalSheet(const char* heading, decltype(MedalTime)* threshold, engine::Random& random) {
  // Each pair of medal and event draws its own margin, and lines follow the order of the event
  // table, since they carry no event ID.
  std::string text;
  for (const MedalMargin& medal : kMedalMargins) {
    text += heading + std::to_string(medal.rank) + '\n';
    for (const records::RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List())
      text += std::to_string(threshold(event, medal, random.Range(medal.min, medal.max))) + '\n';
  }
  return text + '\n';
}

}  // namespace

void ConfigResourceOutputManager::AddListener() {
  framework::Listen<&ConfigResourceOutputManager::GenerateRaceEventTimeAndSpeed>(
      framework::GamePlayMessageID::EnterGameSuccess, this);
}

std::filesystem::path ConfigResourceOutputManager::GetOutputDirectory() {
  return framework::AppConst::DataFolder / "配置表" / "自动化配置";
}

bool ConfigResourceOutputManager::InitConfig(const std::filesystem::path& folder, uint64_t seed) {
  if (!IsEconomyToolOn()) return false;
  // The plan is complete before an old file is removed, so an exception in Run leaves the folder
  // as it was.
  const RewardSheets::Files files = RewardPlanner(framework::ConfigTables(), seed).Run();
  std::error_code ignored;
  // Removing all possible names keeps a file that this run doesn't produce from surviving an
  // earlier run. The error code makes a failed removal silent instead of throwing.
  for (const std::string& name : RewardSheets::AllFileNames()) std::filesystem::remove(folder / name, ignored);
  // Stops at the first failed write; files written before it remain.
  return std::ranges::all_of(files,
                             [&](const auto& file) { return engine::WriteFile(folder / file.first, file.second); });
}

void ConfigResourceOutputManager::GenerateRaceEventTimeAndSpeed() {
  if (!IsEconomyToolOn()) return;
  // Seeding with the time makes the margins differ from one login to another.
  engine::Random random(static_cast<uint64_t>(framework::TimeUtils::GetNowTimestamp()));
  framework::LogUtils::Info("生成RaceEventTime.txt");
  engine::WriteFile(GetOutputDirectory() / "RaceEventTime.txt", MedalSheet("赛事时间配置，Rank: ", MedalTime, random));
  framework::LogUtils::Info("RaceEventSpeed.txt");
  engine::WriteFile(GetOutputDirectory() / "RaceEventSpeed.txt",
                    MedalSheet("赛事速度配置，Rank: ", MedalSpeed, random));
}

}  // namespace gameplay
