// ./lab targets: measures the game's balance with bots, over all built tracks, and compares it with the design targets.
#include <algorithm>
#include <cstdio>
#include <map>

#include "tables/Rules.hpp"
#include "workshop/Commands.hpp"
#include "workshop/RaceTrials.hpp"

namespace workshop {

namespace {

using records::RaceMode;
using tests::Paddock;
using vehicle_sim::RaceRun;
using Car = RaceTrials::Car;
using Event = RaceTrials::Event;
using Score = RaceTrials::Score;
using Track = RaceTrials::Track;

constexpr int kClasses = 5;
constexpr int kTopPartLevel = 3;

// 33 s against a reference of 30 s gives 10; a faster time gives a negative number. Callers that
// want a gain negate it: 27 s against 30 s is then 10 % faster.
float PercentSlower(float time, float reference) {
  return (time / reference - 1) * 100;
}

// Holds what the sections share: the trials, the chosen tracks and the count of misses. The
// sections don't build on each other's results, so they can run in any selection. `trials_` has to
// be declared before `tracks_`, which is initialised from it.
class Targets {
 public:
  // Throws when no track is left, so the sections can rely on at least one; Wild divides by their
  // number.
  Targets(const std::string& trackFilter, int seeds, float wildHours)
      : tracks_(trials_.Tracks(trackFilter)), seeds_(seeds), wildHours_(wildHours) {
    if (tracks_.empty()) throw std::runtime_error("no track's name contains " + trackFilter);
  }
  // Counts failed checks, not different targets: one target missed on three tracks adds three.
  int Misses() const { return misses_; }

  void Pace();
  void Opponents();
  void Field();
  void Events();
  void Cars();
  void Parts();
  void Wild();

 private:
  // A miss is printed and counted, but the measurement goes on, so one run shows all misses of its
  // sections.
  void Expect(bool isMet, const std::string& target) {
    if (isMet) return;
    std::printf("MISSED: %s\n", target.c_str());
    ++misses_;
  }
  // `sizeof` includes the terminating null and is 9 here, so this skips "LevelMap" and one more
  // character: "LevelMap_Coast" becomes "Coast". Prefab names have to be at least that long.
  static const char* Name(const Track* track) { return track->prefabname().c_str() + sizeof "LevelMap"; }
  /// Calls `race` for each class and seed.
  void ForEachRace(const std::function<void(int vehicleClass, uint64_t seed)>& race) const {
    // Each pair of class and seed gets a number of its own: seed 1 yields 6 to 10 for classes 1 to
    // 5, seed 2 yields 11 to 15.
    for (int vehicleClass = 1; vehicleClass <= kClasses; ++vehicleClass)
      for (int seed = 1; seed <= seeds_; ++seed)
        race(vehicleClass, static_cast<uint64_t>(seed * kClasses + vehicleClass));
  }
  /// The clean bot's time for two laps of each track, added up.
  float TotalTime(const Car& car, const Paddock::PartLevels& parts) {
    // The car drives alone and the seed stays at its default of 1, so differences between two
    // totals come from the car and its parts. A run that fails enters the sum with the time limit
    // and makes the total much worse.
    float total = 0;
    for (const Track* track : tracks_)
      total += trials_.Run({track, {trials_.paddock.Entrant(car, parts)}, "clean", 2}).time;
    return total;
  }

