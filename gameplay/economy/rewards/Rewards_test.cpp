// Rewards, prices and videos as the player meets them, against a real server.
#include "framework/busy/BlockUIInput.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/items/LevelModel.hpp"
#include "gameplay/base/popup_queue/PopupPanelManager.hpp"
#include "gameplay/economy/consume/ConsumeProxy.hpp"
#include "gameplay/economy/consume/OutOfPropertyManager.hpp"
#include "gameplay/economy/rewards/CommonFlyItemManager.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsSDKManager.hpp"
#include "gameplay/economy/widgets/CommonConsumeButton.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "server/Server.hpp"

namespace gameplay {
namespace {

using records::ConsumeModuleType;
using testing::ElementsAre;
using testing::IsEmpty;

// Store rows. The first three are given other goods for these tests.
constexpr int kSevenItems = 201;
constexpr int kTwoLevels = 202;
constexpr int kGoldBox = 203;
constexpr int kTooExpensive = 204;
constexpr int kSponsorVideo = 401;

// Lets a test change a row in the loaded tables. The id must exist, since the result of the lookup
// is dereferenced at once.
template <class Row>
Row& Editable(int id) {
  return const_cast<Row&>(*framework::ConfigTables().Of<Row>().GetConfigByID(id));
}

// Logs a guest in to a server that the test starts itself. `bar` keeps the last value announced
// for each property, which is what the player sees. It can lag behind the player's record while
// rewards wait to be collected, and the tests compare the two.
class Rewards : public OnlineGame, public framework::MessageTarget {
 protected:
  void SetUp() override {
    Launch();
    *Editable<records::StoreConfig>(kSevenItems).mutable_rewarddic() =
        MakeRewardDic({{101, 12500}, {102, 40}, {104, 7}, {105, 3}, {106, 1}, {107, 2}, {108, 6}});
    *Editable<records::StoreConfig>(kTwoLevels).mutable_rewarddic() = MakeRewardDic({{103, 450}});
    *Editable<records::StoreConfig>(kGoldBox).mutable_rewarddic() = MakeRewardDic({{203, 1}});
    // Two videos a day, so that the video test can reach the limit by watching two.
    Editable<records::ConsumeModuleConfig>(2).set_maxadcountperday(2);
    // Keeps the configured popups from covering the panels that the scripts look for. The popup
    // test gives its own rows other counts.
    for (const auto& row : framework::PopupPanelConfigModel::Instance().List())
      Editable<records::PopupPanelConfig>(row.id()).set_dialypopupcount(0);

    server::Settings settings;
    // The port is known only once the server has started, so the entries of the login list are
    // pointed at it afterwards and before the login.
    settings.anyFreePort = true;
    settings.data = folder / "edited_server";
    settings.logCommands = false;
    settings.durable = false;
    settings.startCoin = 200;
    std::string error;
    // The deleter does nothing because the tables belong to the game. The server reads the same
    // rows, so an edit made through Editable holds for both sides.
    const server::Server::Tables sharedTables(&framework::ConfigTables(), [](const auto*) {});
    // The server gets the clock of the game's world, so both go by the same time.
    gameServer = server::Server::Start(settings, sharedTables, host->GetWorld().Get<engine::Clock>(), {}, error);
    ASSERT_TRUE(gameServer) << error;
    for (ServerIPInfo& entry : LoginManager::Instance().ServerIPList) entry.Port = gameServer->Port();

    // Listening starts before the login, so the balances announced during it already reach `bar`.
    framework::Listen<&Rewards::OnSetProperty>(framework::GamePlayMessageID::SetCurrentProperty, this);
    LoginManager::Instance().LoginAsGuest();
    Until(std::string(framework::PanelMessageID::MainMenuPanel_Open));
    Settle();
    ASSERT_TRUE(Play("wait hidden LoadingPanel"));
  }
  // A test whose own checks all pass still fails if `errors` has collected something by its end.
  void TearDown() override { EXPECT_THAT(errors, IsEmpty()); }

