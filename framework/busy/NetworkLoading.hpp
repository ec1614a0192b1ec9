#pragma once
#include "engine/ui/Image.hpp"
#include "framework/screens/PanelModule.hpp"
#include "protocol/PBProtocol.pb.h"

namespace framework {

/// The spinner of requests that take long. While it is open but invisible it already blocks input.
class NetworkLoadingPanel : public PanelBase {
 public:
  explicit NetworkLoadingPanel(UIModuleBase& module)
      : PanelBase(module, {.panelLayer = PanelLayer::LoadingLayer, .animationType = PanelAnimationType::FadeOut}) {}
  void SetVisable(bool visible);
  void SetBlockRaycast(bool blocks) { root->hitTest = blocks; }

 private:
  void ShowWaiting(float share);  ///< of a round; in real time, so that it also moves in a pause

  engine::Playing waiting_;
  Bound<engine::Object> dots{this, "Loading/Dots"};
  Bound<engine::CanvasGroup> root{this, "Loading"};
  Bound<engine::Image> blackMaskImage{this, "Loading/BlackMask_Image"}, circleImage{this, "Loading/Circle_Image"};
};

/// Covers the screen while the server is asked: blocks input at once, shows the spinner after 2 s and gives up 10 s
/// later. It doesn't count requests: the first answer ends it. Its times follow the game's, so they stand in a pause.
class NetworkLoadingModule : public PanelModule<NetworkLoadingPanel> {
 public:
  void AddListener() override;
  void OpenPanel(const MessageParams& parameters) override;
  void HidePanel(const MessageParams& parameters) override;
  void ClosePanel(const MessageParams& parameters) override;

  void ShowLoadingImmediately(const MessageParams& parameters);
  void ShowLoadingWithDelay(const MessageParams& parameters);
  void ShowLoadingImmediatelyAndLock();
  void CloseLoadingImmediately(const MessageParams& parameters);
  void CloseLoadingWithDelay(const MessageParams& parameters);
  void UnlockAndCloseLoadingImmediately();

  bool IsLoadingOpened() const { return isLoadingOpened_; }
  bool IsLoadingLocked() const { return isLoadingLocked_; }

 private:
  void Cover(bool visible, bool blocks);
  void Show();
  void Hide();
  void Later(float seconds, bool show);
  void StopPending();

  bool isLoadingOpened_ = false, isLoadingLocked_ = false;
  engine::Running pending_;
};

/// How others ask for it. Commands are those of the request or answer; some never show it, see the module.
class NetworkLoadingManager : public ManagerSingleton<NetworkLoadingManager> {
 public:
  using CommandID = protocol::CommandID;
  void ShowLoadingImmediately(CommandID command);
  void ShowLoadingWithDelay(CommandID command, int seconds = 2);
  void CloseLoadingImmediately(CommandID command);
  void CloseLoadingWithDelay(CommandID command, int seconds = 2);
  void ShowLoadingImmediatelyAndLock();  ///< until it is unlocked, nothing else changes it
  void UnlockAndCloseLoadingImmediately();
};

}  // namespace framework
