/*
 * Buys from the store through scripted taps and checks the daily limits of a cash offer and a
 * video offer. Each test buys its offer twice and expects the third press to give a message
 * instead of rewards.
 */
#include "gameplay/economy/video_ads/AdsProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

using Store = OnlineGame;

// Scrolling down until StoreItem_204 is hidden makes the list reuse its cells before anything is
// bought.
TEST_F(Store, SellsUpToTheDailyLimitAndReusesItsCells) {
  EnterAsGuest("startCash: 10000\nstartCoin: 0");
  ASSERT_TRUE(Play(R"(
      wait gone LoadingPanel
      include gameplay/testing/DismissPopups.steps
      press Store_Button
      wait object StoreItem_101
      scroll 0.7 0.5 down 40
      wait object StoreItem_403
      wait 1
      wait hidden StoreItem_204
      press StoreItem_301/Purchase_Button
      collect rewards
      press StoreItem_301/Purchase_Button
      collect rewards
      press StoreItem_301/Purchase_Button
      wait object Tip_Text
      press StorePanel/Back_Button
      wait gone StorePanel
      text equals Coin_Text 10
      wait pressable Store_Button)"));
  // Two purchases take 4000 of the 10000 cash; the refused third one must take nothing.
  EXPECT_EQ(CurrentPlayer().basicdata().cash(), 6000);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Store, PlaysNoVideoForAnOfferThatIsUsedUp) {
  EnterAsGuest("startCash: 0");
  ASSERT_TRUE(Play(R"(
      wait gone LoadingPanel
      include gameplay/testing/DismissPopups.steps
      press Store_Button
      scroll 0.7 0.5 down 40
      press StoreItem_402/Purchase_Button
      wait panel CommonRewardPanel within 30
      collect rewards
      press StoreItem_402/Purchase_Button
      wait panel CommonRewardPanel within 30
      collect rewards
      press StoreItem_402/Purchase_Button
      text contains Tip_Text "used up"
      wait hidden Tip_Text
      wait 10)"));
  const auto reports = [this] { return relay->Count(protocol::EAddAdsWatchCount_Client2Server); };
  // The script's last ten seconds give a wrongly started third video time to be reported before
  // this count.
  EXPECT_EQ(reports(), 2);
}

}  // namespace
}  // namespace gameplay
