// Each built-in script step, by its effect on a small UI.
#include <gmock/gmock.h>

#include "engine/host/ErrorCheck.hpp"
#include "engine/host/Host.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

constexpr const char* kScreen = R"(
/Canvas:
  Element: {}
  Canvas: {referenceSize: [800, 600]}
  EventDispatcher: {}
  /Window:
    /Left_Button: {left: 0, bottom: 0, size: 50, Image: {}}
    /Right_Button: {right: 0, bottom: 0, size: 50, Image: {}}
    /Sound_Toggle: {left: 100, bottom: 0, size: 50, Image: {}}
    /Code_InputField: {left: 200, bottom: 0, size: 50, Image: {}}
    /Volume_Slider: {left: 300, bottom: 0, size: [400, 50], Image: {}, Slider: {minValue: -10, maxValue: 10}}
    /Code Text: {right: 0, top: 0, size: 200, Text: {text: Your code is 4711., style: text}}
  /Faded: {CanvasGroup: {alpha: 0, hitTest: false}, /Old_Text: {text: old, style: text}}
  /List:
    left: 0
    top: 0
    size: [400, 300]
    Image: {}
    ScrollView: {horizontal: false, inertia: false}
    /Viewport:
      clip: true
      /Content: {left: 0, right: 0, top: 0, column: 0, /Row$i_Button: {repeat: 20, size: [400, 100], Image: {}}}
)";

class Steps : public testing::Test {
 protected:
  Steps() {
    Report report;
    const Asset<Template> screen = world.Get<Templates>().Parse(kScreen, report);
    if (!screen) throw std::runtime_error(report.lines.front());
    world.EnterScene(screen->Root());
    for (Button* button : world.FindAll<Button>())
      button->onClick.Add([this, button] { clicks.push_back(button->GetObject().name); });
    host.awaited.push_back([this] {
      if (input.Touches().size() > mostTouches.size() || input.Touches().size() == 2) mostTouches = input.Touches();
      return false;
    });
  }
  ~Steps() override { std::filesystem::remove_all(host.Options().data); }

  static HostOptions MakeOptions() {
    HostOptions options;
    options.headless = true;
    options.width = 800;
    options.height = 600;
    options.data = std::filesystem::temp_directory_path() / ("tessavin-steps-" + std::to_string(getpid()));
    return options;
  }
  static ComponentTypes MakeTypes() {
    ComponentTypes all;
    Host::AddTypes(all);
    return all;
  }

  const ComponentTypes types = MakeTypes();
  Host host{MakeOptions(), types};
  World& world = host.GetWorld();
  Input& input = world.Get<Input>();
  std::vector<std::string> clicks;
  std::vector<Touch> mostTouches;  ///< the last state with the most fingers down
};

TEST_F(Steps, ChecksPassAndFail) {
  const std::pair<const char*, const char*> cases[] = {
      {"text equals \"Canvas/Code Text\" Your code is 4711.  # skips a level", ""},
      {"text equals \"Code Text\" Your code", "found: 'Your code is 4711.'"},
      {"text contains \"Code Text\" is 47", ""},
      {"text contains \"Code Text\" 42", "timed out"},
      {"text differs \"Code Text\" 4711", ""},
      {"text differs Code_InputField \"\"", "found: ''"},
      {"text differs Nothing 1", "found: open are only 'Faded'"},
      {"text equals Old_Text old", "faded out"},
      {"wait hidden Old_Text", ""},
      {"wait hidden Left_Button", "still visible"},
      {"wait pressable Left_Button", ""},
      {"wait pressable Row3_Button", "hits nothing"},
      {"wait on Sound_Toggle", "it is off"},
      {"wait off Sound_Toggle\npress Sound_Toggle\nwait on Sound_Toggle\nwait selected Sound_Toggle", ""},
      {"wait selected Left_Button", "Sound_Toggle' selected"},
      {"copy \"Code Text\" digits\npress Code_InputField\npaste\ntext equals Code_InputField 4711", ""},
      {"copy \"Code Text\"\ntext equals Code_InputField $copied", "found: '4711'"},
      {"text equals \"Code Text\" $copied", ""}};
  for (const auto& [steps, error] : cases) {
    const bool mustFail = *error != '\0';
    const std::string result = host.RunSteps(std::string(steps) + (mustFail ? " within 1" : ""));
    EXPECT_THAT(result, HasSubstr(error)) << steps;
    EXPECT_NE(result.empty(), mustFail) << result;
  }
}

