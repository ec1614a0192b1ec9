#include "framework/screens/PanelBase.hpp"

#include "engine/objects/Templates.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/sound/AudioManager.hpp"

namespace framework {

namespace {

constexpr float kButtonDelay = 0.3f;  // s after opening, so that the press that opened a panel can't hit it

}  // namespace

std::string PanelBase::PrefabPath() const {
  const bool keepsItsName = Module.name == "CurcuitRace" || Module.name == "DragRace";
  return "Prefabs/UIModule/" + (keepsItsName ? Name() : Module.name) + "/" + Name();
}

void PanelBase::CreateGameObject() {
  const engine::Asset<engine::Template> original = ResourcesManager::Instance().Load(PrefabPath());
  if (!original) throw std::runtime_error("there is no template " + PrefabPath());
  engine::Object& layer = UICanvasManager::Instance().GetPanelLayer(style.panelLayer);
  engine::Object& root = GameWorld().Copy(original->Root(), &layer);
  root.name = Name();
  gameObject = root;
  canvasGroup = root.Get<engine::CanvasGroup>();
  if (!canvasGroup && !root.Get<IgnorePanelCanvasGroup>()) canvasGroup = root.Add<engine::CanvasGroup>();
  root.Add<PanelRoot>().panel = shared_from_this();
}

void PanelBase::OpenPanel(const MessageParams& parameters) {
  if (!isPanelInited_) {
    if (!gameObject) CreateGameObject();
    BindComponent();
    Awake();
    Start();
    RegisterListener();
    if (style.needShowPanelSound) AudioManager::Instance().PlaySound(AudioPathConst::ShowPanel);
  }
  UICanvasManager::Instance().OpenPanel(*this);
  if (!isPanelInited_) {
    if (style.needImageMask) AddPanelMask();
    DelayEnableAllButton();
  }
  isPanelInited_ = true;
  OnPanelReadyToOpen(parameters);
}

void PanelBase::HidePanel(const MessageParams& parameters) {
  UICanvasManager::Instance().HidePanel(*this);
  OnPanelHide(parameters);
}

void PanelBase::ClosePanel(const MessageParams& parameters) {
  if (!gameObject) return;
  if (style.needShowPanelSound) AudioManager::Instance().PlaySound(AudioPathConst::ClosePanel);
  OnPanelReadyToClose(parameters);
  KillAllTweens();
  DisableAllButton();
  UnRegisterListener();
  Destroy();
  UICanvasManager::Instance().ClosePanel(*this);
}

void PanelBase::AddPanelMask() {
  const engine::Asset<engine::Template> mask = ResourcesManager::Instance().Load("Prefabs/Common/UIMask/ImageMask");
  if (mask) GameWorld().Copy(mask->Root(), gameObject.Get()).SetSiblingIndex(0);
}

engine::Playing PanelBase::Play(const engine::Tween& tween) {
  std::erase_if(tweenList_, [](const engine::Playing& old) { return !old; });
  tweenList_.push_back(GameWorld().Get<engine::Tweens>().Play(tween, gameObject));
  return tweenList_.back();
}

engine::Playing PanelBase::DelayCall(float seconds, Callback call) {
  return Play(engine::Tween().Wait(seconds).Then(std::move(call)));
}

void PanelBase::KillAllTweens() {
  for (const engine::Playing& tween : tweenList_) GameWorld().Get<engine::Tweens>().Stop(tween);
  tweenList_.clear();
}

void PanelBase::DisableAllButton() {
  for (const engine::Ref<engine::Button>& button : buttonList_)
    if (button) button->SetInteractable(false);
}

void PanelBase::DelayEnableAllButton() {
  for (engine::Button* button : gameObject->FindAll<engine::Button>(engine::Search::Parents))
    buttonList_.emplace_back(*button);
  DisableAllButton();
  DelayCall(kButtonDelay, [this] {
    for (const engine::Ref<engine::Button>& button : buttonList_)
      if (button) button->SetInteractable(true);
  });
}

}  // namespace framework
