// Tests of toggles, sliders, input fields, dropdowns and scroll views.
#include <gmock/gmock.h>

#include "engine/ui/UiStage.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/Dropdown.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/controls/LoopScrollRect.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/controls/Toggle.hpp"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Controls, NotifyOnlyOnChange) {
  UiStage stage;
  Object& shown = stage.Show(R"(
Element: {}
/Group:
  /A_Toggle:
    {Image: {}, left: 0, bottom: 0, size: 100, isSet: true, group: Group, shownOn: Group/A_Toggle/On, /On: {}}
  /B_Toggle: {Image: {}, left: 100, bottom: 0, size: 100, group: Group}
/Volume_Slider:
  Image: {}
  left: 0
  top: 0
  size: [200, 50]
  maxValue: 10
  wholeNumbers: true
  handle: Volume_Slider/Handle
  /Handle: {size: 20}
)");
  std::vector<std::string> events;
  Toggle& a = *shown.Find("Group/A_Toggle")->Get<Toggle>();
  Toggle& b = *shown.Find("Group/B_Toggle")->Get<Toggle>();
  Slider& volume = *shown.Find("Volume_Slider")->Get<Slider>();
  a.onValueChanged.Add([&](bool on) { events.push_back(on ? "a on" : "a off"); });
  b.onValueChanged.Add([&](bool on) { events.push_back(on ? "b on" : "b off"); });
  volume.onValueChanged.Add(
      [&](float value) { events.push_back("volume " + std::to_string(static_cast<int>(value))); });

  a.Set(true);
  volume.Set(0.2f);  // rounds to its current value
  volume.SetWithoutNotify(7);
  EXPECT_THAT(events, IsEmpty());
  volume.Set(99);
  stage.Click({50, 50});  // the active radio button stays on
  EXPECT_THAT(events, ElementsAre("volume 10"));
  events.clear();
  stage.Click({150, 50});
  EXPECT_THAT(events, ElementsAre("a off", "b on"));
  EXPECT_FALSE(shown.Find("Group/A_Toggle/On")->IsActive());

  events.clear();
  stage.Press({100, 1060});
  stage.Point(InputEvent::PointerMove, {160, 900});  // the drag continues outside
  stage.Release({160, 900});
  EXPECT_THAT(events, ElementsAre("volume 5", "volume 8"));
  EXPECT_NEAR(volume.handle->Position().x, 160, 1);
}

TEST(Controls, InputFieldEditsText) {
  UiStage stage;
  Object& shown = stage.Show(R"(
Element: {}
/Name_InputField: {Image: {}, size: [300, 80], content: Name_InputField/Name_Text, characterLimit: 5, /Name_Text: {}}
/Other_Button: {Image: {}, left: 0, top: 0, size: 100}
)");
  InputField& field = *shown.Find("Name_InputField")->Get<InputField>();
  std::vector<std::string> events;
  field.onValueChanged.Add([&](const std::string& value) { events.push_back(value); });
  field.onEndEdit.Add([&](const std::string& value) { events.push_back("end " + value); });
  Input& input = stage.world.Get<Input>();

  input.FeedText("nobody listens");
  stage.Frame();
  stage.Click({960, 540});
  input.FeedText("\u00e4bc\n");
  stage.Frame();
  stage.Type(Key::LeftArrow);
  stage.Type(Key::Backspace);
  input.FeedText("xyzzy");
  stage.Frame();
  EXPECT_THAT(events, ElementsAre("\u00e4bc", "\u00e4c", "\u00e4xyzc"));
  EXPECT_EQ(field.content->text, "\u00e4xyzc");
  EXPECT_TRUE(input.textField.has_value());  // a phone shows its keyboard
  events.clear();
  stage.Click({50, 1030});
  EXPECT_THAT(events, ElementsAre("end \u00e4xyzc"));
  EXPECT_FALSE(input.textField.has_value());
  field.Set("by code");
  field.SetWithoutNotify("quietly");
  EXPECT_THAT(events, ElementsAre("end \u00e4xyzc", "by code"));
}

