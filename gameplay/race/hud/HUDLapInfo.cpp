/*
 * Drives the block at the top of the race: Awake picks one mode's elements for the panel, and
 * Update rewrites them from the race state. Championship shows the player's place among the cars;
 * the other modes treat the present moment as a finish, ask which medal that would earn and
 * highlight it in the strip. RunSoFar feeds both the reading and the medal, so the two are judged
 * by the same figures. Speeds stay in km/h until SpeedText turns them into the player's unit.
 */
#include "gameplay/race/hud/HUDLapInfo.hpp"

#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceQVCComponent.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

using framework::RichTextUtils::GetSizedString;
using framework::TimeDisplayUtils::GetRaceTimeDisplay;
using records::RaceMode;

constexpr int kSuffixSize = 30;
constexpr int kUnitSize = 32;
constexpr int kMedalUnitSize = 22;
constexpr int kMedalCount = 3;

/// "123.4" and, smaller, the player's unit.
std::string SpeedText(float kph, int unitSize) {
  const std::string text = HUDSpeedometerModel::Instance().GetCurrentUnitSpeedDisplay(kph, false);
  // GetCurrentUnitSpeedDisplay puts a blank before each unit, and the cut relies on it: "62.1 mph"
  // is split at 4, and the blank goes with the unit. Without a blank, the second substr would
  // throw.
  const size_t blank = text.find(' ');
  return text.substr(0, blank) + GetSizedString(text.substr(blank), unitSize);
}

std::string CounterText(int value, int total) {
  return std::to_string(value) + GetSizedString("/" + std::to_string(total), kSuffixSize);
}

/// The result that a finish in this moment would have.
records::RaceEventInfo RunSoFar() {
  const RaceSceneModel& race = RaceSceneModel::Instance();
  records::RaceEventInfo run;
  run.set_raceresulttime(race.CurrentTimer());
  run.set_averagespeed(race.OdometerPart ? std::max(race.OdometerPart->AverageSpeedKPH, 0.0f) : 0);
  run.set_finishlinespeed(static_cast<float>(HUDSpeedometerModel::Instance().SpeedKPH()));
  return run;
}

}  // namespace

// ---- HUDLapInfoMedalItem ----

void HUDLapInfoMedalItem::Init(const records::RaceEventConfig& event, int index) {
  rank_ = index + 1;
  goldBGImage->GetObject().SetActive(rank_ == 1);
  silverBGImage->GetObject().SetActive(rank_ == 2);
  bronzeBGImage->GetObject().SetActive(rank_ == 3);
  // Both arrays are in medal order, so `index` must be 0 to 2, and rank_ is one more: silver has
  // index 1 and rank 2.
  const float times[] = {event.goldmedaltime(), event.silvermedaltime(), event.bronzemedaltime()};
  const float speeds[] = {event.goldmedalspeed(), event.silvermedalspeed(), event.bronzemedalspeed()};
  const bool isTimed = static_cast<RaceMode>(event.racemode()) == RaceMode::TimeTrial;
  requirementText->text = isTimed ? GetRaceTimeDisplay(times[index]) : SpeedText(speeds[index], kMedalUnitSize);
  RefreshDisplay(RaceEventModel::kNoMedal);
}

void HUDLapInfoMedalItem::RefreshDisplay(int rank) {
  constexpr engine::Color kHighLightBackground{1, 1, 1, 0.85f};
  constexpr engine::Color kNormalBackground{1, 1, 1, 0.15f};
  constexpr engine::Color kHighLightText{0, 0, 0, 0.85f};
  constexpr engine::Color kNormalText{1, 1, 1, 0.45f};
  const bool isHighlighted = rank == rank_;
  for (engine::Image* background : {goldBGImage.Get(), silverBGImage.Get(), bronzeBGImage.Get()})
    background->color = isHighlighted ? kHighLightBackground : kNormalBackground;
  requirementText->color = isHighlighted ? kHighLightText : kNormalText;
}

// ---- HUDLapInfoPanel ----