  void OnSetProperty(const framework::MessageParams& parameters) {
    bar[parameters.GetData<records::PropertyType>(0)] = parameters.GetData<int64_t>(1);
  }
  // Settle comes between the purchase and the show so that the server's reward has arrived. With
  // nothing to show, StartShowReward runs its callback at once, and finishCount would go up before
  // a panel had been seen.
  void BuyAndShow(int storeRow) {
    ConsumeProxy::Instance().ConsumeItem(ConsumeModuleType::StoreItem, storeRow, {}, {});
    Settle();
    CommonRewardManager::Instance().StartShowReward([this] { ++finishCount; });
  }
  // Checks that a run has left nothing behind: no panel, no input block still counted, and a bar
  // that has caught up with the player's record. Call it once the last reward is collected,
  // because until then the bar may be behind.
  void ExpectIdleWithTheServersBalances() {
    EXPECT_TRUE(Play("wait gone CommonRewardPanel\nwait gone GetExperiencePanel\nwait gone BlockUIInputPanel"));
    EXPECT_FALSE(CommonRewardManager::Instance().IsShowingReward);
    EXPECT_EQ(framework::BlockUIInputManager::Instance().CallCount(), 0);
    const records::BasicData& record = CurrentPlayer().basicdata();
    EXPECT_EQ(bar[records::Cash], record.cash());
    EXPECT_EQ(bar[records::Coin], record.coin());
    EXPECT_EQ(bar[records::Experience], record.experience());
  }
  /// A pay button in a container named "Offer", in front of the menu.
  framework::EntityRef<CommonConsumeButton> AddPayButton(int storeRow) {
    engine::Object& layer = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::UpponViewLayer);
    engine::Object& container = layer.AddChild("Offer");
    container.Get<engine::Element>()->SetSize({400, 96});
    return framework::CommonConsumeManager::Instance().CreateCommonConsumeButton(
        &container, ConsumeModuleType::StoreItem, storeRow, [this] { ++paidCount; }, [this] { ++failedCount; });
  }
  static int64_t Cash() { return CurrentPlayer().basicdata().cash(); }

