// Motions and times of the core's screens, with the clock moved by hand.
#include "engine/ui/Text.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "tests/GameRun.hpp"

namespace {

using namespace framework;

/// Every case runs twice: as usual, and while the game's time stands still.
class Screens : public tests::GameRun, public testing::WithParamInterface<float> {
 protected:
  Screens() {
    Start();
    Frames(2);
    Send("PopupWarningPanel_Close");
    Seconds(0.5f);
    host->GetWorld().timeScale = GetParam();
  }
  engine::Object* Panel(PanelLayer layer, const char* name) {
    return UICanvasManager::Instance().GetPanelLayer(layer).Find(name);
  }
};
INSTANTIATE_TEST_SUITE_P(Time, Screens, testing::Values(1.0f, 0.0f),
                         [](const auto& scale) { return scale.param > 0 ? "runs" : "stands"; });

TEST_P(Screens, ASlidingPanelComesAndGoes) {
  Send("SplashBackgroundPanel_Close");
  Seconds(0.5f);
  EXPECT_FALSE(Panel(PanelLayer::MainLayer, "SplashBackgroundPanel"));
  Send("SplashBackgroundPanel_Open");
  engine::Object& panel = *Panel(PanelLayer::MainLayer, "SplashBackgroundPanel");
  const engine::CanvasGroup& group = *panel.Get<engine::CanvasGroup>();
  const engine::Element& window = *panel.Find("TopWindow")->Get<engine::Element>();
  const float height = window.Size().y;

  Frames(1);
  EXPECT_LT(group.alpha, 0.2f);
  EXPECT_NEAR(window.AnchoredPosition().y, height / 4, height / 4 * 0.15f);
  EXPECT_TRUE(group.hitTest);
  EXPECT_FALSE(group.interactable);
  Seconds(0.14f);
  EXPECT_GT(group.alpha, 0.6f);  // half way, slowing down
  EXPECT_LT(group.alpha, 1);
  Seconds(0.2f);
  EXPECT_EQ(group.alpha, 1);
  EXPECT_NEAR(window.AnchoredPosition().y, 0, 0.01f);
  EXPECT_TRUE(group.interactable);

  // A hide that is taken back: the old motion must not end by letting presses through.
  Send("SplashBackgroundPanel_Hide");
  Seconds(0.1f);
  EXPECT_FALSE(group.interactable);
  Send("SplashBackgroundPanel_Open");
  Seconds(0.5f);
  EXPECT_TRUE(group.hitTest);
  EXPECT_EQ(group.alpha, 1);
  Send("SplashBackgroundPanel_Hide");
  Seconds(0.5f);
  EXPECT_FALSE(group.hitTest);
  EXPECT_TRUE(panel.IsActive());
}

TEST_P(Screens, ATipShowsForItsTimeAndGivesWayToTheNext) {
  PopupMessageManager::Instance().ShowTip("First");
  const auto alpha = [&] {
    engine::Object* panel = Panel(PanelLayer::TipLayer, "PopupTipPanel");
    return panel ? panel->Find("Window/Tip")->Get<engine::CanvasGroup>()->alpha : -1;
  };
  Seconds(0.08f);
  EXPECT_EQ(alpha(), 0);
  Seconds(0.4f);  // 0.48
  EXPECT_EQ(alpha(), 1);
  Seconds(1.52f);  // 2
  PopupMessageManager::Instance().ShowTip("Second");
  Seconds(2.8f);  // 0.8 beyond the first one's end
  EXPECT_EQ(alpha(), 1);
  EXPECT_EQ(Panel(PanelLayer::TipLayer, "PopupTipPanel")->Find("Window/Tip/Tip_Text")->Get<engine::Text>()->text,
            "Second");
  Seconds(0.9f);
  EXPECT_EQ(alpha(), -1);
}

TEST_P(Screens, DialogsPileUpAndAnswerOnce) {
  std::string answers;
  PopupMessageManager& popups = PopupMessageManager::Instance();
  popups.ShowDialog("A", "", [&](bool yes) { answers += yes ? "A+" : "A-"; });
  popups.ShowDialog("B", "", [&](bool yes) { answers += yes ? "B+" : "B-"; });
  Seconds(0.5f);
  const auto& layer = UICanvasManager::Instance().GetPanelLayer(PanelLayer::DialogLayer).Children();
  ASSERT_EQ(layer.size(), 2u);
  const auto press = [&](const char* button) {
    layer.back()->Find(std::string("Window/Content/Bottom/") + button)->Get<engine::Button>()->onClick();
    Seconds(0.5f);
  };
  press("Comfirm_Button");
  EXPECT_EQ(layer.size(), 1u);
  press("Cancel_Button");
  EXPECT_EQ(answers, "B+A-");
  EXPECT_TRUE(layer.empty());
}

class BusyIndicator : public Screens {};
INSTANTIATE_TEST_SUITE_P(Time, BusyIndicator, testing::Values(1.0f, 0.0f),
                         [](const auto& scale) { return scale.param > 0 ? "runs" : "stands"; });

TEST_P(BusyIndicator, BlocksAtOnceShowsLateAndGivesUp) {
  NetworkLoadingManager& busy = NetworkLoadingManager::Instance();
  const auto look = [&] {  // 0 gone, 1 blocks, 2 shows
    engine::Object* panel = Panel(PanelLayer::LoadingLayer, "NetworkLoadingPanel");
    if (!panel || !panel->Get<engine::CanvasGroup>()->hitTest) return 0;
    return panel->Find("Loading")->Get<engine::CanvasGroup>()->alpha > 0 ? 2 : 1;
  };
  const bool runs = GetParam() > 0;
  busy.ShowLoadingWithDelay(protocol::ECloudSave_Client2Server);
  EXPECT_EQ(look(), 0);
  busy.ShowLoadingWithDelay(protocol::ESpin_Client2Server);
  Seconds(1);
  EXPECT_EQ(look(), 1);
  Seconds(4);
  EXPECT_EQ(look(), runs ? 2 : 1);
  Seconds(8);
  EXPECT_EQ(look(), runs ? 0 : 1);  // in a pause it waits for the answer
  busy.CloseLoadingImmediately(protocol::ESpin_Server2Client);
  Seconds(0.5f);
  EXPECT_EQ(look(), 0);

  busy.ShowLoadingImmediatelyAndLock();
  busy.CloseLoadingImmediately(protocol::ESpin_Server2Client);
  Seconds(12);
  EXPECT_EQ(look(), 2);
  busy.UnlockAndCloseLoadingImmediately();
  Seconds(0.5f);
  EXPECT_EQ(look(), 0);
}

}  // namespace
