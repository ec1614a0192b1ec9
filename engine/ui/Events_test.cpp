// Tests of event dispatch: hit order, canvas groups, multi-touch, keys and disabled dispatchers.
#include <gmock/gmock.h>

#include "engine/ui/UiStage.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Records the clicks on all buttons of a screen.
std::vector<std::string>& ListenTo(Object& shown, std::vector<std::string>& clicks) {
  // Each callback copies the button's name but holds the list by reference, so the list has to
  // exist for as long as clicks can arrive.
  for (Button* button : shown.FindAll<Button>(Search::Children, true))
    button->onClick.Add([&clicks, name = button->GetObject().name] { clicks.push_back(name); });
  return clicks;
}

// The veil is declared after Back_Button and so lies in front of it. The point at 1060 is inside
// all three: Back_Button and the plate reach from 760 to 1160, Front_Button from 1010 to 1110. The
// middle at 960 misses Front_Button, so there the plate alone decides whether Back_Button hears of
// the click.
TEST(Events, GoToTheFrontmostHit) {
  UiStage stage;
  std::vector<std::string> clicks;
  Object& shown = stage.Show(R"(
Element: {}
/Back_Button: {Image: {}, size: 400}
/Veil_CanvasGroup: {/Plate_Image: {size: 400}, /Front_Button: {Image: {}, x: 100, size: 100}}
)");
  ListenTo(shown, clicks);
  CanvasGroup& veil = *shown.Find("Veil_CanvasGroup")->Get<CanvasGroup>();
  const Vec2 middle{960, 540};
  const Vec2 right{1060, 540};
  struct {
    const char* what;
    float alpha;
    bool interactable;
    bool hitTest;
    Vec2 at;
    std::vector<std::string> clicked;
  } const cases[] = {
      {"the plate stops what is meant for things behind it", 1, true, true, middle, {}},
      {"a button on it is pressed", 1, true, true, right, {"Front_Button"}},
      {"also when nobody sees it", 0, true, true, right, {"Front_Button"}},
      {"a group that doesn't react still catches", 1, false, true, right, {}},
      {"one without hits lets them through", 1, true, false, right, {"Back_Button"}},
  };
  // Each case sets all three switches and empties the list, so no case depends on the one before
  // it.
  for (const auto& [what, alpha, interactable, hitTest, at, clicked] : cases) {
    veil.alpha = alpha;
    veil.interactable = interactable;
    veil.hitTest = hitTest;
    clicks.clear();
    stage.Click(at);
    EXPECT_EQ(clicks, clicked) << what;
  }
}

TEST(Events, ClickOnlyWhatWasPressed) {
  UiStage stage(Screen(), "content/ui");  // for its theme
  std::vector<std::string> clicks;
  Object& shown = stage.Show(R"(
Element: {}
/A_Button: {Image: {}, left: 0, bottom: 0, size: 100, /Label_Image: {}}
/B_Button: {Image: {}, left: 100, bottom: 0, size: 100}
/Round_Button: {Image: {}, left: 200, bottom: 0, size: 100, HitArea: {polygon: [[-50, 0], [0, 50], [50, 0], [0, -50]]}}
/Cut: {clip: true, left: 300, bottom: 0, size: 100, /Long_Button: {Image: {}, left: 0, size: [300, 100]}}
)");
  ListenTo(shown, clicks);
  stage.Frame();
  stage.Press({50, 50});
  EXPECT_LT(shown.Find("A_Button")->Get<Element>()->zoom, 1);
  // x 150 is on B_Button. Neither the button that was pressed nor the one under the release may
  // get a click.
  stage.Release({150, 50});
  EXPECT_THAT(clicks, IsEmpty());
  EXPECT_FALSE(shown.Find("A_Button")->Get<Button>()->IsPressed());
  // The polygon is seen from the button's middle at (250, 50), so this point is (-45, -45), inside
  // the square but outside the diamond. The later click at (240, 50) is (-10, 0) and counts.
  stage.Click({205, 5});   // the corner outside the polygon
  stage.Click({450, 50});  // what sticks out of a clipped element
  EXPECT_THAT(clicks, IsEmpty());
  stage.Click({240, 50});
  stage.Click({350, 50});
  EXPECT_THAT(clicks, ElementsAre("Round_Button", "Long_Button"));

  clicks.clear();  // two thumbs at once
  // Each finger keeps a press of its own under its number, so the second press doesn't replace the
  // first.
  stage.Press({50, 50}, 1);
  stage.Press({150, 50}, 2);
  stage.Release({50, 50}, 1);
  stage.Release({150, 50}, 2);
  EXPECT_THAT(clicks, ElementsAre("A_Button", "B_Button"));

  clicks.clear();  // a press whose screen is closed by another finger
  stage.Press({50, 50}, 1);
  stage.world.Destroy(*shown.Find("A_Button"));
  stage.Release({50, 50}, 1);
  EXPECT_THAT(clicks, IsEmpty());
}

