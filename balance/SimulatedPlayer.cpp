/*
 * Plays a career race by race against an in-process server game and records when progress was
 * made. Each round of Play may start a new day, spends money, chooses an event, draws its result
 * and claims rewards. Actions go out as server commands through Execute, which refreshes player_,
 * the copy that the queries and decisions read. Time is kept twice: clock_ is the manual time
 * given to the server, while minutes_ and minutesToday_ count play time only. The random draws
 * come from generators seeded by the style.
 */
#include "balance/SimulatedPlayer.hpp"

#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>

#include "records/OrderedMap.hpp"
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Players.hpp"
#include "tables/Rules.hpp"

namespace balance {

using namespace records;

namespace {

constexpr int kUser = 1;
constexpr double kMinutesBetweenRaces = 1;
constexpr int kLevelsAhead = 4;            // how far ahead the player starts saving for a car
// In seconds since the epoch, and a multiple of 86400, so it is midnight UTC. StartDay relies on
// that when it measures the rest of a day from here.
constexpr int64_t kFirstDay = 1767225600;  // a Thursday
constexpr float kKphPerMps = 3.6f;
constexpr float kAverageSpeedFraction = 0.45f;  // of the car's top speed
constexpr float kNoMedalTimeFactor = 1.1f;      // of the bronze time
constexpr int kMaxCollisions = 3;
constexpr double kMinGoldChance = 0.02;
constexpr double kMaxGoldChance = 0.95;
constexpr int kReplayedEvents = 8;
constexpr int kPartsBudgetDivisor = 3;   // a part may cost a third of the cash
constexpr double kSecondsPerVideo = 10;  // with the popups around it

std::string NameOf(const VehicleConfig& car) {
  return car.brandname() + " " + car.carname();
}

/// Maps 0..max to a score of 0..10.
double Score(double value, double max) {
  // Not clamped: a value above `max` scores more than 10.
  return value / max * 10;
}
// For values where less is better: 0 scores 10 and `max` scores 0. With a `max` of 3, a value of
// 0.6 gives 8. Anything above `max` turns negative.
double InverseScore(double value, double max) {
  return (max - value) / max * 10;
}

}  // namespace

// The parameter is moved from, so the body must read tables_. The pointers in story_ lead into the
// rows of these tables and stay valid because tables_ shares their ownership.
SimulatedPlayer::SimulatedPlayer(std::shared_ptr<const tables::TableSet> tables, Style style)
    : tables_(std::move(tables)), style_(style), random_(style.seed) {
  for (const RaceEventConfig& event : tables_->Of<RaceEventConfig>().List())
    if (event.raceeventtype() == static_cast<int>(RaceEventType::StoryMode)) story_.push_back(&event);
  clock_.SetManual(kFirstDay * 1000);
  server::Settings settings;
  // The process id keeps the databases of simulations running in parallel processes apart.
  settings.data = folder_ = std::filesystem::temp_directory_path() / ("tessavin-balance-" + std::to_string(getpid()));
  settings.durable = false;
  game_ = std::make_unique<server::Game>(settings, tables_, clock_, server::Hooks());
  game_->random = engine::Random(style.seed);
  // The new record goes into the store, where the commands work on it, and into player_, so that
  // queries have data before the first command.
  const server::StoredPlayer stored = server::NewPlayer(*game_, kUser, "Player");
  game_->store.PutPlayer(kUser, stored.SerializeAsString());
  player_ = stored.data();
}

// The game has to go first, since its database lies in the folder that is then deleted.
SimulatedPlayer::~SimulatedPlayer() {
  game_.reset();
  std::filesystem::remove_all(folder_);
}

// A rejected command returns before Save and leaves player_ as it was. Rejection is an ordinary
// answer here: many loops repeat a command until it comes. Pointers or references into player_
// shouldn't be kept across a call, because success assigns the whole record.
template <class Request, class Response, class Command>
bool SimulatedPlayer::Execute(Command command, const Request& request, Response& response) {
  server::CommandContext context(*game_, kUser);
  if (command(context, request, response).Failed()) return false;
  context.Save();
  player_ = context.Player();
  return true;
}

// Spending comes before the check for the end, so the purchase of the last car can finish the
// simulation without another race. races_ isn't reset, so `maxRaces` limits the total over
// repeated calls.
bool SimulatedPlayer::Play(int maxRaces) {
  while (races_ < maxRaces) {
    // Checked only between races, so the last race of a day may run past the limit.
    if (day_ == 0 || minutesToday_ > style_.minutesPerDay) StartDay();
    Spend();
    if (IsStoryDone() && !WantedCar()) return true;
    const RaceEventConfig* event = ChooseEvent();
    if (!event) {
      AddMilestone("nothing left to race");
      return false;
    }
    // CarFor can't return null here, because ChooseEvent skips events without a car.
    Race(*event, *CarFor(*event));
    Claim();
  }
  AddMilestone("this takes too long");
  return false;
}

void SimulatedPlayer::StartDay() {
  // The first call only begins day 1, as the clock already stands at midnight. Later calls advance
  // to the next midnight: 5400 seconds into a day, 81000 remain.
  if (day_++ > 0)
    clock_.Advance(server::kSecondsPerDay -
                   std::fmod(static_cast<double>(clock_.UtcSeconds() - kFirstDay), server::kSecondsPerDay));
  minutesToday_ = 0;
  {
    // This context bypasses Execute, so player_ doesn't show the new day until the next successful
    // command, normally the check-in below.
    server::CommandContext context(*game_, kUser);
    server::StartDay(context);
    context.Save();
  }
  protocol::CheckIn_Server2Client checkIn;
  Execute(server::CheckIn, protocol::CheckIn_Client2Server(), checkIn);
  for (const NoticeConfig& notice : tables_->Of<NoticeConfig>().List()) {
    protocol::ClaimNoticeReward_Client2Server request;
    protocol::ClaimNoticeReward_Server2Client response;
    request.set_noticeid(notice.id());
    Execute(server::ClaimNoticeReward, request, response);
  }
  if (style_.watchesVideos) WatchOffers();
}

/// Watches every video that pays, as often as the server allows.
void SimulatedPlayer::WatchOffers() {
  const auto isVideo = [](const auto& row) { return row.consumeitemid() == static_cast<int>(ItemType::WatchAdsOnce); };
  // Whole days since the epoch give the weekday, from 1 for Monday to 7 for Sunday. The first
  // simulated day yields 4.
  const int weekday =
      std::chrono::weekday(std::chrono::sys_days(std::chrono::days(clock_.UtcSeconds() / server::kSecondsPerDay)))
          .iso_encoding();
  for (const LoginGiftConfig& gift : tables_->Of<LoginGiftConfig>().List())
    if (isVideo(gift) && gift.alivedaysinweek() == weekday) Watch(ConsumeModuleType::LoginGift, gift.id());
  for (const StoreConfig& offer : tables_->Of<StoreConfig>().List()) {
    const bool isPromotion = offer.storegrouptype() == static_cast<int>(StoreGroupType::Promoting);
    // Turns Monday-based numbers into Sunday-based ones: Sunday 7 becomes 1, Thursday 4 becomes 5
    // and Saturday 6 becomes 7.
    const bool isOffered = !isPromotion || offer.groupid() == weekday % 7 + 1;  // counted from Sunday
    while (isVideo(offer) && isOffered && Watch(ConsumeModuleType::StoreItem, offer.id())) continue;
  }
  for (const OutOfPropertyConfig& offer : tables_->Of<OutOfPropertyConfig>().List())
    while (isVideo(offer) && Watch(ConsumeModuleType::OutOfProperty, offer.id())) continue;
  // Stages of a group share one daily count, which Watch refreshes through player_. If each video
  // adds one, stages of 2 and 5 take two videos and then three more. A rejection also ends the
  // loop.
  for (const AdsMissionConfig& stage : tables_->Of<AdsMissionConfig>().List())
    while (ValueOf(player_.adsdata().mapadsmissioninfo().infomap(), stage.groupid()).todaywatchedcount() <
               stage.consumeitemcount() &&
           Watch(ConsumeModuleType::AdsMissionAd, stage.id()))
      continue;
}

/// Claims a tier through a video.
bool SimulatedPlayer::DoubleAchievement(AchievementType type) {
  const AchievementInfo& progress =
      ValueOf(player_.achievementdata().mapachievementinfo().infomap(), static_cast<int>(type));
  // The tier follows from what has been claimed so far. Without a tier, or with too little
  // progress, no video is started, and the false result ends the loop in Claim.
  const AchievementConfig* tier = tables::TierInProgress(*tables_, type, progress.claimedcondition());
  return tier && progress.currentcondition() >= tier->achievementpoint() &&
         Watch(ConsumeModuleType::AchievementItemAd, tier->id());
}

bool SimulatedPlayer::Watch(ConsumeModuleType kind, int id) {
  protocol::AddAdsWatchCount_Client2Server request;
  protocol::AddAdsWatchCount_Server2Client response;
  request.set_consumemoduletype(static_cast<int>(kind));
  request.set_associatedconfigid(id);
  // Time passes before the server is asked, so it passes for rejected videos too. Only accepted
  // ones count as play time, a sixth of a minute each.
  clock_.Advance(kSecondsPerVideo);
  if (!Execute(server::AddAdsWatchCount, request, response)) return false;
  minutes_ += kSecondsPerVideo / 60;
  minutesToday_ += kSecondsPerVideo / 60;
  return true;
}

// Videos get the first go at each achievement, and plain claims take the tiers that are left; both
// repeat because one race can complete several tiers. Levels are reported one by one: a jump from
// 3 to 5 adds milestones for 4 and 5.
void SimulatedPlayer::Claim() {
  for (const NamedValue& type : ValuesOf<AchievementType>()) {
    protocol::ClaimAchievementReward_Client2Server request;
    protocol::ClaimAchievementReward_Server2Client response;
    request.set_achievementtype(type.value);
    while (style_.watchesVideos && DoubleAchievement(static_cast<AchievementType>(type.value))) continue;
    while (Execute(server::ClaimAchievementReward, request, response)) continue;
  }
  for (const ChapterConfig& chapter : tables_->Of<ChapterConfig>().List()) {
    protocol::ClaimChapterReward_Client2Server request;
    protocol::ClaimChapterReward_Server2Client response;
    request.set_chapterid(chapter.id());
    if (Execute(server::ClaimChapterReward, request, response))
      AddMilestone("chapter " + std::to_string(chapter.chapterindex()) + " done");
  }
  SpinWheel();
  while (level_ < Level()) AddMilestone("level " + std::to_string(++level_));
}

void SimulatedPlayer::SpinWheel() {
  const auto& wheel = tables_->Of<SpinConfig>();
  protocol::Spin_Client2Server request;
  protocol::Spin_Server2Client response;
  request.set_spinbetid(tables_->Of<SpinBetConfig>().FirstConfig()->id());
  for (bool hasSpun = true; hasSpun;) {
    // Picks a random row and bets on its group, so a group with more rows is chosen more often.
    // Spinning goes on until the server refuses.
    request.set_groupid(wheel.GetConfigByIndex(random_.Range(0, wheel.Count()))->group());
    hasSpun = Execute(server::Spin, request, response);
  }
}

// ---- Races ----

void SimulatedPlayer::Race(const RaceEventConfig& event, const VehicleConfig& car) {
  // Must be read before FinishRace, which can add the event to the completed ones.
  const bool isNew = !IsCompleted(event);
  protocol::StartRace_Client2Server start;
  protocol::StartRace_Server2Client started;
  start.set_raceeventid(event.id());
  start.set_vehicleid(car.id());
  const bool isStarted = Execute(server::StartRace, start, started);
  // ChooseEvent has already checked level, chapter and car, so a rejection means that its rules
  // and the server's disagree.
  ENGINE_ASSERT(isStarted);

  const Medal medal = DrawMedal(event, car);
  const LevelMapConfig& track = *tables_->Of<LevelMapConfig>().GetConfigByID(event.levelmapid());
  const VehiclePerformanceConfig& performance = *tables_->Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
  const float length = track.mapdistanceperlap() * static_cast<float>(event.lapcount());
  // The top speed is converted from km/h to m/s. For 3000 m with a top speed of 200 km/h, the
  // average is 25 m/s and the time 120 s.
  const float typicalTime = length / (performance.maxspeed() / kKphPerMps * kAverageSpeedFraction);
  // Indexed by Medal, as is `speeds`, so the order must match the enumeration, with kNone first.
  // Missing a bronze time of 60 s gives 66 s.
  const float times[] = {event.bronzemedaltime() * kNoMedalTimeFactor, event.goldmedaltime(), event.silvermedaltime(),
                         event.bronzemedaltime()};
  const float speeds[] = {1, event.goldmedalspeed(), event.silvermedalspeed(), event.bronzemedalspeed()};
  const bool isTimed = event.racemode() == static_cast<int>(RaceMode::TimeTrial);
  protocol::FinishRace_Client2Server finish;
  protocol::FinishRace_Server2Client finished;
  finish.set_sequenceid(started.sequenceid());
  finish.set_raceresulttime(isTimed ? times[medal] : typicalTime);
  // The medal's value doubles as the rank, limited to the size of the field. Against one opponent,
  // bronze becomes rank 2; without a medal the player comes last.
  finish.set_raceresultrank(medal == kNone ? event.aicount() + 1 : std::min<int>(medal, event.aicount() + 1));
  finish.set_averagespeed(speeds[medal]);
  finish.set_finishlinespeed(speeds[medal]);
  finish.set_collisioncount(random_.Range(0, kMaxCollisions + 1));
  // Lets the race's duration pass on the server's clock between its start and its finish.
  clock_.Advance(finish.raceresulttime());

  protocol::AchievementConditionFeed_Client2Server distance;
  protocol::AchievementConditionFeed_Server2Client counted;
  distance.set_achievementtype(static_cast<int>(AchievementType::TotalMileage));
  // Metres are rounded up to whole kilometres: 3200 m count as 4.
  distance.set_achievementconditionfeedcount(static_cast<int64_t>(std::ceil(length / 1000)));
  Execute(server::AchievementConditionFeed, distance, counted);
  const bool isFinished = Execute(server::FinishRace, finish, finished);
  ENGINE_ASSERT(isFinished);

  ++races_;
  const double minutes = finish.raceresulttime() / 60 + kMinutesBetweenRaces;
  clock_.Advance(kMinutesBetweenRaces * 60);
  minutes_ += minutes;
  minutesToday_ += minutes;
  if (!storyEnd_ && IsStoryDone()) storyEnd_ = {races_, day_, minutes_ / 60, "the story is done"};
  // Bought cars and parts and other milestones end a dry spell as well, but not a grind, which
  // only a new event or the end of the story resets.
  drySpell_ = isNew ? 0 : drySpell_ + 1;
  longestDrySpell_ = std::max(longestDrySpell_, drySpell_);
  grind_ = isNew || IsStoryDone() ? 0 : grind_ + 1;
  longestGrind_ = std::max(longestGrind_, grind_);
}

SimulatedPlayer::Medal SimulatedPlayer::DrawMedal(const RaceEventConfig& event, const VehicleConfig& car) {
  // Opponents come from all cars eligible for the event; in solo modes the car is compared with its own class.
  const bool isRace = event.racemode() == static_cast<int>(RaceMode::ChampionShip);
  const int rivals = isRace ? event.vehicleclass() : car.vehicleclass();
  double sum = 0;
  int count = 0;
  for (const VehicleConfig& other : tables_->Of<VehicleConfig>().List()) {
    if (rivals != 0 && other.vehicleclass() != rivals) continue;
    sum += Rating(other, false);
    ++count;
  }
  // The relative distance from the rivals' average with stock parts is added to the skill. A
  // rating of 660 against an average of 600 gives 0.1, which lifts a skill of 0.35 to a gold
  // chance of 0.45.
  const double advantage = Rating(car, true) / (sum / count) - 1;
  const double gold = std::clamp(style_.skill + advantage, kMinGoldChance, kMaxGoldChance);
  const double roll = random_.Unit();
  if (roll < gold) return kGold;
  // Silver takes half of the remaining probability, bronze a quarter.
  const double remainder = (roll - gold) / (1 - gold);
  // With a gold chance of 0.4, rolls from 0.4 to 0.7 give silver, those up to 0.85 bronze, and the
  // rest nothing.
  if (remainder < 0.5) return kSilver;
  return remainder < 0.75 ? kBronze : kNone;
}

const RaceEventConfig* SimulatedPlayer::ChooseEvent() {
  std::vector<const RaceEventConfig*> open;
  for (const RaceEventConfig* event : story_) {
    if (event->unlockstage() > Level() || !IsChapterOpen(event->chapterid()) || !CarFor(*event)) continue;
    if (!IsCompleted(*event)) return event;
    open.push_back(event);
  }
  if (open.empty()) return nullptr;
  // Later events pay better, so pick among the most recent ones.
  const int count = static_cast<int>(open.size());
  // With 20 open events this draws from indices 12 to 19; with eight or fewer, from all of them.
  // Each pick uses up a random number, so an additional call changes the later course of a seed.
  return open[static_cast<size_t>(random_.Range(std::max(0, count - kReplayedEvents), count))];
}

// A chapter opens when no event of the preceding one is left. If there are no events in the
// preceding one, as before the first chapter, it is open from the start.
bool SimulatedPlayer::IsChapterOpen(int chapter) const {
  return std::ranges::all_of(
      story_, [&](const RaceEventConfig* event) { return event->chapterid() != chapter - 1 || IsCompleted(*event); });
}

bool SimulatedPlayer::IsStoryDone() const {
  return std::ranges::all_of(story_, [&](const RaceEventConfig* event) { return IsCompleted(*event); });
}

bool SimulatedPlayer::IsCompleted(const RaceEventConfig& event) const {
  // A best lap on record is what marks an event as completed.
  return Find(player_.raceeventdata().raceinfomap().bestlapinfomap(), event.id());
}

const VehicleConfig* SimulatedPlayer::CarFor(const RaceEventConfig& event) const {
  const auto& cars = tables_->Of<VehicleConfig>();
  // A prescribed car is returned without asking whether the player owns it. Otherwise only owned
  // cars count, and class 0 admits every class.
  if (event.specificvehicleid()) return cars.GetConfigByID(event.specificvehicleid());
  const VehicleConfig* best = nullptr;
  for (const VehicleConfig& car : cars.List()) {
    if (!Owns(car.id()) || (event.vehicleclass() && event.vehicleclass() != car.vehicleclass())) continue;
    if (!best || Rating(car, true) > Rating(*best, true)) best = &car;
  }
  return best;
}

// ---- Money ----

/// The cheapest car of the class that the story needs soon, or else the cheapest car not yet owned.
const VehicleConfig* SimulatedPlayer::WantedCar() const {
  int wantedClass = 0;
  for (const RaceEventConfig* event : story_) {
    // Only the first uncompleted event that lacks a car matters. At level 3 its class is wanted if
    // it unlocks at level 7 or earlier; if later, the class stays 0 and any car will do.
    if (IsCompleted(*event) || CarFor(*event)) continue;
    if (event->unlockstage() <= Level() + kLevelsAhead) wantedClass = event->vehicleclass();
    break;
  }
  const VehicleConfig* cheapest = nullptr;
  for (const VehicleConfig& car : tables_->Of<VehicleConfig>().List()) {
    if (Owns(car.id()) || (wantedClass && car.vehicleclass() != wantedClass)) continue;
    if (!cheapest || car.consumeitemamount() < cheapest->consumeitemamount()) cheapest = &car;
  }
  return cheapest;
}

// Cars have priority: parts are considered only once no wanted car can be bought. An event with a
// prescribed car needs no parts from the player.
void SimulatedPlayer::Spend() {
  while (const VehicleConfig* wanted = WantedCar()) {
    BuyCash(wanted->consumeitemamount());
    if (!Buy(ConsumeModuleType::VehiclePurchase, wanted->id())) break;
    AddMilestone("bought " + NameOf(*wanted) + " (" +
                 std::string(records::NameOf(static_cast<VehicleClass>(wanted->vehicleclass()))) + ")");
  }
  const RaceEventConfig* next = ChooseEvent();
  if (!next || next->specificvehicleid()) return;
  BuyParts(*CarFor(*next), player_.basicdata().cash() / kPartsBudgetDivisor);
}

void SimulatedPlayer::BuyParts(const VehicleConfig& car, int64_t budget) {
  for (const VehicleUpgradeConfig& part : tables_->Of<VehicleUpgradeConfig>().List()) {
    if (part.vehicleid() != car.id() || part.isstock() || HasPart(part)) continue;
    // Tickets are tried first and ignore the budget, which limits only purchases with cash.
    const bool bought = Buy(ConsumeModuleType::VehicleUpgradeWithTicket, part.id()) ||
                        (part.consumeitemcount() <= budget && Buy(ConsumeModuleType::VehicleUpgrade, part.id()));
    if (!bought) continue;
    // Buying only puts the part into the bag; installing it takes a command of its own.
    protocol::VehicleUpgrade_Client2Server install;
    protocol::VehicleUpgrade_Server2Client installed;
    install.set_vehicleupgradeconfigid(part.id());
    Execute(server::VehicleUpgrade, install, installed);
    drySpell_ = 0;
    if (player_.itembagdata().mapiteminfo().infomap_size() == 1) AddMilestone("first part: " + part.title());
    // The allowance shrinks with the cash: 9000 allows 3000, and after a part for 2400 the
    // remaining 6600 allow 2200.
    budget = player_.basicdata().cash() / kPartsBudgetDivisor;
  }
}

/// Exchanges coins for cash if that makes `amount` affordable.
void SimulatedPlayer::BuyCash(int64_t amount) {
  std::vector<const StoreConfig*> offers;
  for (const StoreConfig& offer : tables_->Of<StoreConfig>().List())
    if (offer.storegrouptype() == static_cast<int>(StoreGroupType::Cash)) offers.push_back(&offer);
  std::reverse(offers.begin(), offers.end());
  int64_t possible = player_.basicdata().cash();
  int64_t coins = player_.basicdata().coin();
  for (const StoreConfig* offer : offers) {
    // A dry run of the exchange, from the table's last offer to its first. With 25 coins, offers
    // of 500 cash for 20 coins and 100 cash for 5 add 600.
    possible += coins / offer->consumeitemcount() * ValueOf(offer->rewarddic(), static_cast<int>(ItemType::Cash));
    coins %= offer->consumeitemcount();
  }
  // Coins stay untouched unless they reach the full amount; a partial exchange would spend them
  // without getting the car.
  if (possible < amount) return;
  for (const StoreConfig* offer : offers)
    while (player_.basicdata().cash() < amount && Buy(ConsumeModuleType::StoreItem, offer->id())) continue;
}

bool SimulatedPlayer::Buy(ConsumeModuleType kind, int id) {
  protocol::ConsumeItem_Client2Server request;
  protocol::ConsumeItem_Server2Client response;
  request.set_consumemoduletype(static_cast<int>(kind));
  request.set_associatedconfigid(id);
  return Execute(server::ConsumeItem, request, response);
}

// ---- Queries ----

bool SimulatedPlayer::Owns(int car) const {
  return Find(player_.playervehicledata().ownedvehicleinfomap().infomap(), car);
}

bool SimulatedPlayer::HasPart(const VehicleUpgradeConfig& part) const {
  return Find(player_.itembagdata().mapiteminfo().infomap(), part.id());
}

int SimulatedPlayer::Level() const {
  return tables::LevelOf(*tables_, player_);
}

// Each car needs a part of all four types, normally its stock parts, because the pointers are used
// unchecked. Types index the array and must lie within 0 to 4. When several parts share a type,
// the one listed last counts.
double SimulatedPlayer::Rating(const VehicleConfig& car, bool withBoughtParts) const {
  const VehicleUpgradeConfig* parts[5] = {};
  for (const VehicleUpgradeConfig& part : tables_->Of<VehicleUpgradeConfig>().List())
    if (part.vehicleid() == car.id() && (part.isstock() || (withBoughtParts && HasPart(part))))
      parts[part.upgradetype()] = &part;
  const auto& [none, engine, gears, brakes, boost] = parts;
  const VehiclePerformanceConfig& performance = *tables_->Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
  const double power = Score(performance.maxenginehorsepower() + engine->horsepowerboost(), 1000);
  const double brake = Score(performance.maxbraketorque() + brakes->brakestoppingpowerboost(), 1000);
  const double topSpeed = 20 * power + 5 * Score(boost->nospowerboost(), 100);
  const double acceleration = 10 * power + 5 * InverseScore(gears->shiftspeed(), 3) +
                              5 * Score(gears->shiftaccuracy(), 10) + 5 * InverseScore(gears->shiftresponsetime(), 0.5);
  const double braking =
      15 * brake + 5 * InverseScore(brakes->brakedurability(), 10) + 5 * Score(brakes->brakehandling(), 10);
  // The weights add up to 100, so scores of 10 throughout make 1000, with 250 each from top speed,
  // acceleration, braking and the last two terms.
  return topSpeed + acceleration + braking + 15 * brake + 10 * Score(brakes->brakehandling(), 10);
}

// Stamped with play time rather than clock time. Since it ends the dry spell, call it only for
// something the player would notice as progress or for the end of the simulation.
void SimulatedPlayer::AddMilestone(const std::string& text) {
  drySpell_ = 0;
  milestones_.push_back({races_, day_, minutes_ / 60, text});
}

}  // namespace balance
