#include <algorithm>
#include <cmath>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"

// Starting and finishing races: eligibility, plausibility checks on results, best runs and rewards.
namespace server {
namespace {

using records::AchievementType;
using records::RaceEventConfig;
using records::RaceEventInfo;
using records::RaceMode;

constexpr double kImpossibleSpeed = 150;  // m/s; no car averages this over a lap
constexpr double kImpossibleSpeedKph = kImpossibleSpeed * 3.6;
constexpr int64_t kClockToleranceMs = 5000;  // by which the client's timing may differ from ours
constexpr int kMaxStoredRuns = 20;           // open and finished runs count separately

enum Medal { kNone, kGold, kSilver, kBronze };

bool IsBetter(const RaceEventConfig& event, const RaceEventInfo& run, const RaceEventInfo& best) {
  switch (static_cast<RaceMode>(event.racemode())) {
    case RaceMode::ChampionShip:
      return std::pair(run.raceresultrank(), run.raceresulttime()) <
             std::pair(best.raceresultrank(), best.raceresulttime());
    case RaceMode::AverageSpeed: return run.averagespeed() > best.averagespeed();
    case RaceMode::SpeedCamera: return run.finishlinespeed() > best.finishlinespeed();
    default: return run.raceresulttime() < best.raceresulttime();
  }
}

/// Whether the player may start the event with this car.
bool IsEligibleCar(CommandContext& context, const RaceEventConfig& event, int carID, bool quick) {
  if (event.specificvehicleid()) return carID == event.specificvehicleid();
  const records::VehicleConfig* car = context.Find<records::VehicleConfig>(carID);
  if (!car) return false;
  const auto fits = [&](const records::VehicleConfig& row) {
    return !event.vehicleclass() || row.vehicleclass() == event.vehicleclass();
  };
  const bool isOwned = records::Find(context.Player().playervehicledata().ownedvehicleinfomap().infomap(), carID);
  if (isOwned && fits(*car)) return true;
  if (!quick) return false;
  const int level = tables::LevelOf(*context.tables, context.Player());
  if (car->unlocklevel() <= level && fits(*car)) return true;
  const auto& cars = context.Table<records::VehicleConfig>().List();
  return isOwned && std::none_of(cars.begin(), cars.end(), [&](const records::VehicleConfig& row) {
           return row.unlocklevel() <= level && fits(row);
         });
}

auto& RunsOf(CommandContext& context) {
  return *context.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_tempinfomap();
}

/// The run that the player may be driving, or null.
RaceEventInfo* NewestOpenRun(CommandContext& context) {
  auto& runs = RunsOf(context);
  const auto isOpen = [](const auto& entry) { return entry.value().raceeventstate() == records::StartRace; };
  const auto run = std::find_if(runs.rbegin(), runs.rend(), isOpen);
  return run == runs.rend() ? nullptr : run->mutable_value();
}

/// Evicts the oldest run in this state if there are too many.
void TrimRuns(CommandContext& context, records::RaceEventState state) {
  auto& runs = RunsOf(context);
  const auto isState = [&](const auto& run) { return run.value().raceeventstate() == state; };
  if (std::count_if(runs.begin(), runs.end(), isState) > kMaxStoredRuns)
    runs.erase(std::find_if(runs.begin(), runs.end(), isState));
}

// Each stretch of time pays for one run only. A run's start timestamp marks where its unclaimed time begins, and a
// result claims its duration from there. This still lets an old run finish late, after newer ones.

int64_t DurationMs(const RaceEventInfo& run) {
  return std::llround(run.raceresulttime() * 1000.0);
}

/// After a restart of the server, the starts of earlier runs may lie in the future, if the system clock has been set
/// back. Nobody can tell how long the newest run has lasted, so it gets as much time as any race may need.
void AdoptEarlierRuns(CommandContext& context) {
  constexpr int64_t kLongestRaceMs = 1'200'000;
  const RaceClock& clock = context.game.raceClock;
  if (context.Stored().raceclock() == clock.id) return;
  context.Stored().set_raceclock(clock.id);
  const auto setLatestStart = [&](RaceEventInfo& run, int64_t duration) {
    run.set_starttimestampmillisecond(std::min(run.starttimestampmillisecond(), clock.Milliseconds() - duration));
  };
  for (auto& entry : RunsOf(context)) setLatestStart(*entry.mutable_value(), DurationMs(entry.value()));
  if (RaceEventInfo* newest = NewestOpenRun(context)) setLatestStart(*newest, kLongestRaceMs);
}

/// The start of a new run: now, or later if earlier results have borrowed from the clock tolerance.
int64_t FirstUnclaimedTime(CommandContext& context) {
  const int64_t now = context.game.raceClock.Milliseconds();
  int64_t claimedUntil = now;
  for (const auto& entry : RunsOf(context)) {
    const RaceEventInfo& run = entry.value();
    if (run.raceeventstate() == records::FinishRace)
      claimedUntil = std::max(claimedUntil, run.starttimestampmillisecond() + DurationMs(run));
  }
  return claimedUntil;
}

/// Takes the time that a finished run has claimed away from all open runs.
void ClaimTime(CommandContext& context, const RaceEventInfo& finished) {
  const int64_t claimStart = finished.starttimestampmillisecond();
  for (auto& entry : RunsOf(context)) {
    RaceEventInfo& run = *entry.mutable_value();
    if (run.raceeventstate() != records::StartRace) continue;
    const int64_t start = run.starttimestampmillisecond();
    run.set_starttimestampmillisecond(std::max(start, std::min(start, claimStart) + DurationMs(finished)));
  }
}

const Rewards& RewardOf(const RaceEventConfig& event, Medal medal) {
  switch (medal) {
    case kGold: return event.goldmedalrewarddic();
    case kSilver: return event.silvermedalrewarddic();
    case kBronze: return event.bronzemedalrewarddic();
    default: return event.fallbackmedalrewarddic();
  }
}

/// Why a result can't be true, or null.
const char* FindFault(const CommandContext& context, const RaceEventConfig& event, const RaceEventInfo& run,
                      const protocol::FinishRace_Client2Server& result) {
  constexpr const char* kImpossible = "This result isn't possible.";
  for (const float number : {result.raceresulttime(), result.averagespeed(), result.finishlinespeed()})
    if (!std::isfinite(number) || number < 0) return kImpossible;
  if (std::max(result.averagespeed(), result.finishlinespeed()) > kImpossibleSpeedKph) return kImpossible;
  if (result.raceresultrank() < 1 || result.raceresultrank() > event.aicount() + 1) return kImpossible;
  if (result.collisioncount() < 0) return kImpossible;

  const int64_t elapsedMs = context.game.raceClock.Milliseconds() - run.starttimestampmillisecond();
  const double maxTime = static_cast<double>(elapsedMs + kClockToleranceMs) / 1000;
  const records::LevelMapConfig* track = context.Find<records::LevelMapConfig>(event.levelmapid());
  const double length = track ? static_cast<double>(track->mapdistanceperlap()) * event.lapcount() : 0;
  const bool isTooShort = context.game.settings.refuseShortRaces && result.raceresulttime() < length / kImpossibleSpeed;
  return isTooShort || result.raceresulttime() > maxTime ? "This time isn't possible." : nullptr;
}

/// Updates the event's best run, best medal and number of attempts without gold.
void UpdateBestRun(CommandContext& context, const RaceEventConfig& event, RaceEventInfo& run, Medal medal) {
  auto& best = *context.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap();
  const bool isFirst = !records::Find(best, event.id());
  RaceEventInfo& bestRun = *records::EntryOf(best, event.id()).mutable_value();
  const int previousMedal = bestRun.bestmedal();
  run.set_bestmedal(medal != kNone && (previousMedal == kNone || medal < previousMedal) ? medal : previousMedal);
  run.set_trycountnotgetgoldmedal(bestRun.trycountnotgetgoldmedal() + (medal != kGold));
  if (isFirst || IsBetter(event, run, bestRun)) {
    bestRun = run;
  } else {
    bestRun.set_bestmedal(run.bestmedal());
    bestRun.set_trycountnotgetgoldmedal(run.trycountnotgetgoldmedal());
  }
}

}  // namespace

SERVER_COMMAND(StartRace) {
  const RaceEventConfig* event = context.Find<RaceEventConfig>(request.raceeventid());
  if (!event) return Reject("There is no such race.");
  if (tables::LevelOf(*context.tables, context.Player()) < event->unlockstage())
    return Reject("This race isn't open yet.");
  if (!IsEligibleCar(context, *event, request.vehicleid(), request.isquickrace()))
    return Reject("This car can't take part in the race.");

  AdoptEarlierRuns(context);
  records::RaceEventData& races = *context.Player().mutable_raceeventdata();
  races.set_racesequenceid(races.racesequenceid() + 1);
  const int64_t start =
      context.game.settings.refuseShortRaces ? FirstUnclaimedTime(context) : context.game.raceClock.Milliseconds();
  RaceEventInfo& run = *records::EntryOf(RunsOf(context), races.racesequenceid()).mutable_value();
  run.set_sequenceid(races.racesequenceid());
  run.set_raceeventid(event->id());
  run.set_vehicleid(request.vehicleid());
  run.set_isquickrace(request.isquickrace());
  run.set_starttimestampmillisecond(start);
  TrimRuns(context, records::StartRace);
  context.SetRacing(true);
  response.set_sequenceid(races.racesequenceid());
  return {};
}

SERVER_COMMAND(FinishRace) {
  AdoptEarlierRuns(context);
  const auto* found = records::Find(RunsOf(context), request.sequenceid());
  if (!found) return Reject("This race wasn't started.");
  RaceEventInfo run = found->value();
  if (run.raceeventstate() == records::FinishRace) {  // a retry after a lost response: idempotent
    *response.mutable_currentraceeventinfo() = run;
    return {};
  }
  const RaceEventConfig* event = context.Find<RaceEventConfig>(run.raceeventid());
  if (!event) return Reject("This race is no longer held.");

  if (const char* fault = FindFault(context, *event, run, request)) return Reject(fault);

  run.set_raceeventstate(records::FinishRace);
  run.set_finishtimestampmillisecond(context.game.clock.UtcMilliseconds());
  run.set_raceresulttime(request.raceresulttime());
  run.set_raceresultrank(request.raceresultrank());
  run.set_averagespeed(request.averagespeed());
  run.set_finishlinespeed(request.finishlinespeed());
  run.set_collisioncount(request.collisioncount());
  const Medal medal = static_cast<Medal>(tables::MedalOf(*event, run));
  UpdateBestRun(context, *event, run, medal);
  records::Erase(RunsOf(context), run.sequenceid());  // moves it to the end, so that it is evicted last
  *records::EntryOf(RunsOf(context), run.sequenceid()).mutable_value() = run;
  TrimRuns(context, records::FinishRace);
  if (context.game.settings.refuseShortRaces) ClaimTime(context, run);
  context.SetRacing(false);

  AddAchievementProgress(context, AchievementType::FinishRaceCount);
  if (medal == kGold) AddAchievementProgress(context, AchievementType::GoldMedalCount);
  if (run.collisioncount() == 0) AddAchievementProgress(context, AchievementType::NoCollideInRace);
  Grant(context, records::EFinishRace, RewardOf(*event, medal));
  *response.mutable_currentraceeventinfo() = run;
  return {};
}

/// The client reports a race's distance, in kilometres, just before its result.
SERVER_COMMAND(AchievementConditionFeed) {
  response.set_userid(context.user);
  response.set_achievementtype(request.achievementtype());
  const auto type = static_cast<AchievementType>(request.achievementtype());
  const int64_t amount = request.achievementconditionfeedcount();
  if (type != AchievementType::TotalMileage) {
    if (!context.game.settings.gameMaster || records::NameOf(type).empty()) return Reject("The server counts this.");
    AddAchievementProgress(context, type, std::max<int64_t>(0, amount));
    return {};
  }

  AdoptEarlierRuns(context);
  const RaceEventInfo* run = NewestOpenRun(context);
  if (!run) return Reject("There is no race.");
  if (amount <= 0 || context.Stored().measuredrun() >= run->sequenceid()) return {};
  const int64_t elapsedMs = context.game.raceClock.Milliseconds() - run->starttimestampmillisecond();
  const double elapsed = static_cast<double>(elapsedMs) / 1000;
  // The client rounds up, but no car comes close enough to this speed for that to matter.
  if (static_cast<double>(amount) > elapsed * kImpossibleSpeed / 1000) return Reject("Nobody drives that far.");
  context.Stored().set_measuredrun(run->sequenceid());
  AddAchievementProgress(context, type, amount);
  return {};
}

SERVER_COMMAND(ClaimChapterReward) {
  const records::ChapterConfig* chapter = context.Find<records::ChapterConfig>(request.chapterid());
  if (!chapter) return Reject("There is no such chapter.");
  records::RaceEventInfoMap& runs = *context.Player().mutable_raceeventdata()->mutable_raceinfomap();
  const auto& claimed = runs.claimedrewardchapteridlist();
  if (std::find(claimed.begin(), claimed.end(), chapter->id()) != claimed.end())
    return Reject("You have had this reward.");
  int events = 0;
  for (const RaceEventConfig& event : context.Table<RaceEventConfig>().List()) {
    if (event.chapterid() != chapter->id()) continue;
    if (static_cast<records::RaceEventType>(event.raceeventtype()) != records::RaceEventType::StoryMode) continue;
    if (!records::Find(runs.bestlapinfomap(), event.id())) return Reject("Complete all races of the chapter first.");
    ++events;
  }
  if (!events) return Reject("This chapter has no races.");
  runs.add_claimedrewardchapteridlist(chapter->id());
  Grant(context, records::EChapter, chapter->rewarddic());
  return {};
}

}  // namespace server
