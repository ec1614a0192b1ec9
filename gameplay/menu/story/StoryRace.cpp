/*
 * Runs the career map: the events of one chapter with a road through them, the details of the
 * selected event, and the way to the garage to race it. RaceEventModel holds the current chapter
 * and the selected event, and the panel reads both from there, so an event has to be selected
 * before its details are shown. RefreshPanel draws the map and fills the entries, and only then
 * can SuggestNextEvent choose among them. The details and the chapter's summary take turns. The
 * module listens even without a panel, to load the map early.
 */
#include "gameplay/menu/story/StoryRace.hpp"

#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/economy/widgets/CommonBackButton.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"

namespace gameplay {

namespace {

using framework::PanelMessageID;

// Class 0 means that any car may enter; other numbers are named through the enum.
std::string ClassNameOf(const records::RaceEventConfig& event) {
  if (event.vehicleclass() == 0) return "NO LIMIT";
  return std::string(records::NameOf(static_cast<records::VehicleClass>(event.vehicleclass())));
}

// A mode without a case gets an empty text. With no default label, compilers can warn when an
// enumerator is left out.
const char* IntroOf(records::RaceMode mode) {
  switch (mode) {
    case records::RaceMode::TimeTrial: return "Complete the race within the allotted time to achieve success.";
    case records::RaceMode::ChampionShip: return "Finish the race within the top 3 positions to secure your victory.";
    case records::RaceMode::AverageSpeed: return "Maintain the required average speed throughout the race to win.";
    case records::RaceMode::SpeedCamera:
      return "Cross the finish line at or above the specified speed to claim victory.";
  }
  return "";
}

/// What is left to do in a chapter. `chapterButton` is the label of the button that leads to rewards and chapters.
std::string HintOf(int chapterID, const std::string& chapterButton) {
  const RaceEventModel& model = RaceEventModel::Instance();
  if (model.GetChapterProgress(records::RaceEventType::StoryMode, chapterID) < 1) return "Choose an event on the map";
  const std::string done = "All events are done.";
  const std::string press = "\nPress \"" + chapterButton + "\"";
  if (!model.IsChapterRewardClaimed(chapterID)) return done + press + " for your reward.";
  // With chapters 1, 2 and 3, a claimed 2 leads on to 3, while a claimed 3 gets only the first
  // sentence. The list must not be empty here, as back() needs an element.
  const bool isLast = chapterID == model.GetChapterList(records::RaceEventType::StoryMode).back();
  return isLast ? done : done + press + " to go on.";
}

// Handed to the garage as its way back. The panel opens from the scene's callback and not right
// after the call, so the scene comes first.
void FromVehicleListBackToStoryRacePanel() {
  GamePlaySceneSystem::Instance().EnterGamePlayScene(false,
                                                     [] { framework::Send(PanelMessageID::StoryRacePanel_Open); });
}

/// The race itself starts from the garage's list of eligible cars.
void StartEvent() {
  const records::RaceEventConfig* event = RaceEventModel::Instance().CurrentSelectedRaceEventConfig;
  // Nothing is selected, for example when no event was suggested or clicked.
  if (!event) return;
  // SetListType isn't given the event, so the event is stored first; the list is then looked at
  // only after its type is set.
  RaceSceneModel::Instance().SetRaceEventConfig(event);
  VehicleListModel::Instance().SetListType(VehicleListType::SelectVehicle);
  if (!VehicleListModel::Instance().AllConfigList.empty())
    return GarageSceneSystem::Instance().EnterGarageScene({}, FromVehicleListBackToStoryRacePanel);

  // A refusal leaves the player on the map. A purchase leads to the same garage with the same way
  // back, but with another list.
  const auto onAnswer = [](bool purchase) {
    if (!purchase) return;
    VehicleListModel::Instance().SetListType(VehicleListType::AutoShow, true);
    GarageSceneSystem::Instance().EnterGarageScene({}, FromVehicleListBackToStoryRacePanel);
  };
  framework::PopupMessageManager::Instance().ShowDialog(
      "No Eligible Vehicle",
      "You currently do not have the required vehicle to participate in this event. Required vehicle class:\n" +
          ClassNameOf(*event),
      onAnswer, "Purchase Now");
}

/// For a player with keys or a gamepad, who presses Return next.
void FocusOn(const engine::Button& button) {
  // Otherwise the selection stays where it is.
  if (PhysicsDeviceInputManager::Instance().IsNavigating())
    framework::UICanvasManager::Instance().EventSystem()->Select(&button.GetObject());
}

}  // namespace

void StoryRacePanel::Awake() {
  CommonBackButton::Create(*gameObject, "CAREER", [this] {
    Module.ClosePanel({});
    framework::Send(PanelMessageID::MainMenuPanel_Open);
  });
  OnClick(startButton, StartEvent);
  OnClick(selectChapterButton, [] { framework::Send(PanelMessageID::SelectChapterPanel_Open); });
  OnClick(closeDetailButton, [this] { HideEventDetail(); });
  // The details belong to a marker at a fixed place on the map, so they go away once the map
  // moves.
  Connect(mapScrollView->onValueChanged, [this](engine::Vec2) { HideEventDetail(); });
  OnClick(goalsTabButton, [this] { SelectTab(Tab::Goals); });
  OnClick(recordTabButton, [this] { SelectTab(Tab::Record); });
  // Puts the tabs and the details into a known state, whatever the template shows.
  SelectTab(Tab::Goals);
  HideEventDetail();
  CreateChapterItems();
}

void StoryRacePanel::RegisterListener() {
  framework::Listen<&StoryRacePanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
}

// The order matters: the suggestion looks through the entries that the refresh makes and fills.
void StoryRacePanel::Start() {
  RefreshPanel({});
  SuggestNextEvent();
}

// ---- the map ----

void StoryRacePanel::CreateChapterItems() {
  for (const int chapterID : RaceEventModel::Instance().GetChapterList(records::RaceEventType::StoryMode)) {
    const auto item = framework::MakeEntity<StoryRaceChapterItem>(*chapterContent);
    // The size before push_back is the item's index, so the first one gets 0.
    item->Init(static_cast<int>(chapterItems_.size()), chapterID);
    // Each new item goes to the front, so chapters 1, 2 and 3 end up as 3, 2 and 1.
    item->gameObject->SetSiblingIndex(0);  // the career climbs from the bottom
    chapterItems_.push_back(item);
  }
}

/// Highlights the chapter's first new event, unless one of its events is selected already.
void StoryRacePanel::SuggestNextEvent() {
  RaceEventModel& model = RaceEventModel::Instance();
  const StoryRaceEventEntry* next = nullptr;
  for (const auto& entry : entries_) {
    // Entries left over from a chapter with more events are inactive and still hold those events.
    if (!entry->gameObject->IsActiveSelf()) continue;
    const bool isSelected = entry->Event() == model.CurrentSelectedRaceEventConfig;
    // There is no early exit, because a selected event wins over a new one found before it: with
    // entry 1 new and entry 3 selected, the result is 3.
    if (isSelected || (!next && entry->IsNew())) next = entry.Get();
  }
  if (!next) return;
  model.SelectRaceEvent(next->Event());
  FocusOn(next->GetButton());
}

void StoryRacePanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const int chapterID = RaceEventModel::Instance().CurrentChapterID();
  const records::ChapterConfig* chapter = framework::ChapterConfigModel::Instance().GetConfigByID(chapterID);
  // The marker groups are named by the chapter's index, not by its ID.
  const engine::Object* markers =
      chapter ? positionRoot->Find("Chapter" + std::to_string(chapter->chapterindex())) : nullptr;
  // Leaves before anything is changed, so the panel keeps what it showed. Past this line the
  // chapter isn't null either.
  if (!markers) return;
  mapLineImage->picture = RaceEventModel::GetChapterMapLineBackgroundIcon(chapterID);
  chapterText->text = "Chapter " + std::to_string(chapter->chapterindex());
  chapterNameText->text = chapter->chaptername();
  // Needs chapterText to be set already, as the hint quotes it as the label of the button to
  // press.
  RefreshHint();
  for (const auto& item : chapterItems_) item->RefreshDisplay();
  ResetEntry(*markers);
}

