#pragma once
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/PanelModule.hpp"
#include "protocol/PBProtocol.pb.h"

namespace framework {

/// The spinner for slow requests. It blocks input even while it is still invisible.
class NetworkLoadingPanel : public PanelBase {
 public:
  explicit NetworkLoadingPanel(UIModuleBase& module)
      : PanelBase(module, {.panelLayer = PanelLayer::LoadingLayer, .animationType = PanelAnimationType::FadeOut}) {}
  void SetVisable(bool visible);
  void SetBlockRaycast(bool blocks) { root->hitTest = blocks; }

 private:
  void Animate(float fraction);  ///< of one revolution; in real time, so it runs while paused

  engine::Playing spinTween_;
  Bound<engine::Object> dots{this, "Loading/Dots"};
  Bound<engine::CanvasGroup> root{this, "Loading"};
  Bound<engine::Image> blackMaskImage{this, "Loading/BlackMask_Image"};
  Bound<engine::Image> circleImage{this, "Loading/Circle_Image"};
};

/// The busy indicator for server requests: blocks input at once, shows the spinner after 2 s and times out 10 s later.
/// It doesn't count requests: the first response ends it. Its timers use game time, so they stop while paused.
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
  void SetOverlay(bool visible, bool blocks);
  void Show();
  void Hide();
  void Schedule(float seconds, bool show);
  void StopPending();

  bool isLoadingOpened_ = false;
  bool isLoadingLocked_ = false;
  engine::Running pending_;
};

/// The busy indicator's public interface. The command is that of the request or response; some never show it.
class NetworkLoadingManager : public ManagerSingleton<NetworkLoadingManager> {
 public:
  using CommandID = protocol::CommandID;
  void ShowLoadingImmediately(CommandID command);
  void ShowLoadingWithDelay(CommandID command, int seconds = 2);
  void CloseLoadingImmediately(CommandID command);
  void ShowLoadingImmediatelyAndLock();  ///< all other calls are ignored until it is unlocked
  void UnlockAndCloseLoadingImmediately();

  // The game doesn't use this yet.
  void CloseLoadingWithDelay(CommandID command, int seconds = 2);
};

}  // namespace framework