TEST_F(Steps, TryAndDismissPressOnlyWhatIsThere) {
  EXPECT_EQ(host.RunSteps("try press Missing_Button\ntry press Left_Button"), "");
  EXPECT_THAT(std::exchange(clicks, {}), ElementsAre("Left_Button"));
  EXPECT_THAT(host.RunSteps("dismiss Right_Button"), HasSubstr("doesn't dismiss"));

  clicks.clear();
  for (Button* button : world.FindAll<Button>())
    button->onClick.Add([button] { button->GetObject().SetActive(false); });
  EXPECT_EQ(host.RunSteps("dismiss Missing_Button Right_Button Left_Button"), "");
  EXPECT_THAT(clicks, ElementsAre("Right_Button", "Left_Button"));
}

TEST_F(Steps, SlideSetsASlider) {
  for (const float fraction : {0.0f, 0.5f, 0.8f, 1.0f}) {
    ASSERT_EQ(host.RunSteps("slide Volume_Slider " + std::to_string(fraction)), "");
    EXPECT_NEAR(world.Find<Slider>()->value, -10 + 20 * fraction, 0.01f);
  }
}

TEST_F(Steps, DragAndScrollMoveAList) {
  const ScrollView& list = *world.Find<ScrollView>();
  const auto offset = [&] { return (1 - list.Position().y) * 1700; };
  ASSERT_EQ(host.RunSteps("scroll 0.25 0.75 down 3\nscroll 0.25 0.75 up 1"), "");
  EXPECT_NEAR(offset(), 160, 1);
  ASSERT_EQ(host.RunSteps("drag 0.25 0.6 0.25 0.9 0.5"), "");
  EXPECT_NEAR(offset(), 160 + 180, 20);
  EXPECT_THAT(clicks, ElementsAre());
  ASSERT_EQ(host.RunSteps("scroll to Row18_Button\npress Row18_Button\nscroll to Row1_Button\npress Row1_Button"), "");
  EXPECT_THAT(clicks, ElementsAre("Row18_Button", "Row1_Button"));
}

TEST_F(Steps, SeveralFingersAreDownTogether) {
  ASSERT_EQ(host.RunSteps("drag 0.7 0.5 0.6 0.5  0.8 0.5 1 0.25  0.3"), "");
  ASSERT_EQ(mostTouches.size(), 2u);
  EXPECT_LT(Distance(mostTouches[0].position, Vec2(480, 300)), 0.1f);
  EXPECT_LT(Distance(mostTouches[1].position, Vec2(800, 150)), 0.1f);
  ASSERT_EQ(host.RunSteps("touch Left_Button Right_Button 0.5"), "");
  EXPECT_EQ(mostTouches[1].position, Vec2(775, 25));
  EXPECT_THAT(clicks, ElementsAre("Left_Button", "Right_Button"));
  EXPECT_TRUE(input.Touches().empty());
}

TEST_F(Steps, TapAndTiltReachTheInput) {
  world.Find<EventDispatcher>()->Select(&world.Find<Button>()->GetObject());
  ASSERT_EQ(host.RunSteps("tap PadA Return\ntilt left 30"), "");
  EXPECT_EQ(clicks.size(), 2u);
  EXPECT_NEAR(input.acceleration.x, -0.5f, 1e-5f);
  ASSERT_EQ(host.RunSteps("tilt right 0 90"), "");
  EXPECT_NEAR(input.acceleration.z, -1, 1e-5f);
}

TEST_F(Steps, ErrorsMustBeExpectedOrAllowed) {
  const LogSink previous = SetLogSink([](LogLevel, std::string_view) {});
  {
    ErrorCheck check;
    check.AddSteps(host.GetScript());
    for (const char* error : {"no car", "no car", "no link", "no link"}) LogError(error);
    LogWarning("no fuel");
    EXPECT_EQ(host.RunSteps("expect error car\nallow error link"), "");
    EXPECT_THAT(host.RunSteps("expect error fuel"), HasSubstr("timed out"));
    EXPECT_THAT(check.TakeUnexpected(), ElementsAre("no car"));
  }
  SetLogSink(previous);
}

}  // namespace
}  // namespace engine