void StoryRacePanel::RefreshHint() {
  hintText->text = HintOf(RaceEventModel::Instance().CurrentChapterID(), chapterText->text);
}

void StoryRacePanel::ResetEntry(const engine::Object& markers) {
  const RaceEventList& events = RaceEventModel::Instance().CurrentConfigList;
  // An event needs a marker to stand on: with 7 events and 5 markers, the last 2 events aren't
  // shown.
  const size_t count = std::min(events.size(), markers.Children().size());
  while (entries_.size() < count) entries_.push_back(framework::MakeEntity<StoryRaceEventEntry>(*positionRoot));
  // Entries are reused from chapter to chapter, and the surplus is only hidden.
  for (size_t i = 0; i < entries_.size(); ++i) entries_[i]->gameObject->SetActive(i < count);

  const engine::Vec2 frame = road->GetObject().Get<engine::Element>()->ownSize;
  road->points.clear();
  for (size_t i = 0; i < count; ++i) {
    const engine::Vec2 position = markers.Children()[i]->Get<engine::Element>()->AnchoredPosition();
    // Turns a position measured from the centre, with y upwards, into one from the top left
    // corner, with y downwards. Both parts are divided by the width, which keeps the proportions:
    // in a frame of 1000 by 500, the position (100, 50) becomes (0.6, 0.2). The width must not be
    // 0.
    road->points.push_back({(frame.x / 2 + position.x) / frame.x, (frame.y / 2 - position.y) / frame.x});
    entries_[i]->rectTransform()->SetAnchoredPosition(position);
    // The index is captured rather than a reference into entries_, whose elements may move when it
    // grows.
    entries_[i]->Init(*events[i], WhileAlive([this, i] {
      // The details come from the model's selected event, so this entry's event must be selected
      // before the callback runs.
      ShowEventDetail(*entries_[i]);
      FocusOn(*startButton);
    }));
  }
}

