#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelBase.hpp"

namespace framework {

/// The game's UI canvas. It survives scene changes.
class UICanvas : public EntityBase {
 public:
  UICanvas();
  void Awake() override;
};

/// Owns the canvas and its twelve layers, on which it shows, hides and closes panels. Also keeps the navigation stack
/// of the screens before login.
class UICanvasManager : public ManagerSingleton<UICanvasManager> {
 public:
  void Init() override;
  engine::Object& GetPanelLayer(PanelLayer layer) const { return *layers_[static_cast<size_t>(layer)]; }
  engine::EventDispatcher* EventSystem() const { return eventSystem_.Get(); }
  UICanvas* Canvas() const { return uiCanvas_.Get(); }

  /// The open screen or popup that nothing covers; null: none is open. Bars, tips and loading screens don't count.
  std::shared_ptr<PanelBase> FrontPanel() const;

  void OpenPanel(PanelBase& panel);
  void HidePanel(PanelBase& panel);
  void ClosePanel(PanelBase& panel);

  /// Hides the screen on top of the stack and opens the next. The messages are the screen's own.
  void ShowOrderedPanel(std::string_view open, std::string_view hide, std::string_view close);
  void BackToLastPanel();
  void ClearOrderedPanelStack();

  void OnSceneLoadFinish(const MessageParams& parameters);  ///< on tracks the race has its own event dispatcher

  // The game doesn't use these yet.
  void DestoryAllPanels();
  void ThrowOldViewToGarbage();
  void ClearGarbage();
  void SetMultiTouch(bool isEnable);

 private:
  struct SequencePanelInfo {
    std::string OpenPanelMessageID;
    std::string HidePanelMessageID;
    std::string ClosePanelMessageID;
  };
  bool IsListed(const PanelBase& panel) const;

  EntityRef<UICanvas> uiCanvas_;
  engine::Ref<engine::EventDispatcher> eventSystem_;
  std::array<engine::Ref<engine::Object>, NamesOf(PanelLayer{}).size()> layers_;
  std::vector<std::weak_ptr<PanelBase>> normalPanels_;  ///< open and hidden ones
  std::vector<SequencePanelInfo> orderedPanelStack_;
};

/// A second canvas, for in-scene UI; nothing uses its layer yet.
class GameCanvasManager : public ManagerSingleton<GameCanvasManager> {
 public:
  void Init() override;
  engine::Object* GameLayer() const { return gameLayer_.Get(); }

 private:
  engine::Ref<engine::Object> gameLayer_;
};

}  // namespace framework
