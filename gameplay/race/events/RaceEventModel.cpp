/*
 * Sorts the race events by type and chapter and answers what the player has unlocked, chosen and
 * achieved in them. OnConfigLoaded builds the index that the chapter queries read, so it has to
 * run before them. Progress and medals rest on the best runs in the player's data, while the list
 * of finished runs is JSON text in the preferences. A new choice of event or chapter is stored
 * first and then announced with StoryRacePanel_Refresh.
 */
#include "gameplay/race/events/RaceEventModel.hpp"

#include <algorithm>

#include "framework/ResourcesManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"
#include "records/Json.hpp"
#include "records/OrderedMap.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

using framework::PreferencesManager;
using records::RaceEventInfo;
using records::RaceMode;

engine::Asset<engine::Sprite> LoadSprite(const std::string& path) {
  return framework::ResourcesManager::Instance().LoadSprite(path);
}

/// Of all events, in the order of finishing.
std::vector<RaceEventInfo> StoredRuns() {
  const std::string text = PreferencesManager::Instance().OfflineRaceEventInfo().value_or("");
  std::vector<RaceEventInfo> runs;
  // With nothing stored yet, the list is empty and no warning is logged.
  if (!text.empty() && !records::FromJson(text, runs)) engine::LogWarning("the stored race records can't be read");
  return runs;
}

// Runs are the same if their sequence IDs match; the other fields are not compared.
bool ContainsRun(const std::vector<RaceEventInfo>& runs, const RaceEventInfo& run) {
  return std::ranges::count(runs, run.sequenceid(), &RaceEventInfo::sequenceid) > 0;
}

/// Smaller is better.
float SortKey(RaceMode mode, const RaceEventInfo& run) {
  switch (mode) {
    case RaceMode::TimeTrial:
    case RaceMode::ChampionShip: return run.raceresulttime();
    // Speeds are negated so that the fastest comes first: 200 becomes -200 and sorts before -180.
    case RaceMode::AverageSpeed: return -run.averagespeed();
    case RaceMode::SpeedCamera: return -run.finishlinespeed();
    default: return static_cast<float>(run.raceresultrank());
  }
}

}  // namespace

void RaceEventModel::OnConfigLoaded() {
  // Without this, a second load would list every event twice. The lists keep pointers to the
  // table's rows, so they must be built anew whenever the table is.
  typeInfos_.clear();
  for (const records::RaceEventConfig& event : framework::RaceEventConfigModel::Instance().List()) {
    RaceEventTypeConfigInfo& info = typeInfos_[static_cast<RaceEventType>(event.raceeventtype())];
    RaceEventList& chapter = info.chapterConfigListDic[event.chapterid()];
    // An empty list means that the chapter has just been created by the lookup, so its ID is noted
    // once. Events from chapters 2, 1, 2 give the IDs 2, 1.
    if (chapter.empty()) info.ChapterIDList.push_back(event.chapterid());
    chapter.push_back(&event);
  }
}

// ---- chapters ----

const RaceEventTypeConfigInfo* RaceEventModel::GetConfigInfo(RaceEventType type) const {
  const auto found = typeInfos_.find(type);
  // The pointer leads into typeInfos_ and holds only until the next OnConfigLoaded.
  if (found != typeInfos_.end()) return &found->second;
  framework::LogUtils::Warning("no events of type", type);
  return nullptr;
}

std::vector<int> RaceEventModel::GetChapterList(RaceEventType type) const {
  const RaceEventTypeConfigInfo* info = GetConfigInfo(type);
  return info ? info->ChapterIDList : std::vector<int>{};
}

RaceEventList RaceEventModel::GetConfigList(RaceEventType type, int chapterID) const {
  const RaceEventTypeConfigInfo* info = GetConfigInfo(type);
  // The result is a copy of the list, though its entries still point to the table. An unknown type
  // logs two warnings, one from GetConfigInfo and one below.
  if (info && info->chapterConfigListDic.contains(chapterID)) return info->chapterConfigListDic.at(chapterID);
  framework::LogUtils::Warning("no events in chapter", chapterID);
  return {};
}