// ---- the selected event ----

void StoryRacePanel::SetDetailShown(bool isShown) {
  // The focus line, the details and the start button show together, and the summary only without
  // them.
  focusLine->GetObject().SetActive(isShown);
  detail->SetActive(isShown);
  startButton->GetObject().SetActive(isShown);
  chapterSummary->SetActive(!isShown);
}

void StoryRacePanel::ShowEventDetail(const StoryRaceEventEntry& entry) {
  // An event must be selected, as the pointer isn't checked. The entry only tells where on the map
  // to put the focus line.
  const records::RaceEventConfig& event = *RaceEventModel::Instance().CurrentSelectedRaceEventConfig;
  const records::LevelMapConfig* track = framework::LevelMapConfigModel::Instance().GetConfigByID(event.levelmapid());
  // Leaves before the details are switched on, so an unknown track changes nothing on the screen.
  if (!track) return;
  SetDetailShown(true);
  focusLine->SetAnchoredPosition(entry.rectTransform()->AnchoredPosition());

  // Gathers the focus line's images and the frame, tab and split line images, so that one loop
  // gives them all the colour of the event's mode.
  std::vector<engine::Image*> tinted = focusLine->GetObject().FindAll<engine::Image>(engine::Search::Children);
  tinted.insert(tinted.end(),
                {outFrameImage.Get(), goalsTabBGImage.Get(), recordTabBGImage.Get(), splitLineImage.Get()});
  for (engine::Image* image : tinted) image->color = ModeColorOf(event);

  const auto icon = RaceEventModel::GetRaceModeIcon(static_cast<records::RaceMode>(event.racemode()));
  // Both tabs are filled now, whichever is open, so SelectTab only has to switch what is visible.
  raceModeIconForGoalsImage->picture = icon;
  raceModeIconForRecordImage->picture = icon;
  trackTitleForGoalsText->text = track->displayname();
  trackTitleForRecordText->text = track->displayname();
  RefreshGoals(event, *track);
  RefreshRecordItems(event);
}

