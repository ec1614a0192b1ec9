#include "balance/SimulatedPlayer.hpp"

#include <unistd.h>

#include <algorithm>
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
constexpr int kLevelsAhead = 4;  // that a player saves for a car
constexpr int kTooManyRaces = 5000;
constexpr int64_t kFirstDay = 1767225600;  // a Thursday

std::string NameOf(const VehicleConfig& car) {
  return car.brandname() + " " + car.carname();
}

/// How a value stands on a scale from 0 to `max`, in tenths.
double High(double value, double max) {
  return value / max * 10;
}
double Low(double value, double max) {
  return (max - value) / max * 10;
}

}  // namespace

SimulatedPlayer::SimulatedPlayer(std::shared_ptr<const tables::TableSet> tables, Style style)
    : tables_(std::move(tables)), style_(style), random_(style.seed) {
  for (const RaceEventConfig& event : tables_->Of<RaceEventConfig>().List())
    if (event.raceeventtype() == static_cast<int>(RaceEventType::StoryMode)) story_.push_back(&event);
  clock_.SetManual(kFirstDay * 1000);
  server::Settings settings;
  settings.data = folder_ = std::filesystem::temp_directory_path() / ("tessavin-balance-" + std::to_string(getpid()));
  settings.durable = false;
  game_ = std::make_unique<server::Game>(settings, tables_, clock_, server::Hooks());
  game_->random = engine::Random(style.seed);
  const server::StoredPlayer stored = server::NewPlayer(*game_, kUser, "Player");
  game_->store.PutPlayer(kUser, stored.SerializeAsString());
  player_ = stored.data();
}

SimulatedPlayer::~SimulatedPlayer() {
  game_.reset();
  std::filesystem::remove_all(folder_);
}

template <class Request, class Answer, class Command>
bool SimulatedPlayer::Ask(Command command, const Request& request, Answer& answer) {
  server::Turn turn(*game_, kUser);
  if (command(turn, request, answer).Failed()) return false;
  turn.Save();
  player_ = turn.Player();
  return true;
}

bool SimulatedPlayer::Play() {
  while (races_ < kTooManyRaces) {
    if (day_ == 0 || minutesToday_ > style_.minutesADay) StartDay();
    Spend();
    if (IsStoryDone() && !WantedCar()) return true;
    const RaceEventConfig* event = ChooseEvent();
    if (!event) {
      Reach("nothing left to race");
      return false;
    }
    Race(*event, *CarFor(*event));
    Claim();
  }
  Reach("this takes too long");
  return false;
}

void SimulatedPlayer::StartDay() {
  if (day_++ > 0) clock_.Advance(86400 - std::fmod(static_cast<double>(clock_.UtcSeconds() - kFirstDay), 86400));
  minutesToday_ = 0;
  {
    server::Turn turn(*game_, kUser);
    server::StartDay(turn);
    turn.Save();
  }
  protocol::CheckIn_Server2Client checkIn;
  Ask(server::CheckIn, protocol::CheckIn_Client2Server(), checkIn);
  for (const NoticeConfig& notice : tables_->Of<NoticeConfig>().List()) {
    protocol::ClaimNoticeReward_Client2Server request;
    protocol::ClaimNoticeReward_Server2Client answer;
    request.set_noticeid(notice.id());
    Ask(server::ClaimNoticeReward, request, answer);
  }
}

void SimulatedPlayer::Claim() {
  for (const NamedValue& type : ValuesOf<AchievementType>()) {
    protocol::ClaimAchievementReward_Client2Server request;
    protocol::ClaimAchievementReward_Server2Client answer;
    request.set_achievementtype(type.value);
    while (Ask(server::ClaimAchievementReward, request, answer)) continue;
  }
  for (const ChapterConfig& chapter : tables_->Of<ChapterConfig>().List()) {
    protocol::ClaimChapterReward_Client2Server request;
    protocol::ClaimChapterReward_Server2Client answer;
    request.set_chapterid(chapter.id());
    if (Ask(server::ClaimChapterReward, request, answer))
      Reach("chapter " + std::to_string(chapter.chapterindex()) + " done");
  }
  SpinWheel();
  while (level_ < Level()) Reach("level " + std::to_string(++level_));
}