// A chapter opens once all events of the one before it are finished, and that one is found by ID
// minus 1, so the IDs must run without gaps. With 3 of 4 events done in chapter 4, the progress is
// 0.75 and chapter 5 stays locked. Unknown chapters and those without a predecessor are locked,
// except that index 1 is open from the start.
bool RaceEventModel::IsChapterLocked(RaceEventType type, int chapterID) const {
  const auto& chapters = framework::ChapterConfigModel::Instance();
  const records::ChapterConfig* chapter = chapters.GetConfigByID(chapterID);
  if (!chapter) return true;
  if (chapter->chapterindex() == 1) return false;
  return !chapters.GetConfigByID(chapterID - 1) || GetChapterProgress(type, chapterID - 1) < 1;
}

float RaceEventModel::GetChapterProgress(RaceEventType type, int chapterID) const {
  const RaceEventList events = GetConfigList(type, chapterID);
  // An event counts as finished when the player's data holds a best run for it; runs that are only
  // on the device don't count.
  const auto finished =
      std::ranges::count_if(events, [this](const auto* event) { return HasBestLapInfo(event->id()); });
  // A chapter without events has progress 0, which avoids a division by zero and keeps the
  // following chapter locked.
  return events.empty() ? 0 : static_cast<float>(finished) / static_cast<float>(events.size());
}

bool RaceEventModel::IsChapterRewardClaimed(int chapterID) const {
  const auto& claimedIDs = CurrentPlayer().raceeventdata().raceinfomap().claimedrewardchapteridlist();
  return std::ranges::count(claimedIDs, chapterID) > 0;
}

// ---- the player's choice ----

void RaceEventModel::SelectRaceEvent(const records::RaceEventConfig* event) {
  // Choosing the same event again sends no refresh. A null event passes this check, clears the
  // choice and does send one.
  if (event && CurrentSelectedRaceEventConfig && event->id() == CurrentSelectedRaceEventConfig->id()) return;
  CurrentSelectedRaceEventConfig = event;
  framework::Send(framework::PanelMessageID::StoryRacePanel_Refresh);
}

void RaceEventModel::SetCurrentRaceEventType(RaceEventType type) {
  // The type changes even if it has no chapters; the chapter and its list then stay as they were.
  CurrentRaceMode = type;
  const std::vector<int> chapters = GetChapterList(type);
  if (chapters.empty()) return;
  // The stored chapter is kept if this type has it. Otherwise the first one is taken: a stored 0
  // with chapters 1 and 2 gives 1.
  SetChapter(std::ranges::count(chapters, CurrentChapterID()) ? CurrentChapterID() : chapters.front());
}

void RaceEventModel::SetChapter(int chapterID) {
  // The chapter and its list are set before the message goes out, so that whoever handles it reads
  // the new ones.
  PreferencesManager::Instance().SetCurrentChapterID(chapterID);
  CurrentConfigList = GetConfigList(RaceEventType::StoryMode, chapterID);
  framework::Send(framework::PanelMessageID::StoryRacePanel_Refresh);
}

int RaceEventModel::CurrentChapterID() const {
  return PreferencesManager::Instance().CurrentChapterID();
}

// ---- results ----

const RaceEventInfo* RaceEventModel::GetServerSavedBestLapInfo(int eventID) const {
  // The best runs are keyed by event ID. The returned pointer leads into the player's data, so it
  // should not be kept for later.
  const auto* entry = records::Find(CurrentPlayer().raceeventdata().raceinfomap().bestlapinfomap(), eventID);
  return entry ? &entry->value() : nullptr;
}

int RaceEventModel::GetBestRank(int eventID) const {
  const RaceEventInfo* best = GetServerSavedBestLapInfo(eventID);
  const records::RaceEventConfig* event = framework::RaceEventConfigModel::Instance().GetConfigByID(eventID);
  return best && event ? GetMedal(*event, *best) : 0;
}

int RaceEventModel::GetMedal(const records::RaceEventConfig& event, const RaceEventInfo& run) {
  if (static_cast<RaceEventType>(event.raceeventtype()) != RaceEventType::StoryMode) return 0;
  // A championship has no medal limits to meet, so the finishing position is returned as it is,
  // and it can be above 3.
  if (static_cast<RaceMode>(event.racemode()) == RaceMode::ChampionShip) return run.raceresultrank();
  const int medal = static_cast<int>(tables::MedalOf(event, run));
  // MedalOf gives 0 for a run without a medal, but here 0 already means an event outside the
  // story, and GetBestRank uses it for no run at all. So 0 becomes 4, while 2 stays 2.
  return medal == 0 ? kNoMedal : medal;
}

