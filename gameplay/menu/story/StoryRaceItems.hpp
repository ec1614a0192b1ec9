#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/race/events/RaceEventModel.hpp"

// The cells of the story screen.
namespace gameplay {

engine::Color ModeColorOf(const records::RaceEventConfig& event);

/// An event on the chapter's map: locked, new, or with the stars of its best medal.
class StoryRaceEventEntry : public framework::EntityBase {
 public:
  /// `onOpen` runs after a press has selected the event.
  void Init(const records::RaceEventConfig& event, Callback onOpen);
  bool IsNew() const;  ///< open, but never finished
  const records::RaceEventConfig* Event() const { return event_; }
  engine::Button& GetButton() const { return *entryButton; }

 private:
  bool IsLocked() const;
  void ShowLockTip() const;

  const records::RaceEventConfig* event_ = nullptr;
  Bound<engine::Button> entryButton{this, "Entry_Button"};
  Bound<engine::Image> entryImage{this, "Entry_Button/Entry_Image"};
  Bound<engine::Image> entryOutlineImage{this, "Entry_Button/EntryOutline_Image"};
  Bound<engine::Object> icons{this, "Entry_Button/Icon_Transform"};
  Bound<engine::Object> lockedImage{this, "Entry_Button/Locked_Image"};
  Bound<engine::Object> stars{this, "Entry_Button/StarRoot_Transform"};
  Bound<engine::Object> newBadge{this, "Entry_Button/NewBadge_Transform"};
  Bound<engine::Image> newImage{this, "Entry_Button/NewBadge_Transform/New_Image"};
  Bound<engine::Object> debugRoot{this, "Entry_Button/DebugRoot_Transform"};
  Bound<engine::Text> raceEventIDText{this, "Entry_Button/DebugRoot_Transform/RaceEventID_Text"};
};

/// One step of the indicator that shows how far into the career the current chapter lies. It can't be pressed.
class StoryRaceChapterItem : public framework::EntityBase {
 public:
  void Init(int index, int chapterID);
  void RefreshDisplay();

 private:
  int chapterID_ = 0;
  Bound<engine::Text> chapterText{this, "RootSelect_Button/Chapter_Text"};
  Bound<engine::Object> currentImage{this, "RootSelect_Button/Current_Image"};
};

/// One run in the list of records.
class StoryRaceRecordItem : public framework::EntityBase {
 public:
  void Init(int index, const records::RaceEventConfig& event, const records::RaceEventInfo& run);

 private:
  Bound<engine::Text> indexText{this, "Index_Text"};
  Bound<engine::Text> lapResultText{this, "LapResult/LapResult_Text"};
  Bound<engine::Text> dateText{this, "Date_Text"};
  Bound<engine::Object> goldMedalImage{this, "Trophy/GoldMedal_Image"};
  Bound<engine::Object> silverMedalImage{this, "Trophy/SilverMedal_Image"};
  Bound<engine::Object> bronzeMedalImage{this, "Trophy/BronzeMedal_Image"};
};

/// What one medal of an event asks for.
class StoryRaceTrophyItem : public framework::EntityBase {
 public:
  void Init(int index, const records::RaceEventConfig& event);  ///< 0 is gold

 private:
  Bound<engine::Image> trophyIconImage{this, "TrophyIcon_Image"};
  Bound<engine::Text> conditionText{this, "ConditionBGImage/Condition_Text"};
};

}  // namespace gameplay