void SimulatedPlayer::SpinWheel() {
  const auto& wheel = tables_->Of<SpinConfig>();
  protocol::Spin_Client2Server request;
  protocol::Spin_Server2Client answer;
  request.set_spinbetid(tables_->Of<SpinBetConfig>().FirstConfig()->id());
  for (bool hasSpun = true; hasSpun;) {
    request.set_groupid(wheel.GetConfigByIndex(random_.Range(0, wheel.Count()))->group());
    hasSpun = Ask(server::Spin, request, answer);
  }
}

// ---- Races ----

void SimulatedPlayer::Race(const RaceEventConfig& event, const VehicleConfig& car) {
  const bool isNew = !IsDriven(event);
  protocol::StartRace_Client2Server start;
  protocol::StartRace_Server2Client started;
  start.set_raceeventid(event.id());
  start.set_vehicleid(car.id());
  const bool isStarted = Ask(server::StartRace, start, started);
  ENGINE_ASSERT(isStarted);

  const Medal medal = DrawMedal(event, car);
  const LevelMapConfig& track = *tables_->Of<LevelMapConfig>().GetConfigByID(event.levelmapid());
  const VehiclePerformanceConfig& performance = *tables_->Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
  const float length = track.mapdistanceperlap() * static_cast<float>(event.lapcount());
  const float usual = length / (performance.maxspeed() / 3.6f * 0.45f);
  const float times[] = {event.bronzemedaltime() * 1.1f, event.goldmedaltime(), event.silvermedaltime(),
                         event.bronzemedaltime()};
  const float speeds[] = {1, event.goldmedalspeed(), event.silvermedalspeed(), event.bronzemedalspeed()};
  const bool isTimed = event.racemode() == static_cast<int>(RaceMode::TimeTrial);
  protocol::FinishRace_Client2Server finish;
  protocol::FinishRace_Server2Client finished;
  finish.set_sequenceid(started.sequenceid());
  finish.set_raceresulttime(isTimed ? times[medal] : usual);
  finish.set_raceresultrank(medal == kNone ? event.aicount() + 1 : std::min<int>(medal, event.aicount() + 1));
  finish.set_averagespeed(speeds[medal]);
  finish.set_finishlinespeed(speeds[medal]);
  finish.set_collisioncount(random_.Range(0, 4));
  clock_.Advance(finish.raceresulttime());

  protocol::AchievementConditionFeed_Client2Server distance;
  protocol::AchievementConditionFeed_Server2Client counted;
  distance.set_achievementtype(static_cast<int>(AchievementType::TotalMileage));
  distance.set_achievementconditionfeedcount(static_cast<int64_t>(std::ceil(length / 1000)));
  Ask(server::AchievementConditionFeed, distance, counted);
  const bool isFinished = Ask(server::FinishRace, finish, finished);
  ENGINE_ASSERT(isFinished);

  ++races_;
  const double minutes = finish.raceresulttime() / 60 + kMinutesBetweenRaces;
  clock_.Advance(kMinutesBetweenRaces * 60);
  minutes_ += minutes;
  minutesToday_ += minutes;
  wait_ = isNew ? 0 : wait_ + 1;
  longestWait_ = std::max(longestWait_, wait_);
  repeats_ = isNew || IsStoryDone() ? 0 : repeats_ + 1;
  mostRepeats_ = std::max(mostRepeats_, repeats_);
}

