#pragma once
#include <memory>
#include <string>

#include "framework/bus/MessageParams.hpp"
#include "framework/registry/Feature.hpp"

namespace records {
class PopupPanelConfig;
}

namespace framework {

/// Bit flags for the panel messages that a module handles.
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

/// The popup queue entry that opened a screen. EndPopup advances the queue, once.
struct PopupPanelInfo {
  explicit PopupPanelInfo(const MessageParams& parameters);
  const records::PopupPanelConfig* CurrentConfig;
  framework::Callback Callback;
  void EndPopup();
};

/// The controller of a screen. It lives for the whole game, handles the screen's messages and creates, shows and drops
/// the panel. Most screens use PanelModule unchanged.
class UIModuleBase : public Feature {
 public:
  /// Called first, by the registry: subscribes to the given panel messages. AddListener is for any others.
  void Subscribe(std::string_view screen, unsigned messages);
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
  /// The player closes the panel: advances the popup queue, runs the opener's callback, then closes.
  virtual void OnCloseClick();
  void ExecuteCloseCallback();

  bool IsPanelOpen() const { return isPanelOpen_; }
  /// An unopened panel, whose bindings the tests check against its template.
  virtual std::shared_ptr<PanelBase> MakePanel() = 0;

 protected:
  bool isPanelOpen_ = false;
  Callback closePanelCallback_;
  std::shared_ptr<PopupPanelInfo> popupPanelInfo_;
};

}  // namespace framework
