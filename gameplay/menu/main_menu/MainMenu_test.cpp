#include "gameplay/menu/main_menu/MainMenu.hpp"

#include "engine/ui/elements/LayoutGroup.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/base/device_input/ScrollIntoView.hpp"
#include "gameplay/base/items/ItemInfoManager.hpp"
#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/base/scenes/GamePlaySceneSystem.hpp"
#include "gameplay/economy/item_info/ItemInfoPanel.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"
#include "gameplay/social/notice/NoticeProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace gameplay {
namespace {

using framework::Send;

class MainMenu : public OnlineGame {
 protected:
  static bool IsBarOpen() { return framework::UIModuleManager::Instance().IsUIModuleOpened<PropertyModule>(); }
};

TEST_F(MainMenu, OpensOneTabAndRemembersIt) {
  EnterAsGuest();
  MainMenuModule& menu = *framework::UIModuleManager::Instance().mainMenuModule();
  sent.clear();
  menu.ChangeEntry(MainMenuModuleEntryType::World, false);
  EXPECT_THAT(sent, testing::IsEmpty());
  menu.ChangeEntry(MainMenuModuleEntryType::Vehicles, false);
  EXPECT_THAT(sent, testing::IsSupersetOf({"WorldPanel_Close", "DiscoveryPanel_Close", "VehiclesPanel_Open",
                                           "ActivityPanel_Close", "SettingsPanel_Close"}));

  // Entering the world from the world closes every screen, but exits no scene.
  GamePlaySceneSystem::Instance().EnterGamePlayScene(true);
  Settle();
  EXPECT_EQ(Sent("VehiclesPanel_Open"), 2);
  EXPECT_TRUE(IsBarOpen());
}

TEST_F(MainMenu, TheBarReturnsWhenTheLastCoveringScreenHasGone) {
  EnterAsGuest();
  const auto self = std::make_shared<const records::PlayerData>(CurrentPlayer());
  Send("PropertyPanel_Close");  // as the mail screen does
  Send("PlayerInfoPanel_Close");
  Send("PlayerInfoPanel_Open", self);
  Send("PlayerInfoPanel_Open", self);
  Send("PlayerInfoPanel_Close");
  EXPECT_FALSE(IsBarOpen());
  Send("PropertyPanel_Open");
  EXPECT_TRUE(IsBarOpen());
}

TEST_F(MainMenu, TheBarCountsUp) {
  EnterAsGuest();
  PropertyManager& properties = PropertyManager::Instance();
  properties.SetPreviousProperty(records::Coin, 1000);
  properties.SetCurrentProperty(records::Coin, 1600);
  properties.RefreshPropertyWithAnimation(records::Coin);
  EXPECT_TRUE(Play("text contains PropertyPanel/Coin_Text 1,3\ntext equals PropertyPanel/Coin_Text 1,600"));
}

TEST_F(MainMenu, TheSlidersSetTheVolumesOfMusicAndEffects) {
  EnterAsGuest();
  ASSERT_TRUE(Play(R"(
      press MainMenuPanel/Settings_Button_RectTransform_Image
      press SettingsPanel/Audio_Button
      slide SettingsPanel/MusicVolume_Slider 0.3
      slide SettingsPanel/AudioVolume_Slider 0.6)"));
  const engine::AudioSource& music = framework::AudioManager::Instance().MusicSource();
  const engine::AudioSource& effects = *music.GetObject().FindAll<engine::AudioSource>({}).back();
  EXPECT_TRUE(music.IsPlaying());
  EXPECT_NEAR(music.volume, 0.3f, 0.02f);
  EXPECT_NEAR(effects.volume, 0.6f, 0.02f);
  EXPECT_NEAR(host->GetWorld().Get<vehicle_view::VehicleSounds>().masterVolume, 0.6f, 0.02f);
}

TEST_F(MainMenu, TheBarTakesNoPressesBehindAPopup) {
  EnterAsGuest();
  ASSERT_TRUE(
      Play("press PropertyPanel/Store_Button\nwait panel StorePanel\nwait pressable PropertyPanel/Mail_Button"));
  ASSERT_TRUE(Play("scroll to StoreItem_102/Purchase_Button\npress StoreItem_102/Purchase_Button"));
  ASSERT_TRUE(Play("wait panel OutOfPropertyPanel\nwait 1\nwait object PropertyPanel/Mail_Button"));
  EXPECT_FALSE(Play("wait pressable PropertyPanel/Mail_Button within 0"));
  EXPECT_TRUE(Play("press OutOfPropertyPanel/Close_Button\nwait pressable PropertyPanel/Mail_Button"));
}

TEST_F(MainMenu, APopupOfTheQueueWaitsForTheMenu) {
  EnterAsGuest();  // without a check-in, which a re-login offers again
  const auto loseLink = [this] {
    const int logins = Sent("PlayerDataReplaced");
    relay->Cut();
    UntilTrue([&] { return Sent("PlayerDataReplaced") > logins; });
    Settle();
  };
  ASSERT_TRUE(Play("press PropertyPanel/Store_Button\nwait panel StorePanel"));
  loseLink();
  Seconds(1);
  EXPECT_EQ(Sent("CheckInPanel_OpenByPopupQueue"), 1);
  EXPECT_TRUE(Play("press StorePanel/Back_Button\nwait panel CheckInPanel"));
}

TEST_F(MainMenu, ALinkLostAfterTheLoginLeavesTheCheckInInFront) {
  Launch();
  LoginManager::Instance().LoginAsGuest();
  Until("EnterGameSuccess");
  relay->Cut();
  ASSERT_TRUE(Play("wait panel MainMenuPanel within 30\nwait panel CheckInPanel\nwait 1"));
  EXPECT_EQ(Sent("EnterGameSuccess"), 2);
  const int offers = Sent("CheckInPanel_OpenByPopupQueue");
  EXPECT_FALSE(Play("wait pressable MainMenuPanel/Vehicles_Button_RectTransform_Image within 0"));
  EXPECT_TRUE(Play("press CheckInPanel/Back_Button\nwait pressable MainMenuPanel/Vehicles_Button_RectTransform_Image"));
  Seconds(1);
  EXPECT_EQ(Sent("CheckInPanel_OpenByPopupQueue"), offers);
}

TEST_F(MainMenu, NoticesAreReadAndDeletedOnTheServer) {
  EnterAsGuest();
  NoticeModel& notices = NoticeModel::Instance();
  ASSERT_GE(notices.ShowingNoticeConfigList.size(), 2u);
  const records::NoticeConfig& first = *notices.ShowingNoticeConfigList[0];
  const records::NoticeConfig& second = *notices.ShowingNoticeConfigList[1];
  NoticeProxy::Instance().SendDeleteNotice(first.id());
  Settle();
  EXPECT_TRUE(NoticeModel::IsNoticeDeleted(first));
  EXPECT_EQ(notices.CurrentSelectingConfig, &second);
  EXPECT_TRUE(NoticeModel::IsNoticeRead(second));
  EXPECT_NE(notices.GetLatestUnreadNoticeConfig(), &second);
}

TEST_F(MainMenu, TheBoxTooltipStaysOnTheScreen) {
  constexpr int kGoldBox = 203;
  options.width = 1200;
  options.height = 540;
  EnterAsGuest();
  const engine::Object& tips = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::TipLayer);
  engine::Object& target = host->GetWorld().Create("Target");
  for (const engine::Vec3 corner : {engine::Vec3{40, 40, 0}, engine::Vec3{1160, 500, 0}}) {
    target.SetPosition(corner);
    ItemInfoManager::Instance().ShowItemInfo(kGoldBox, &target);
    Seconds(0.5f);
    const engine::Rect bubble =
        ScreenRectOf(*tips.Find<engine::GridLayoutGroup>(engine::Search::Children)->GetObject().Parent());
    EXPECT_NEAR(std::min(bubble.x, 1200 - bubble.x - bubble.width), 25, 1);  // 50 units
    EXPECT_TRUE(bubble.y > 0 && bubble.Top() < 540);
    ASSERT_TRUE(Play("text equals ItemInfoPanel/Amount_Text 9,000-15,000\ntap Escape\nwait gone ItemInfoPanel"));
  }
}

TEST(BoxTooltip, ShowsRoundRanges) {
  const struct {
    int64_t amount;
    int percent;
    const char* text;
  } cases[] = {{500, 10, "450-550"},   {5000, 15, "4,300-5,700"}, {1500, 5, "1,500"},
               {999, 33, "670-1,328"}, {100, 29, "71-129"},       {2'000'000, 10, "1,800,000-2,200,000"}};
  for (const auto& [amount, percent, text] : cases) EXPECT_EQ(AmountRangeText(amount, percent), text);
}

}  // namespace
}  // namespace gameplay
