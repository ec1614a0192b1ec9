/*
 * Builds the results screen in one go when the panel awakes: a row for each car, then the event,
 * the medal and the rewards. The event comes from RaceSceneModel, the results and names from
 * RaceManager, and RaceEventModel turns them into texts and icons. A race without opponents shows
 * the medal and the result where others show the position. Without a current event just the
 * buttons are wired.
 */
#include "gameplay/race/results/Settlement.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/RandomUtils.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"
#include "gameplay/race/flow/RaceManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

/// Whoever drives alone always finishes first, so the position doesn't tell how the run went.
static bool IsAlone(const records::RaceEventConfig& event) {
  return event.aicount() <= 0;
}

// ---- SettlementResultItem ----

static std::string NickNameAt(size_t index) {
  constexpr int kFirstNumber = 1000;
  constexpr int kNumberLimit = 9999;
  const std::vector<std::string>& names = RaceManager::Instance().TempRacePlayerNickName;
  // There may be fewer names than cars. The fallback draws a new number at each call, so a row
  // should ask for its name once and keep it.
  if (index < names.size()) return names[index];
  return "Player#" + std::to_string(framework::RandomUtils::RandomInt(kFirstNumber, kNumberLimit));
}

void SettlementResultItem::Init(const records::RaceEventConfig& event, size_t index) {
  constexpr int kBronze = 3;
  const engine::Color darkInk = framework::ColorUtils::HexToColor("14171B");
  const RaceManager& race = RaceManager::Instance();
  const int rank = static_cast<int>(index) + 1;
  // Rows are in finishing order: index 0 has rank 1, and the player's own row is the one whose
  // rank equals that of the finish result.
  const bool isSelf = rank == race.CurrentFinishResult.raceresultrank();
  gameObject->name = "SettlementResultItem_" + std::to_string(rank);
  rankText->text = IsAlone(event) ? "" : std::to_string(rank);
  nickNameText->text = NickNameAt(index);
  // With opponents the rank is the medal, so the row at index 2 gets bronze. Alone, the row always
  // has rank 1, and the medal is earned by the result: a GetMedal of 2 gives the single row the
  // silver background.
  const int medal = IsAlone(event) ? RaceEventModel::GetMedal(event, race.CurrentFinishResult) : rank;
  goldMedalBGImage->SetActive(medal == 1);
  silverMedalBGImage->SetActive(medal == 2);
  bronzeMedalBGImage->SetActive(medal == kBronze);
  selfIndicatorImage->SetActive(isSelf);
  if (isSelf) rectTransform()->ink = darkInk;
  if (rank <= kBronze) rankText->color = darkInk;

  // The same index picks the name and the result, so both lists must be in finishing order. Cars
  // past the end of the results get a placeholder in the form that suits the event, a time or a
  // speed.
  if (index < race.TempRaceResultInfoList.size())
    resultText->text = RaceEventModel::GetResultDisplay(event, race.TempRaceResultInfoList[index]);
  else if (RaceEventModel::IsTimed(event))
    resultText->text = "--:--:--";
  else
    resultText->text = "-- " + framework::SpeedUnitUtils::GetCurrentSpeedUnitSurffix();
}

// ---- SettlementPanel ----

void SettlementPanel::Awake() {
  OnClick(continueButton, [this] {
    if (!RaceManager::Instance().IsStarting()) Module.OnCloseClick();  // a retry may be on its way
  });
  // The new race starts from the callback of the reward show, so that what was won is shown before
  // the scene changes.
  OnClick(retryButton,
          [] { CommonRewardManager::Instance().StartShowReward([] { RaceManager::Instance().StartAndEnterRace(); }); });
  const records::RaceEventConfig* event = RaceSceneModel::Instance().CurrentRaceEventConfig;
  if (!event) return;
  // The player adds one to the opponents: an aicount of 5 makes 6 rows, and 0 makes 1. The clamp
  // keeps a negative sum from turning into a huge size_t.
  const auto carCount = static_cast<size_t>(std::max(event->aicount() + 1, 0));
  for (size_t i = 0; i < carCount; ++i) framework::MakeEntity<SettlementResultItem>(*resultContent)->Init(*event, i);
  ShowEvent(*event);
  ShowMedal(*event);
  ShowRewards();
}

void SettlementPanel::ShowEvent(const records::RaceEventConfig& event) {
  // An unknown chapter or track isn't an error here; its texts and picture stay as the layout has
  // them.
  if (const auto* chapter = framework::ChapterConfigModel::Instance().GetConfigByID(event.chapterid()))
    chapterText->text = "CHAPTER " + std::to_string(chapter->chapterindex());
  if (const auto* track = framework::LevelMapConfigModel::Instance().GetConfigByID(event.levelmapid())) {
    trackTitleText->text = track->displayname();
    trackImage->picture = TrackModel::GetLevelMapPreviewSprite(*track);
  }
  raceModeImage->picture = RaceEventModel::GetRaceModeIcon(static_cast<records::RaceMode>(event.racemode()));
  const records::RaceEventInfo& result = RaceManager::Instance().CurrentFinishResult;
  finishRankText->text = IsAlone(event) ? RaceEventModel::GetResultDisplay(event, result)
                                        : "FINISH IN " + framework::UnitUtils::GetRankDisplay(result.raceresultrank());
}

void SettlementPanel::ShowMedal(const records::RaceEventConfig& event) {
  const int medal = RaceEventModel::GetMedal(event, RaceManager::Instance().CurrentFinishResult);
  // There are three cases. From 1 up to just below kNoMedal both the trophy and the text are
  // shown. From kNoMedal on the trophy is hidden, but the text is still set. At 0 or below the
  // trophy is hidden and the text is left alone.
  const bool hasMedal = medal > 0 && medal < RaceEventModel::kNoMedal;
  medalImage->GetObject().SetActive(hasMedal);
  if (hasMedal) medalImage->picture = RaceEventModel::GetTrophyIcon(medal);
  if (medal > 0) medalText->text = framework::UnitUtils::GetMedalDisplay(medal);
}

void SettlementPanel::ShowRewards() {
  constexpr float kScale = 0.8f;
  constexpr float kSpacing = 30;
  const RewardDic rewards = CommonRewardManager::Instance().GetRemainingRewardDic(records::EFinishRace);
  if (rewards.empty()) return;  // a repeated finish request earns nothing
  const auto group =
      CommonRewardItemManager::Instance().CreateRewardItemGroup(rewardRoot.Get(), rewards, true, kScale, kSpacing);
  group->ApplyPreset(RewardPreset::Stacked);
  group->SetBlockRaycast(false);
  group->GetCurrentRoot().along = engine::Along::End;
}

}  // namespace gameplay
