#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/elements/CanvasGroup.hpp"
#include "framework/screens/UIModuleBase.hpp"
#include "framework/screens/ViewBase.hpp"

namespace framework {

class PanelAnimation;

/// The canvas layers, back to front. Within a layer the most recently opened panel is on top.
enum class PanelLayer {
  MainLayer = 0,      ///< full-screen backgrounds
  ViewLayer,          ///< full screens
  UpponViewLayer,     ///< screens over a view
  PopupLayer,         ///< rewards and offers
  EffectLayer,        ///< input block, flying rewards
  PropertyLayer,      ///< the currency bar
  GMLayer,            ///< debug panels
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

/// A panel's static configuration.
struct PanelStyle {
  PanelLayer panelLayer = PanelLayer::ViewLayer;
  PanelAnimationType animationType = PanelAnimationType::SlideOut;  ///< opening and closing
  bool needShowPanelSound = true;
  bool needImageMask = false;                 ///< a picture behind the panel
  bool needBlackMask = false;                 ///< darkens what is behind it
  bool needBlurMask = false;                  ///< blurs what is behind it
  bool needDisableMaskRaycastTarget = false;  ///< masks let pointer events through
  bool needSetAudioLowPassEffect = false;
  PanelOrderMode orderMode = PanelOrderMode::Normal;
};

/// The view of a screen; its module is the controller. A closed panel keeps fading out after its module has dropped it,
/// and is freed with its object. Its template has the panel's name; the elements it uses are declared with Bound.
class PanelBase : public ViewBase, public std::enable_shared_from_this<PanelBase> {
 public:
  PanelBase(UIModuleBase& owner, const PanelStyle& ownStyle) : Module(owner), style(ownStyle) {}

  void OpenPanel(const MessageParams& parameters);  ///< the first time, or again after a hide
  void HidePanel(const MessageParams& parameters);
  void ClosePanel(const MessageParams& parameters = {});

  // Hooks. The first open runs BindComponent, Awake, Start and RegisterListener; each open runs OnPanelReadyToOpen.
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
  virtual void CloseWithAnimation(Callback /*closed*/) {}  ///< called by a panel's module, never by the core

  // The game doesn't use this yet.
  virtual void InitPanel() {}

  void DisableAllButton();

  std::string Name() const { return Module.name + "Panel"; }
  std::string PrefabPath() const;
  bool IsPanelInited() const { return isPanelInited_; }         ///< its first open has finished
  bool IsOnCanvas() const { return gameObject && !isClosed_; }  ///< open or hidden

  UIModuleBase& Module;
  const PanelStyle style;
  engine::Ref<engine::CanvasGroup> canvasGroup;
  std::shared_ptr<PanelAnimation> panelAnimation;

 private:
  bool Build();  ///< logs and returns false if the template or a bound element is missing
  void DelayEnableAllButton();
  void AddPanelMask();

  bool isBuilt_ = false;
  bool isPanelInited_ = false;
  bool isClosed_ = false;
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

/// Marker components for templates.
class IgnorePanelCanvasGroup : public engine::Component {  ///< on the root: no CanvasGroup is added
 public:
  FIELDS(IgnorePanelCanvasGroup)
};
class IgnoreFullScreenEdgeGapWindow : public engine::Component {  ///< on a window: no safe-area inset
 public:
  FIELDS(IgnoreFullScreenEdgeGapWindow)
};

}  // namespace framework
