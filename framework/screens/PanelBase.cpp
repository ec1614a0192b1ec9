/*
 * Runs a panel through opening, hiding and closing. The first open copies the template, binds the
 * elements and runs the creation hooks; later opens only show the panel again and call
 * OnPanelReadyToOpen. Closing runs the teardown hooks, ends the panel's lifetime component and
 * leaves the object itself to UICanvasManager.
 */
#include "framework/screens/PanelBase.hpp"

#include "engine/objects/Templates.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/sound/AudioManager.hpp"

namespace framework {

namespace {

constexpr float kButtonDelay = 0.3f;  // s after opening, so that the press that opened a panel can't hit it

}  // namespace

std::string PanelBase::PrefabPath() const {
  return PrefabPathConst::OfView(Module.name + "Panel");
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
  AddButtonEffects(root);
}

bool PanelBase::Build() {
  try {
    if (!gameObject) CreateGameObject();
    // The object shares ownership, so the panel survives its module letting go. shared_from_this
    // requires that a shared_ptr already holds the panel.
    gameObject->Add<PanelRoot>().panel = shared_from_this();
    TieLifetimeTo(gameObject->Add<PanelLifetime>());
    Bind(*gameObject);
    return true;
  } catch (const std::runtime_error& error) {
    engine::LogError(error.what());
    if (gameObject) GameWorld().Destroy(*gameObject);
    return false;
  }
}

void PanelBase::OpenPanel(const MessageParams& parameters) {
  // Set before building, so a failed build isn't tried again: later opens stop at the IsOnCanvas
  // test.
  const bool isFirst = !std::exchange(isBuilt_, true);
  if (isFirst) {
    if (!Build()) return;
    BindComponent();
    Awake();
    Start();
    RegisterListener();
  }
  // One of the creation hooks may have closed the panel already.
  if (!IsOnCanvas()) return;
  if (isFirst && style.needShowPanelSound) AudioManager::Instance().PlaySound(AudioPathConst::ShowPanel);
  UICanvasManager::Instance().OpenPanel(*this);
  if (isFirst && style.needImageMask) AddPanelMask();
  if (isFirst) DelayEnableAllButton();
  OnPanelReadyToOpen(parameters);
  isPanelInited_ = true;
}

void PanelBase::HidePanel(const MessageParams& parameters) {
  UICanvasManager::Instance().HidePanel(*this);
  OnPanelHide(parameters);
}

void PanelBase::ClosePanel(const MessageParams& parameters) {
  if (!IsOnCanvas()) return;
  // Set before the hooks run, so a nested ClosePanel returns at the check above.
  isClosed_ = true;
  if (style.needShowPanelSound) AudioManager::Instance().PlaySound(AudioPathConst::ClosePanel);
  OnPanelReadyToClose(parameters);
  KillAllTweens();
  DisableAllButton();
  UnRegisterListener();
  Destroy();
  // Removed while the object still exists, so the closing animation can go on but pending
  // callbacks, such as the delayed enabling of buttons, end here.
  if (engine::Component* lifetime = LifetimeComponent()) gameObject->Remove(*lifetime);
  UICanvasManager::Instance().ClosePanel(*this);
}

void PanelBase::AddPanelMask() {
  const engine::Asset<engine::Template> mask = ResourcesManager::Instance().Load(PrefabPathConst::ImageMask);
  if (mask) GameWorld().Copy(mask->Root(), gameObject.Get()).SetSiblingIndex(0);
}

void PanelBase::DisableAllButton() {
  for (const engine::Ref<engine::Button>& button : buttonList_)
    if (button) button->SetInteractable(false);
}

void PanelBase::DelayEnableAllButton() {
  // Runs after the creation hooks, so buttons made in Awake or Start can be found. Those made in
  // OnPanelReadyToOpen come too late for the list, and neither the delay nor DisableAllButton
  // affects them.
  for (engine::Button* button : gameObject->FindAll<engine::Button>(engine::Search::Parents))
    buttonList_.emplace_back(*button);
  DisableAllButton();
  DelayCall(kButtonDelay, [this] {
    for (const engine::Ref<engine::Button>& button : buttonList_)
      if (button) button->SetInteractable(true);
  });
}

}  // namespace framework