SimulatedPlayer::Medal SimulatedPlayer::DrawMedal(const RaceEventConfig& event, const VehicleConfig& car) {
  // Opponents are drawn from all cars that the event admits; against the clock a car is measured by its own class.
  const bool isRace = event.racemode() == static_cast<int>(RaceMode::ChampionShip);
  const int rivals = isRace ? event.vehicleclass() : car.vehicleclass();
  double sum = 0;
  int count = 0;
  for (const VehicleConfig& other : tables_->Of<VehicleConfig>().List()) {
    if (rivals != 0 && other.vehicleclass() != rivals) continue;
    sum += Rating(other, false);
    ++count;
  }
  const double advantage = Rating(car, true) / (sum / count) - 1;
  const double gold = std::clamp(style_.skill + advantage, 0.02, 0.95);
  const double drawn = random_.Unit();
  if (drawn < gold) return kGold;
  // Of the others, each place takes half of what is left.
  const double left = (drawn - gold) / (1 - gold);
  return left < 0.5 ? kSilver : left < 0.75 ? kBronze : kNone;
}

const RaceEventConfig* SimulatedPlayer::ChooseEvent() {
  std::vector<const RaceEventConfig*> open;
  for (const RaceEventConfig* event : story_) {
    if (event->unlockstage() > Level() || !IsChapterOpen(event->chapterid()) || !CarFor(*event)) continue;
    if (!IsDriven(*event)) return event;
    open.push_back(event);
  }
  if (open.empty()) return nullptr;
  // Later events pay better, but not always the same one.
  const int count = static_cast<int>(open.size());
  return open[static_cast<size_t>(random_.Range(std::max(0, count - 8), count))];
}

bool SimulatedPlayer::IsChapterOpen(int chapter) const {
  return std::ranges::all_of(
      story_, [&](const RaceEventConfig* event) { return event->chapterid() != chapter - 1 || IsDriven(*event); });
}

bool SimulatedPlayer::IsStoryDone() const {
  return std::ranges::all_of(story_, [&](const RaceEventConfig* event) { return IsDriven(*event); });
}

bool SimulatedPlayer::IsDriven(const RaceEventConfig& event) const {
  return Find(player_.raceeventdata().raceinfomap().bestlapinfomap(), event.id());
}

const VehicleConfig* SimulatedPlayer::CarFor(const RaceEventConfig& event) const {
  const auto& cars = tables_->Of<VehicleConfig>();
  if (event.specificvehicleid()) return cars.GetConfigByID(event.specificvehicleid());
  const VehicleConfig* best = nullptr;
  for (const VehicleConfig& car : cars.List()) {
    if (!Owns(car.id()) || (event.vehicleclass() && event.vehicleclass() != car.vehicleclass())) continue;
    if (!best || Rating(car, true) > Rating(*best, true)) best = &car;
  }
  return best;
}

// ---- Money ----