void HUDLapInfoPanel::Awake() {
  event_ = RaceSceneModel::Instance().CurrentRaceEventConfig;
  // A race without an event counts as a championship, where shown_ points from the start. So
  // event_ isn't null whenever another block is shown, and the medal code relies on that when it
  // dereferences it.
  switch (event_ ? static_cast<RaceMode>(event_->racemode()) : RaceMode::ChampionShip) {
    case RaceMode::TimeTrial: shown_ = &timeTrial; break;
    case RaceMode::AverageSpeed: shown_ = &averageSpeed; break;
    case RaceMode::SpeedCamera: shown_ = &speedCamera; break;
    default: break;
  }
  for (ModeBlock* block : {&championship, &timeTrial, &averageSpeed, &speedCamera})
    block->root->SetActive(block == shown_);
  lapProgressFillImage->fillAmount = 0;

  medalInfo->SetActive(shown_ != &championship);
  for (int index = kMedalCount - 1; index >= 0 && shown_ != &championship; --index)
    medalItemList_.emplace_back(framework::MakeEntity<HUDLapInfoMedalItem>(*medalItems))->Init(*event_, index);
  // Fills the texts at once; it needs the block and the medal items chosen above.
  Update(0);
}

void HUDLapInfoPanel::Update(float /*deltaTime*/) {
  constexpr float kProgressEasing = 0.6f;  // per frame
  const RaceSceneModel& race = RaceSceneModel::Instance();
  const records::RaceEventInfo run = RunSoFar();
  const int lap = std::max(race.CurrentLap(), 1);  // the way from the grid to the line belongs to the first lap
  shown_->lap->text = CounterText(lap, event_ ? event_->lapcount() : 1);
  if (shown_ == &averageSpeed)
    shown_->reading->text = SpeedText(run.averagespeed(), kUnitSize);
  else if (shown_ == &speedCamera)
    shown_->reading->text = SpeedText(run.finishlinespeed(), kUnitSize);
  else
    shown_->reading->text = GetRaceTimeDisplay(run.raceresulttime());

  if (shown_ == &championship)
    RefreshRacePosition();
  else
    RefreshMedalInfo();

  if (const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>()) {
    float& fill = lapProgressFillImage->fillAmount;
    // Each frame covers 0.6 of the way that is left: for a progress of 0.5 the bar goes from 0 to
    // 0.3, then to 0.42.
    fill = engine::Lerp(fill, engine::Clamp01(simulation->RaceProgress()), kProgressEasing);
  }
}

void HUDLapInfoPanel::RefreshRacePosition() {
  const auto* simulation = RaceSceneSystem::Instance().GetComponent<RaceQVCComponent>();
  if (!simulation || simulation->Players.empty()) return;
  simulation->QVAISceneManager->GetRanking();
  // The texts are only written when the order has changed. shownRanking_ starts empty, so the
  // first ranking with cars in it gets through.
  if (shownRanking_ == simulation->QVAISceneManager->listVehiclePosition) return;
  shownRanking_ = simulation->QVAISceneManager->listVehiclePosition;
  int position = 0;
  // `slot` is an index into Players and the place in the list is the position: {2, 0, 1} puts
  // Players[2] first. A slot without a car still uses up its position.
  for (const int slot : shownRanking_) {
    RaceScenePlayer* car = simulation->Players[static_cast<size_t>(slot)].Get();
    ++position;
    if (car && car->IsPlayer)
      championship.position->text = CounterText(position, static_cast<int>(simulation->Players.size()));
    else if (car)
      car->SetFloatingText(framework::UnitUtils::GetRankDisplay(position));
  }
}

void HUDLapInfoPanel::RefreshMedalInfo() {
  const int medalSoFar = static_cast<int>(tables::MedalOf(*event_, RunSoFar()));
  // A 0 from MedalOf stands for no medal, which the items and the text know as kNoMedal.
  const int rank = medalSoFar == 0 ? RaceEventModel::kNoMedal : medalSoFar;
  if (rank == RaceEventModel::kNoMedal)
    shown_->position->text = "–";  // "4th" would read as a position in the race
  else
    shown_->position->text =
        std::to_string(rank) + GetSizedString(framework::UnitUtils::GetRankSuffix(rank), kSuffixSize);
  for (const auto& medal : medalItemList_) medal->RefreshDisplay(rank);
}

}  // namespace gameplay
