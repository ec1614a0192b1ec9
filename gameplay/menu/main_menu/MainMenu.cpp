#include "gameplay/menu/main_menu/MainMenu.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"
#include "gameplay/menu/main_menu/CurrencyBar.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"

namespace gameplay {

using framework::PanelMessageID;
using framework::Send;

// ---- MainMenuPanel ----

MainMenuPanel::MainMenuPanel(MainMenuModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer,
                         .animationType = framework::PanelAnimationType::FadeOut}),
      module_(module) {}

void MainMenuPanel::Awake() {
  for (size_t i = 0; i < std::size(tabs); ++i)
    OnClick(tabs[i], [this, i] { module_.ChangeEntry(static_cast<MainMenuModuleEntryType>(i), false); });
  OnClick(noticeButton, [] { Send(PanelMessageID::NoticePanel_Open); });
  OnClick(detailButton, [] { Send(PanelMessageID::NoticePanel_Open); });
  Update(0);
}

void MainMenuPanel::Update(float) {
  tabRow->pad.left = static_cast<float>(MainMenuModel::Instance().MainMenuLeftGap());
}

void MainMenuPanel::Refresh(bool animated) {
  for (size_t i = 0; i < std::size(tabs); ++i)
    MainMenuModel::Instance().RefreshButtonDisplay(i == static_cast<size_t>(module_.CurrentEntryType), *tabs[i],
                                                   animated);
  RefreshNotice();
}

void MainMenuPanel::RefreshNotice() {
  constexpr int kMaxTeaserLength = 50;
  NoticeModel& notices = NoticeModel::Instance();
  notices.ReInitNoticeConfigList();
  noticeButton->GetObject().SetActive(notices.HasNotice());
  const records::NoticeConfig* unread = notices.GetLatestUnreadNoticeConfig();
  unreadRoot->SetActive(unread != nullptr);
  if (!unread) return;
  unreadTitle->text = framework::StringUtils::GetTrimedText(unread->title(), kMaxTeaserLength, "...");
  unreadContent->text = framework::StringUtils::GetTrimedText(unread->subtitle(), kMaxTeaserLength, "...");
}

// ---- MainMenuModule ----

void MainMenuModule::OpenPanel(const framework::MessageParams& parameters) {
  if (HasPanel()) return PanelModule::OpenPanel(parameters);
  PanelModule::OpenPanel(parameters);
  ChangeEntry(CurrentEntryType, true);
  // Re-entering the world closes all screens, the bar included, without the scene exit that would clear their requests.
  if (PropertyModule* bar = framework::UIModuleManager::Instance().propertyModule()) bar->ResetCloseRequests();
  Send(PanelMessageID::PropertyPanel_Open);
  Send(PanelMessageID::BackgroundPanel_Open);
}

void MainMenuModule::ClosePanel(const framework::MessageParams& parameters) {
  PanelModule::ClosePanel(parameters);
  Send(PanelMessageID::WorldPanel_Close);
  Send(PanelMessageID::PropertyPanel_Close);
  Send(PanelMessageID::BackgroundPanel_Close);
}

void MainMenuModule::ChangeEntry(MainMenuModuleEntryType entry, bool force) {
  static constexpr struct {
    std::string_view open;
    std::string_view close;
  } kTabScreens[] = {{PanelMessageID::WorldPanel_Open, PanelMessageID::WorldPanel_Close},
                     {PanelMessageID::DiscoveryPanel_Open, PanelMessageID::DiscoveryPanel_Close},
                     {PanelMessageID::VehiclesPanel_Open, PanelMessageID::VehiclesPanel_Close},
                     {PanelMessageID::ActivityPanel_Open, PanelMessageID::ActivityPanel_Close},
                     {PanelMessageID::SettingsPanel_Open, PanelMessageID::SettingsPanel_Close}};
  if (!force && entry == CurrentEntryType) return;
  CurrentEntryType = entry;
  for (size_t i = 0; i < std::size(kTabScreens); ++i)
    Send(i == static_cast<size_t>(entry) ? kTabScreens[i].open : kTabScreens[i].close);
  RefreshPanel({});
}

}  // namespace gameplay