  std::unique_ptr<server::Server> gameServer;
  std::map<records::PropertyType, int64_t> bar;
  // Counts finished reward runs. The two below count the callbacks of the pay button, so a sum of
  // 0 means that neither has run.
  int finishCount = 0;
  int paidCount = 0;
  int failedCount = 0;
};

// The seventh item, 108, has no room on the first page. It stays hidden until the first press
// turns the page, and the run ends only with the second collect, here by key.
TEST_F(Rewards, SevenItemsTakeTwoPages) {
  BuyAndShow(kSevenItems);
  // Joins the run that is already showing. Multiplying makes the order visible: 0 + 1, then times
  // 10, gives 10, while the other order would give 0 * 10 + 1 = 1.
  CommonRewardManager::Instance().StartShowReward([this] { finishCount *= 10; });
  ASSERT_TRUE(Play(R"(
      text equals CommonRewardPanel/CommonRewardItem_101/Amount_Text 12,500
      wait hidden CommonRewardPanel/CommonRewardItem_108
      press TapToCollect_Button
      text equals CommonRewardPanel/CommonRewardItem_108/Amount_Text 6
      wait pressable TapToCollect_Button)"));
  EXPECT_EQ(finishCount, 0);
  ASSERT_TRUE(Play("tap Return"));
  ExpectIdleWithTheServersBalances();
  EXPECT_EQ(finishCount, 10) << "both callbacks, once each and in order";
}

// Level 2 starts at 170 experience and level 3 at 390, so 450 ends in level 3 with 450 - 390 = 60
// of the 270 it needs, shown as 60/270.
TEST_F(Rewards, ExperienceAcrossTwoLevelsIsFollowedByTheirRewards) {
  const int64_t cash = Cash();
  BuyAndShow(kTwoLevels);
  ASSERT_TRUE(Play(R"(
      text equals CurentLevel_Text 1
      text equals GetExperienceItem_0/Title_Text Consume
      wait object LevelUpHint_CanvasGroup
      text equals LevelExp_Text 60/270
      text equals CurentLevel_Text 3
      press Continue_Button)"));
  // The bar takes each reward when its own stage is collected. The experience is in by now, while
  // the cash waits for the panels that follow: 640 with the first press, then a second panel with
  // 1,100.
  EXPECT_EQ(bar[records::Experience], 450);
  EXPECT_EQ(bar[records::Cash], cash) << "the level rewards aren't collected yet";
  ASSERT_TRUE(Play("press TapToCollect_Button"));
  EXPECT_EQ(bar[records::Cash], cash + 640);
  ASSERT_TRUE(Play("text equals CommonRewardItem_101/Amount_Text 1,100\npress TapToCollect_Button"));
  ExpectIdleWithTheServersBalances();
  EXPECT_EQ(finishCount, 1);
}

// Collecting the box leads to its own panel, and only then do the contents appear, among them 4 of
// item 105. The last script line is the step that Register.cpp adds, which presses Collect and
// Continue until the run is over.
TEST_F(Rewards, ABoxOpensBeforeItsContentsShow) {
  BuyAndShow(kGoldBox);
  ASSERT_TRUE(Play(R"(
      text equals CommonRewardItem_203/Amount_Text 1
      press TapToCollect_Button
      wait panel GetRandomBoxPanel
      text equals CommonRewardItem_105/Amount_Text 4
      collect rewards)"));
  ExpectIdleWithTheServersBalances();
  EXPECT_EQ(finishCount, 1);
}

// Goes through items, experience and a box twice: once with the panel still open when the scene
// changes, and once with the panel just told to close.
TEST_F(Rewards, ASceneChangeEndsTheRunInEveryKindOfStage) {
  for (const bool isScreenClosedToo : {false, true})
    for (const int storeRow : {kSevenItems, kTwoLevels, kGoldBox}) {
      SCOPED_TRACE(storeRow);
      // Puts the coins back to the starting amount, so that what earlier passes spent can't keep a
      // later purchase from going through.
      gameServer->RunConsoleCommand("set " + std::to_string(CurrentPlayer().id()) + " Coin 200");
      // A fatal failure inside a helper only leaves the helper. The macro passes it on, so the
      // test stops here instead of buying with the wrong balance.
      ASSERT_NO_FATAL_FAILURE(UntilTrue([] { return CurrentPlayer().basicdata().coin() == 200; }));
      BuyAndShow(storeRow);
      // A box shows up as an ordinary item first. One more press is needed to reach the stage of
      // its own kind.
      if (storeRow == kGoldBox) {
        ASSERT_TRUE(Play("press TapToCollect_Button\nwait panel GetRandomBoxPanel"));
      }
      Seconds(0.5f);
      // Closing starts the slide-out, during which the stage has not ended and input is blocked.
      // The scene change then falls into that gap. A screen without a stage ignores its close
      // message, so all three can be sent each time.
      if (isScreenClosedToo) {
        ASSERT_TRUE(Play("send CommonRewardPanel_Close\nsend GetExperiencePanel_Close\nsend GetRandomBoxPanel_Close"));
      }
      ASSERT_TRUE(Play("enter RaceSettlementScene GamePlayScene\nwait 6\ndismiss TapToCollect_Button Continue_Button"));
      ExpectIdleWithTheServersBalances();
    }
  EXPECT_EQ(finishCount, 0) << "callbacks belong to the scene that is gone";
  // Nothing is left to show, so the callback runs before the call returns. This also proves that
  // the manager can start again after the runs that were broken off.
  CommonRewardManager::Instance().StartShowReward([this] { ++finishCount; });
  EXPECT_EQ(finishCount, 1);
}

// The 200 coins don't cover the price, so an offer of coins for 34,000 cash opens. The cash is
// short too, which leads to 50,000 cash for 190 coins. Collecting that closes the offer, and 200 -
// 190 = 10 coins remain. The second press on the button opens an offer again, which Escape closes.
// Neither callback of the button runs on this way.
TEST_F(Rewards, APriceThatIsTooHighLeadsToAnOfferAndBack) {
  const auto button = AddPayButton(kTooExpensive);  // 350 coins
  ASSERT_TRUE(Play(R"(
      press Offer/Consume_Button
      text equals OutOfPropertyPanel/Title_Text OUT OF COIN?
      press OutOfPropertyPanel/CommonConsumeButton_OutOfProperty_101_34000/Consume_Button
      text equals OutOfPropertyPanel/Title_Text OUT OF CASH?
      press OutOfPropertyPanel/CommonConsumeButton_OutOfProperty_102_190/Consume_Button
      text equals CommonRewardItem_101/Amount_Text 50,000
      press TapToCollect_Button
      wait gone OutOfPropertyPanel
      press Offer/Consume_Button
      wait pressable OutOfPropertyPanel/Close_Button
      tap Escape
      wait gone OutOfPropertyPanel)"));
  EXPECT_EQ(CurrentPlayer().basicdata().coin(), 10);
  EXPECT_EQ(paidCount + failedCount, 0);

  button->UpdateAssociatedConfigID(303);  // once a day
  // Both clicks come before Settle, so the second meets a request that is still open. It must
  // neither pay again nor count as a failure.
  button->OnConsumeClick();
  button->OnConsumeClick();
  Settle();
  EXPECT_EQ(paidCount, 1);
  EXPECT_EQ(failedCount, 0) << "the second tap of a double tap sends nothing";
  // Sets the balance on the server and waits until the player's record shows it, since the button
  // would otherwise be pressed with the old amount.
  const auto setCash = [this](int64_t amount) {
    gameServer->RunConsoleCommand("set " + std::to_string(CurrentPlayer().id()) + " Cash " + std::to_string(amount));
    UntilTrue([=] { return Cash() == amount; });
  };
  // With this much cash the refusal is due to the daily limit of the row, already used above, and
  // it reaches the failure callback instead of an offer.
  setCash(50000);
  ASSERT_TRUE(Play("press Offer/Consume_Button\nwait panel PopupTipPanel"));
  EXPECT_EQ(failedCount, 1);

  // Without cash, the coin offer answers with a tip and stays open, so its title still reads OUT
  // OF COIN.
  setCash(0);
  button->UpdateAssociatedConfigID(kTooExpensive);
  ASSERT_TRUE(Play(R"(
      press Offer/Consume_Button
      press OutOfPropertyPanel/CommonConsumeButton_OutOfProperty_101_34000/Consume_Button
      text equals Tip_Text Not enough Cash
      text equals OutOfPropertyPanel/Title_Text OUT OF COIN?)"));

  int closedCount = 0;
  // With no offer to open, the close callback runs within the call, so a caller that waits for it
  // isn't left hanging.
  OutOfPropertyManager::Instance().ShowOutOfProperty(records::Heat, 1, [&] { ++closedCount; });
  EXPECT_EQ(closedCount, 1) << "there is no offer for it";
}

TEST_F(Rewards, AnOfferThatIsUsedUpGivesWayToOneThatCanBeHad) {
  constexpr int kTwiceADay = 11;
  const std::string player = std::to_string(CurrentPlayer().id());
  gameServer->RunConsoleCommand("set " + player + " Cash 50000");
  UntilTrue([this] { return Cash() == 50000; });
  // Two purchases use up the row's daily limit. Settle after each lets the server answer before
  // the next request goes out.
  for (int i = 0; i < 2; ++i) {
    ConsumeProxy::Instance().ConsumeItem(ConsumeModuleType::OutOfProperty, kTwiceADay, {}, {});
    Settle();
  }
  // Offers that suit the same need take turns, as OffersRotateAndLevelsFollowTheTable shows, so a
  // single request could miss the used-up row by chance. Five in a row go round the small offers
  // more than once.
  for (int i = 0; i < 5; ++i) {
    OutOfPropertyManager::Instance().ShowOutOfProperty(records::Coin, 1);
    ASSERT_TRUE(OutOfPropertyManager::Instance().CurrentConfig);
    EXPECT_NE(OutOfPropertyManager::Instance().CurrentConfig->id(), kTwiceADay);
    ASSERT_TRUE(Play("press OutOfPropertyPanel/Close_Button\nwait gone OutOfPropertyPanel"));
  }
}

// For a need of 30, the offer of 25 is too small and 100 comes both times. For a need of 1, the
// offers of 5 and 25 take turns: 5, 25, 5. A need of 500 is more than any of them covers, and the
// largest, 100, is given.
TEST_F(Rewards, OffersRotateAndLevelsFollowTheTable) {
  std::vector<int64_t> amounts;
  for (const int64_t need : {30, 30, 1, 1, 1, 500})
    amounts.push_back(OutOfPropertyModel::Instance().GetAvailableConfigForRequireAmount(102, need)->outofitemcount());
  EXPECT_THAT(amounts, ElementsAre(100, 100, 5, 25, 5, 100));

  Editable<records::OutOfPropertyConfig>(11).set_packid(9);
  Editable<records::OutOfPropertyConfig>(11).set_outofitemcount(400);
  // Has the model take up the two values edited above before it is asked again.
  OutOfPropertyModel::Instance().OnConfigLoaded();
  EXPECT_EQ(OutOfPropertyModel::Instance().GetAvailableConfigForRequireAmount(102, 500)->id(), 13)
      << "the largest single offer, although a larger pack comes first";

  const LevelModel& levels = LevelModel::Instance();
  // A level far beyond the table gives the start of the top level. From there on the display reads
  // MAX instead of a fraction.
  const int64_t top = levels.GetLevelStartExperience(9999);
  // Level 2 starts at exactly 170, so 169 is still level 1 and a single point more is a level-up.
  EXPECT_FALSE(levels.IsLevelUp(0, 169));
  EXPECT_TRUE(levels.IsLevelUp(169, 170));
  EXPECT_EQ(levels.GetLevelExpLeftDisplayValue(top + 5), 5);
  EXPECT_EQ(levels.GetLevelExpDisplay(80), "80/170");
  EXPECT_EQ(levels.GetLevelExpDisplay(top + 5), "MAX");
  // At the top there is nothing left to progress towards, so the progress is 0, yet the bar is
  // drawn full.
  EXPECT_EQ(levels.GetLevelProgress(top), 0);
  EXPECT_EQ(levels.GetLevelFill(top), 1);
}

TEST_F(Rewards, AVideoPaysOnceUnlessCutShortAndStopsAtTheLimit) {
  const auto button = AddPayButton(kSponsorVideo);
  const int64_t cash = Cash();
  // Three ways to leave a video early: button, key and gamepad. The last wait outlasts the 1 s
  // that VideoAdsManager lets pass before it preloads the next ad.
  for (const std::string cutShort : {"press VideoInterlude/Close_Button", "tap Escape", "tap PadB"})
    ASSERT_TRUE(Play("press Offer/Consume_Button\nwait object VideoInterlude\nwait 5.5\n" + cutShort +
                     "\nwait hidden VideoInterlude\nwait 1.5"));
  EXPECT_EQ(Cash(), cash);
  // A video that is cut short is neither a success nor a failure. VideoAdsManager runs only the
  // close callback for it.
  EXPECT_EQ(paidCount + failedCount, 0);

  for (int watched = 1; watched <= 2; ++watched) {
    ASSERT_TRUE(Play("press Offer/Consume_Button\nwait object VideoInterlude\nwait hidden VideoInterlude\nwait 1.5"));
    Settle();
    EXPECT_EQ(paidCount, watched);
    EXPECT_EQ(Cash(), cash + 100 * watched);
  }
  // The limit of two set in SetUp is reached, so the button has hidden itself. A click sent to it
  // directly must not start a video either.
  EXPECT_FALSE(button->gameObject->IsActive());
  button->OnConsumeClick();
  ASSERT_TRUE(Play("wait hidden VideoInterlude within 0.5"));
  button->UpdateAssociatedConfigID(kSevenItems);
  EXPECT_TRUE(button->gameObject->IsActive()) << "a reused button shows the container that it hid";
}

/// An SDK whose answers the test gives.
struct ScriptedAdService : RewardedAdService {
  // Reports back within the call, so the service is ready as soon as InitSDK has returned.
  void Initialize(framework::Callback onDone) override { onDone(); }
  // Only stores the callback, so the test decides when a load ends and how: an empty text means
  // loaded, any other is an error.
  void Load(const std::string&, std::function<void(const std::string&)> onDone) override {
    loads.push_back(std::move(onDone));
  }
  bool CanShow() const override { return true; }
  void Show(ShowEvents events) override { shows.push_back(std::move(events)); }

  // One entry for each call, so the size tells how often the manager has asked. A deque leaves its
  // elements in place when one is added at the end, so a stored callback may lead to a further
  // call while it is running.
  std::deque<std::function<void(const std::string&)>> loads;
  std::deque<ShowEvents> shows;
};

// Follows VideoAdsManager through a failed show, two failed loads and a show that joins a running
// load. `calls` records the callbacks in order, so one that is missing, doubled or out of turn
// changes the text.
TEST_F(Rewards, VideoFailuresAreRetriedAndNeverLeaveTheScreenLocked) {
  auto owned = std::make_unique<ScriptedAdService>();
  // Taken before the ownership moves to VideoAdsSDKManager, since `owned` is empty afterwards.
  ScriptedAdService& sdk = *owned;
  VideoAdsSDKManager::Instance().InitSDK(std::move(owned));
  VideoAdsManager& videos = VideoAdsManager::Instance();
  std::string calls;
  const auto show = [&] {
    videos.LoadAndShowVideoAds([&] { calls += "success "; }, [&] { calls += "failed "; }, [&] { calls += "closed "; },
                               [&] { calls += "error "; });
  };

  // A request without a success callback counts as a mere preload and is refused at once, without
  // raising the loading overlay.
  videos.LoadAndShowVideoAds({}, [&] { calls += "refused "; });
  // The manager still counts an ad as loaded from before the service was replaced, so this goes
  // straight to Show and no load is asked of the new one.
  show();
  sdk.shows.at(0).failed();
  EXPECT_EQ(std::exchange(calls, ""), "refused error failed ");
  // EndShow has scheduled a preload 1 s after the failure. Waiting 1.1 s makes it the first load.
  ASSERT_TRUE(Play("wait gone NetworkLoadingPanel\nwait 1.1"));

  ASSERT_EQ(sdk.loads.size(), 1u);
  sdk.loads[0]("no fill");
  // The retry after the first failure comes within 2.1 s. After the second it hasn't come at 3 s
  // but has at 4.1 s.
  Seconds(2.1f);
  sdk.loads.at(1)("no fill");
  Seconds(3);
  EXPECT_EQ(sdk.loads.size(), 2u) << "the pause has doubled";
  Seconds(1.1f);

  show();  // joins the load that is under way
  videos.PreloadAd();
  // Still three: neither the show nor the preload has started a load of its own.
  ASSERT_EQ(sdk.loads.size(), 3u);
  sdk.loads[2]("");
  sdk.shows.at(1).rewarded();
  // A second reward for the same video must not pay again, and the close that follows it still
  // runs the close callback.
  sdk.shows[1].rewarded();
  sdk.shows[1].closed();
  EXPECT_EQ(calls, "success closed ");
  ASSERT_TRUE(Play("wait gone NetworkLoadingPanel"));
}

// Takes the place of a popup panel. It keeps each entry it is told to open and ends none by
// itself, so the test sets the pace of the queue. Ending one opens the next within the same call,
// which adds to the deque while an older element is in use; a deque keeps that element in place.
struct PopupScreen : framework::MessageTarget {
  void Open(const framework::MessageParams& parameters) { entries.emplace_back(parameters); }
  std::deque<framework::PopupPanelInfo> entries;
};

TEST_F(Rewards, ThePopupQueueKeepsOrderAndLimitsAndSurvivesSceneChanges) {
  // Row 1 may open once a day, and -1 sets no limit. Nobody listens for the panel of row 2, so the
  // queue has to get past it without help.
  const std::tuple<int, const char*, int> kRows[] = {{1, "Test", 1}, {2, "Unanswered", -1}, {4, "Other", -1}};
  for (const auto& [id, panelName, dailyCount] : kRows) {
    Editable<records::PopupPanelConfig>(id).set_popuppanelstage(static_cast<int>(records::PopupPanelStage::LoginPopup));
    Editable<records::PopupPanelConfig>(id).set_panelname(panelName);
    Editable<records::PopupPanelConfig>(id).set_dialypopupcount(dailyCount);
  }
  PopupScreen screen;
  for (const char* id : {"Test_OpenByPopupQueue", "Other_OpenByPopupQueue"})
    framework::Listen<&PopupScreen::Open>(id, &screen);
  PopupPanelManager& popups = PopupPanelManager::Instance();
  const auto openedRows = [&] {
    std::vector<int> ids;
    for (const framework::PopupPanelInfo& entry : screen.entries) ids.push_back(entry.CurrentConfig->id());
    return ids;
  };

  popups.StartPopupPanels(records::PopupPanelStage::LoginPopup);
  // Starting a stage that is already running adds nothing, so row 1 opens once.
  popups.StartPopupPanels(records::PopupPanelStage::LoginPopup);
  EXPECT_THAT(openedRows(), ElementsAre(1));
  screen.entries[0].EndPopup();
  EXPECT_THAT(openedRows(), ElementsAre(1, 4));

  ASSERT_TRUE(Play("enter RaceSettlementScene GamePlayScene"));
  Settle();
  EXPECT_FALSE(popups.IsShowingPopup);
  // Row 2 is counted as well, although no panel answered for it.
  EXPECT_THAT(framework::CloudSaveManager::Instance().GetString(framework::CloudSaveKey::DailyPopupPanelCountDicJson),
              testing::StartsWith(R"({"1":1,"2":1,"4":1)"));
  popups.StartPopupPanels(records::PopupPanelStage::LoginPopup);
  EXPECT_FALSE(popups.IsShowingPopup) << "there is no main menu yet";
  framework::Send(framework::PanelMessageID::MainMenuPanel_Open);
  Frames(1);
  // Row 1 has used its one opening for the day, so the new run goes on to row 4. The start made
  // before the menu was there has been kept until now.
  EXPECT_THAT(openedRows(), ElementsAre(1, 4, 4));
  // This entry belongs to the scene that is gone. Ending it must not move on the run that is
  // showing now.
  screen.entries[1].EndPopup();
  EXPECT_TRUE(popups.IsShowingPopup) << "the continuation of an ended stage does nothing";
  screen.entries[2].EndPopup();
  EXPECT_FALSE(popups.IsShowingPopup);

  // The game ends after the next day's first login, before its popups have ended.
  framework::CloudSaveManager::Instance().SetLong(framework::CloudSaveKey::DailyPopupPanelCountResetTimestamp, 0);
  // The first login finds the reset time long past and begins a new day. The second stands for the
  // restart on that day, after which row 1 may still open.
  for (int login = 0; login < 2; ++login) framework::Send(framework::GamePlayMessageID::EnterGameSuccess);
  popups.StartPopupPanels(records::PopupPanelStage::LoginPopup);
  EXPECT_THAT(openedRows(), ElementsAre(1, 4, 4, 1));
}

// Only the first notification is pressed, so its callback is the only one that runs. The other two
// leave by themselves, one after the other.
TEST_F(Rewards, NotificationsWaitForTheirTurn) {
  int checkedCount = 0;
  const auto notify = [&](const std::string& title) {
    framework::PopupMessageManager::Instance().ShowFloatNotification(framework::FloatNotificationType::NewMail, title,
                                                                     "Text", [&] { ++checkedCount; });
  };
  notify("First");
  ASSERT_TRUE(Play("text equals FloatNotificationPanel/Title_Text First\npress Positive_Button"));
  notify("Second");  // during the gap
  notify("Third");
  ASSERT_TRUE(Play(R"(
      wait 4
      text equals FloatNotificationPanel/Title_Text Second within 0.1
      text equals FloatNotificationPanel/Title_Text Third
      wait gone FloatNotificationPanel)"));
  EXPECT_EQ(checkedCount, 1);
}

/// Those without a button as well.
TEST_F(Rewards, NotificationsMakeWayForWhateverComesInFront) {
  const auto notify = [](const std::string& title) {
    framework::PopupMessageManager::Instance().ShowFloatNotification(framework::FloatNotificationType::AddFriendRequest,
                                                                     title, "Text");
  };
  framework::NetworkLoadingManager& busy = framework::NetworkLoadingManager::Instance();
  // Each case puts something in front and takes it away again. The video case uses the same lock
  // that VideoAdsManager holds from a request until EndShow.
  const struct {
    const char* name;
    framework::Callback cover;
    framework::Callback uncover;
  } kCases[] = {
      {"a dialog", [&] { EXPECT_TRUE(Play("show dialog Sure?")); },
       [&] { EXPECT_TRUE(Play("press PopupDialogPanel/Cancel_Button")); }},
      {"a loading screen", [&] { EXPECT_TRUE(Play("send LoadingPanel_Open")); },
       [&] { EXPECT_TRUE(Play("send LoadingPanel_Close")); }},
      {"a video", [&] { busy.ShowLoadingImmediatelyAndLock(); }, [&] { busy.UnlockAndCloseLoadingImmediately(); }},
  };
  for (const auto& [name, cover, uncover] : kCases) {
    SCOPED_TRACE(name);
    notify("First");
    notify("Second");
    // The first notification is on screen by now, so it is interrupted midway and not merely held
    // back.
    ASSERT_TRUE(Play("wait 1\ntext equals FloatNotificationPanel/Title_Text First within 0"));
    cover();
    ASSERT_TRUE(Play("wait 5\nwait gone FloatNotificationPanel within 0"));
    uncover();
    // The interrupted notification is shown again before the second. Being covered neither uses it
    // up nor changes the order.
    EXPECT_TRUE(
        Play("text equals FloatNotificationPanel/Title_Text First\n"
             "text equals FloatNotificationPanel/Title_Text Second\n"
             "wait gone FloatNotificationPanel"));
  }
}

// However many images fly, each item reports just twice: when the first lands and when the last
// does.
TEST_F(Rewards, FlyItemsReportBothLandingsAndAreReused) {
  std::string calls;
  CommonFlyItemInfo info;
  info.itemID = records::Coin;
  info.imageCount = 99;
  info.flyToTargetCallback = [&] { calls += "first "; };
  info.finishCallback = [&] { calls += "last "; };
  const auto straight = CommonFlyItemManager::Instance().CreateItem(info);
  Seconds(2);
  info.isCurveLine = true;
  // The first flight is over after 2 s, so its object is handed out again, even for a curved path.
  // Its callbacks must then run afresh, which gives the text below its second half.
  EXPECT_EQ(CommonFlyItemManager::Instance().CreateItem(info), straight);
  Seconds(2);
  EXPECT_EQ(calls, "first last first last ");
}

}  // namespace
}  // namespace gameplay
