/*
 * Plays the finish banner as a single chain of tweens: the finish lines cross the screen, a pause
 * follows, the result lines cross in the same way, and the module closes the panel. The texts are
 * set from the current event and the player's result before the chain starts.
 */
#include "gameplay/race/results/FinishRace.hpp"

#include "engine/ui/text/Utf8.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

namespace {

/// Two lines slide in from opposite sides, drift to the centre, and leave the way they were heading.
engine::Tween CrossSlide(engine::CanvasGroup& group, engine::Text& upper, engine::Text& lower, float driftTime) {
  constexpr float kFar = 200;  // canvas units from the centre
  constexpr float kNear = 20;
  constexpr float kInTime = 0.2f;  // s
  constexpr float kOutTime = 0.15f;
  // The lines mirror each other: x = 200 puts the upper one at 200 and the lower one at -200.
  // Since x runs from 200 over 20 and 0 to -200, neither line ever turns back. Only x is written,
  // so each keeps its height.
  const auto place = [&upper, &lower](float x) {
    for (const auto& [line, offset] : {std::pair(&upper, x), std::pair(&lower, -x)}) {
      engine::Element& element = *line->GetObject().Get<engine::Element>();
      element.SetAnchoredPosition({offset, element.AnchoredPosition().y});
    }
  };
  using engine::Change;
  using engine::Count;
  // This takes effect when the tween is built, not when it plays, so the second group is already
  // hidden while the first one crosses.
  group.alpha = 0;
  return Change<&engine::CanvasGroup::alpha>(group, 1, kInTime)
      .With(Count(kFar, kNear, kInTime, place, engine::Ease::InSine))
      .Then(Count(kNear, 0.0f, driftTime, place))
      .Then(Change<&engine::CanvasGroup::alpha>(group, 0, kOutTime))
      .With(Count(0.0f, -kFar, kOutTime, place, engine::Ease::OutSine));
}

}  // namespace

void FinishRacePanel::Awake() {
  constexpr float kPositionTime = 1.5f;  // s
  constexpr float kPause = 0.3f;
  constexpr float kResultTime = 2;
  SetTexts();
  // The first slide takes 0.2 + 1.5 + 0.15 s, the pause 0.3 s and the second slide 0.2 + 2 + 0.15
  // s, so the panel closes after about 4.5 s.
  Play(CrossSlide(*finishInCanvasGroup, *finishText, *finishInText, kPositionTime)
           .Wait(kPause)
           .Then(CrossSlide(*lapInfoCanvasGroup, *lapInfoTitleText, *lapInfoContentText, kResultTime))
           .Then([this] { Module.OnCloseClick(); }));
}

void FinishRacePanel::SetTexts() {
  const records::RaceEventConfig* event = RaceSceneModel::Instance().CurrentRaceEventConfig;
  if (!event && framework::AppReleaseMode::isDebugMode)
    event = framework::RaceEventConfigModel::Instance().FirstConfig();
  // Without an event the texts stay as the layout has them, but the banner still plays and closes.
  if (!event) return;
  const records::RaceEventInfo& result = RaceManager::Instance().CurrentFinishResult;
  const auto mode = static_cast<records::RaceMode>(event->racemode());
  lapInfoContentText->text = RaceEventModel::GetResultDisplay(*event, result);
  if (mode == records::RaceMode::AverageSpeed) lapInfoTitleText->text = "AVERAGE SPEED";
  if (mode == records::RaceMode::SpeedCamera) lapInfoTitleText->text = "SPEED";
  if (mode == records::RaceMode::ChampionShip)
    finishInText->text = "IN " + engine::ToUpperCase(framework::UnitUtils::GetRankDisplay(result.raceresultrank()));
  else
    finishText->GetObject().Get<engine::Element>()->SetAnchoredPosition({});  // alone on the banner
}

}  // namespace gameplay