  RaceTrials trials_;
  const std::vector<const Track*> tracks_;
  const int seeds_;
  const float wildHours_;
  int misses_ = 0;
};

/// Driving well pays, and the opponents span the range from a beginner to a good driver.
void Targets::Pace() {
  constexpr float kMinRecklessLoss = 8;  // %
  constexpr float kMaxBestGap = 3;       // %
  constexpr float kMaxSlowestGap = 6;    // % from the beginner
  // The order has to match `stylesAndRanks`, which is indexed by these values. `clean` must stay
  // first, since the printed columns start at `beginner` and use clean as their reference. The two
  // opponents have no bot style, which leaves the car to the AI; they differ only in rank, 0 for
  // the best and 1 for the slowest.
  enum Driver { clean, beginner, noBrake, throttle, bestOpponent, slowestOpponent, driverCount };
  const std::pair<const char*, float> stylesAndRanks[] = {{"clean", 0},    {"beginner", 0}, {"nobrake", 0},
                                                          {"throttle", 0}, {nullptr, 0},    {nullptr, 1}};
  using Times = std::array<float, driverCount>;
  const auto print = [](const Track* track, const std::string& vehicleClass, const Times& times) {
    std::printf("%-22s %5s", Name(track), vehicleClass.c_str());
    for (size_t driver = beginner; driver < driverCount; ++driver)
      std::printf(" %9.1f", PercentSlower(times[driver], times[clean]));
    std::puts("");
  };
  std::printf("One lap alone in the same car, %% slower than clean\n%-22s %5s %9s %9s %9s %9s %9s\n", "track", "class",
              "beginner", "nobrake", "throttle", "best AI", "worst AI");
  for (const Track* track : tracks_) {
    std::map<int, Times> byClass;
    Times total{};
    ForEachRace([&](int vehicleClass, uint64_t seed) {
      // Made once for all drivers: they get the same car and the same seed, so only the way of
      // driving differs.
      const auto field = trials_.paddock.Field(1, vehicleClass, seed);
      for (size_t driver = 0; driver < driverCount; ++driver) {
        const auto [style, rank] = stylesAndRanks[driver];
        const float time = trials_.Run({track, field, style, 1, seed, rank}).time;
        // A class seen for the first time starts with zeros, because the map value-initialises new
        // entries.
        byClass[vehicleClass][driver] += time;
        total[driver] += time;
      }
    });
    for (const auto& [vehicleClass, times] : byClass) print(track, std::to_string(vehicleClass), times);
    print(track, "all", total);
    // The quicker of the two reckless styles decides. With totals of 100 s for clean, 112 s for
    // nobrake and 109 s for throttle, the loss is 9 % and the target is met.
    Expect(PercentSlower(std::min(total[noBrake], total[throttle]), total[clean]) >= kMinRecklessLoss,
           "driving without brakes is 8 % slower than clean");
    // Counts in both directions: an opponent that beats clean by more than 3 % misses the target
    // too.
    Expect(std::abs(PercentSlower(total[bestOpponent], total[clean])) <= kMaxBestGap,
           "the best opponent is within 3 % of clean");
    Expect(std::abs(PercentSlower(total[slowestOpponent], total[beginner])) <= kMaxSlowestGap,
           "the slowest opponent is about as fast as the beginner");
  }
}

/// Opponents get round on their own.
void Targets::Opponents() {
  constexpr int kCars = 8;
  std::printf("Eight opponents, two laps; per race\n%-22s %9s %8s %9s %6s\n", "track", "overtakes", "contacts",
              "wall hits", "resets");
  for (const Track* track : tracks_) {
    RaceRun::Result sum;
    bool allFinished = true;
    ForEachRace([&](int vehicleClass, uint64_t seed) {
      Paddock& paddock = trials_.paddock;
      RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track(track->prefabname()),
                   paddock.Field(kCars, vehicleClass, seed), {.laps = 2, .seed = seed});
      race.Run();
      // Collected over all races of the track, so a single car that doesn't finish fails the
      // track's target.
      allFinished &= race.AllFinished();
      for (const RaceRun::Result& car : race.Results()) {
        sum.overtakes += car.overtakes;
        sum.contacts += car.contacts;
        sum.wallHits += car.wallHits;
        sum.resets += car.resets;
      }
    });
    // With 2 seeds there are 5 * 2 = 10 races per track, so 45 overtakes are printed as 4.5.
    const auto perRace = [&](int count) { return static_cast<double>(count) / (kClasses * seeds_); };
    // Contacts are summed over all cars, so they are halved to count a touch between two cars
    // once.
    std::printf("%-22s %9.1f %8.1f %9.1f %6.2f\n", Name(track), perRace(sum.overtakes), perRace(sum.contacts) / 2,
                perRace(sum.wallHits), perRace(sum.resets));
    Expect(allFinished && sum.resets == 0, "every opponent finishes without a reset");
  }
}

/// Races are close.
void Targets::Field() {
  constexpr int kCars = 6;
  // Adds up raw sums; the averages are only formed when printing or checking. That is why the same
  // scores can go into a track's tally and into the one for all tracks. At least one score has to
  // be added before dividing by `races`.
  struct Tally {
    float races = 0;
    float wins = 0;
    float places = 0;
    float duelFraction = 0;
    float overtakes = 0;
    float overtaken = 0;
    float contacts = 0;
    void Add(const Score& score) {
      ++races;
      wins += score.place == 1 ? 1.0f : 0.0f;
      places += static_cast<float>(score.place);
      // A share of each race, so that long races don't outweigh short ones: 60 s of duels in a
      // race of 120 s add 0.5.
      duelFraction += score.result.duelTime / score.time;
      overtakes += static_cast<float>(score.result.overtakes);
      overtaken += static_cast<float>(score.result.overtaken);
      contacts += static_cast<float>(score.result.contacts);
    }
    void Print(const char* track, const char* style) const {
      std::printf("%-22s %-12s %6.0f %5.1f %13.0f %6.1f %6.1f %8.1f\n", track, style, 100 * wins / races,
                  places / races, 100 * duelFraction / races, overtakes / races, overtaken / races, contacts / races);
    }
  };
  std::printf("From pole against five opponents, two laps; per race\n%-22s %-12s %6s %5s %13s %6s %6s %8s\n", "track",
              "style", "wins %", "place", "within 30 m %", "passes", "passed", "contacts");
  // The number of chapters is used as the number of the last one, for matching the opponents.
  const int lastChapter = trials_.paddock.Tables().Of<records::ChapterConfig>().Count();
  const auto raceEverywhere = [&](const char* style, int partLevel) {
    const std::string name = std::string(style) + (partLevel > 0 ? ", parts" : "");
    Tally all;
    for (const Track* track : tracks_) {
      Tally tally;
      ForEachRace([&](int vehicleClass, uint64_t seed) {
        std::vector<RaceRun::Entrant> field = trials_.paddock.Field(kCars, vehicleClass, seed);
        // The player's car is drawn separately, with the class and seed of the field but with its
        // own part level. The field is therefore drawn the same way with and without parts, before
        // Enter matches it to the player's car.
        const auto player = trials_.paddock.Field(1, vehicleClass, seed, {}, Paddock::AllParts(partLevel))[0];
        RaceTrials::Enter(player, field, lastChapter);
        const Score score = trials_.Run({track, field, style, 2, seed});
        tally.Add(score);
        all.Add(score);
      });
      tally.Print(Name(track), name.c_str());
    }
    all.Print("all", name.c_str());
    return all;
  };
  const Tally clean = raceEverywhere("clean", 0);
  // Met from 30 % to 70 % of wins; winning too often is a miss as well.
  Expect(std::abs(clean.wins / clean.races - 0.5f) <= 0.2f, "clean wins about half of its races");
  Expect(clean.duelFraction / clean.races > 0.5f, "clean has a car within 30 m for most of the way");
  const Tally tuned = raceEverywhere("clean", kTopPartLevel);
  // The step is 20 percentage points, not 20 % of the wins: if clean wins 45 %, it needs 65 % with
  // parts.
  Expect(tuned.wins / tuned.races >= clean.wins / clean.races + 0.2f, "a full set of parts wins clean more races");
  Expect(tuned.duelFraction / tuned.races >= 1 / 3.0f, "even then, clean has a car within 30 m for a third of the way");
  const Tally beginner = raceEverywhere("beginner", 0);
  // On average, the beginner is passed at least once per race and passes at least once in every
  // two races.
  Expect(beginner.overtaken >= beginner.races && beginner.overtakes >= beginner.races / 2,
         "the beginner is passed and passes");
}

/// Medals go to good driving, and a beginner gets through the first events.
void Targets::Events() {
  constexpr int kFirstEvents[] = {101, 102};
  constexpr int kSomeParts = 1;
  std::printf("Medals won in the reference car, %% of the seeds\n%5s %-24s %15s %10s %12s %13s\n", "event", "",
              "beginner bronze", "clean gold", "nobrake gold", "throttle gold");
  for (const Event& event : trials_.Events()) {
    // Events on tracks that aren't built or that the filter leaves out are skipped, neither
    // printed nor counted as misses.
    if (std::ranges::find(tracks_, event.levelmapid(), &Track::id) == tracks_.end()) continue;
    // Returns whole per cent, rounded down: 1 medal in 3 races gives 33. Seeds run from 1 upwards
    // for each style, so the styles meet the same seeds.
    const auto percentWon = [&](const char* style, int partLevel, bool isGold, int seeds) {
      int won = 0;
      for (int seed = 1; seed <= seeds; ++seed) {
        const Score score = trials_.RunEvent(event, style, partLevel, static_cast<uint64_t>(seed), true);
        // The score is copied into the game's own record, so that the medal comes from the same
        // rule as in the tables' code and isn't worked out again here.
        records::RaceEventInfo run;
        run.set_raceresultrank(score.place);
        run.set_raceresulttime(score.time);
        run.set_averagespeed(score.averageSpeed);
        run.set_finishlinespeed(score.finishLineSpeed);
        const int medal = tables::MedalOf(event, run);
        // 1 is gold and 0 is no medal. Without `isGold`, any medal counts, so a gold also counts
        // as having reached bronze.
        won += isGold ? medal == 1 : medal != 0;
      }
      return 100 * won / seeds;
    };
    const bool isFirst = std::ranges::count(kFirstEvents, event.id()) > 0;
    // The first events have a target in per cent, for which two seeds would be too coarse: they
    // allow only 0, 50 or 100. So these events get at least 10 races.
    const int beginner = percentWon("beginner", 0, false, isFirst ? std::max(seeds_, 10) : seeds_);
    const int clean = percentWon("clean", kSomeParts, true, seeds_);
    const int noBrake = percentWon("nobrake", 0, true, seeds_);
    const int throttle = percentWon("throttle", 0, true, seeds_);
    std::printf("%5d %-24s %15d %10d %12d %13d\n", event.id(), event.raceeventname().c_str(), beginner, clean, noBrake,
                throttle);
    // Events with a speed camera are exempt. Neither percentage can be negative, so a sum of 0
    // means that both are 0; as they are rounded down, one gold in more than 100 seeds would still
    // pass.
    Expect(ModeOf(event) == RaceMode::SpeedCamera || noBrake + throttle == 0, "driving without brakes wins no gold");
    Expect(!isFirst || beginner > 50, "the beginner earns bronze in the first events");
  }
}

/// Price buys speed.
void Targets::Cars() {
  constexpr float kMinStep = 1.5f;  // %
  std::printf("Clean, two laps of each track\n%-18s %5s %7s %8s %9s\n", "car", "class", "price", "time, s", "% faster");
  // Each car is compared with the one before it, so this depends on the list being ordered by
  // class and then by price. The first car has nothing to be compared with and shows a gain of 0.
  const Car* previous = nullptr;
  float previousTime = 0;
  for (const Car* car : trials_.CarsByClassAndPrice()) {
    const float time = TotalTime(*car, {});
    const float gain = previous ? -PercentSlower(time, previousTime) : 0;
    std::printf("%-18s %5d %7d %8.1f %9.1f\n", car->prefabname().c_str(), car->vehicleclass(),
                static_cast<int>(car->consumeitemamount()), time, gain);
    // Within a class, each step in price has to bring 1.5 %. At the change of class, the cheapest
    // car only has to beat the dearest one of the class before, by any margin.
    if (previous && previous->vehicleclass() == car->vehicleclass())
      Expect(gain >= kMinStep, "a dearer car of a class is 1.5 % faster");
    else if (previous)
      Expect(gain > 0, "a class is faster than the one below");
    previous = car;
    previousTime = time;
  }
}

/// Upgrades are felt.
void Targets::Parts() {
  constexpr float kMinFullSetGain = 4;  // %
  std::printf("Clean with top parts, %% faster than stock\n%-18s %7s %7s %7s %7s %7s\n", "car", "engine", "gearbox",
              "brakes", "boost", "all");
  for (const Car* car : trials_.CarsByClassAndPrice()) {
    const float stock = TotalTime(*car, {});
    // An upper bound to start from: as times are positive, no gain can reach 100 %.
    float smallestGain = 100;
    std::printf("%-18s", car->prefabname().c_str());
    for (size_t kind = 0; kind < Paddock::PartLevels().size(); ++kind) {
      // Starts from zero levels for each kind, so that exactly one kind is raised and its effect
      // is measured alone.
      Paddock::PartLevels parts{};
      parts[kind] = kTopPartLevel;
      const float gain = -PercentSlower(TotalTime(*car, parts), stock);
      smallestGain = std::min(smallestGain, gain);
      std::printf(" %7.2f", gain);
    }
    // Measured with all parts fitted together rather than added up from the columns before, since
    // gains of single parts needn't add up.
    const float fullSetGain = -PercentSlower(TotalTime(*car, Paddock::AllParts(kTopPartLevel)), stock);
    std::printf(" %7.2f\n", fullSetGain);
    Expect(smallestGain > 0, "each kind of part shortens the lap");
    Expect(fullSetGain >= kMinFullSetGain, "a full set gains 4 %");
  }
}

/// Nothing that a player does breaks a race.
void Targets::Wild() {
  constexpr int kCars = 5;
  constexpr float kMaxOutOfBounds = 3;  // s
  constexpr float kTimeLimit = 600;     // s for two laps
  std::printf("The wild bot against four opponents, two laps\n%-22s %6s %5s %13s %15s %19s\n", "track", "hours",
              "races", "player resets", "opponent resets", "longest outside, s");
  for (const Track* track : tracks_) {
    float hours = 0;
    float longestOut = 0;
    int playerResets = 0;
    int opponentResets = 0;
    int races = 0;
    // The hours are shared equally: 1 hour over 4 tracks is 0.25 hours, or 900 s of race time, for
    // each. The check comes before each race, so the last one runs past the budget, and with 0
    // hours no race takes place.
    while (hours < wildHours_ / static_cast<float>(tracks_.size())) {
      // Read before `races` is incremented below: the first race has class 1 and seed 1, the fifth
      // class 5, the sixth class 1 again.
      const int vehicleClass = races % kClasses + 1;
      const auto seed = static_cast<uint64_t>(++races);
      Paddock& paddock = trials_.paddock;
      RaceRun race(
          paddock.Resources(), paddock.Types(), paddock.Track(track->prefabname()),
          paddock.Field(kCars, vehicleClass, seed),
          {.laps = 2, .seed = seed, .timeLimit = kTimeLimit, .player = vehicle_sim::PlayerBot::FindStyle("wild")});
      // Goes on after the player has finished, until the opponents have too, because their
      // finishing is checked below. Step() returning false ends a race that can't go on.
      while (race.Results()[0].place == 0 || !race.OpponentsFinished())
        if (!race.Step()) break;
      hours += race.Seconds() / 3600;
      // Added to each message so that the race can be repeated. The cars and laps are written out
      // here and have to be changed together with `kCars` and the options above.
      const std::string replay = "; see ./lab race " + track->prefabname() +
                                 " --player wild --cars 5 --laps 2 --class " + std::to_string(vehicleClass) +
                                 " --seed " + std::to_string(seed);
      Expect(race.OpponentsFinished(), "every opponent finishes" + replay);
      for (size_t slot = 0; slot < race.Count(); ++slot) {
        const RaceRun::Result& car = race.Results()[slot];
        // Slot 0 is the player's car; the others add to the opponents' count.
        int& resets = slot == 0 ? playerResets : opponentResets;
        resets += car.resets;
        longestOut = std::max(longestOut, car.longestOutOfBounds);
        Expect(car.longestOutOfBounds <= kMaxOutOfBounds, "no car is out of bounds for more than 3 s" + replay);
        // Messages number the cars from 1, so slot 0 is reported as car 1.
        Expect(car.largestResetGain <= 0, "no reset gains distance, car " + std::to_string(slot + 1) + replay);
      }
    }
    std::printf("%-22s %6.1f %5d %13d %15d %19.1f\n", Name(track), hours, races, playerResets, opponentResets,
                longestOut);
  }
}

}  // namespace