TEST(Controls, InputFieldSelectsAndUsesTheClipboard) {
  const std::unique_ptr<Display> display = Display::Headless(16, 16);
  UiStage stage;
  stage.world.Provide(*display);
  Object& shown = stage.Show("{Element: {}, /Name_InputField: {Image: {}, size: [300, 80]}}");
  InputField& field = *shown.Find("Name_InputField")->Get<InputField>();
  Input& input = stage.world.Get<Input>();
  const auto typeWith = [&](Key modifier, std::initializer_list<Key> keys) {
    input.FeedKey(modifier, 1);
    for (const Key key : keys) stage.Type(key);
    input.FeedKey(modifier, 0);
    stage.Frame();
  };
  const auto type = [&](const char* text) {
    input.FeedText(text);
    stage.Frame();
  };
  stage.world.Get<Ui>().Dispatcher()->Select(&field.GetObject());
  type("B\u00e9la Bart\u00f3k");
  typeWith(Key::LeftShift, {Key::LeftArrow, Key::LeftArrow});
  typeWith(Key::LeftControl, {Key::X});
  EXPECT_EQ(field.value, "B\u00e9la Bart");
  stage.Type(Key::Home);
  typeWith(Key::RightControl, {Key::V});
  EXPECT_EQ(field.value, "\u00f3kB\u00e9la Bart");
  typeWith(Key::LeftControl, {Key::A, Key::C});
  type("Z");  // replaces the selection
  EXPECT_EQ(field.value, "Z");
  typeWith(Key::LeftControl, {Key::A, Key::V});
  EXPECT_EQ(field.value, "\u00f3kB\u00e9la Bart");
  typeWith(Key::LeftControl, {Key::A});
  stage.Type(Key::Backspace);
  EXPECT_EQ(field.value, "");
  type("secret");
  field.secret = true;
  typeWith(Key::LeftControl, {Key::A, Key::C});
  EXPECT_EQ(display->Clipboard(), "\u00f3kB\u00e9la Bart");
}

TEST(Controls, TabGoesToTheNextFieldInReach) {
  UiStage stage;
  Object& shown = stage.Show(R"(
Element: {}
/Account_InputField: {Image: {}, left: 0, top: 0, size: [300, 80]}
/Covered_InputField: {Image: {}, left: 0, top: 100, size: [300, 80]}
/Cover_Button: {Image: {}, left: 0, top: 100, size: [300, 80]}
/Password_InputField: {Image: {}, left: 0, top: 200, size: [300, 80]}
)");
  InputField& account = *shown.Find("Account_InputField")->Get<InputField>();
  const InputField& password = *shown.Find("Password_InputField")->Get<InputField>();
  Input& input = stage.world.Get<Input>();
  const auto typeAfterTab = [&](const char* text) {  // a slow frame gets all of this at once
    input.FeedKey(Key::Tab, 1);
    input.FeedText(text);
    stage.Frame();
    input.FeedKey(Key::Tab, 0);
    stage.Frame();
  };
  typeAfterTab("ada");
  typeAfterTab("secret");
  EXPECT_EQ(account.value, "ada");
  EXPECT_EQ(password.value, "secret");
  stage.Type(Key::Tab);
  stage.Frame();
  input.FeedText("@home");
  stage.Frame();
  EXPECT_EQ(account.value, "ada@home");
}

TEST(Controls, DropdownSelectsAndCloses) {
  UiStage stage;
  Object& shown = stage.Show(R"(
Element: {}
/Car_Dropdown:
  Image: {}
  size: [200, 50]
  options: [Torvane, Astrale, Ridge]
  caption: Car_Dropdown/Label_Text
  list: Car_Dropdown/List
  item: Car_Dropdown/List/Item_Button
  /Label_Text: {}
  /List: {left: 0, top: 50, column: 0, /Item_Button: {Image: {}, size: [200, 50], /Item_Text: {}}}
/Cover_Button: {Image: {}, y: -100, size: 200}
)");
  Dropdown& cars = *shown.Find("Car_Dropdown")->Get<Dropdown>();
  std::vector<int> chosen;
  cars.onValueChanged.Add([&](int value) { chosen.push_back(value); });
  stage.Frame();
  EXPECT_EQ(cars.caption->text, "Torvane");
  stage.Click({960, 540});
  EXPECT_TRUE(cars.IsOpen());
  stage.Click({960, 440});  // the second line, over the button that covers the list's place
  EXPECT_THAT(chosen, ElementsAre(1));
  EXPECT_EQ(cars.caption->text, "Astrale");
  EXPECT_FALSE(cars.IsOpen());
  stage.Click({960, 540});
  stage.Click({50, 50});  // elsewhere
  stage.Frame();
  EXPECT_FALSE(cars.IsOpen());
  EXPECT_THAT(chosen, ElementsAre(1));
}

constexpr const char* kScroll = R"(
Element: {}
/Cars_ScrollView:
  Image: {}
  left: 0
  bottom: 0
  size: [500, 100]
  vertical: false
  /Viewport: {clip: true, /Content: {left: 0, row: 0, /Car $i_Button: {repeat: 10, Image: {}, size: 100}}}
)";

TEST(Scrolling, DragScrollsWithoutClicking) {
  UiStage stage;
  Object& shown = stage.Show(kScroll);
  ScrollView& view = *shown.Find("Cars_ScrollView")->Get<ScrollView>();
  int clicks = 0;
  for (Button* button : shown.FindAll<Button>(Search::Children)) button->onClick.Add([&] { ++clicks; });
  stage.Frame();
  EXPECT_EQ(view.Position().x, 0);
  stage.Press({450, 50});
  stage.Point(InputEvent::PointerMove, {200, 50});
  stage.Release({200, 50});
  EXPECT_EQ(clicks, 0);
  EXPECT_GT(view.Position().x, 0.4f);
  view.Stop();
  view.SetPosition({1, 0});
  EXPECT_FLOAT_EQ(view.Position().x, 1);
  EXPECT_FLOAT_EQ(view.Content()->AnchoredPosition().x, -500);
  stage.Press({50, 50});
  stage.Point(InputEvent::PointerMove, {-400, 50});  // past its end
  EXPECT_GT(view.Position().x, 1);
  stage.Release({-400, 50});
  for (int i = 0; i < 60; ++i) stage.Frame();
  EXPECT_FLOAT_EQ(view.Position().x, 1);
  stage.Click({50, 50});
  EXPECT_EQ(clicks, 1);
}