TEST(Events, KeysGoToTheSelectionWhileTheDispatcherIsEnabled) {
  UiStage stage;
  std::vector<std::string> clicks;
  Object& shown =
      stage.Show("Element: {}\n/A_Button: {Image: {}, size: 100}\n/B_Button: {Image: {}, x: 200, size: 100}");
  ListenTo(shown, clicks);
  EventDispatcher& dispatcher = *stage.Top().Get<EventDispatcher>();
  dispatcher.Select(shown.Find("B_Button"));
  EXPECT_TRUE(dispatcher.ShowsSelection());
  stage.Type(Key::Return);
  // A_Button lies to the left of B_Button: if the arrow moved the selection, the pad's button
  // would click A_Button below.
  stage.Type(Key::LeftArrow);  // screens move the selection, not the arrows
  stage.Type(Key::PadA);
  EXPECT_THAT(clicks, ElementsAre("B_Button", "B_Button"));

  stage.Click({960, 540});
  EXPECT_EQ(dispatcher.Selected(), shown.Find("A_Button"));
  EXPECT_FALSE(dispatcher.ShowsSelection());  // no focus indicator for pointer input

  clicks.clear();
  stage.Press({960, 540});
  // Disabling drops the press at once, without waiting for the release. That release, a whole
  // click and a key then have no effect.
  dispatcher.SetEnabled(false);
  EXPECT_FALSE(shown.Find("A_Button")->Get<Button>()->IsPressed());
  stage.Release({960, 540});
  stage.Click({960, 540});
  stage.Type(Key::Return);
  EXPECT_THAT(clicks, IsEmpty());
  dispatcher.SetEnabled(true);
  // Exactly one click is expected, so nothing from the disabled time is made up for later.
  stage.Click({960, 540});
  EXPECT_THAT(clicks, ElementsAre("A_Button"));
}

// The whole screen goes away under the pointer. The release that follows must cope with that, and
// the dispatcher must no longer count the mouse as being over something.
TEST(Events, AButtonCanBeDestroyedWhilePressed) {
  UiStage stage;
  Object& shown = stage.Show("Element: {}\n/A_Button: {Image: {}}");
  stage.Frame();
  stage.Press({50, 50});
  stage.world.Destroy(shown);
  stage.Frame();
  stage.Release({50, 50});
  EXPECT_FALSE(stage.world.Get<Ui>().Dispatcher()->IsOver(InputEvent::kMouse));
}

// Switching the canvas off and on again must leave one entry in the list of canvases, not a second
// one for the same canvas.
TEST(Events, AReenabledCanvasIsRegisteredOnce) {
  UiStage stage;
  stage.Top().SetActive(false);
  stage.Top().SetActive(true);
  EXPECT_EQ(stage.world.Get<Canvases>().BackToFront().size(), 1u);
}

}  // namespace
}  // namespace engine
