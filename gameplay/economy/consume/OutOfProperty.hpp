#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/economy/consume/OutOfPropertyManager.hpp"

namespace gameplay {

/// The frame of both offer popups: a dialog whose title names the missing item.
class OfferPanel : public framework::PanelBase {
 public:
  explicit OfferPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::PopupLayer,
                           .animationType = framework::PanelAnimationType::ZoomOut,
                           .needBlackMask = true,
                           .needBlurMask = true}) {}
  void Awake() override;
  void RefreshPanel(const MessageParams& parameters) override;

 protected:
  Callback OnPaid() const;  ///< closes the popup, then shows the rewards

 private:
  Bound<engine::Text> titleText{this, "Window/Root_Transform/Title/Title_Text"};
  Bound<engine::Button> closeButton{this, "Window/Root_Transform/Title/Close_Button"};
};

class OutOfPropertyPanel : public OfferPanel {
 public:
  using OfferPanel::OfferPanel;
  static bool HasOffer() { return OutOfPropertyManager::Instance().CurrentConfig != nullptr; }
  void Start() override;

 private:
  Bound<engine::Object> rewardRoot{this, "Window/Root_Transform/RewardRoot_Transform"};
  Bound<engine::Object> buttonRoot{this, "Window/Root_Transform/BottomButtonRoot/ConsumeButtonRoot_Transform"};
};

/// One card of the pack popup.
class OutOfPropertyPackItem : public framework::EntityBase {
 public:
  void Init(const records::OutOfPropertyConfig& offer, Callback onPaid);

 private:
  Bound<engine::Button> rootButton{this, "Root_Button"};
  Bound<engine::Object> rewardRoot{this, "Root_Button/RewardRoot_Transform"};
  Bound<engine::Object> buttonRoot{this, "Root_Button/BottomButtonRoot/ConsumeButtonRoot_Transform"};
};

class OutOfPropertyPackPanel : public OfferPanel {
 public:
  using OfferPanel::OfferPanel;
  static bool HasOffer() { return !OutOfPropertyManager::Instance().CurrentConfigList.empty(); }
  void Start() override;

 private:
  Bound<engine::Object> itemRoot{this, "Window/Root_Transform/ItemRoot_GridLayoutGroup"};
};

template <class Panel>
class OfferModule : public framework::PanelModule<Panel> {
 public:
  bool CanOpenInPopupQueue() override { return Panel::HasOffer(); }
  void OpenPanel(const framework::MessageParams& parameters) override {
    if (Panel::HasOffer()) framework::PanelModule<Panel>::OpenPanel(parameters);
  }
  /// The player may be short of the offer's own price: the new offer then replaces the open one.
  void OpenPanelWithCloseCallback(const framework::MessageParams& parameters) override {
    if (this->HasPanel()) this->OnCloseClick();
    framework::UIModuleBase::OpenPanelWithCloseCallback(parameters);
  }

  // The game doesn't use this yet.
  void CancelPurchase() { this->OnCloseClick(); }
};

class OutOfPropertyModule : public OfferModule<OutOfPropertyPanel> {};
class OutOfPropertyPackModule : public OfferModule<OutOfPropertyPackPanel> {};

}  // namespace gameplay
