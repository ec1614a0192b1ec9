/*
 * Checks the merged driving inputs by feeding keys and fingers to a UI stage and reading the model
 * after each step. The fixture stands in for the controls panel: it creates two buttons and hands
 * them to the model itself. One test covers how the sources add up, the other what happens to a
 * held button when its panel goes away.
 */
#include "gameplay/race/controls/VehicleControlsModel.hpp"

#include <gmock/gmock.h>

#include "engine/ui/UiStage.hpp"
#include "framework/GameWorld.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {
namespace {

using engine::Key;

class Controls : public testing::Test {
 protected:
  Controls() {
    // Merge finds the input through the global game world, so it has to be this stage's world.
    framework::SetGameWorld(&stage.world);
    RaceSceneModel::Instance().SetEnableVehicleControl(true);
    stage.Show("Element: {size: 100, left: 0, bottom: 0}\nImage: {}\nVehicleControlsButton: {}").name = "Left";
    // The button spans 200 to 300 across, so a finger at {250, 50} hits it and one at {50, 50}
    // hits "Left".
    stage.Show("Element: {size: 100, left: 200, bottom: 0}\nImage: {}\nVehicleControlsButton: {}").name = "LightGas";
    model.leftButton = Button("Left");
    model.lightThrottleButton = Button("LightGas");
    stage.Frame();
  }
  // The stage is destroyed after this body, so the global pointer is cleared while its world still
  // exists.
  ~Controls() override { framework::SetGameWorld(nullptr); }

  static void RegisterComponents(engine::ComponentTypes& types) {
    engine::Ui::RegisterComponents(types);
    FeatureList::All().AddComponentsTo(types);
  }
  VehicleControlsButton& Button(const char* name) { return *stage.Top().Find(name)->Get<VehicleControlsButton>(); }
  // A key stays held until it is fed 0.
  void Hold(Key key, float value = 1) {
    stage.world.Get<engine::Input>().FeedKey(key, value);
    stage.Frame();
  }
  std::vector<float> Values() const {
    return {model.ThrottleInput(), model.BrakeInput(),     model.LeftInput(),
            model.RightInput(),    model.HandBrakeInput(), model.BoostInput()};
  }

  engine::UiStage stage{engine::Screen::Whole(1920, 1080), "/nowhere", nullptr, RegisterComponents};
  VehicleControlsModel& model = VehicleControlsModel::Instance();
};

TEST_F(Controls, MergeKeysPadAndFingers) {
  struct Case {
    Key key;
    float held;
    std::vector<float> values;
  };
  const Case cases[] = {
      {Key::UpArrow, 1, {1, 0, 0, 0, 0, 0}},     {Key::PadRightTrigger, 0.4f, {0.4f, 0, 0, 0, 0, 0}},
      {Key::DownArrow, 1, {0, 1, 0, 0, 0, 0}},   {Key::PadLeftTrigger, 0.7f, {0, 0.7f, 0, 0, 0, 0}},
      {Key::LeftArrow, 1, {0, 0, 1, 0, 0, 0}},   {Key::LeftStickLeft, 0.5f, {0, 0, 0.5f, 0, 0, 0}},
      {Key::RightArrow, 1, {0, 0, 0, 1, 0, 0}},  {Key::LeftStickRight, 0.5f, {0, 0, 0, 0.5f, 0, 0}},
      {Key::Space, 1, {0, 0, 0, 0, 1, 0}},       {Key::PadB, 1, {0, 0, 0, 0, 1, 0}},
      {Key::LeftControl, 1, {0, 0, 0, 0, 0, 1}}, {Key::PadA, 1, {0, 0, 0, 0, 0, 1}},
  };
  // Each key is let go before the next row, so that a row shows one source alone. The boost rows
  // can expect 1 because the fixture sets up no car.
  for (const Case& each : cases) {
    Hold(each.key, each.held);
    EXPECT_EQ(Values(), each.values) << NamesOf(each.key)[static_cast<size_t>(each.key)];
    Hold(each.key, 0);
  }

  stage.Press({250, 50}, 0);
  EXPECT_FLOAT_EQ(model.ThrottleInput(), 0.5f);
  Hold(Key::PadRightTrigger, 0.3f);
  EXPECT_FLOAT_EQ(model.ThrottleInput(), 0.8f);
  stage.Press({50, 50}, 1);
  Hold(Key::UpArrow);
  // The trigger, the light throttle and the arrow add up to 1.8, which is cut to 1. The second
  // finger steers left.
  EXPECT_EQ(Values(), (std::vector<float>{1, 0, 1, 0, 0, 0}));

  RaceSceneModel::Instance().SetEnableVehicleControl(false);
  // Keys and fingers are still down here, so the zeros come from the disabled control alone.
  EXPECT_EQ(Values(), std::vector<float>(6, 0));
}

TEST_F(Controls, LetGoWhenTheirPanelCloses) {
  stage.Press({50, 50}, 0);
  EXPECT_EQ(model.LeftInput(), 1);
  stage.world.Destroy(Button("Left").GetObject());
  stage.Frame();
  EXPECT_EQ(model.LeftInput(), 0);
  stage.Release({50, 50}, 0);

  stage.Press({250, 50}, 0);
  stage.Top().Find("LightGas")->SetActive(false);
  stage.Top().Find("LightGas")->SetActive(true);
  // If the button still counted as pressed, these frames would let its value ramp up again.
  for (int i = 0; i < 50; ++i) stage.Frame();
  EXPECT_EQ(model.ThrottleInput(), 0) << "the finger was there when the panel closed, and must come down anew";
}

}  // namespace
}  // namespace gameplay
