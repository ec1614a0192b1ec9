/*
 * Builds the persistent canvas with one child object per PanelLayer and runs the open, hide and
 * close steps of panels on it. Init must run before anything asks for a layer, since GetPanelLayer
 * indexes the objects made there. OpenPanel adds a panel to a list of weak references and gives it
 * its animation; HidePanel and ClosePanel act on listed panels, and FrontPanel chooses from the
 * same list. A separate stack of message names drives back navigation: it only sends messages and
 * never touches the panel list.
 */
#include "framework/screens/UICanvasManager.hpp"

#include <algorithm>

#include "engine/ui/elements/Screen.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/screens/PanelAnimation.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/ScreenUtils.hpp"
#include "records/Enumerations.hpp"
#include "records/Tables.pb.h"

namespace framework {

UICanvas::UICanvas() : EntityBase(PrefabPathConst::UICanvas) {}

void UICanvas::Awake() {
  gameObject->name = "[UICanvas]";
  gameObject->survivesScenes = true;
  ScreenUtils::AdptiveCanvas(*gameObject);
}

void UICanvasManager::Init() {
  orderedPanelStack_.clear();
  normalPanels_.clear();
  uiCanvas_ = MakeEntity<UICanvas>();
  engine::Object& canvas = *uiCanvas_->gameObject;
  eventSystem_ = canvas.Find<engine::EventDispatcher>(engine::Search::Children, true);
  // The array index is the numeric value of the layer, which GetPanelLayer casts back, so the
  // names must come in the order of the enum values.
  for (size_t i = 0; i < layers_.size(); ++i) layers_[i] = canvas.AddChild(NamesOf(PanelLayer{})[i]);

  const engine::Screen screen = engine::Screen::Of(GameWorld());
  // Converts the strip outside the safe area from pixels to canvas units. On a portrait screen
  // 1080 pixels wide with 90 pixels above the safe area, the offset is 90 / 1080, a twelfth of
  // StandardWidth. Landscape uses the left strip and the height instead.
  const float offset = screen.IsPortrait()
                           ? (screen.size.y - screen.safeArea.Top()) * ScreenConst::StandardWidth / screen.size.x
                           : screen.safeArea.x * ScreenConst::StandardHeight / screen.size.y;
  // Rounds up so that the integer offset is never smaller than the strip: 62.5 becomes 63.
  ScreenConst::FullScreenEdgeOffset = static_cast<int>(std::ceil(offset));
  Listen<&UICanvasManager::OnSceneLoadFinish>(CoreMessageID::SceneLoadFinish, this);
}

void UICanvasManager::OnSceneLoadFinish(const MessageParams& parameters) {
  const auto* scene = parameters.GetData<const records::SceneConfig*>(0);
  // A message without a scene counts as "not a track", so the dispatcher is switched on.
  const bool isRaceTrack = scene && scene->scenetype() == static_cast<int>(records::SceneType::RaceTrack);
  if (eventSystem_) eventSystem_->GetObject().SetActive(!isRaceTrack);
}

bool UICanvasManager::IsListed(const PanelBase& panel) const {
  // An expired entry locks to null and so never equals the address of a real panel.
  return std::any_of(normalPanels_.begin(), normalPanels_.end(),
                     [&](const std::weak_ptr<PanelBase>& listed) { return listed.lock().get() == &panel; });
}

std::shared_ptr<PanelBase> UICanvasManager::FrontPanel() const {
  constexpr PanelLayer kLayers[] = {PanelLayer::ViewLayer, PanelLayer::UpponViewLayer, PanelLayer::PopupLayer,
                                    PanelLayer::DialogLayer};
  const auto depthOf = [](const PanelBase& panel) {
    // Pairs compare the layer first; the sibling index only decides within one layer. Of two
    // ViewLayer panels at indices 2 and 5, the one at 5 is in front.
    return std::pair(panel.style.panelLayer, panel.gameObject->SiblingIndex());
  };
  std::shared_ptr<PanelBase> front;
  for (const std::weak_ptr<PanelBase>& listed : normalPanels_) {
    const std::shared_ptr<PanelBase> panel = listed.lock();
    // Hidden panels stay in the list, so being listed isn't enough. The animation can be
    // dereferenced because OpenPanel, which alone adds entries, also sets it.
    const bool isOpen = panel && panel->IsOnCanvas() && panel->panelAnimation->IsOpen();
    if (!isOpen || std::ranges::find(kLayers, panel->style.panelLayer) == std::end(kLayers)) continue;
    if (!front || depthOf(*panel) > depthOf(*front)) front = panel;
  }
  return front;
}

void UICanvasManager::OpenPanel(PanelBase& panel) {
  // The child count is one past the last index, which asks for the place after all siblings.
  // FrontPanel relies on this to prefer the panel opened last.
  panel.gameObject->SetSiblingIndex(static_cast<int>(panel.gameObject->Parent()->Children().size()));
  std::erase_if(normalPanels_, [](const std::weak_ptr<PanelBase>& listed) { return listed.expired(); });
  // A hidden panel that is opened again is already listed; the check keeps it from being entered
  // twice.
  if (panel.style.orderMode == PanelOrderMode::Normal && !IsListed(panel))
    normalPanels_.push_back(panel.weak_from_this());
  // Created on the first opening and reused when a hidden panel is shown again.
  if (!panel.panelAnimation)
    panel.panelAnimation = std::make_shared<PanelAnimation>(panel, PanelMotion::Of(panel.style.animationType));
  panel.panelAnimation->PlayOpen();
  if (panel.style.needSetAudioLowPassEffect) CameraManager::Instance().SetLowPassEffect();
}

// Leaves the panel in the list, so that a later OpenPanel or ClosePanel still finds it.
void UICanvasManager::HidePanel(PanelBase& panel) {
  if (!IsListed(panel)) return LogUtils::Warning(panel.Name(), " isn't open");
  panel.panelAnimation->PlayClose(false);
}

void UICanvasManager::ClosePanel(PanelBase& panel) {
  if (IsListed(panel)) {
    panel.panelAnimation->PlayClose(true);
    std::erase_if(normalPanels_, [&](const std::weak_ptr<PanelBase>& listed) { return listed.lock().get() == &panel; });
  } else {
    LogUtils::Warning("ClosePanel not execute, normalPanels not contains panel");
    // It closed itself before it was shown.
    if (!panel.panelAnimation && panel.gameObject) GameWorld().Destroy(*panel.gameObject);
  }
  // A view's memory lasts until the end of the frame, so style can still be read after its object
  // was destroyed above.
  if (panel.style.needSetAudioLowPassEffect) CameraManager::Instance().RemoveLowPassEffect();
}

// Showing A and then B sends A's hide message and B's open message, and leaves A and B on the
// stack. BackToLastPanel then sends B's close message and A's open message.
void UICanvasManager::ShowOrderedPanel(std::string_view open, std::string_view hide, std::string_view close) {
  // Sends a copy, because a handler may change the stack and so free the string inside it.
  if (!orderedPanelStack_.empty()) Send(std::string(orderedPanelStack_.back().HidePanelMessageID));
  orderedPanelStack_.push_back({std::string(open), std::string(hide), std::string(close)});
  Send(open);
}

void UICanvasManager::BackToLastPanel() {
  if (orderedPanelStack_.empty()) return;
  // Copied and popped before sending, so a handler that navigates again sees the stack without the
  // screen being left.
  const SequencePanelInfo left = orderedPanelStack_.back();
  orderedPanelStack_.pop_back();
  Send(left.ClosePanelMessageID);
  if (!orderedPanelStack_.empty()) Send(std::string(orderedPanelStack_.back().OpenPanelMessageID));
}

// Only forgets the history. It sends no messages, so open screens stay as they are.
void UICanvasManager::ClearOrderedPanelStack() {
  if (orderedPanelStack_.empty()) return;
  LogUtils::Info("success");
  orderedPanelStack_.clear();
}

void UICanvasManager::DestoryAllPanels() {
  for (const std::weak_ptr<PanelBase>& listed : normalPanels_)
    if (const std::shared_ptr<PanelBase> panel = listed.lock(); panel && panel->gameObject)
      GameWorld().Destroy(*panel->gameObject, true);
}

void UICanvasManager::ThrowOldViewToGarbage() {
  LogUtils::Plain("[UICanvasManager] ThrowOldViewToGarbage() 移动旧面板到垃圾桶");
  // Reads the front child afresh each time, since moving it changes the list being walked. Layers
  // not named here, such as PopupLayer and LoadingLayer, keep their panels.
  for (const PanelLayer layer : {PanelLayer::MainLayer, PanelLayer::ViewLayer, PanelLayer::UpponViewLayer,
                                 PanelLayer::DialogLayer, PanelLayer::TipLayer, PanelLayer::EffectLayer})
    while (!GetPanelLayer(layer).Children().empty())
      GetPanelLayer(layer).Children().front()->SetParent(&GetPanelLayer(PanelLayer::garbage), engine::Keep::Local);
}

void UICanvasManager::ClearGarbage() {
  LogUtils::Plain("[UICanvasManager] ClearGarbage() 倾倒垃圾桶");
  // The loop depends on Destroy taking the child out of the layer's list at once.
  while (!GetPanelLayer(PanelLayer::garbage).Children().empty())
    GameWorld().Destroy(*GetPanelLayer(PanelLayer::garbage).Children().front());
}

void UICanvasManager::SetMultiTouch(bool isEnable) {
  LogUtils::Info("isEnable: ", isEnable);
  if (eventSystem_) eventSystem_->severalPointers = isEnable;
}

void GameCanvasManager::Init() {
  // A repeated Init keeps the existing canvas instead of adding a second one.
  if (gameLayer_) return;
  const auto original = ResourcesManager::Instance().Load(PrefabPathConst::GameCanvas);
  // Without the prefab the layer stays unset and GameLayer returns null; a later Init tries again.
  if (!original) return;
  engine::Object& canvas = GameWorld().Copy(original->Root());
  canvas.name = "GameCanvas";
  canvas.survivesScenes = true;
  gameLayer_ = canvas.Find("GameLayer");
}

}  // namespace framework
