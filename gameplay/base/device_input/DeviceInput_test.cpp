/*
 * Feeds keys, gamepad and pointer to a running game and checks which buttons they click. The tests
 * put small screens on the canvas with Show, whose buttons append their names to one string.
 * Clicks plays script steps and Hold keeps one key down for a while; both hand over that string
 * and empty it. An expectation thus gives the order and the number of clicks since the last one.
 */
#include "engine/ui/elements/CanvasGroup.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/busy/BlockUIInput.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"
#include "tests/GameRun.hpp"

namespace gameplay {
namespace {

using engine::Key;
using engine::Object;

class DeviceInput : public tests::GameRun {
 protected:
  DeviceInput() {
    Start();
    Seconds(0.5f);
    // Closes what the start has opened, so that the screens of the test are the ones to take the
    // presses. The waits give opening and closing their time.
    framework::PanelManager::Instance().CloseAllOpenedPanel();
    Seconds(0.5f);
  }
  /// Puts a screen on the canvas. Its buttons append their names to `clicks`.
  Object& Show(const std::string& children) {
    engine::Report report{"test", {}};
    const auto parsed =
        host->GetWorld().Get<engine::Templates>().Parse("Element: {}\nCanvasGroup: {}\n" + children, report);
    if (!parsed) throw std::runtime_error(report.lines.front());
    Object& layer = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::ViewLayer);
    Object& screen = host->GetWorld().Copy(parsed->Root(), &layer);
    // The name is cut at the underscore: Upper_Button appends "Upper ".
    for (engine::Button* button : screen.FindAll<engine::Button>(engine::Search::Children))
      button->onClick.Add([this, name = button->GetObject().name] { clicks += name.substr(0, name.find('_')) + " "; });
    Frames(1);
    return screen;
  }
  /// The buttons that these steps clicked.
  std::string Clicks(const std::string& steps) {
    EXPECT_TRUE(Play(steps));
    return std::exchange(clicks, "");
  }
  // Keeps the key at `value` for that time and then releases it. The extra frame lets the release
  // arrive before the next key is fed.
  std::string Hold(Key key, float value, float seconds) {
    host->GetWorld().Get<engine::Input>().FeedKey(key, value);
    Seconds(seconds);
    host->GetWorld().Get<engine::Input>().FeedKey(key, 0);
    Frames(1);
    return std::exchange(clicks, "");
  }

