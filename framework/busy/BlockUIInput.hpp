#pragma once
#include "engine/ui/Image.hpp"
#include "framework/screens/PanelModule.hpp"

namespace framework {

/// Covers the screens while they change, so that the player can't press what is on its way.
class BlockUIInputPanel : public PanelBase {
 public:
  explicit BlockUIInputPanel(UIModuleBase& module) : PanelBase(module, {.panelLayer = PanelLayer::EffectLayer}) {}

 private:
  Bound<engine::Button> fullScreenButton{this, "FullScreen_Button"};
  Bound<engine::Image> blockImage{this, "Block_Image"};
};

class BlockUIInputModule : public PanelModule<BlockUIInputPanel> {};

/// Counts who blocks: the cover goes when the last one lets go.
class BlockUIInputManager : public ManagerSingleton<BlockUIInputManager> {
 public:
  void DisableUIInput(Callback clickCallBack = {});
  void DisableUIInputWithDuration(float seconds, Callback finish = {});  ///< real time
  void EnableUIInput();
  void ExecuteClickCallback();
  int CallCount() const { return callCount_; }

 private:
  int callCount_ = 0;
  Callback clickCallBack_;
};

}  // namespace framework
