#pragma once
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

/// An invisible full-screen overlay that swallows input during screen transitions.
class BlockUIInputPanel : public PanelBase {
 public:
  explicit BlockUIInputPanel(UIModuleBase& module) : PanelBase(module, {.panelLayer = PanelLayer::EffectLayer}) {}

 private:
  Bound<engine::Button> fullScreenButton{this, "FullScreen_Button"};
  Bound<engine::Image> blockImage{this, "Block_Image"};
};

class BlockUIInputModule : public PanelModule<BlockUIInputPanel> {};

/// Reference-counts the input block: the overlay is hidden when the count returns to zero.
class BlockUIInputManager : public ManagerSingleton<BlockUIInputManager> {
 public:
  void DisableUIInputWithDuration(float seconds, Callback finish = {});  ///< real time
  void EnableUIInput();
  int CallCount() const { return callCount_; }

  // The game doesn't use these yet.
  void DisableUIInput(Callback clickCallBack = {});
  void ExecuteClickCallback();

 private:
  int callCount_ = 0;
  Callback clickCallBack_;
};

}  // namespace framework
