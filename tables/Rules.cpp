#include "tables/Rules.hpp"

#include <cmath>

#include "tables/ConfigKeys.hpp"
#include "tables/Values.hpp"

namespace tables {

constexpr float kMaxAdjustment = 0.5f;
constexpr int kDefaultContinuousDays = 7;
constexpr int kDefaultTotalDays = 30;

bool IsAdjustment(float offset) {
  return std::abs(offset) <= kMaxAdjustment;  // false for NaN
}

LevelProgress LevelAt(const TableSet& tables, int64_t experience) {
  LevelProgress progress;
  int64_t threshold = 0;
  for (const records::GradeConfig& row : tables.Of<records::GradeConfig>().List()) {
    threshold += row.experiencegap();
    if (threshold > experience) {
      progress.size = row.experiencegap();
      break;
    }
    progress.level = row.id();
    progress.gained = experience - threshold;
  }
  return progress;
}

int LevelOf(const TableSet& tables, const records::PlayerData& player) {
  return LevelAt(tables, player.basicdata().experience()).level;
}

int64_t BoxOffset(int64_t amount, int percent) {
  int64_t step = 1;
  if (amount >= 1'000) step = 100;
  if (amount >= 1'000'000) step = 100'000;
  return static_cast<int64_t>(static_cast<float>(percent) / 100 * static_cast<float>(amount)) / step * step;
}

static int CheckInDays(const TableSet& tables, std::string_view key, int fallback) {
  const records::CheckInCommonConfig* row = tables.Of<records::CheckInCommonConfig>().GetConfigByKey(key);
  const int days = row ? ParseInteger(row->value()).value_or(0) : 0;
  return days > 0 ? days : fallback;
}

int MaxContinuousCheckInDays(const TableSet& tables) {
  return CheckInDays(tables, CheckInCommonConfigKey::MaxContinuousCheckInDays, kDefaultContinuousDays);
}

int MaxTotalCheckInDays(const TableSet& tables) {
  return CheckInDays(tables, CheckInCommonConfigKey::MaxTotalCheckInDays, kDefaultTotalDays);
}

std::vector<std::string> DrawNickNames(const TableSet& tables, int count, engine::Random& random) {
  std::vector<std::string> names;
  std::vector<std::string> pool;
  for (int round = 0; std::ssize(names) < count;) {
    if (pool.empty()) {
      const std::string number = ++round > 1 ? " " + std::to_string(round) : "";
      for (const records::NickNameConfig& row : tables.Of<records::NickNameConfig>().List())
        pool.push_back(row.nickname() + number);
      if (pool.empty()) pool.push_back("Driver" + number);
    }
    const auto drawn = pool.begin() + random.Range(0, static_cast<int>(pool.size()));
    names.push_back(std::move(*drawn));
    pool.erase(drawn);
  }
  return names;
}

const records::ConsumeModuleConfig* FindPayButton(const TableSet& tables, records::ConsumeModuleType type) {
  for (const records::ConsumeModuleConfig& row : tables.Of<records::ConsumeModuleConfig>().List())
    if (row.consumemoduletype() == static_cast<int>(type)) return &row;
  return nullptr;
}

const records::AchievementConfig* TierInProgress(const TableSet& tables, records::AchievementType type,
                                                 int64_t claimed) {
  for (const records::AchievementConfig& tier : tables.Of<records::AchievementConfig>().List())
    if (tier.achievementtype() == static_cast<int>(type) && tier.isactive() && tier.achievementpoint() > claimed)
      return &tier;
  return nullptr;
}

int MedalOf(const records::RaceEventConfig& event, const records::RaceEventInfo& run) {
  constexpr int kBronze = 3;
  const auto mode = static_cast<records::RaceMode>(event.racemode());
  if (mode == records::RaceMode::ChampionShip) return run.raceresultrank() <= kBronze ? run.raceresultrank() : 0;

  const float times[] = {event.goldmedaltime(), event.silvermedaltime(), event.bronzemedaltime()};
  const float speeds[] = {event.goldmedalspeed(), event.silvermedalspeed(), event.bronzemedalspeed()};
  const float speed = mode == records::RaceMode::AverageSpeed ? run.averagespeed() : run.finishlinespeed();
  for (int i = 0; i < kBronze; ++i) {
    const bool isReached = mode == records::RaceMode::TimeTrial ? run.raceresulttime() <= times[i] : speed >= speeds[i];
    if (isReached) return i + 1;
  }
  return 0;
}

}  // namespace tables
