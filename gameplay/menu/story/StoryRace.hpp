#pragma once

#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/Polyline.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/menu/story/StoryRaceItems.hpp"

namespace gameplay {

/// The career: the events of one chapter along a road on its map, and the goals and records of the selected one.
class StoryRacePanel : public framework::PanelBase {
 public:
  explicit StoryRacePanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}) {}
  void Awake() override;
  void Start() override;
  void RegisterListener() override;
  void RefreshPanel(const MessageParams& parameters) override;
  void RefreshHint();
  void HideEventDetail() { SetDetailShown(false); }
  void SuggestNextEvent();

 private:
  enum class Tab { Goals, Record };

  void CreateChapterItems();
  void ResetEntry(const engine::Object& markers);
  void ShowEventDetail(const StoryRaceEventEntry& entry);
  void RefreshGoals(const records::RaceEventConfig& event, const records::LevelMapConfig& track);
  void RefreshRecordItems(const records::RaceEventConfig& event);
  void SetDetailShown(bool isShown);
  void SelectTab(Tab tab);

  std::vector<framework::EntityRef<StoryRaceEventEntry>> entries_;  ///< reused from chapter to chapter
  std::vector<framework::EntityRef<StoryRaceChapterItem>> chapterItems_;
  std::vector<framework::EntityRef<StoryRaceTrophyItem>> trophyItems_;
  std::vector<framework::EntityRef<StoryRaceRecordItem>> recordItems_;

#define MAP "LevelEvent_ScrollView/Viewport/Content/"
#define DETAIL "LeftWindow/RaceEventDetail_Transform"
#define GOALS DETAIL "/GoalsWindow_Transform"
#define RECORDS DETAIL "/RecordWindow_Transform"
  Bound<engine::Button> startButton{this, "BottomWindow/ButtonLayout/Start_Button"};
  Bound<engine::Button> selectChapterButton{this, "RightWindow/ChapterRoot/SelectChapter_Button"};
  Bound<engine::Text> chapterText{this, "RightWindow/ChapterRoot/SelectChapter_Button/Chapter_Text"};
  Bound<engine::Object> chapterContent{
      this, "RightWindow/ChapterIndicator/Chapter_ScrollView/Viewport/ChapterContent_Transform"};
  Bound<engine::Object> chapterSummary{this, "LeftWindow/Chapter_Transform"};
  Bound<engine::Text> chapterNameText{this, "LeftWindow/Chapter_Transform/ChapterName_Text"};
  Bound<engine::Text> hintText{this, "LeftWindow/Chapter_Transform/Hint_Text"};

  Bound<engine::ScrollView> mapScrollView{this, "LevelEvent_ScrollView"};
  Bound<engine::Image> mapLineImage{this, MAP "Background/MapLine_Image"};
  Bound<engine::Button> closeDetailButton{this, MAP "Background/MapLine_Image/CloseDetail_Button"};
  Bound<engine::Polyline> road{this, MAP "Background/Road"};
  Bound<engine::Element> focusLine{this, MAP "Background/FocusLine_Transform"};
  Bound<engine::Object> positionRoot{this, MAP "LevelEventPositionRoot_Transform"};

  Bound<engine::Object> detail{this, DETAIL};
  Bound<engine::Image> outFrameImage{this, DETAIL "/OutFrame_Image"};
  Bound<engine::CanvasGroup> goalsTab{this, DETAIL "/BottomTab/GoalsTab_CanvasGroup"};
  Bound<engine::Button> goalsTabButton{this, DETAIL "/BottomTab/GoalsTab_CanvasGroup/GoalsTab_Button"};
  Bound<engine::Image> goalsTabBGImage{this, DETAIL "/BottomTab/GoalsTab_CanvasGroup/GoalsTab_Button/GoalsTabBG_Image"};
  Bound<engine::CanvasGroup> recordTab{this, DETAIL "/BottomTab/RecordTab_CanvasGroup"};
  Bound<engine::Button> recordTabButton{this, DETAIL "/BottomTab/RecordTab_CanvasGroup/RecordTab_Button"};
  Bound<engine::Image> recordTabBGImage{this,
                                        DETAIL "/BottomTab/RecordTab_CanvasGroup/RecordTab_Button/RecordTabBG_Image"};

  Bound<engine::Object> goalsWindow{this, GOALS};
  Bound<engine::Image> trackBGImage{this, GOALS "/TopInfo_Transform/TrackBG_Image"};
  Bound<engine::Text> eventNameText{this, GOALS "/TopInfo_Transform/EventName_Text"};
  Bound<engine::Text> trackTitleForGoalsText{this,
                                             GOALS "/TopInfo_Transform/HorizontalLayoutGroup/TrackTitleForGoals_Text"};
  Bound<engine::Image> raceModeIconForGoalsImage{
      this, GOALS "/TopInfo_Transform/HorizontalLayoutGroup/Icon/RaceModeIconForGoals_Image"};
  Bound<engine::Text> lapCountText{this, GOALS "/TopInfo_Transform/LapCount_Text"};
  Bound<engine::Image> splitLineImage{this, GOALS "/SplitLine_Image"};
  Bound<engine::Text> vehicleClassText{this,
                                       GOALS "/BottomInfo_VerticalLayoutGroup/VehicleClass/BGImage/VehicleClass_Text"};
  Bound<engine::Text> raceModeIntroText{this, GOALS "/BottomInfo_VerticalLayoutGroup/RaceModeIntro_Text"};
  Bound<engine::Object> trophyGrid{this, GOALS "/BottomInfo_VerticalLayoutGroup/Trophy_GridLayoutGroup"};

  Bound<engine::Object> recordWindow{this, RECORDS};
  Bound<engine::Text> trackTitleForRecordText{this, RECORDS "/HorizontalLayoutGroup/TrackTitleForRecord_Text"};
  Bound<engine::Image> raceModeIconForRecordImage{this,
                                                  RECORDS "/HorizontalLayoutGroup/Icon/RaceModeIconForRecord_Image"};
  Bound<engine::Text> recordTitleRaceModeText{this, RECORDS "/Title/RecordTitleRaceMode_Text"};
  Bound<engine::Object> recordContent{this, RECORDS "/RecordItem_ScrollView/Viewport/RecordItemContent_Transform"};
  Bound<engine::Object> noRecordText{this, RECORDS "/NoRecord_Text"};
#undef MAP
#undef DETAIL
#undef GOALS
#undef RECORDS
};

class StoryRaceModule : public framework::PanelModule<StoryRacePanel> {
 public:
  void AddListener() override;
  void OpenPanel(const framework::MessageParams& parameters) override;

 private:
  void OnSelectChapterPanelRefresh();
  void PreloadChapterMap();
};

}  // namespace gameplay