int CheckTargets(Words words) {
  using Section = std::pair<std::string, void (Targets::*)()>;
  // Sections run in this order, whatever the order on the command line, and a name given twice
  // runs its section once.
  const Section sections[] = {{"pace", &Targets::Pace},   {"opponents", &Targets::Opponents},
                              {"field", &Targets::Field}, {"events", &Targets::Events},
                              {"cars", &Targets::Cars},   {"parts", &Targets::Parts},
                              {"wild", &Targets::Wild}};
  std::vector<std::string> chosen;
  std::string track;
  int seeds = 2;
  float hours = 1;
  CommandLine line("./lab targets");
  line.AddArguments("SECTION", "pace, opponents, field, events, cars, parts or wild; default: all", chosen);
  line.Add({"--track", "NAME", "only the tracks whose name contains this", CommandLine::Text(track)});
  line.Add({"--seeds", "N", "races per track and class, or per event", CommandLine::Number(seeds, 1)});
  line.Add({"--hours", "N", "race time of the wild bot, over all tracks", CommandLine::Number(hours, 0)});
  line.ParseOrExit(words);
  // Checked before Targets is constructed, so that a typing error is reported without waiting for
  // any measurement.
  for (const std::string& name : chosen)
    if (std::ranges::count(sections, name, &Section::first) == 0)
      throw std::runtime_error("there is no section " + name);

  Targets targets(track, seeds, hours);
  for (const auto& [name, measure] : sections) {
    if (!chosen.empty() && std::ranges::count(chosen, name) == 0) continue;
    (targets.*measure)();
    std::puts("");
    // Shows each finished section at once, even when the output goes to a file or a pipe and would
    // otherwise be held back in the buffer.
    std::fflush(stdout);
  }
  std::printf("%d targets missed\n", targets.Misses());
  // Becomes 0 or 1. The count itself would be a poor exit code, since POSIX systems keep only its
  // low 8 bits: 256 misses would look like success.
  return targets.Misses() > 0;
}

}  // namespace workshop