void StoryRacePanel::RefreshGoals(const records::RaceEventConfig& event, const records::LevelMapConfig& track) {
  constexpr int kMedalCount = 3;
  trackBGImage->picture = TrackModel::GetLevelMapPreviewSprite(track);
  eventNameText->text = event.raceeventname();
  // Only counts above 1 take the plural: 1 LAP, 3 LAPS.
  lapCountText->text = std::to_string(event.lapcount()) + (event.lapcount() > 1 ? " LAPS" : " LAP");
  vehicleClassText->text = ClassNameOf(event);
  raceModeIntroText->text = IntroOf(static_cast<records::RaceMode>(event.racemode()));
  // The trophies of the event shown before have to go, or a second event would leave six in the
  // grid.
  framework::DestroyAll(trophyItems_);
  for (int i = 0; i < kMedalCount; ++i)
    trophyItems_.emplace_back(framework::MakeEntity<StoryRaceTrophyItem>(*trophyGrid))->Init(i, event);
}

void StoryRacePanel::RefreshRecordItems(const records::RaceEventConfig& event) {
  constexpr size_t kMaxRecords = 20;
  const std::vector<records::RaceEventInfo> runs = RaceEventModel::Instance().GetRaceRecordList(event.id());
  recordTitleRaceModeText->text = RaceEventModel::IsTimed(event) ? "LAP TIME" : "SPEED";
  noRecordText->SetActive(runs.empty());
  framework::DestroyAll(recordItems_);
  // Of 35 runs the first 20 are listed, in the order the model returns them; the index passed to
  // Init starts at 0.
  for (size_t i = 0; i < std::min(runs.size(), kMaxRecords); ++i)
    recordItems_.emplace_back(framework::MakeEntity<StoryRaceRecordItem>(*recordContent))
        ->Init(static_cast<int>(i), event, runs[i]);
}

// Only shows, hides and dims, so it works before any event was chosen, as in Awake.
void StoryRacePanel::SelectTab(Tab tab) {
  constexpr float kUnselectedAlpha = 0.5f;
  goalsWindow->SetActive(tab == Tab::Goals);
  recordWindow->SetActive(tab == Tab::Record);
  goalsTab->alpha = tab == Tab::Goals ? 1 : kUnselectedAlpha;
  recordTab->alpha = tab == Tab::Record ? 1 : kUnselectedAlpha;
}

// ---- StoryRaceModule ----

void StoryRaceModule::AddListener() {
  framework::Listen<&StoryRaceModule::OnSelectChapterPanelRefresh>(PanelMessageID::SelectChapterPanel_Refresh, this);
  framework::Listen<&StoryRaceModule::PreloadChapterMap>(PanelMessageID::MainMenuPanel_Open, this);
}

/// The map would take several frames to decode and upload when the panel opens.
void StoryRaceModule::PreloadChapterMap() {
  const auto& chapters = framework::ChapterConfigModel::Instance();
  const records::ChapterConfig* chapter = chapters.GetConfigByID(RaceEventModel::Instance().CurrentChapterID());
  // Without a row for the current chapter the first one in the table stands in; an empty table
  // means nothing to load.
  if (!chapter && !chapters.List().empty()) chapter = &*chapters.List().begin();
  if (!chapter) return;
  framework::GameWorld().Get<engine::Ui>().Preload(RaceEventModel::ChapterMapPath(*chapter));
}

void StoryRaceModule::OpenPanel(const framework::MessageParams& parameters) {
  // Set before the panel opens, since the panel reads the current chapter and its events from the
  // model as it starts.
  RaceEventModel::Instance().SetCurrentRaceEventType(records::RaceEventType::StoryMode);
  PanelModule::OpenPanel(parameters);
}

void StoryRaceModule::OnSelectChapterPanelRefresh() {
  // The message can arrive while this panel is closed, as the module listens all the same.
  if (!HasPanel()) return;
  panel->RefreshHint();  // a reward may have been claimed
  // Hidden before the suggestion, which may select another event than the one whose details were
  // open.
  panel->HideEventDetail();
  panel->SuggestNextEvent();
}

}  // namespace gameplay
