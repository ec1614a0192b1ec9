// Animations and timing of the framework's screens, on a manual clock.
#include "engine/audio/Sound.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/busy/BlockUIInput.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "tests/GameRun.hpp"

namespace {

using namespace framework;

/// Every case runs twice: with time scale 1 and with time scale 0.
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
  const engine::Mixer& mixer = host->GetWorld().Get<engine::Sound>().GetMixer();
  const size_t sounds = mixer.PlayingCount();
  Send("SplashBackgroundPanel_Open");
  EXPECT_EQ(mixer.PlayingCount(), sounds + 1);
  engine::Object& panel = *Panel(PanelLayer::MainLayer, "SplashBackgroundPanel");
  const engine::CanvasGroup& group = *panel.Get<engine::CanvasGroup>();
  const engine::Element& window = *panel.Find("TopWindow")->Get<engine::Element>();
  const float height = window.Size().y;
  const float rest = -height / 2;

  Frames(1);
  EXPECT_LT(group.alpha, 0.2f);
  EXPECT_NEAR(window.AnchoredPosition().y, rest + height / 4, height / 4 * 0.15f);
  EXPECT_TRUE(group.hitTest);
  EXPECT_FALSE(group.interactable);
  Seconds(0.14f);
  EXPECT_GT(group.alpha, 0.6f);  // half way, slowing down
  EXPECT_LT(group.alpha, 1);
  Seconds(0.2f);
  EXPECT_EQ(group.alpha, 1);
  EXPECT_NEAR(window.AnchoredPosition().y, rest, 0.01f);
  EXPECT_TRUE(group.interactable);