TEST(Scrolling, HasInertiaOnlyAfterAFling) {
  const struct {
    const char* what;
    int framesAtRest;
    bool caught;
    float least;  // units after the release
    float most;   // units after the release
  } cases[] = {
      {"thrown at 500 a second", 0, false, 180, 250}, {"laid down", 10, false, 0, 1}, {"caught", 0, true, 0, 20}};
  for (const auto& [what, framesAtRest, caught, least, most] : cases) {
    UiStage stage;
    const Element& content = *stage.Show(kScroll).Find("Cars_ScrollView")->Get<ScrollView>()->Content();
    stage.Frame();
    Vec2 at{450, 50};
    stage.Press(at);
    for (int report = 1; report <= 50; ++report) {  // a mouse reports several times a frame
      at.x -= 2;
      stage.world.Get<Input>().FeedPointer(InputEvent::PointerMove, at);
      if (report % 5 == 0) stage.Frame();
    }
    for (int i = 0; i < framesAtRest; ++i) stage.Frame();
    const float left = content.AnchoredPosition().x;
    stage.Release(at);
    if (caught) stage.Press(at);
    for (int i = 0; i < 100; ++i) stage.Frame();
    EXPECT_THAT(left - content.AnchoredPosition().x, testing::AllOf(testing::Ge(least), testing::Le(most))) << what;
  }
}

/// A cell pool; even and odd cells differ in width.
class Cells : public CellSource {
 public:
  explicit Cells(World& world, Object& pool) : world_(world), pool_(pool) {}
  Object* GetObject(int) override {
    if (!spare.empty()) {
      Object* cell = spare.back();
      spare.pop_back();
      cell->SetActive(true);
      return cell;
    }
    ++made;
    return &world_.Create("cell", &pool_);
  }
  void ReturnObject(Object& cell) override {
    cell.SetActive(false);
    cell.SetParent(&pool_, Keep::None);
    spare.push_back(&cell);
  }
  void ProvideData(Object& cell, int index) override {
    cell.name = std::to_string(index);
    cell.Get<Element>()->SetSize({index % 2 ? 150.0f : 100.0f, 100});
  }
  std::vector<Object*> spare;
  int made = 0;

 private:
  World& world_;
  Object& pool_;
};

TEST(Scrolling, LongListsRecycleCells) {
  UiStage stage;
  Object& shown = stage.Show(R"(
Element: {}
/Cars_LoopHorizontalScrollRect:
  {Image: {}, left: 0, bottom: 0, size: [1000, 100], /Viewport: {clip: true, /Content: {left: 0, row: 10}}}
)");
  LoopScrollRect& list = *shown.Find("Cars_LoopHorizontalScrollRect")->Get<LoopScrollRect>();
  Cells cells(stage.world, list.GetObject());
  list.source = &cells;
  list.totalCount = 500;
  list.RefillCells();
  const auto names = [&] {
    std::string all;
    for (const auto& cell : list.Content()->GetObject().Children()) all += cell->name + " ";
    return all;
  };
  EXPECT_EQ(names(), "0 1 2 3 4 5 6 7 ");

  const auto drag = [&](float distance) {
    stage.Press({500, 50});
    for (int i = 1; i <= 10; ++i)
      stage.Point(InputEvent::PointerMove, {500 + distance * static_cast<float>(i) / 10, 50});
    list.Stop();
    stage.Release({500 + distance, 50});
    list.Stop();
    stage.Frame();
  };
  drag(-1350);  // five pairs of 270
  EXPECT_EQ(names(), "10 11 12 13 14 15 16 17 ");
  EXPECT_LE(cells.made, 10);
  for (int i = 0; i < 3; ++i) drag(900);
  for (int i = 0; i < 60; ++i) stage.Frame();  // it springs back to the first
  EXPECT_EQ(names(), "0 1 2 3 4 5 6 7 ");
  EXPECT_NEAR(list.Content()->AnchoredPosition().x, 0, 0.001);

  stage.Point(InputEvent::PointerMove, {20, 50});
  for (int i = 0; i < 27; ++i) stage.Point(InputEvent::Wheel, {0, -1});  // cells go from under the resting mouse
  EXPECT_EQ(list.FirstShown(), 16);

  list.RefillCells(499);  // the last ones fill the window
  EXPECT_EQ(list.EndShown(), 500);
  EXPECT_NEAR(list.Content()->AnchoredPosition().x + list.Content()->Size().x, 1000, 0.01);
  list.source = nullptr;
}

}  // namespace
}  // namespace engine
