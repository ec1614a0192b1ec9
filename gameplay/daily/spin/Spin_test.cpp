/*
 * Plays the spin panel in a running game and checks where the reel stops, how bets cycle, and what
 * happens with no spins or a cut connection. The fixture enters as a guest with a given number of
 * spins and opens the panel. Tests then either press buttons through scripted steps or call the
 * model, panel and module directly to reach cases a script can't time.
 */
#include "gameplay/daily/spin/Spin.hpp"

#include "engine/host/UiQuery.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/daily/spin/SpinModel.hpp"
#include "gameplay/testing/OnlineGame.hpp"

namespace gameplay {
namespace {

struct Spin : OnlineGame {
  void Open(int spins) {
    EnterAsGuest("startSpin: " + std::to_string(spins));
    ASSERT_TRUE(Play("send SpinPanel_Open\nwait panel SpinPanel"));
  }
  const engine::Object& Find(const std::string& path) {
    std::string ignored;
    // The path must exist: the result is dereferenced unchecked and the error text is dropped.
    return *engine::UiQuery::Find(host->GetWorld(), path, ignored);
  }
  /// The row that the cell in the middle of the reel shows, or 0.
  int MiddleRow() {
    for (const auto& cell : Find("SpinPanel/SlotAnimationRoot_Transform").Children())
      if (std::abs(cell->Get<engine::Element>()->AnchoredPosition().y) < 0.01f)
        return framework::EntityOf<SpinItem>(*cell)->CurrentConfig->id();
    return 0;
  }
};

TEST_F(Spin, TheReelStopsOnTheResultForEveryRow) {
  // Zero spins are enough, because the test sets the result and starts the animation itself
  // instead of sending a request.
  Open(0);
  auto& panel = dynamic_cast<SpinPanel&>(*Find("SpinPanel").Get<framework::PanelRoot>()->panel);
  for (const records::SpinConfig& row : framework::SpinConfigModel::Instance().List()) {
    SpinModel::Instance().SetResultConfigID(row.id());
    panel.StartSpinAnimation();
    ASSERT_TRUE(Play("wait object OutLineBoldShine_Image"));
    EXPECT_EQ(MiddleRow(), row.id());
    // The next round waits for the shine to hide; otherwise its own wait could be met by the shine
    // of this one.
    ASSERT_TRUE(Play("wait hidden OutLineBoldShine_Image"));
  }
  EXPECT_THAT(errors, testing::IsEmpty());

  // An ID without a row must log one error and still leave every cell with a valid row.
  SpinModel::Instance().SetResultConfigID(9999);
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("no row 9999")));
  EXPECT_THAT(SpinModel::Instance().CurrentGroupConfigList, testing::Each(testing::NotNull()));
}

TEST_F(Spin, BetsCycleThroughTheAffordableOnes) {
  Open(4);
  // With 4 spins the choice goes from X1 to X3, then wraps to X1 because no further bet is
  // affordable.
  for (const char* bet : {"X3", "X1", "X3"})
    ASSERT_TRUE(Play("press SpinBet_Button\ntext equals SpinBet_Text " + std::string(bet)));
  // Betting X3 takes 3 of the 4 spins, and the label must show it at once.
  ASSERT_TRUE(Play("press SpinPanel/Spin_Button\ntext equals Remain_Text 1 SPIN REMAINING within 0"));
  ASSERT_TRUE(Play("wait object OutLineBoldShine_Image"));
  EXPECT_EQ(MiddleRow(), SpinModel::Instance().CurrentSpinResultConfigID);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Spin, WithoutSpinsItOffersSomeAndSendsNothing) {
  Open(0);
  ASSERT_TRUE(Play("press SpinPanel/Spin_Button\ntext equals Root_Transform/Title/Title_Text OUT OF SPIN?"));
  EXPECT_EQ(relay->Count(protocol::ESpin_Client2Server), 0);
}

TEST_F(Spin, ADoubleTapSpinsOnceAndALostAnswerIsNoFailure) {
  Open(3);
  auto& module = dynamic_cast<SpinModule&>(Find("SpinPanel").Get<framework::PanelRoot>()->panel->Module);
  // Here the request itself is lost. The first tap takes one spin, 3 to 2, the second changes
  // nothing, and the error gives the spin back.
  relay->CutBefore(protocol::ESpin_Client2Server);
  module.OnSpinClick();
  module.OnSpinClick();
  EXPECT_EQ(CurrentPlayer().basicdata().spin(), 2);
  ASSERT_TRUE(Play("text equals Tip_Text Connection Error within 15"));
  EXPECT_TRUE(Play("text equals Remain_Text 3 SPINS REMAINING within 0"));
  Settle();

  // Here the request gets through and just the answer is lost. The prize still comes by push, so
  // no warning may appear.
  relay->CutBefore(protocol::ESpin_Server2Client);
  module.OnSpinClick();
  EXPECT_TRUE(Play("collect rewards"));
  EXPECT_GT(Sent(framework::GamePlayMessageID::ShowRewardForOneData), 0);
  EXPECT_EQ(Sent(framework::PanelMessageID::PopupWarningPanel_Open), 0);
}

}  // namespace
}  // namespace gameplay
