#pragma once
#include <memory>
#include <string>

#include "framework/bus/MessageParams.hpp"
#include "framework/registry/Feature.hpp"

namespace records {
class PopupPanelConfig;
}

namespace framework {

/// Which of its panel's messages a screen answers.
enum ScreenMessages : unsigned {
  kOpen = 1,
  kHide = 2,
  kClose = 4,
  kRefresh = 8,
  kByQueue = 16,       ///< "_OpenByPopupQueue": one of the popups of a stage
  kWithCallback = 32,  ///< "_OpenWithCloseCallback"
  kBasic = kOpen | kHide | kClose,
  kAll = 63
};

class PanelBase;

/// An entry of the popup queue that opened a screen. Ending it, once, lets the queue go on.
struct PopupPanelInfo {
  explicit PopupPanelInfo(const MessageParams& parameters);
  const records::PopupPanelConfig* CurrentConfig;
  framework::Callback Callback;
  void EndPopup();
};

/// The lasting half of a screen: it listens for the screen's messages and makes, shows and drops the panel. Most
/// screens use PanelModule as it is.
class UIModuleBase : public Feature {
 public:
  /// By the registry, before anything else runs: from here on it answers those of its panel's messages. AddListener is
  /// left for further ones.
  void Introduce(std::string_view screen, unsigned answers);
  std::string name;  ///< "Store", without Module and Panel

  virtual void Update(float /*deltaTime*/) {}
  virtual void FixedUpdate(float /*step*/) {}
  virtual void LateUpdate(float /*deltaTime*/) {}
  virtual void UpdatePerSecond() {}

  virtual void OpenPanel(const MessageParams& parameters) = 0;
  virtual void HidePanel(const MessageParams& parameters) = 0;
  virtual void ClosePanel(const MessageParams& parameters) = 0;
  virtual void RefreshPanel(const MessageParams& parameters) = 0;
  virtual bool CanOpenInPopupQueue() { return true; }
  virtual void OpenPanelByPopupQueue(const MessageParams& parameters);
  virtual void OpenPanelWithCloseCallback(const MessageParams& parameters);
  /// The player closes the panel: the popup queue goes on, the opener's callback runs, the panel closes.
  virtual void OnCloseClick();
  void ExecuteCloseCallback();

  bool IsPanelOpen() const { return isPanelOpen_; }
  /// A panel that isn't opened, to look at: tests compare what it binds with its template.
  virtual std::shared_ptr<PanelBase> MakePanel() = 0;

 protected:
  bool isPanelOpen_ = false;
  Callback closePanelCallback_;
  std::shared_ptr<PopupPanelInfo> popupPanelInfo_;
};

}  // namespace framework