/// The cheapest car of the class that the story asks for next, while that isn't far off; else the cheapest one missing.
const VehicleConfig* SimulatedPlayer::WantedCar() const {
  int wantedClass = 0;
  for (const RaceEventConfig* event : story_) {
    if (IsDriven(*event) || CarFor(*event)) continue;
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

void SimulatedPlayer::Spend() {
  while (const VehicleConfig* wanted = WantedCar()) {
    BuyCash(wanted->consumeitemamount());
    if (!Buy(ConsumeModuleType::VehiclePurchase, wanted->id())) break;
    Reach("bought " + NameOf(*wanted) + " (" +
          std::string(records::NameOf(static_cast<VehicleClass>(wanted->vehicleclass()))) + ")");
  }
  const RaceEventConfig* next = ChooseEvent();
  if (!next || next->specificvehicleid()) return;
  BuyParts(*CarFor(*next), player_.basicdata().cash() / 3);
}

void SimulatedPlayer::BuyParts(const VehicleConfig& car, int64_t budget) {
  for (const VehicleUpgradeConfig& part : tables_->Of<VehicleUpgradeConfig>().List()) {
    if (part.vehicleid() != car.id() || part.isstock() || HasPart(part)) continue;
    const bool bought = Buy(ConsumeModuleType::VehicleUpgradeWithTicket, part.id()) ||
                        (part.consumeitemcount() <= budget && Buy(ConsumeModuleType::VehicleUpgrade, part.id()));
    if (!bought) continue;
    protocol::VehicleUpgrade_Client2Server install;
    protocol::VehicleUpgrade_Server2Client installed;
    install.set_vehicleupgradeconfigid(part.id());
    Ask(server::VehicleUpgrade, install, installed);
    wait_ = 0;
    if (player_.itembagdata().mapiteminfo().infomap_size() == 1) Reach("first part: " + part.title());
    budget = player_.basicdata().cash() / 3;
  }
}

/// Changes coins into cash when that brings the amount within reach.
void SimulatedPlayer::BuyCash(int64_t amount) {
  std::vector<const StoreConfig*> offers;
  for (const StoreConfig& offer : tables_->Of<StoreConfig>().List())
    if (offer.storegrouptype() == static_cast<int>(StoreGroupType::Cash)) offers.push_back(&offer);
  std::reverse(offers.begin(), offers.end());
  int64_t possible = player_.basicdata().cash(), coins = player_.basicdata().coin();
  for (const StoreConfig* offer : offers) {
    possible += coins / offer->consumeitemcount() * ValueOf(offer->rewarddic(), static_cast<int>(ItemType::Cash));
    coins %= offer->consumeitemcount();
  }
  if (possible < amount) return;
  for (const StoreConfig* offer : offers)
    while (player_.basicdata().cash() < amount && Buy(ConsumeModuleType::StoreItem, offer->id())) continue;
}

bool SimulatedPlayer::Buy(ConsumeModuleType kind, int id) {
  protocol::ConsumeItem_Client2Server request;
  protocol::ConsumeItem_Server2Client answer;
  request.set_consumemoduletype(static_cast<int>(kind));
  request.set_associatedconfigid(id);
  return Ask(server::ConsumeItem, request, answer);
}

// ---- What the record says ----

bool SimulatedPlayer::Owns(int car) const {
  return Find(player_.playervehicledata().ownedvehicleinfomap().infomap(), car);
}

bool SimulatedPlayer::HasPart(const VehicleUpgradeConfig& part) const {
  return Find(player_.itembagdata().mapiteminfo().infomap(), part.id());
}

int SimulatedPlayer::Level() const {
  return tables::LevelOf(*tables_, player_);
}

double SimulatedPlayer::Rating(const VehicleConfig& car, bool withBoughtParts) const {
  const VehicleUpgradeConfig* parts[5] = {};
  for (const VehicleUpgradeConfig& part : tables_->Of<VehicleUpgradeConfig>().List())
    if (part.vehicleid() == car.id() && (part.isstock() || (withBoughtParts && HasPart(part))))
      parts[part.upgradetype()] = &part;
  const auto& [none, engine, gears, brakes, boost] = parts;
  const VehiclePerformanceConfig& performance = *tables_->Of<VehiclePerformanceConfig>().GetConfigByID(car.id());
  const double power = High(performance.maxenginehorsepower() + engine->horsepowerboost(), 1000);
  const double brake = High(performance.maxbraketorque() + brakes->brakestoppingpowerboost(), 1000);
  const double topSpeed = 20 * power + 5 * High(boost->nospowerboost(), 100);
  const double acceleration = 10 * power + 5 * Low(gears->shiftspeed(), 3) + 5 * High(gears->shiftaccuracy(), 10) +
                              5 * Low(gears->shiftresponsetime(), 0.5);
  const double braking = 15 * brake + 5 * Low(brakes->brakedurability(), 10) + 5 * High(brakes->brakehandling(), 10);
  return topSpeed + acceleration + braking + 15 * brake + 10 * High(brakes->brakehandling(), 10);
}

void SimulatedPlayer::Reach(const std::string& text) {
  wait_ = 0;
  road_.push_back({races_, day_, minutes_ / 60, text});
}

}  // namespace balance
