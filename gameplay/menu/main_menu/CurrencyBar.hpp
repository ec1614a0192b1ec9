#pragma once
#include <map>

#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The currency bar: avatar, level, coins and cash, and the entries to store, friends and mail. PropertyManager drives
/// its figures by message, so that a reward can count up when it arrives on screen rather than in the record.
class PropertyPanel : public framework::PanelBase {
 public:
  explicit PropertyPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::PropertyLayer}) {}
  void Awake() override;
  void Start() override { RefreshPanel({}); }
  void RegisterListener() override;
  void Update(float) override;
  void RefreshPanel(const MessageParams& parameters) override;  ///< the entries and the level, but not the money

 private:
  struct Counter {
    int64_t previous = 0;  ///< shown, or counted from
    int64_t current = 0;   ///< counted to
    engine::Playing countUp;
  };
  Counter* CounterOf(const MessageParams& parameters);
  void OnSetPrevious(const MessageParams& parameters);
  void OnSetCurrent(const MessageParams& parameters);
  void OnRefresh(const MessageParams& parameters);
  void OnRefreshWithAnimation(const MessageParams& parameters);
  void RefreshProperty(records::PropertyType type, bool animated);
  void RefreshValueDisplay(records::PropertyType type, int64_t value);

  std::map<records::PropertyType, Counter> counters_;
  Bound<engine::CanvasGroup> window{this, "TopWindow"};
  Bound<engine::Object> headAnchor{this, "TopWindow/HorizontalLayout/Head_Transform"};
  Bound<engine::Text> levelText{this, "TopWindow/HorizontalLayout/Level/Level_Text"};
  Bound<engine::Text> experienceText{this, "TopWindow/HorizontalLayout/Level/LevelExp_Text"};
  Bound<engine::Image> levelFill{this, "TopWindow/HorizontalLayout/Level/LevelProgress/LevelProgressFill_Image"};
  Bound<engine::Button> propertyButton{this, "TopWindow/HorizontalLayout/Property/Property_Button"};
  Bound<engine::Text> coinText{this,
                               "TopWindow/HorizontalLayout/Property/Property_Button/VertialLayout/Coin/Coin_Text"};
  Bound<engine::Text> cashText{this,
                               "TopWindow/HorizontalLayout/Property/Property_Button/VertialLayout/Cash/Cash_Text"};
  Bound<engine::Button> storeButton{this, "TopWindow/HorizontalLayout/Store/Store_Button"};
  Bound<engine::Button> friendButton{this, "TopWindow/HorizontalLayout/Friend_Button"};
  Bound<engine::Button> mailButton{this, "TopWindow/HorizontalLayout/Mail_Button"};
};

/// Counts close requests: the bar returns only when every screen that covered it has sent its open request.
class PropertyModule : public framework::PanelModule<PropertyPanel> {
 public:
  void AddListener() override;
  void OpenPanel(const framework::MessageParams& parameters) override;
  void ClosePanel(const framework::MessageParams& parameters) override;
  void ResetCloseRequests() { closeRequestCount_ = 0; }

 private:
  int closeRequestCount_ = 0;
};

}  // namespace gameplay
