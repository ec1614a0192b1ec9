#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/CanvasGroup.hpp"
#include "framework/screens/UIModuleBase.hpp"
#include "framework/screens/ViewBase.hpp"

namespace framework {

class PanelAnimation;

/// The layers of the canvas, from back to front. Within one the panel that was opened last lies on top.
enum class PanelLayer {
  MainLayer = 0,      ///< full-screen backgrounds
  ViewLayer,          ///< full screens
  UpponViewLayer,     ///< screens over a view
  PopupLayer,         ///< rewards and offers
  EffectLayer,        ///< input block, flying rewards
  PropertyLayer,      ///< the currency bar
  GMLayer,            ///< developers' panels
  DialogLayer,        ///< warnings and dialogs
  TipLayer,           ///< tips and notifications
  LoadingLayer,       ///< busy indicator, loading screen
  ServerMaintenance,  ///< its countdown
  garbage             ///< what ThrowOldViewToGarbage moved away
};
constexpr auto NamesOf(PanelLayer) {
  return std::to_array<const char*>({"MainLayer", "ViewLayer", "UpponViewLayer", "PopupLayer", "EffectLayer",
                                     "PropertyLayer", "GMLayer", "DialogLayer", "TipLayer", "LoadingLayer",
                                     "ServerMaintenance", "garbage"});
}

enum class PanelAnimationType { None = 0, ZoomOut, SlideOut, FadeOut };
enum class PanelOrderMode { Normal = 0, Order };

/// What a screen says of itself.
struct PanelStyle {
  PanelLayer panelLayer = PanelLayer::ViewLayer;
  PanelAnimationType animationType = PanelAnimationType::SlideOut;  ///< opening and closing
  bool needShowPanelSound = true;
  bool needImageMask = false, needBlackMask = false, needBlurMask = false;  ///< behind the panel
  bool needDisableMaskRaycastTarget = false;                                ///< masks let presses through
  bool needSetAudioLowPassEffect = false;
  PanelOrderMode orderMode = PanelOrderMode::Normal;
};

/// The visible half of a screen. It lives as long as its object on the canvas: a panel that closes still fades, while
/// its module has already dropped it. Its template is named like it; elements that it uses are declared with Bound.
class PanelBase : public ViewBase, public std::enable_shared_from_this<PanelBase> {
 public:
  PanelBase(UIModuleBase& owner, const PanelStyle& ownStyle) : Module(owner), style(ownStyle) {}

  void OpenPanel(const MessageParams& parameters);  ///< the first time, or again after a hide
  void HidePanel(const MessageParams& parameters);
  void ClosePanel(const MessageParams& parameters = {});

  // What panels fill. At the first open: BindComponent, Awake, Start, RegisterListener; at each: OnPanelReadyToOpen.
  virtual void CreateGameObject();
  virtual void BindComponent() {}  ///< for what can't be declared with Bound
  virtual void Awake() {}
  virtual void Start() {}
  virtual void RegisterListener() {}
  virtual void OnPanelReadyToOpen(const MessageParams& /*parameters*/) {}
  virtual void OnPanelHide(const MessageParams& /*parameters*/) {}
  virtual void OnPanelReadyToClose(const MessageParams& /*parameters*/) {}
  virtual void UnRegisterListener() { UnlistenAll(*this); }
  virtual void Destroy() {}
  virtual void Update(float /*deltaTime*/) {}
  virtual void UpdatePerSecond() {}
  virtual void RefreshPanel(const MessageParams& /*parameters*/) {}
  // The core never calls these two; panels and their modules do.
  virtual void InitPanel() {}
  virtual void CloseWithAnimation(Callback /*closed*/) {}

  void DisableAllButton();

  std::string Name() const { return Module.name + "Panel"; }
  std::string PrefabPath() const;
  bool IsPanelInited() const { return isPanelInited_; }         ///< its first opening is over
  bool IsOnCanvas() const { return gameObject && !isClosed_; }  ///< open or hidden

  UIModuleBase& Module;
  const PanelStyle style;
  engine::Ref<engine::CanvasGroup> canvasGroup;
  std::shared_ptr<PanelAnimation> panelAnimation;

 private:
  bool Build();  ///< false, with an error in the log, when its template is missing or lacks what it binds
  void DelayEnableAllButton();
  void AddPanelMask();

  bool isBuilt_ = false, isPanelInited_ = false, isClosed_ = false;
  std::vector<engine::Ref<engine::Button>> buttonList_;
};

/// Owns a panel on behalf of its object. The panel is freed with this component, after the last hooks of all children.
class PanelRoot : public engine::Component {
 public:
  FIELDS(PanelRoot)
  std::shared_ptr<PanelBase> panel;
};

/// On a panel's root until the panel closes; the owner of its callbacks and coroutines.
class PanelLifetime : public engine::Component {
 public:
  FIELDS(PanelLifetime)
};

/// Marks for templates.
class IgnorePanelCanvasGroup : public engine::Component {  ///< on the root: no opacity group is added
 public:
  FIELDS(IgnorePanelCanvasGroup)
};
class IgnoreFullScreenEdgeGapWindow : public engine::Component {  ///< on a window: wide screens don't inset it
 public:
  FIELDS(IgnoreFullScreenEdgeGapWindow)
};

}  // namespace framework