  // An interrupted hide: the old animation must not end by disabling hit tests.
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

TEST_P(Screens, DialogsStackAndAnswerOnce) {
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

/// Any style on the template of another screen.
struct Probe : PanelBase {
  static inline PanelStyle wanted;
  static inline std::string story;
  explicit Probe(UIModuleBase& module) : PanelBase(module, wanted) { story.clear(); }
  void BindComponent() override { story += "bind "; }
  void Awake() override { story += "awake "; }
  void Start() override { story += "start "; }
  void RegisterListener() override { Listen<&Probe::Hear>("Ping", this); }
  void Hear() { story += "ping "; }
  void OnPanelReadyToOpen(const MessageParams&) override { story += IsPanelInited() ? "again " : "open "; }
  void OnPanelHide(const MessageParams&) override { story += "hide "; }
  void OnPanelReadyToClose(const MessageParams&) override { story += "close "; }
  void Destroy() override { story += "destroy "; }
};

struct ProbeModule : PanelModule<Probe> {
  ProbeModule(const char* screen, PanelAnimationType type) {
    name = screen;
    Probe::wanted = {.animationType = type};
  }
  bool CanOpenInPopupQueue() override { return mayOpen; }
  using PanelModule::panel;
  bool mayOpen = true;
};

TEST_P(Screens, AnimationsFollowTheirEasingCurves) {
  ProbeModule slide("SplashBackground", PanelAnimationType::SlideOut);
  slide.OpenPanel({});
  PopupMessageManager::Instance().ShowDialog("", "");
  const engine::Object &dialog = *Panel(PanelLayer::DialogLayer, "PopupDialogPanel"),
                       &sliding = *slide.panel->gameObject;
  const engine::Element& side = *sliding.Find("TopWindow")->Get<engine::Element>();
  const engine::CanvasGroup& group = *sliding.Get<engine::CanvasGroup>();
  const struct {
    float seconds;  ///< since the row before
    bool closes;    ///< before they pass
    float alpha;
    float sideAlpha;
    float offset;
    float scale;
    float black;
    bool hit;
    bool interactable;
  } moments[] = {
      {0, false, 0, 0, 1, 0.85f, 0, true, false},
      {0.1665f, false, 0.875f, 0.125f, 0.293f, 1.013f, 0.354f, true, false},
      {0.1666f, false, 1, 1, 0, 1, 0.5f, true, true},
      {0, true, 1, 1, 0, 1, 0.5f, true, false},
      {0.1665f, false, 0.125f, 0.125f, 0.293f, 1.013f, 0.354f, true, false},
      {0.1666f, false, 0, 0, 1, 0.85f, 0, false, false},
  };
  for (const auto& at : moments) {
    SCOPED_TRACE(&at - moments);
    if (at.closes) slide.HidePanel({}), Send("PopupDialogPanel_Hide");
    if (at.seconds > 0) host->GetWorld().Frame(at.seconds);
    EXPECT_NEAR(group.alpha, at.alpha, 0.002f);
    EXPECT_NEAR(side.GetObject().Get<engine::CanvasGroup>()->alpha, at.sideAlpha, 0.002f);
    EXPECT_NEAR((side.AnchoredPosition().y + side.Size().y / 2) / (side.Size().y / 4), at.offset, 0.002f);
    EXPECT_NEAR(dialog.Find("Window")->LocalScale().x, at.scale, 0.002f);
    EXPECT_NEAR(dialog.Children()[1]->Get<engine::Image>()->color.a, at.black, 0.002f);
    EXPECT_EQ(group.hitTest, at.hit);
    EXPECT_EQ(group.interactable, at.interactable);
  }
  slide.ClosePanel({});  // a hidden panel closes without flashing up
  Frames(1);
  EXPECT_EQ(group.alpha, 0);
}

TEST_P(Screens, APanelWithoutItsWindowComesAndGoesAtOnce) {
  for (const auto& [screen, type] :
       {std::pair("PopupTip", PanelAnimationType::SlideOut), std::pair("BlockUIInput", PanelAnimationType::ZoomOut)}) {
    ProbeModule module(screen, type);
    module.OpenPanel({});
    const engine::Ref<engine::Object> object = module.panel->gameObject;
    EXPECT_EQ(module.panel->canvasGroup->alpha, 1);
    module.HidePanel({});
    EXPECT_FALSE(object->IsActive());
    module.OpenPanel({});
    EXPECT_TRUE(object->IsActive());
    module.ClosePanel({});
    EXPECT_FALSE(object);
    EXPECT_THAT(std::exchange(errors, {}), testing::Contains(testing::HasSubstr(std::string(screen) + "Panel")));
  }
}

TEST_P(Screens, APanelsHooksRunInTheirOrderAndOnce) {
  ProbeModule module("SplashBackground", PanelAnimationType::FadeOut);
  module.OpenPanel({});
  module.HidePanel({});
  EXPECT_FALSE(module.IsPanelOpen());
  module.OpenPanel({});
  Send("Ping");
  module.panel->DelayCall(0.1f, [] { Probe::story += "late "; });
  module.panel->ClosePanel();  // by itself
  module.panel->ClosePanel();
  Send("Ping");
  Seconds(0.2f);
  EXPECT_EQ(Probe::story, "bind awake start open hide again ping close destroy ");
  module.OpenPanel({});
  EXPECT_EQ(Probe::story, "bind awake start open ");

  ProbeModule nothing("Nothing", PanelAnimationType::FadeOut);
  nothing.OpenPanel({});
  EXPECT_FALSE(nothing.IsPanelOpen());
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("NothingPanel")));
}

TEST_P(Screens, TheCloseCallbackRunsOnce) {
  ProbeModule module("SplashBackground", PanelAnimationType::None);
  std::string heard;
  const auto note = [&](const char* what) { return Callback([&heard, what] { heard += what; }); };
  module.OpenPanelWithCloseCallback(MessageParams(note("stale ")));
  module.ClosePanel({});
  module.OpenPanelWithCloseCallback({});
  module.OnCloseClick();
  module.OpenPanelByPopupQueue(MessageParams(nullptr, note("queue ")));
  module.ClosePanel({});  // the queue still waits
  module.OpenPanelWithCloseCallback(MessageParams(note("opener ")));
  module.OnCloseClick();
  module.OnCloseClick();
  module.mayOpen = false;
  module.OpenPanelByPopupQueue(MessageParams(nullptr, note("next")));
  EXPECT_FALSE(module.IsPanelOpen());
  EXPECT_EQ(heard, "queue opener next");
}

