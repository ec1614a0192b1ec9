#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

class MainMenuModule;

enum class MainMenuModuleEntryType { World = 0, Discovery, Vehicles, Activity, Settings };

/// The row of five tabs that frames the screens between races, and the entry to the notices.
class MainMenuPanel : public framework::PanelBase {
 public:
  explicit MainMenuPanel(MainMenuModule& module);
  void Awake() override;
  void Start() override { Refresh(false); }
  void RefreshPanel(const MessageParams&) override { Refresh(true); }
  void Update(float) override;

 private:
  void Refresh(bool animated);
  void RefreshNotice();

  MainMenuModule& module_;
  Bound<engine::Element> tabRow{this, "ButtonRoot_HorizontalLayoutGroup"};
  Bound<engine::Button> tabs[5] = {{this, "ButtonRoot_HorizontalLayoutGroup/World_Button_RectTransform_Image"},
                                   {this, "ButtonRoot_HorizontalLayoutGroup/Discovery_Button_RectTransform_Image"},
                                   {this, "ButtonRoot_HorizontalLayoutGroup/Vehicles_Button_RectTransform_Image"},
                                   {this, "ButtonRoot_HorizontalLayoutGroup/Activity_Button_RectTransform_Image"},
                                   {this, "ButtonRoot_HorizontalLayoutGroup/Settings_Button_RectTransform_Image"}};
  Bound<engine::Button> noticeButton{this, "TopWindow/NotificationCenter/Notice_Button"};
  Bound<engine::Object> unreadRoot{this, "TopWindow/NotificationCenter/UnreadNoticeRoot_Transform"};
  Bound<engine::Button> detailButton{this,
                                     "TopWindow/NotificationCenter/UnreadNoticeRoot_Transform/NoticeDetail_Button"};
  Bound<engine::Text> unreadTitle{
      this, "TopWindow/NotificationCenter/UnreadNoticeRoot_Transform/NoticeDetail_Button/UnreadNoticeTitle_Text"};
  Bound<engine::Text> unreadContent{
      this, "TopWindow/NotificationCenter/UnreadNoticeRoot_Transform/NoticeDetail_Button/UnreadNoticeContent_Text"};
};

/// Keeps exactly one tab's screen open, and brings the currency bar and the background with it.
class MainMenuModule : public framework::PanelModule<MainMenuPanel, MainMenuModule> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;
  void ClosePanel(const framework::MessageParams& parameters) override;
  void ChangeEntry(MainMenuModuleEntryType entry, bool force);

  MainMenuModuleEntryType CurrentEntryType = MainMenuModuleEntryType::World;  ///< outlasts the panel
};

}  // namespace gameplay
