/*
 * Shows the story chapters as tiles with a reward for each, and handles choosing a chapter and
 * claiming a reward. The panel makes one column per chapter in Awake and later calls Init on the
 * same items again, so Init has to set the states and the click handlers anew. A choice is written
 * to the model before the refresh message goes out, and a claim goes through ChapterProxy, which
 * sends the same message once the reward was shown.
 */
#include "gameplay/menu/story/SelectChapter.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/menu/story/ChapterProxy.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"

namespace gameplay {

/// A small crop of the chapter's map, if there is one: decoding all the maps takes most of a second.
static engine::Asset<engine::Sprite> LoadCardPicture(const records::ChapterConfig& chapter) {
  const std::string map = RaceEventModel::ChapterMapPath(chapter);
  const std::string card = map + "_Card";
  // Without a crop the whole map is loaded, so the tile still gets a picture, only more slowly.
  const bool hasCard = framework::GameWorld().Get<engine::Resources>().Has<engine::Sprite>(card);
  return framework::ResourcesManager::Instance().LoadSprite(hasCard ? card : map);
}

namespace {

constexpr auto kStory = records::RaceEventType::StoryMode;

void ShowTip(const std::string& text) {
  framework::PopupMessageManager::Instance().ShowTip(text);
}

}  // namespace

// ---- SelectChapterItem ----

void SelectChapterItem::Init(int chapterID) {
  const RaceEventModel& model = RaceEventModel::Instance();
  const bool isLocked = model.IsChapterLocked(kStory, chapterID);
  gameObject->name = "SelectChapterItem_" + std::to_string(chapterID);
  OnClick(selectButton, [chapterID] {
    const int chosen = chapterID;  // the refresh below replaces this handler
    // Asked again at the click, as the lock may have changed since Init ran.
    if (RaceEventModel::Instance().IsChapterLocked(kStory, chosen)) return ShowTip("Finish previous chapter to unlock");
    // Comes before the messages, because a refreshed tile compares itself with the current chapter
    // to show its selection.
    RaceEventModel::Instance().SetChapter(chosen);
    framework::Send(framework::PanelMessageID::SelectChapterPanel_Refresh);
    framework::Send(framework::PanelMessageID::SelectChapterPanel_Close);
  });

  // For an unknown chapter the texts and the picture stay as they are, while the states below are
  // still set.
  if (const records::ChapterConfig* chapter = framework::ChapterConfigModel::Instance().GetConfigByID(chapterID)) {
    chapterText->text = std::to_string(chapter->chapterindex());
    chapterNameText->text = chapter->chaptername();
    bGImage->picture = LoadCardPicture(*chapter);
  }
  selectedImage->SetActive(chapterID == model.CurrentChapterID());
  normalLayer->SetActive(!isLocked);
  lockedLayer->SetActive(isLocked);
  progressFillImage->fillAmount = model.GetChapterProgress(kStory, chapterID);
  // Taken from the bar's own value, so the two agree. It is rounded to the nearest percent: two
  // events of three give 67%.
  progressText->text = std::to_string(std::lrint(progressFillImage->fillAmount * 100)) + "%";
}

// ---- SelectChapterRewardItem ----

void SelectChapterRewardItem::Init(int chapterID) {
  constexpr float kDimmedAlpha = 0.3f;
  const RaceEventModel& model = RaceEventModel::Instance();
  const bool isClaimed = model.IsChapterRewardClaimed(chapterID);
  // Tests the progress itself and not the rounded percentage, so 0.996 reads 100% on the tile but
  // doesn't open the reward yet.
  const bool isAvailable = !isClaimed && model.GetChapterProgress(kStory, chapterID) >= 1;
  gameObject->name = "SelectChapterRewardItem_" + std::to_string(chapterID);
  rootCanvasGroup->alpha = isAvailable ? 1 : kDimmedAlpha;
  availableImage->SetActive(isAvailable);
  claimedImage->SetActive(isClaimed);
  // What is neither claimed nor available is still to earn, so exactly one of the three pictures
  // shows.
  unavailableImage->SetActive(!isAvailable && !isClaimed);
  // Keeps the states of this Init; the refresh after a claim installs a handler with the new ones.
  OnClick(claimButton, [chapterID, isClaimed, isAvailable] {
    if (isAvailable) return ChapterProxy::Instance().SendClaimRewardRequest(chapterID);
    ShowTip(isClaimed ? "Reward Already Claimed" : "Complete all chapter events to claim rewards.");
  });
}

// ---- SelectChapterPanel ----

void SelectChapterPanel::Awake() {
  CommonBackButton::Create(*gameObject, "SELECT CHAPTER", [this] { Module.OnCloseClick(); });
  OnClick(comingSoonButton, [] { ShowTip("New chapter is coming soon, stay tuned!"); });
  for (const int chapterID : RaceEventModel::Instance().GetChapterList(kStory))
    columns_.push_back({chapterID, framework::MakeEntity<SelectChapterItem>(*chapterGrid),
                        framework::MakeEntity<SelectChapterRewardItem>(*rewardGrid)});
  // The placeholder belongs to the grid before any tile is made, so it is moved behind them: with
  // five chapters it gets index 5, counted from 0.
  comingSoon->SetSiblingIndex(columns_.size());
}

/// A claim whose answer was lost with the link may have gone through.
void SelectChapterPanel::RegisterListener() {
  framework::Listen<&SelectChapterPanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
}

// A finished event or a claim can change locks, progress and rewards, so both items of each column
// are set again. The list of chapters itself stays as Awake read it.
void SelectChapterPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  for (const Column& column : columns_) {
    column.chapter->Init(column.chapterID);
    column.reward->Init(column.chapterID);
  }
}

}  // namespace gameplay
