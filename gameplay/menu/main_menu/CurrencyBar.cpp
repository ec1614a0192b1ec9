/*
 * Runs the bar with the player's cash, coins and level, and its shortcuts to the store, friends
 * and mail. Amounts arrive by message: one sets the previous value, one the current, and a refresh
 * then shows the change at once or counts up to it. The module decides whether the bar is open by
 * counting close requests, so that several screens can hide it independently.
 */
#include "gameplay/menu/main_menu/CurrencyBar.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/constants/GameConst.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/items/LevelModel.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/economy/widgets/CommonHeadItem.hpp"

namespace gameplay {

using framework::GamePlayMessageID;
using framework::PanelMessageID;
using records::PropertyType;

// ---- PropertyPanel ----

void PropertyPanel::Awake() {
  constexpr float kHeadScale = 0.5f;
  OnClick(storeButton, [] { framework::Send(PanelMessageID::StorePanel_Open); });
  OnClick(propertyButton, [] { framework::Send(PanelMessageID::StorePanel_Open); });
  OnClick(friendButton, [] { framework::Send(PanelMessageID::FriendPanel_Open); });
  OnClick(mailButton, [] { framework::Send(PanelMessageID::MailPanel_Open); });
  for (const PropertyType type : {records::Cash, records::Coin, records::Experience}) {
    // Creates the counter too. CounterOf later ignores types without one, so this list decides
    // which properties the bar follows.
    counters_[type].current = PropertyManager::Instance().GetLatestPropertyAmount(type);
    RefreshProperty(type, false);
  }
  coinText->color = framework::ColorConst::CoinTextColor;
  CommonHeadItemManager::Instance().CreateHeadItem(*headAnchor, CurrentPlayer().id(), kHeadScale);
}

/// The bar lies in front of popups, so that rewards can be seen to arrive. It takes no presses there: what it opens
/// would lie behind the popup.
void PropertyPanel::Update(float) {
  const std::shared_ptr<PanelBase> front = framework::UICanvasManager::Instance().FrontPanel();
  const bool isPopup =
      front && (front->style.panelLayer == framework::PanelLayer::PopupLayer || front->style.needBlackMask);
  window->hitTest = !isPopup;
}

void PropertyPanel::RegisterListener() {
  // Senders set the values before asking for a refresh, as the refresh messages supply only the
  // type and the amounts come from the counter.
  framework::Listen<&PropertyPanel::OnSetPrevious>(GamePlayMessageID::SetPreviousProperty, this);
  framework::Listen<&PropertyPanel::OnSetCurrent>(GamePlayMessageID::SetCurrentProperty, this);
  framework::Listen<&PropertyPanel::OnRefresh>(GamePlayMessageID::RefreshProperty, this);
  framework::Listen<&PropertyPanel::OnRefreshWithAnimation>(GamePlayMessageID::RefreshPropertyWithAnimation, this);
}

void PropertyPanel::RefreshPanel(const MessageParams&) {
  using records::ModuleEntryType;
  const framework::UIModuleManager& screens = framework::UIModuleManager::Instance();
  const ModuleEntryModel& entries = ModuleEntryModel::Instance();
  const bool hidesStore = screens.IsUIModuleOpened<StoreModule>() || screens.IsUIModuleOpened<CheckInModule>();
  const bool showsStore = !hidesStore && entries.IsModuleEntryOpen(ModuleEntryType::Store);
  storeButton->GetObject().SetActive(showsStore);
  storeButton->GetObject().Parent()->SetActive(showsStore);  // or it would leave a gap in the row
  friendButton->GetObject().SetActive(entries.IsModuleEntryOpen(ModuleEntryType::Friend));
  mailButton->GetObject().SetActive(entries.IsModuleEntryOpen(ModuleEntryType::Mail));
  // Takes the experience straight from the player's data, past its counter; cash and coins are
  // left alone here.
  RefreshValueDisplay(records::Experience, CurrentPlayer().basicdata().experience());
}

/// Null for the currencies that the bar doesn't show.
PropertyPanel::Counter* PropertyPanel::CounterOf(const MessageParams& parameters) {
  // Uses find, because the index operator would add a counter for a currency the bar doesn't show.
  // The first parameter is the type; the setters read the amount from the second.
  const auto found = counters_.find(parameters.GetData<PropertyType>(0));
  return found == counters_.end() ? nullptr : &found->second;
}

void PropertyPanel::OnSetPrevious(const MessageParams& parameters) {
  if (Counter* counter = CounterOf(parameters)) counter->previous = parameters.GetData<int64_t>(1);
}

void PropertyPanel::OnSetCurrent(const MessageParams& parameters) {
  if (Counter* counter = CounterOf(parameters)) counter->current = parameters.GetData<int64_t>(1);
}

void PropertyPanel::OnRefresh(const MessageParams& parameters) {
  if (CounterOf(parameters)) RefreshProperty(parameters.GetData<PropertyType>(0), false);
}

void PropertyPanel::OnRefreshWithAnimation(const MessageParams& parameters) {
  if (CounterOf(parameters)) RefreshProperty(parameters.GetData<PropertyType>(0), true);
}

void PropertyPanel::RefreshProperty(PropertyType type, bool animated) {
  constexpr float kCountUpTime = 0.6f;  // s
  // Throws for a type without a counter, so the message handlers check CounterOf first.
  Counter& counter = counters_.at(type);
  // Moves previous up to current, so each change is played once. With 100 before and 250 now, the
  // first animated refresh counts from 100 to 250; a repeated one finds 250 on both sides and lets
  // the running count go on.
  const int64_t from = std::exchange(counter.previous, counter.current);
  if (animated && from == counter.current && counter.countUp) return;  // it is already on its way there
  // An older count would otherwise go on writing to the same label as the new one.
  framework::GameWorld().Get<engine::Tweens>().Stop(counter.countUp);
  if (!animated || from == counter.current) return RefreshValueDisplay(type, counter.current);
  counter.countUp = Play(engine::Count(from, counter.current, kCountUpTime,
                                       [this, type](int64_t value) { RefreshValueDisplay(type, value); }));
}

void PropertyPanel::RefreshValueDisplay(PropertyType type, int64_t value) {
  if (type != records::Experience) {
    // Only coins and cash get here, since those two and experience are the only types with a
    // counter.
    engine::Text& label = type == records::Coin ? *coinText : *cashText;
    label.text = framework::NumberUtils::GetPropertyDisplayNumber(value);
    return;
  }
  LevelModel& levels = LevelModel::Instance();
  // Level, text and bar all derive from the same total, so during a count they climb together, and
  // the level changes as the total passes its threshold.
  levelText->text = "Lv." + std::to_string(levels.GetLevelByExperience(value));
  experienceText->text = levels.GetLevelExpDisplay(value);
  levelFill->fillAmount = levels.GetLevelFill(value);
}

// ---- PropertyModule ----

void PropertyModule::AddListener() {
  // The count of close requests lives in the module, not the scene, so closes whose matching opens
  // never came would otherwise carry over into the next scene.
  framework::Listen<&PropertyModule::ResetCloseRequests>(framework::CoreMessageID::SceneExit, this);
}

void PropertyModule::OpenPanel(const framework::MessageParams& parameters) {
  // Each open cancels one close. After two closes the first open brings the count to 1 and the bar
  // stays shut; the second brings it to 0 and opens it. An open without a close stays at 0. On the
  // race track the count still falls, but the bar doesn't open.
  closeRequestCount_ = std::max(closeRequestCount_ - 1, 0);
  if (closeRequestCount_ > 0 || framework::AppSceneManager::Instance().IsInRaceTrack()) return;
  PanelModule::OpenPanel(parameters);
}

void PropertyModule::ClosePanel(const framework::MessageParams& parameters) {
  // Counted even if the bar is already closed, so each screen that closes it has to ask for it
  // again.
  ++closeRequestCount_;
  PanelModule::ClosePanel(parameters);
}

}  // namespace gameplay