bool RaceEventModel::IsTimed(const records::RaceEventConfig& event) {
  const auto mode = static_cast<RaceMode>(event.racemode());
  // Only the two speed modes are named, so a mode added later counts as timed unless it is listed
  // here.
  return mode != RaceMode::AverageSpeed && mode != RaceMode::SpeedCamera;
}

std::string RaceEventModel::GetResultDisplay(const records::RaceEventConfig& event, const RaceEventInfo& run) {
  if (IsTimed(event)) return framework::TimeDisplayUtils::GetRaceTimeDisplay(run.raceresulttime());
  const bool isAverage = static_cast<RaceMode>(event.racemode()) == RaceMode::AverageSpeed;
  const float speed = isAverage ? run.averagespeed() : run.finishlinespeed();
  return HUDSpeedometerModel::Instance().GetCurrentUnitSpeedDisplay(speed, true);
}

std::vector<RaceEventInfo> RaceEventModel::GetRaceRecordList(int eventID) const {
  std::vector<RaceEventInfo> runs = GetLocalSavedRaceRecordList(eventID);
  const RaceEventInfo* best = GetServerSavedBestLapInfo(eventID);
  // The best run may also be stored on the device, and it must not appear twice.
  if (best && !ContainsRun(runs, *best)) runs.push_back(*best);
  if (const records::RaceEventConfig* event = framework::RaceEventConfigModel::Instance().GetConfigByID(eventID)) {
    const auto mode = static_cast<RaceMode>(event->racemode());
    // Stable sorting leaves equal results in their stored order, with an added server run after
    // them. If the event is not in the table, there is no mode to sort by and the runs stay
    // unsorted.
    std::ranges::stable_sort(runs, {}, [mode](const RaceEventInfo& run) { return SortKey(mode, run); });
  }
  return runs;
}

std::vector<RaceEventInfo> RaceEventModel::GetLocalSavedRaceRecordList(int eventID) const {
  std::vector<RaceEventInfo> runs = StoredRuns();
  std::erase_if(runs, [eventID](const RaceEventInfo& run) { return run.raceeventid() != eventID; });
  return runs;
}

void RaceEventModel::SaveRaceEventInfoToLocal(const RaceEventInfo& run) {
  // The stored text holds the runs of all events and is replaced as a whole, so the full list is
  // loaded here, not the one for a single event.
  std::vector<RaceEventInfo> runs = StoredRuns();
  // Saving the same run again therefore changes nothing.
  if (ContainsRun(runs, run)) return;
  runs.push_back(run);
  PreferencesManager::Instance().SetOfflineRaceEventInfo(records::ToJson(runs));
}

// ---- pictures ----

RaceEventModel::Sprite RaceEventModel::GetTrophyIcon(int rank) {
  // Rank 2 loads "Sprites/TrophyIcon/2", so each rank that is passed in needs a sprite of that
  // number.
  return LoadSprite("Sprites/TrophyIcon/" + std::to_string(rank));
}

RaceEventModel::Sprite RaceEventModel::GetRaceModeIcon(RaceMode mode) {
  // The sprite is found by the name of the enumerator, so renaming a mode means renaming its
  // picture.
  return LoadSprite("Sprites/RaceModeIcon/" + std::string(records::NameOf(mode)));
}

RaceEventModel::Sprite RaceEventModel::GetChapterMapLineBackgroundIcon(int chapterID) {
  const records::ChapterConfig* chapter = framework::ChapterConfigModel::Instance().GetConfigByID(chapterID);
  // An unknown chapter gives a null sprite, which the caller has to expect.
  return chapter ? LoadSprite(ChapterMapPath(*chapter)) : nullptr;
}

std::string RaceEventModel::ChapterMapPath(const records::ChapterConfig& chapter) {
  return "Sprites/ChapterMap/" + chapter.chaptermapsprite();
}

engine::Asset<engine::Sprite> TrackModel::GetLevelMapPreviewSprite(const records::LevelMapConfig& track) {
  // The picture goes by the track's prefab name, so the two must be renamed together.
  return LoadSprite("Sprites/LevelMapPreview/" + track.prefabname());
}

}  // namespace gameplay
