#include "tests/Playthrough.hpp"

#include <algorithm>
#include <stdexcept>

#include "engine/host/UiQuery.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/daily/achievements/AchievementModel.hpp"
#include "gameplay/daily/check_in/CheckInModel.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"
#include "records/OrderedMap.hpp"
#include "tables/Rules.hpp"

namespace tests {
namespace {

using gameplay::CurrentPlayer;
using gameplay::RaceEventModel;
using gameplay::VehicleListModel;
using std::to_string;
using Event = Playthrough::Event;
using Car = Playthrough::Car;
using Part = records::VehicleUpgradeConfig;

constexpr auto kStory = records::RaceEventType::StoryMode;
constexpr int kMaxRaces = 1000;
constexpr int kMaxAttempts = 8;             // at one event without winning a medal
constexpr int kReplayedEvents = 4;          // for money and experience: the latest ones, which pay best
constexpr int kPartsBudgetDivisor = 4;      // a part may cost a quarter of the cash
constexpr int64_t kSecondsPerVisit = 3600;  // then the bot comes back the next day

std::vector<const Event*> StoryEvents() {
  std::vector<const Event*> events;
  for (const Event& event : framework::RaceEventConfigModel::Instance().List())
    if (event.raceeventtype() == static_cast<int>(kStory)) events.push_back(&event);
  return events;
}

int PlayerLevel() {
  return tables::LevelOf(framework::ConfigTables(), CurrentPlayer());
}

int64_t PlayerCash() {
  return CurrentPlayer().basicdata().cash();
}

bool HasMedal(const Event* event) {
  return records::ValueOf(CurrentPlayer().raceeventdata().raceinfomap().bestlapinfomap(), event->id()).bestmedal() > 0;
}

/// The best car that the player may enter, or null.
const Car* CarFor(const Event& event) {
  if (event.specificvehicleid())
    return framework::VehicleConfigModel::Instance().GetConfigByID(event.specificvehicleid());
  const auto rating = [](const Car* car) {
    return gameplay::VehicleUpgradeModel::GetVehiclePerformanceScore(*car, true);
  };
  const Car* best = nullptr;
  for (const Car* car : VehicleListModel::GetPlayerOwnedVehicleConfigList()) {
    const bool isEligible = !event.vehicleclass() || event.vehicleclass() == car->vehicleclass();
    if (isEligible && (!best || rating(car) > rating(best))) best = car;
  }
  return best;
}

bool IsUnlocked(const Event& event) {
  return event.unlockstage() <= PlayerLevel() && !RaceEventModel::Instance().IsChapterLocked(kStory, event.chapterid());
}

bool HasTicketsFor(const Part& part) {
  return part.consumetuningticketcount() <= CurrentPlayer().basicdata().vehicletuningtoken();
}

/// The best affordable part of a type that is better than those owned, or null. The table lists parts worst first.
const Part* NextPart(const Car& car, records::UpgradeType type) {
  const Part* choice = nullptr;
  for (const Part& part : framework::VehicleUpgradeConfigModel::Instance().List()) {
    if (part.vehicleid() != car.id() || part.upgradetype() != static_cast<int>(type)) continue;
    if (part.isstock() || records::Find(CurrentPlayer().itembagdata().mapiteminfo().infomap(), part.id()))
      choice = nullptr;
    else if (HasTicketsFor(part) || part.consumeitemcount() <= PlayerCash() / kPartsBudgetDivisor)
      choice = &part;
  }
  return choice;
}

const records::AchievementConfig* ClaimableTier() {
  const gameplay::AchievementModel& model = gameplay::AchievementModel::Instance();
  for (const records::AchievementConfig* tier : model.InitedInProgressAchievementConfigList) {
    const auto& info = model.InfoOf(static_cast<records::AchievementType>(tier->achievementtype()));
    if (model.IsAchievementRewardAvailable(*tier, info.currentcondition(), info.claimedcondition())) return tier;
  }
  return nullptr;
}

bool HasUnclaimedReward(int chapterID) {
  const RaceEventModel& model = RaceEventModel::Instance();
  return model.GetChapterProgress(kStory, chapterID) >= 1 && !model.IsChapterRewardClaimed(chapterID);
}

std::string DescribeLatestRun(const Event& event) {
  const auto runs = RaceEventModel::Instance().GetLocalSavedRaceRecordList(event.id());
  if (runs.empty()) throw std::runtime_error("the result of event " + to_string(event.id()) + " wasn't recorded");
  const auto& run = *std::ranges::max_element(runs, {}, &records::RaceEventInfo::sequenceid);
  return RaceEventModel::GetResultDisplay(event, run) + ", position " + to_string(run.raceresultrank()) + ", " +
         framework::UnitUtils::GetMedalDisplay(RaceEventModel::GetMedal(event, run));
}

}  // namespace

Playthrough::Playthrough(engine::Host& host, std::function<void(const std::string&)> report)
    : host_(host), report_(std::move(report)) {}

size_t Playthrough::StoryLength() const {
  return StoryEvents().size();
}

void Playthrough::LogIn(bool isFirstLaunch) {
  Play(isFirstLaunch ? "include gameplay/testing/EnterAsGuest.steps" : "include gameplay/testing/AwaitWorld.steps");
  ReturnToMenu();
  dayStart_ = host_.GetWorld().Get<engine::Clock>().UtcSeconds();
}

void Playthrough::WinEvents(size_t eventCount) {
  std::vector<const Event*> goal = StoryEvents();
  goal.resize(std::min(eventCount, goal.size()));
  while (!std::ranges::all_of(goal, HasMedal)) {
    if (races_ == kMaxRaces) throw std::runtime_error("the career takes too many races");
    if (host_.GetWorld().Get<engine::Clock>().UtcSeconds() - dayStart_ > kSecondsPerVisit) StartNextDay();
    const Car* wanted = WantedCar();
    if (wanted && wanted->consumeitemamount() <= PlayerCash()) BuyCar(*wanted);
    const Event& event = ChooseEvent();
    if (!HasMedal(&event) && !event.specificvehicleid()) Upgrade(*CarFor(event));
    Race(event);
    if (HasUnclaimedReward(event.chapterid())) ClaimChapterReward(event.chapterid());
    ClaimAchievements();
  }
}

// ---- decisions ----

/// The first open event without a medal, or else one of the latest open events, in turn.
const Event& Playthrough::ChooseEvent() const {
  std::vector<const Event*> open = StoryEvents();
  std::erase_if(open, [](const Event* event) { return !IsUnlocked(*event) || !CarFor(*event); });
  if (open.empty()) throw std::runtime_error("no event is open");
  if (const auto next = std::ranges::find_if_not(open, HasMedal); next != open.end()) return **next;
  const int choices = std::min(kReplayedEvents, static_cast<int>(open.size()));
  return *open[open.size() - 1 - races_ % choices];
}

/// The cheapest car for the first unlocked event that has none, or null.
const Car* Playthrough::WantedCar() const {
  for (const Event* event : StoryEvents()) {
    if (!IsUnlocked(*event) || CarFor(*event)) continue;
    const Car* cheapest = nullptr;
    for (const Car& car : framework::VehicleConfigModel::Instance().List()) {
      if (car.vehicleclass() != event->vehicleclass()) continue;
      if (!cheapest || car.consumeitemamount() < cheapest->consumeitemamount()) cheapest = &car;
    }
    return cheapest;
  }
  return nullptr;
}

// ---- actions ----

void Playthrough::Race(const Event& event) {
  const Car& car = *CarFor(event);
  OpenCareer();
  if (RaceEventModel::Instance().CurrentChapterID() != event.chapterid()) {
    const std::string chapter = "SelectChapterItem_" + to_string(event.chapterid()) + "/Select_Button";
    Play("press SelectChapter_Button\nscroll to " + chapter + "\npress " + chapter + "\nwait gone SelectChapterPanel");
  }
  const std::string entry = "StoryRaceEventEntry_" + to_string(event.id()) + "/Entry_Button";
  Play("scroll to " + entry + "\npress " + entry + "\npress StoryRacePanel/Start_Button");
  SelectCar(car);
  Play(R"(
    press SelectCar_Button
    wait panel HUDLapInfoPanel within 30
    drive finish
    press SettlementPanel/Continue_Button within 30
    collect rewards
    wait gone SettlementPanel
  )");
  ReturnToMenu();

  ++races_;
  report_("race " + to_string(races_) + ": event " + to_string(event.id()) + " in the " + car.carname() + ": " +
          DescribeLatestRun(event) + "; level " + to_string(PlayerLevel()) + ", cash " + to_string(PlayerCash()));
  if (!HasMedal(&event) && ++attempts_[event.id()] == kMaxAttempts)
    throw std::runtime_error("no medal in " + to_string(kMaxAttempts) + " attempts at event " + to_string(event.id()));
}

void Playthrough::BuyCar(const Car& car) {
  Play("press MainMenuPanel/Vehicles_Button_RectTransform_Image\npress VehiclesPanel/AutoShow_Button");
  SelectCar(car);
  Play(R"(
    press AutoShowConsumeButtonRoot_Transform/Consume_Button
    wait hidden AutoShowConsumeButtonRoot_Transform
    press VehicleListPanel/Back_Button
  )");
  ReturnToMenu();
  if (!VehicleListModel::HasOwnVehicle(car.id())) throw std::runtime_error("the " + car.carname() + " wasn't bought");
  report_("bought the " + car.brandname() + " " + car.carname());
}

void Playthrough::Upgrade(const Car& car) {
  using records::UpgradeType;
  const std::pair<UpgradeType, std::string> kTiles[] = {{UpgradeType::Engine, "Engine"},
                                                        {UpgradeType::Transmission, "Transmission"},
                                                        {UpgradeType::BrakeSystem, "Brake"},
                                                        {UpgradeType::NOS, "NOS"}};
  if (std::ranges::none_of(kTiles, [&](const auto& tile) { return NextPart(car, tile.first) != nullptr; })) return;
  Play("include gameplay/garage/screens/OpenGarage.steps");
  SelectCar(car);
  Play("press Upgrade_Button");
  for (const auto& [type, tile] : kTiles) {
    const Part* part = NextPart(car, type);
    if (!part) continue;
    const std::string cell = "UpgradeDetailItem_" + to_string(part->id());
    const std::string price =
        HasTicketsFor(*part) ? "ConsumeTicketButtonRoot_Transform" : "ConsumeButtonRoot_Transform";
    Play("press VehicleUpgradePanel/" + tile + "_Button\npress " + cell + "/Select_Button");
    Play("press UpgradeDetailPanel/" + price + "/Consume_Button\nwait object " + cell + "/Using_Image");
    Play("press UpgradeDetailPanel/Back_Button");
    report_("fitted " + part->title() + " to the " + car.carname());
  }
  Play("press VehicleUpgradePanel/Back_Button\npress VehicleListPanel/Back_Button");
  ReturnToMenu();
}

void Playthrough::ClaimAchievements() {
  while (const records::AchievementConfig* tier = ClaimableTier()) {
    const std::string claim = "AchievementItem_" + to_string(tier->id()) + "/Claim_Button";
    Play("press MainMenuPanel/Discovery_Button_RectTransform_Image\npress DiscoveryPanel/Achievement_Button");
    Play("wait panel AchievementPanel");
    ScrollUntilVisible(claim, "scroll 0.6 0.5 down 2");
    Play("press " + claim + "\nwait panel CommonRewardPanel\ncollect rewards\npress AchievementPanel/Back_Button");
    Play("wait gone AchievementPanel");
  }
}

void Playthrough::ClaimChapterReward(int chapterID) {
  const std::string claim = "SelectChapterRewardItem_" + to_string(chapterID) + "/Claim_Button";
  OpenCareer();
  Play("press SelectChapter_Button\nscroll to " + claim + "\npress " + claim);
  Play("wait panel CommonRewardPanel\ncollect rewards\npress SelectChapterPanel/Back_Button");
  Play("wait gone SelectChapterPanel");
  ReturnToMenu();
  report_("completed chapter " + to_string(chapterID));
}

void Playthrough::UseSpins() {
  if (CurrentPlayer().basicdata().spin() == 0) return;
  Play("press MainMenuPanel/Discovery_Button_RectTransform_Image\npress DiscoveryPanel/Spin_Button");
  while (CurrentPlayer().basicdata().spin() > 0)
    Play(R"(
      press SpinPanel/Spin_Button
      wait object OutLineBoldShine_Image
      wait hidden OutLineBoldShine_Image
      collect rewards
    )");
  Play("press SpinPanel/Back_Button\nwait gone SpinPanel");
}

/// The game keeps running overnight. If the server drops the idle connection, the re-login offers the check-in.
void Playthrough::StartNextDay() {
  UseSpins();
  Play("skip days 1\nwait 40");  // longer than the heartbeat's interval
  ReturnToMenu();
  if (!gameplay::CheckInModel::Instance().HasTodayCheckedIn()) {
    Play("press MainMenuPanel/Discovery_Button_RectTransform_Image\npress DiscoveryPanel/CheckIn_Button");
    Play("wait panel CheckInPanel");
    ReturnToMenu();
  }
  dayStart_ = host_.GetWorld().Get<engine::Clock>().UtcSeconds();
  report_("a new day");
}

// ---- navigation ----

void Playthrough::OpenCareer() {
  Play("press MainMenuPanel/World_Button_RectTransform_Image\npress StoryRace_Button\nwait panel StoryRacePanel");
}

void Playthrough::SelectCar(const Car& car) {
  const std::string cell = "VehicleListItem_" + to_string(car.id()) + "/Select_Button";
  Play("wait panel VehicleListPanel within 30\nwait gone LoadingPanel");
  ScrollUntilVisible(cell, "scroll 0.5 0.12 down 2");
  Play("press " + cell);
}

/// A recycling list has no object for a cell until it is nearly in view.
void Playthrough::ScrollUntilVisible(const std::string& path, const std::string& scrollStep) {
  constexpr int kMaxScrolls = 60;
  for (int i = 0; i < kMaxScrolls && !IsVisible(path); ++i) Play(scrollStep + "\nwait 0.1");
  Play("scroll to " + path);
}

void Playthrough::ReturnToMenu() {
  constexpr int kMaxRounds = 30;
  for (int i = 0; i < kMaxRounds; ++i) {
    Play("wait 1\nwait gone LoadingPanel within 30");
    if (IsVisible("CheckInPanel/TapToCollect_Button"))
      Play("press CheckInPanel/TapToCollect_Button\nwait gone CheckInPanel\ncollect rewards");
    Play("include gameplay/testing/DismissPopups.steps");
    if (IsVisible("StoryRacePanel"))
      Play("press StoryRacePanel/Back_Button\nwait gone StoryRacePanel");
    else if (IsVisible("MainMenuPanel"))
      return;
  }
  throw std::runtime_error("the main menu didn't come back");
}

bool Playthrough::IsVisible(const std::string& path) const {
  std::string ignored;
  return engine::UiQuery::Find(host_.GetWorld(), path, ignored) != nullptr;
}

void Playthrough::Play(const std::string& steps) {
  const std::string error = host_.RunSteps(steps);
  if (!error.empty()) throw std::runtime_error(error);
}

}  // namespace tests