TEST_P(Screens, TheOrderedStackNavigatesForwardAndBack) {
  UICanvasManager& canvas = UICanvasManager::Instance();
  sent.clear();
  canvas.ShowOrderedPanel("a+", "a.", "a-");
  canvas.ShowOrderedPanel("b+", "b.", "b-");
  for (int i = 0; i < 3; ++i) canvas.BackToLastPanel();
  EXPECT_THAT(sent, testing::ElementsAre("a+", "a.", "b+", "b-", "a+", "a-"));
}

TEST_P(Screens, ATipKeepsItsTimingAndCancelsItsTimer) {
  PopupMessageManager::Instance().ShowTip("Closed early", TipPosition::Bottom, 0.5f);
  Send("PopupTipPanel_Close");
  Seconds(0.5f);
  PopupMessageManager::Instance().ShowTip("Next");
  const auto& group = *Panel(PanelLayer::TipLayer, "PopupTipPanel")->Find("Window/Tip")->Get<engine::CanvasGroup>();
  float now = 0;
  for (const auto& [time, alpha] :
       {std::pair(0.1f, 0.0f), {0.2665f, 0.293f}, {0.433f, 1}, {2.933f, 1}, {3.0995f, 0.293f}, {3.265f, 0}}) {
    host->GetWorld().Frame(time - std::exchange(now, time));
    EXPECT_NEAR(group.alpha, alpha, 0.003f) << time;
    EXPECT_TRUE(UIModuleManager::Instance().IsUIModuleOpened<PopupTipModule>()) << time;
  }
  Frames(1);
  EXPECT_FALSE(UIModuleManager::Instance().IsUIModuleOpened<PopupTipModule>());
}

TEST_P(Screens, InputBlocksAreReferenceCounted) {
  const auto blocked = [&] {
    return Panel(PanelLayer::EffectLayer, "BlockUIInputPanel")->Get<engine::CanvasGroup>()->hitTest;
  };
  int finished = 0;
  BlockUIInputManager::Instance().DisableUIInputWithDuration(0.333f, [&] { ++finished; });
  BlockUIInputManager::Instance().DisableUIInputWithDuration(1, [&] { ++finished; });
  Seconds(0.9f);
  EXPECT_TRUE(blocked());
  EXPECT_EQ(finished, 1);
  Seconds(0.5f);
  EXPECT_FALSE(blocked());
  EXPECT_EQ(finished, 2);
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

  busy.ShowLoadingWithDelay(protocol::ELogin_Client2Server);
  busy.CloseLoadingImmediately(protocol::ECloudSave_Server2Client);
  EXPECT_EQ(look(), 2);

  busy.ShowLoadingImmediatelyAndLock();
  busy.CloseLoadingImmediately(protocol::ESpin_Server2Client);
  Seconds(12);
  EXPECT_EQ(look(), 2);
  busy.UnlockAndCloseLoadingImmediately();
  Seconds(0.5f);
  EXPECT_EQ(look(), 0);
}

class WideScreen : public tests::GameRun {};

TEST_F(WideScreen, WindowsKeepClearOfTheNotch) {
  options.width = 1600;
  options.height = 720;
  options.safeArea = engine::Rect{45, 0, 1510, 720};
  Start();
  EXPECT_EQ(ScreenConst::FullScreenEdgeOffset, 68);
  const engine::Object& layer = UICanvasManager::Instance().GetPanelLayer(PanelLayer::MainLayer);
  EXPECT_NEAR(layer.Find("SplashBackgroundPanel/TopWindow")->Get<engine::Element>()->Size().x, 2400 - 2 * 68, 0.1f);
}

}  // namespace