  std::string clicks;
};

TEST_F(DeviceInput, OnlyTheNewestUsableButtonTakesAPress) {
  Object& lower = Show("/Lower_Button: {use: Secondary, size: 200, ConfirmInputComponent: {}}");
  Object& upper = Show("/Upper_Button: {use: Secondary, size: 200, x: 400, ConfirmInputComponent: {}}");
  // One tap of each device, one click each: Lower listens to the same action but gets neither.
  EXPECT_EQ(Clicks("tap Return PadA"), "Upper Upper ");
  upper.Get<engine::CanvasGroup>()->hitTest = false;  // hidden
  EXPECT_EQ(Clicks("tap Return"), "Lower ");
  host->GetWorld().Destroy(upper);

  engine::Button& button = *lower.Find<engine::Button>(engine::Search::Children);
  button.SetInteractable(false);
  EXPECT_LT(button.GetObject().Get<engine::Element>()->opacity, 1) << "it looks disabled";
  EXPECT_EQ(Clicks("tap Return"), "");
  button.SetInteractable(true);
  framework::BlockUIInputManager::Instance().DisableUIInputWithDuration(1);
  EXPECT_EQ(Clicks("tap Return"), "");
  // Outlasts the block of one second, which would otherwise swallow the steps below as well.
  Seconds(1.5f);
  framework::PopupMessageManager::Instance().ShowDialog("", "", [this](bool yes) { clicks += yes ? "yes " : "no "; });
  // PadB answers the dialog with no. The Return right after it, while the panel is still there,
  // must neither confirm nor reach Lower behind it.
  EXPECT_EQ(Clicks("tap Return\nwait pressable Cancel_Button\ntap PadB Return\nwait gone PopupDialogPanel"), "no ");
  EXPECT_EQ(Clicks("tap Return"), "Lower ");
}

TEST_F(DeviceInput, APressSubmitsTheFocusOrConfirmsButNeverBoth) {
  Show(R"(
/Other_Button: {use: Secondary, size: 200, x: -400}
/Buy_Button: {use: Secondary, size: 200, ConfirmInputComponent: {}}
)");
  EXPECT_EQ(Clicks("press Other_Button\ntap Return"), "Other Buy ");  // a click leaves no visible focus
  EXPECT_EQ(Clicks("tap LeftArrow Return"), "Other ");
  // The first RightArrow goes from Other to Buy, the second finds nothing beyond and stays. Return
  // then gives a single Buy, although that button has the focus and also answers Confirm.
  EXPECT_EQ(Clicks("tap RightArrow RightArrow Return"), "Buy ");
}

TEST_F(DeviceInput, TheFirstArrowMovesOnFromWhatStandsOut) {
  Object& menu = Show(R"(
/Resume_Button: {use: Primary, size: 200, ConfirmInputComponent: {}}
/Settings_Button: {use: Secondary, size: 200, y: -300}
)");
  // Resume is the button that Return would press, so the move starts there and one DownArrow is
  // enough for Settings.
  EXPECT_EQ(Clicks("tap DownArrow Return"), "Settings ");
  host->GetWorld().Destroy(menu);
  Show(R"(
/Hide_Button: {use: Secondary, size: 100, x: -500, y: 400}
/Cars: {row: 16, /$i_Button: {repeat: 4, use: Cell, size: 200}, /2_Button: {/Mark: {use: SelectedMark}}}
/Race_Button: {use: Primary, size: 200, x: 600, y: 200, ConfirmInputComponent: {}}
)");
  // Car 2 bears the mark, which counts before the Confirm of Race, so one step to the left gives
  // car 1. Hide, at the top left, would be the start only if nothing stood out.
  EXPECT_EQ(Clicks("tap LeftArrow Return"), "1 ");
}

TEST_F(DeviceInput, KeysEnterAndLeaveATextField) {
  Show(R"(
/Name: {use: InputField, size: [400, 88], y: 300}
/Add_Button: {use: Secondary, size: 200, x: 400, y: 300}
/Login_Button: {use: Primary, size: 200, ConfirmInputComponent: {}}
)");
  ASSERT_TRUE(Play("tap Tab\ntype ab\ntext equals Name ab"));
  // Login holds Confirm, yet Return clicks Add alone, as Add has the focus.
  EXPECT_EQ(Clicks("tap LeftArrow RightArrow RightArrow Return"), "Add ");
  EXPECT_EQ(Clicks("tap LeftArrow DownArrow Return"), "Login ");
  // Neither the arrows nor Return have changed what was typed.
  EXPECT_TRUE(Play("text equals Name ab"));
}

TEST_F(DeviceInput, APopupTakesThePressesFromTheCurrencyBarAboveIt) {
  auto& canvas = framework::UICanvasManager::Instance();
  Object& bar = Show("/Head_Button: {use: Secondary, size: 100, y: 400}");
  // From here on, Head belongs to the layer of the currency bar, whose focus a popup takes away.
  bar.SetParent(&canvas.GetPanelLayer(framework::PanelLayer::PropertyLayer));
  EXPECT_EQ(Clicks("tap PadUp PadA"), "Head ");
  // Waking, the component registers PopupConfirm and clears the selection inside the bar. Without
  // that, PadA would submit Head again.
  Show("/Collect_Button: {use: Primary, size: 200, PopupConfirmInputComponent: {}}");
  EXPECT_EQ(Clicks("tap PadA"), "Collect ");
}

TEST_F(DeviceInput, OnlyDirectionsAndShouldersOfAGamepadRepeat) {
  Show(R"(
/Back_Button: {use: Secondary, size: 200, CancelInputComponent: {}}
/Pager: {TriggerTwoButtonInputComponent: {}, /P_Button: {use: Secondary, size: 200, x: -400}, /N_Button: {use: Secondary, size: 200, x: 400}}
)");
  EXPECT_EQ(Hold(Key::PadB, 1, 1), "Back ");
  // A key of the keyboard clicks once, however long it is held.
  EXPECT_EQ(Hold(Key::Period, 1, 1), "N ");
  // A trigger counts as pressed from somewhere between 0.4 and 0.6 of its way.
  EXPECT_EQ(Hold(Key::PadLeftTrigger, 0.4f, 1), "");
  EXPECT_EQ(Hold(Key::PadLeftTrigger, 0.6f, 0.38f), "P ");
  // 0.38 s brought only the first click, 0.6 s bring two repeats more. So the wait before the
  // first repeat is longer than the one between repeats.
  EXPECT_EQ(Hold(Key::PadLeftTrigger, 0.6f, 0.6f), "P P P ");
}

TEST_F(DeviceInput, TypingFiresNoActions) {
  Show("/Name: {use: InputField, width: 400, y: 300}\n/X_Button: {use: Secondary, size: 200, XInputComponent: {}}");
  // The single X comes from the first tap. Once the field has been pressed, the same key clicks
  // nothing.
  EXPECT_EQ(Clicks("tap X\npress Name\ntap X X"), "X ");
}

TEST_F(DeviceInput, TheBumpersStepOnFromTheLastClickAndPromptsFollowTheDevice) {
  Show(R"(
/Tabs:
  row: 10
  BumperMultiButtonInputComponent: {}
  /Left: {use: InputIcon}
  /$i_Button: {repeat: 4, use: MenuTab}
  /Right: {use: InputIcon}
)");
  // With no click so far, tab 0 is the current one: Minus finds nothing before it, Equals goes to
  // tab 1.
  EXPECT_EQ(Clicks("tap Minus Equals\nwait object Tabs/Right/KeyboardPlus"), "1 ");
  // The pointer's click makes tab 3 the current one. It is the last of four, so the right bumper
  // does nothing and the left one goes to 2.
  EXPECT_EQ(Clicks("press Tabs/3_Button\ntap PadRightBumper PadLeftBumper\nwait object Left/ControllerLeftBumper"),
            "3 2 ");
  host->GetWorld().Get<engine::Input>().FeedPointer(engine::InputEvent::PointerDown, {1, 1}, 1);
  EXPECT_TRUE(Play("wait hidden Left/ControllerLeftBumper"));
}

TEST_F(DeviceInput, TheArrowsWalkAGridAndScrollIt) {
  Show(R"(
/List_ScrollRect:
  size: [420, 420]
  horizontal: false
  /Viewport:
    clip: true
    /Content: {top: 0, size: [420, 1100], flow: Grid, columns: 2, cellSize: [200, 200], gap: [20, 20], /$i_Button: {repeat: 10, use: Cell}}
)");
  // The first UpArrow only puts the focus on cell 0, as nothing stands out; the second finds no
  // row above and stays.
  EXPECT_EQ(Clicks("tap UpArrow UpArrow Return RightArrow Return"), "0 1 ");
  // From cell 1, the steps down lead to 3, 5, 7 and 9, and the fifth stays at 9; PadLeft then
  // gives 8. The list is two rows high, so it has to scroll on the way to the fifth row.
  EXPECT_TRUE(Play("tap PadDown PadDown LeftStickDown PadDown PadDown PadLeft"));
  Seconds(0.2f);
  EXPECT_EQ(Clicks("tap PadA"), "8 ");
}

}  // namespace
}  // namespace gameplay
