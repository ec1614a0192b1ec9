#include "gameplay/menu/story/StoryRaceItems.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

using framework::ColorUtils::HexToColor;
using records::RaceMode;

engine::Color ModeColorOf(const records::RaceEventConfig& event) {
  switch (static_cast<RaceMode>(event.racemode())) {
    case RaceMode::TimeTrial: return HexToColor("3FA4D2");
    case RaceMode::ChampionShip: return HexToColor("CD1960");
    case RaceMode::AverageSpeed: return HexToColor("4EB300");
    case RaceMode::SpeedCamera: return HexToColor("C38A00");
  }
  return HexToColor("FFFFFF");
}

// ---- StoryRaceEventEntry ----

void StoryRaceEventEntry::Init(const records::RaceEventConfig& event, Callback onOpen) {
  constexpr float kUnselectedAlpha = 0.25f;
  constexpr float kLockedAlpha = 0.15f;
  const RaceEventModel& model = RaceEventModel::Instance();
  event_ = &event;
  gameObject->name = "StoryRaceEventEntry_" + std::to_string(event.id());
  OnClick(entryButton, [this, onOpen = std::move(onOpen)] {
    if (IsLocked()) return ShowLockTip();
    const Callback opened = onOpen;  // selecting redraws the entries, which replaces this handler
    RaceEventModel::Instance().SelectRaceEvent(event_);
    opened();
  });
  debugRoot->SetActive(framework::AppReleaseMode::isDebugMode);
  raceEventIDText->text = std::to_string(event.id());

  const bool isOpen = !IsLocked();
  engine::Color color = ModeColorOf(event);
  newImage->color = color;
  entryOutlineImage->borderColor = isOpen ? color : HexToColor("FFFFFF", kLockedAlpha);
  if (model.CurrentSelectedRaceEventConfig != &event) color.a = kUnselectedAlpha;
  entryImage->color = isOpen ? color : HexToColor("FFFFFF", kLockedAlpha);

  lockedImage->SetActive(!isOpen);
  icons->SetActive(isOpen);
  const std::string modeIcon = std::string(records::NameOf(static_cast<RaceMode>(event.racemode()))) + "Icon_Image";
  for (const auto& icon : icons->Children()) icon->SetActive(icon->name == modeIcon);

  newBadge->SetActive(IsNew());
  stars->SetActive(isOpen && !IsNew());
  const int medal = model.GetBestRank(event.id());
  const int litCount = medal == 0 ? 0 : RaceEventModel::kNoMedal - medal;
  for (size_t i = 0; i < stars->Children().size(); ++i)
    stars->Children()[i]->Find("OnImage")->SetActive(static_cast<int>(i) < litCount);
}

bool StoryRaceEventEntry::IsNew() const {
  return !IsLocked() && !RaceEventModel::Instance().HasBestLapInfo(event_->id());
}

bool StoryRaceEventEntry::IsLocked() const {
  return tables::LevelOf(framework::ConfigTables(), CurrentPlayer()) < event_->unlockstage();
}

/// The lock is the player's level; unfinished events are only the usual way to it.
void StoryRaceEventEntry::ShowLockTip() const {
  const RaceEventModel& model = RaceEventModel::Instance();
  const RaceEventList& events = model.CurrentConfigList;
  const bool areEarlierFinished = std::all_of(events.begin(), std::ranges::find(events, event_),
                                              [&](const auto* earlier) { return model.HasBestLapInfo(earlier->id()); });
  const std::string tip = areEarlierFinished ? "Reach Level " + std::to_string(event_->unlockstage()) + " To Unlock"
                                             : "Finish Previous Event To Unlock";
  framework::PopupMessageManager::Instance().ShowTip(tip, framework::TipPosition::Middle);
}

// ---- StoryRaceChapterItem ----

void StoryRaceChapterItem::Init(int index, int chapterID) {
  chapterID_ = chapterID;
  gameObject->name = "StoryRaceChapterItem_" + std::to_string(index);
  chapterText->text = "CHAPTER " + std::to_string(chapterID);
}

void StoryRaceChapterItem::RefreshDisplay() {
  currentImage->SetActive(chapterID_ == RaceEventModel::Instance().CurrentChapterID());
}

// ---- StoryRaceRecordItem ----

void StoryRaceRecordItem::Init(int index, const records::RaceEventConfig& event, const records::RaceEventInfo& run) {
  constexpr int64_t kMillisecondsPerSecond = 1000;
  indexText->text = std::to_string(index + 1);
  lapResultText->text = RaceEventModel::GetResultDisplay(event, run);
  dateText->text = framework::TimeDisplayUtils::GetShorthandDateString(
      framework::TimeUtils::TimeStampToDateTimeLocalZone(run.finishtimestampmillisecond() / kMillisecondsPerSecond));
  const int medal = RaceEventModel::GetMedal(event, run);
  goldMedalImage->SetActive(medal == 1);
  silverMedalImage->SetActive(medal == 2);
  bronzeMedalImage->SetActive(medal == 3);
}

// ---- StoryRaceTrophyItem ----

void StoryRaceTrophyItem::Init(int index, const records::RaceEventConfig& event) {
  constexpr const char* kPositions[] = {"1ST", "2ND", "3RD"};
  const float times[] = {event.goldmedaltime(), event.silvermedaltime(), event.bronzemedaltime()};
  const float speeds[] = {event.goldmedalspeed(), event.silvermedalspeed(), event.bronzemedalspeed()};
  trophyIconImage->picture = RaceEventModel::GetTrophyIcon(index + 1);
  switch (static_cast<RaceMode>(event.racemode())) {
    case RaceMode::ChampionShip: conditionText->text = kPositions[index]; break;
    case RaceMode::TimeTrial:
      conditionText->text = framework::TimeDisplayUtils::GetRaceTimeDisplay(times[index]);
      break;
    default: conditionText->text = framework::SpeedUnitUtils::GetCurrentSpeedUnitDisplayFromKPH(speeds[index]); break;
  }
}

}  // namespace gameplay
