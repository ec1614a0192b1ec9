#include <algorithm>
#include <cmath>

#include "server/Commands.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"

namespace server {
namespace {

using records::AchievementType;
using records::RaceEventConfig;
using records::RaceEventInfo;
using records::RaceMode;

constexpr double kImpossibleSpeed = 150;  // m/s; no car reaches it on a whole lap
constexpr double kClockTolerance = 5;     // seconds between the game's measure and ours
constexpr int kKeptRuns = 20;             // of each state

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

/// A car the player may start this event with.
bool IsAdmitted(Turn& turn, const RaceEventConfig& event, int carID, bool quick) {
  if (event.specificvehicleid()) return carID == event.specificvehicleid();
  const records::VehicleConfig* car = turn.Find<records::VehicleConfig>(carID);
  if (!car) return false;
  const auto fits = [&](const records::VehicleConfig& row) {
    return !event.vehicleclass() || row.vehicleclass() == event.vehicleclass();
  };
  const bool isOwned = records::Find(turn.Player().playervehicledata().ownedvehicleinfomap().infomap(), carID);
  if (isOwned && fits(*car)) return true;
  if (!quick) return false;
  const int level = tables::LevelOf(*turn.tables, turn.Player());
  if (car->unlocklevel() <= level && fits(*car)) return true;
  const auto& cars = turn.Table<records::VehicleConfig>().List();
  return isOwned && std::none_of(cars.begin(), cars.end(), [&](const records::VehicleConfig& row) {
           return row.unlocklevel() <= level && fits(row);
         });
}

auto& RunsOf(Turn& turn) {
  return *turn.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_tempinfomap();
}

/// Forgets the oldest run of a state when there are too many.
void TrimRuns(Turn& turn, records::RaceEventState state) {
  auto& runs = RunsOf(turn);
  const auto isState = [&](const auto& run) { return run.value().raceeventstate() == state; };
  if (std::count_if(runs.begin(), runs.end(), isState) > kKeptRuns)
    runs.erase(std::find_if(runs.begin(), runs.end(), isState));
}

const Rewards& RewardOf(const RaceEventConfig& event, Medal medal) {
  switch (medal) {
    case kGold: return event.goldmedalrewarddic();
    case kSilver: return event.silvermedalrewarddic();
    case kBronze: return event.bronzemedalrewarddic();
    default: return event.fallbackmedalrewarddic();
  }
}

/// Puts the run among the best ones when it is better, and counts how the event has gone so far.
void KeepBest(Turn& turn, const RaceEventConfig& event, RaceEventInfo& run, Medal medal) {
  auto& best = *turn.Player().mutable_raceeventdata()->mutable_raceinfomap()->mutable_bestlapinfomap();
  const bool isFirst = !records::Find(best, event.id());
  RaceEventInfo& kept = *records::EntryOf(best, event.id()).mutable_value();
  const int before = kept.bestmedal();
  run.set_bestmedal(medal != kNone && (before == kNone || medal < before) ? medal : before);
  run.set_trycountnotgetgoldmedal(kept.trycountnotgetgoldmedal() + (medal != kGold));
  if (isFirst || IsBetter(event, run, kept)) {
    kept = run;
  } else {
    kept.set_bestmedal(run.bestmedal());
    kept.set_trycountnotgetgoldmedal(run.trycountnotgetgoldmedal());
  }
}

}  // namespace

SERVER_COMMAND(StartRace) {
  const RaceEventConfig* event = turn.Find<RaceEventConfig>(request.raceeventid());
  if (!event) return Refuse("There is no such race.");
  if (tables::LevelOf(*turn.tables, turn.Player()) < event->unlockstage()) return Refuse("This race isn't open yet.");
  if (!IsAdmitted(turn, *event, request.vehicleid(), request.isquickrace()))
    return Refuse("This car can't take part in the race.");

  records::RaceEventData& races = *turn.Player().mutable_raceeventdata();
  races.set_racesequenceid(races.racesequenceid() + 1);
  RaceEventInfo& run = *records::EntryOf(RunsOf(turn), races.racesequenceid()).mutable_value();
  run.set_sequenceid(races.racesequenceid());
  run.set_raceeventid(event->id());
  run.set_vehicleid(request.vehicleid());
  run.set_isquickrace(request.isquickrace());
  run.set_starttimestampmillisecond(turn.game.clock.UtcMilliseconds());
  TrimRuns(turn, records::StartRace);
  turn.SetRacing(true);
  answer.set_sequenceid(races.racesequenceid());
  return {};
}

SERVER_COMMAND(FinishRace) {
  const auto* found = records::Find(RunsOf(turn), request.sequenceid());
  if (!found) return Refuse("This race wasn't started.");
  RaceEventInfo run = found->value();
  if (run.raceeventstate() == records::FinishRace) {  // the answer got lost: the player asks again
    *answer.mutable_currentraceeventinfo() = run;
    return {};
  }
  const RaceEventConfig* event = turn.Find<RaceEventConfig>(run.raceeventid());
  if (!event) return Refuse("This race is no longer held.");

  const int64_t finish = turn.game.clock.UtcMilliseconds();
  const double passed = static_cast<double>(finish - run.starttimestampmillisecond()) / 1000;
  const records::LevelMapConfig* track = turn.Find<records::LevelMapConfig>(event->levelmapid());
  const double length = track ? static_cast<double>(track->mapdistanceperlap()) * event->lapcount() : 0;
  for (const float number : {request.raceresulttime(), request.averagespeed(), request.finishlinespeed()})
    if (!std::isfinite(number) || number < 0) return Refuse("This result isn't possible.");
  if (request.raceresultrank() < 1 || request.raceresultrank() > event->aicount() + 1 || request.collisioncount() < 0)
    return Refuse("This result isn't possible.");
  const bool tooShort = turn.game.settings.refuseShortRaces && request.raceresulttime() < length / kImpossibleSpeed;
  if (tooShort || request.raceresulttime() > passed + kClockTolerance) return Refuse("This time isn't possible.");

  run.set_raceeventstate(records::FinishRace);
  run.set_finishtimestampmillisecond(finish);
  run.set_raceresulttime(request.raceresulttime());
  run.set_raceresultrank(request.raceresultrank());
  run.set_averagespeed(request.averagespeed());
  run.set_finishlinespeed(request.finishlinespeed());
  run.set_collisioncount(request.collisioncount());
  const Medal medal = static_cast<Medal>(tables::MedalOf(*event, run));
  KeepBest(turn, *event, run, medal);
  records::Erase(RunsOf(turn), run.sequenceid());  // the one finished last is forgotten last
  *records::EntryOf(RunsOf(turn), run.sequenceid()).mutable_value() = run;
  TrimRuns(turn, records::FinishRace);
  turn.SetRacing(false);

  Count(turn, AchievementType::FinishRaceCount);
  if (medal == kGold) Count(turn, AchievementType::GoldMedalCount);
  if (run.collisioncount() == 0) Count(turn, AchievementType::NoCollideInRace);
  Grant(turn, records::EFinishRace, RewardOf(*event, medal));
  *answer.mutable_currentraceeventinfo() = run;
  return {};
}

/// The game reports the distance of a race just before its result.
SERVER_COMMAND(AchievementConditionFeed) {
  answer.set_userid(turn.user);
  answer.set_achievementtype(request.achievementtype());
  const auto type = static_cast<AchievementType>(request.achievementtype());
  const int64_t amount = request.achievementconditionfeedcount();
  if (type != AchievementType::TotalMileage) {
    if (!turn.game.settings.gameMaster || records::NameOf(type).empty()) return Refuse("The server counts this.");
    Count(turn, type, std::max<int64_t>(0, amount));
    return {};
  }

  const auto& runs = RunsOf(turn);
  const auto run = std::find_if(runs.rbegin(), runs.rend(),
                                [](const auto& entry) { return entry.value().raceeventstate() == records::StartRace; });
  if (run == runs.rend()) return Refuse("There is no race.");
  if (amount <= 0 || turn.Stored().measuredrun() >= run->key()) return {};
  const int64_t start = run->value().starttimestampmillisecond();
  const double passed = static_cast<double>(turn.game.clock.UtcMilliseconds() - start) / 1000;
  if (static_cast<double>(amount) > passed * kImpossibleSpeed / 1000 + 1) return Refuse("Nobody drives that far.");
  turn.Stored().set_measuredrun(run->key());
  Count(turn, type, amount);
  return {};
}

SERVER_COMMAND(ClaimChapterReward) {
  const records::ChapterConfig* chapter = turn.Find<records::ChapterConfig>(request.chapterid());
  if (!chapter) return Refuse("There is no such chapter.");
  records::RaceEventInfoMap& runs = *turn.Player().mutable_raceeventdata()->mutable_raceinfomap();
  const auto& claimed = runs.claimedrewardchapteridlist();
  if (std::find(claimed.begin(), claimed.end(), chapter->id()) != claimed.end())
    return Refuse("You have had this reward.");
  int events = 0;
  for (const RaceEventConfig& event : turn.Table<RaceEventConfig>().List()) {
    if (event.chapterid() != chapter->id()) continue;
    if (static_cast<records::RaceEventType>(event.raceeventtype()) != records::RaceEventType::StoryMode) continue;
    if (!records::Find(runs.bestlapinfomap(), event.id())) return Refuse("Complete all races of the chapter first.");
    ++events;
  }
  if (!events) return Refuse("This chapter has no races.");
  runs.add_claimedrewardchapteridlist(chapter->id());
  Grant(turn, records::EChapter, chapter->rewarddic());
  return {};
}

}  // namespace server
