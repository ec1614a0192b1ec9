#pragma once
#include <map>
#include <vector>

#include "engine/ui/elements/Sprite.hpp"
#include "framework/registry/Feature.hpp"
#include "records/Enumerations.hpp"
#include "records/PBData.pb.h"
#include "records/Tables.pb.h"

namespace gameplay {

using RaceEventList = std::vector<const records::RaceEventConfig*>;

/// The events of one type, by chapter.
struct RaceEventTypeConfigInfo {
  std::map<int, RaceEventList> chapterConfigListDic;  ///< each in table order
  std::vector<int> ChapterIDList;                     ///< in order of first appearance
};

/// Race events by type and chapter: which one is chosen, which chapters are unlocked, what medal a run earns, and the
/// list of the player's finished runs, which is kept on the device.
class RaceEventModel : public framework::ModelSingleton<RaceEventModel> {
 public:
  using RaceEventType = records::RaceEventType;
  using RaceEventInfo = records::RaceEventInfo;
  using Sprite = engine::Asset<engine::Sprite>;
  static constexpr int kNoMedal = 4;  ///< finished, but slower than bronze

  void OnConfigLoaded() override;

  // ---- chapters ----
  const RaceEventTypeConfigInfo* GetConfigInfo(RaceEventType type) const;
  std::vector<int> GetChapterList(RaceEventType type) const;
  RaceEventList GetConfigList(RaceEventType type, int chapterID) const;
  bool IsChapterLocked(RaceEventType type, int chapterID) const;
  float GetChapterProgress(RaceEventType type, int chapterID) const;  ///< fraction of its events that were finished
  bool IsChapterRewardClaimed(int chapterID) const;

  // ---- the player's choice ----
  void SelectRaceEvent(const records::RaceEventConfig* event);
  void SetCurrentRaceEventType(RaceEventType type);
  void SetChapter(int chapterID);
  int CurrentChapterID() const;  ///< kept in the preferences; 0: none chosen yet

  // ---- results ----
  const RaceEventInfo* GetServerSavedBestLapInfo(int eventID) const;
  bool HasBestLapInfo(int eventID) const { return GetServerSavedBestLapInfo(eventID) != nullptr; }
  int GetBestRank(int eventID) const;  ///< GetMedal of the best run; 0 without one
  /// 1 gold, 2 silver, 3 bronze, above that none; in a championship the finishing position. 0 outside the story.
  static int GetMedal(const records::RaceEventConfig& event, const RaceEventInfo& run);
  static bool IsTimed(const records::RaceEventConfig& event);  ///< its result is a time, not a speed
  static std::string GetResultDisplay(const records::RaceEventConfig& event, const RaceEventInfo& run);
  std::vector<RaceEventInfo> GetRaceRecordList(int eventID) const;  ///< best first, with the server's best run
  std::vector<RaceEventInfo> GetLocalSavedRaceRecordList(int eventID) const;
  void SaveRaceEventInfoToLocal(const RaceEventInfo& run);  ///< once for each sequence ID

  static Sprite GetTrophyIcon(int rank);
  static Sprite GetRaceModeIcon(records::RaceMode mode);
  static Sprite GetChapterMapLineBackgroundIcon(int chapterID);
  static std::string ChapterMapPath(const records::ChapterConfig& chapter);

  const records::RaceEventConfig* CurrentSelectedRaceEventConfig = nullptr;
  RaceEventList CurrentConfigList;  ///< of the current story chapter
  RaceEventType CurrentRaceMode = RaceEventType::StoryMode;

  // The game doesn't use this yet.
  int GetChapterCount(RaceEventType type) const { return static_cast<int>(GetChapterList(type).size()); }

 private:
  std::map<RaceEventType, RaceEventTypeConfigInfo> typeInfos_;
};

/// The preview pictures of the tracks.
class TrackModel : public framework::ModelSingleton<TrackModel> {
 public:
  static engine::Asset<engine::Sprite> GetLevelMapPreviewSprite(const records::LevelMapConfig& track);
};

}  // namespace gameplay
