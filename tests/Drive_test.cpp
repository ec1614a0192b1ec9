#include "app/KeyDriver.hpp"
#include "engine/host/UiQuery.hpp"
#include "engine/physics/Physics.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "gameplay/base/settings/SettingModel.hpp"
#include "gameplay/race/camera/QVS_Camera.hpp"
#include "gameplay/race/controls/VehicleControlsModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"
#include "tests/GameRun.hpp"

namespace tests {
namespace {

using engine::Key;
using engine::Vec3;
using gameplay::RaceSceneModel;

/// The player alone on a grid.
class AtTheWheel : public GameRun {
 protected:
  void SitDown(const char* track = "GreenLands") {
    gameOptions.drive = {.track = track, .opponents = 0, .laps = 3, .demo = ""};
    Start();
    host->GetWorld().Get<engine::Input>().hasTouchScreen = true;
    Until("VehicleControlsPanel_Open");
    Camera().SetEnabled(false);  // skips rendering
  }
  void WaitForTheLights() {
    for (int i = 0; i < 400 && Race().CurrentState != gameplay::RaceSceneState::Racing; ++i) Frames(1);
  }

  static RaceSceneModel& Race() { return RaceSceneModel::Instance(); }
  static vehicle_sim::QVC_Main& Car() { return *Race().PlayerQVCMain; }
  static engine::Camera& Camera() { return *Race().PlayerQVCCamera->activeCamera; }
  /// Whether the line of sight from the car's roof to the camera is clear.
  bool SeesTheCar() {
    const Vec3 roof = Race().PlayerVehicle->ToWorld({0, 1, 0});
    const Vec3 way = Camera().GetObject().Position() - roof;
    return !host->GetWorld().Get<engine::Physics>().Cast({roof, way.Normalized(), way.Length()},
                                                         {.triggers = false, .ignore = Car().vehicleRigidbody});
  }

  void Hold(Key key, float value = 1) {
    host->GetWorld().Get<engine::Input>().FeedKey(key, value);
    Frames(1);
  }
  static engine::Object* Control(std::string_view name) {
    const auto& layer = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::ViewLayer);
    for (engine::Button* button : layer.FindAll<engine::Button>(engine::Search::Children))
      if (button->GetObject().name == name) return &button->GetObject();
    return nullptr;
  }
  void Touch(std::string_view name, int finger) {
    const engine::Object* control = Control(name);
    ASSERT_TRUE(control) << name;
    const engine::Rect rect = control->Get<engine::Element>()->LocalRect();
    const Vec3 middle = control->ToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2, 0});
    fingers[finger] = {middle.x, middle.y};
    host->GetWorld().Get<engine::Input>().FeedPointer(engine::InputEvent::PointerDown, fingers[finger], finger);
    Frames(1);
  }
  void Lift(int finger) {
    host->GetWorld().Get<engine::Input>().FeedPointer(engine::InputEvent::PointerUp, fingers[finger], finger);
    Frames(2);
  }
  static std::vector<float> Values() {
    const auto& model = gameplay::VehicleControlsModel::Instance();
    return {model.ThrottleInput(), model.BrakeInput(),     model.LeftInput(),
            model.RightInput(),    model.HandBrakeInput(), model.BoostInput()};
  }

  std::map<int, engine::Vec2> fingers;
};

TEST_F(AtTheWheel, FingersKeysAndPadActTogether) {
  SitDown();
  Seconds(1);
  Touch("LightThrottle_Button", 1);
  Touch("TurnLeft_Button", 2);
  Touch("LightBrake_Button", 3);
  Hold(Key::PadRightTrigger, 0.25f);
  Hold(Key::DownArrow);
  Hold(Key::LeftStickRight, 0.5f);
  Hold(Key::Space);
  Hold(Key::PadA);
  EXPECT_THAT(Values(), testing::ElementsAre(0.75f, 1, 1, 0.5f, 1, 0)) << "a car from the shop has no boost";
  EXPECT_FALSE(Control("Boost_Button"));

  Lift(2);
  EXPECT_EQ(Values()[2], 1) << "until its ramp has come down";
  Seconds(0.2f);
  EXPECT_EQ(Values()[2], 0);

  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Close);
  Seconds(0.5f);
  EXPECT_THAT(Values(), testing::ElementsAre(0.25f, 1, 0, 0.5f, 1, 0)) << "the panel closed under the fingers";

  Car().qvcVS.useNOS = true;
  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Open);
  Seconds(0.5f);
  Touch("Boost_Button", 2);
  EXPECT_EQ(Values()[5], 1);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(AtTheWheel, AGamepadHidesTheTouchControls) {
  SitDown();
  Seconds(1);
  Touch("HeavyThrottle_Button", 1);
  Hold(Key::LeftStickLeft, 0.5f);
  EXPECT_TRUE(Control("HeavyThrottle_Button")) << "not under a finger";
  Lift(1);
  EXPECT_FALSE(Control("HeavyThrottle_Button"));
  Hold(Key::LeftStickLeft, 0);
  EXPECT_EQ(Values(), std::vector<float>(6, 0));

  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Close);
  Seconds(0.5f);
  framework::Send(framework::PanelMessageID::VehicleControlsPanel_Open);
  Seconds(0.5f);
  EXPECT_FALSE(Control("HeavyThrottle_Button"));
  Touch("Reactive_Button", 1);
  Lift(1);
  EXPECT_TRUE(Control("HeavyThrottle_Button"));
}

TEST_F(AtTheWheel, ARaceStartsWithTheControlsOfTheSettings) {
  SitDown();
  engine::Input& input = host->GetWorld().Get<engine::Input>();
  using Controls = gameplay::RaceControlType;
  const struct {
    Controls setting;
    bool hasTouchScreen;
    bool hasTilt;
    bool showsPedals;
    bool showsSteering;
  } cases[] = {{Controls::TouchButton, true, false, true, true}, {Controls::TouchButton, false, false, false, false},
               {Controls::Gyro, true, true, true, false},        {Controls::Gyro, true, false, true, true},
               {Controls::Keyboard, true, true, false, false},   {Controls::Controller, true, true, false, false}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(each.setting) << each.hasTouchScreen << each.hasTilt);
    gameplay::SettingModel::Instance().Config.RaceControlType = each.setting;
    input.hasTouchScreen = each.hasTouchScreen;
    input.acceleration = each.hasTilt ? Vec3{0.1f, -0.995f, 0} : engine::Input::kUpright;
    Seconds(0.1f);
    EXPECT_EQ(Control("HeavyThrottle_Button") != nullptr, each.showsPedals);
    EXPECT_EQ(Control("TurnLeft_Button") != nullptr, each.showsSteering);
    EXPECT_EQ(Control("Reactive_Button") != nullptr, !each.showsPedals);
    const bool tilts = each.showsPedals && !each.showsSteering;
    EXPECT_THAT(Values(), testing::ElementsAre(
                              0, 0, 0, tilts ? testing::FloatNear(0.32f, 1e-3f) : testing::FloatNear(0, 0), 0, 0));
  }
}

TEST_F(AtTheWheel, GearButtonsTakeOverFromTheGearbox) {
  SitDown();
  Seconds(1);
  Touch("ShiftUp_Button", 1);
  Lift(1);
  EXPECT_THAT(sent, testing::Not(testing::Contains("AutoGearStateChanged"))) << "before the start";

  const auto& readout = gameplay::HUDSpeedometerModel::Instance();
  WaitForTheLights();
  Touch("HeavyThrottle_Button", 2);  // a key would hide the touch controls
  Seconds(1.2f);
  EXPECT_EQ(readout.GetGearDisplay(readout.CurrentGear()), "1");
  Touch("ShiftUp_Button", 1);
  Lift(1);
  Seconds(1);
  EXPECT_THAT(sent, testing::Contains("AutoGearStateChanged"));
  EXPECT_EQ(readout.GetGearDisplay(readout.CurrentGear()), "M2");
  EXPECT_NEAR(readout.SpeedKPH(), Car().vehicleRigidbody->velocity.Length() * 3.6f, 1.5f);
}

TEST_F(AtTheWheel, TheSpeedIsShownInThePlayersUnit) {
  SitDown();
  WaitForTheLights();
  Hold(Key::UpArrow);
  Seconds(3);
  using Unit = framework::SpeedUnitType;
  for (const auto& [unit, perMetre] : {std::pair(Unit::KPH, 3.6f), {Unit::MPH, 2.237f}}) {
    gameplay::SettingModel::Instance().Config.SpeedUnit = unit;
    Frames(1);
    std::string problem;
    const auto shown = engine::UiQuery::TextOf(host->GetWorld(), "HUDSpeedometerPanel/Speed_Text", problem);
    EXPECT_NEAR(std::stof(shown.value_or("0")), Car().vehicleRigidbody->velocity.Length() * perMetre, 3) << problem;
  }
}

TEST_F(AtTheWheel, TheStartLightsAreHeard) {
  SitDown();
  ASSERT_TRUE(Play("text equals RaceReadyPanel/Number_Text 2"));
  framework::AudioManager::Instance().StopSound();
  ASSERT_TRUE(Play("text equals RaceReadyPanel/Number_Text 1"));
  const auto sources = host->GetWorld().Find("[AudioManager]")->FindAll<engine::AudioSource>({});
  EXPECT_TRUE(sources.back()->IsPlaying());  // the other one plays music
}

class GasKey : public AtTheWheel, public testing::WithParamInterface<Key> {
 protected:
  void ExpectToDriveOff(const std::string& when) {
    Hold(GetParam());
    Seconds(2);
    EXPECT_GT(Car().rigidSpeed_kph, 15) << when;
    Hold(GetParam(), 0);
  }
};

TEST_P(GasKey, DrivesOffAtTheWordAndAfterAResetWithManualGears) {
  SitDown();
  ASSERT_TRUE(Play("text equals RaceReadyPanel/Number_Text START!"));
  ExpectToDriveOff("at START!");
  ASSERT_TRUE(Play("try press Reactive_Button\npress ShiftDown_Button\nwait 1"));
  ASSERT_FALSE(Car().automaticGear);
  ASSERT_TRUE(Play("press ResetVehicle_Button\nwait 1"));
  EXPECT_LT(Car().rigidSpeed_kph, 5);
  ExpectToDriveOff("after a reset");
  EXPECT_FALSE(Car().automaticGear);
  EXPECT_THAT(errors, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OnKeysAndPad, GasKey, testing::Values(Key::UpArrow, Key::PadRightTrigger));

TEST_F(AtTheWheel, TheWaitForACarEndsWithThePanel) {
  SitDown();
  Race().PlayerQVCMain = {};
  for (const bool opens : {false, true, false}) {
    framework::Send(opens ? framework::PanelMessageID::VehicleControlsPanel_Open
                          : framework::PanelMessageID::VehicleControlsPanel_Close);
    Seconds(0.5f);
    EXPECT_EQ(Control("Boost_Button") != nullptr, opens);
  }
  Race().SetPlayerVehicle(*Race().PlayerVehicle);
  Frames(2);
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(AtTheWheel, TheCarRespondsInTheNextStep) {
  SitDown();
  WaitForTheLights();
  Hold(Key::UpArrow);
  Seconds(3);
  const float straight = Car().vehicleRigidbody->angularVelocity.y;
  Hold(Key::LeftArrow);
  Frames(1);
  EXPECT_LT(Car().vehicleRigidbody->angularVelocity.y, straight - 0.002f);
}

TEST_F(AtTheWheel, TheCameraStaysOutOfWallsAndCar) {
  SitDown("InnerStreet");
  WaitForTheLights();
  // Across the street into one wall, backwards into the other, and spinning along them.
  const std::pair<std::vector<Key>, float> moves[] = {{{Key::UpArrow}, 3},
                                                      {{Key::UpArrow, Key::LeftArrow, Key::Space}, 1},
                                                      {{Key::UpArrow, Key::LeftArrow}, 4},
                                                      {{Key::DownArrow}, 6},
                                                      {{Key::UpArrow, Key::RightArrow}, 6},
                                                      {{Key::DownArrow, Key::RightArrow}, 5}};
  int hidden = 0;
  for (const auto& [keys, seconds] : moves) {
    for (const Key key : keys) Hold(key);
    for (int frame = 0; frame < seconds * 50; ++frame) {
      Frames(1);
      hidden += !SeesTheCar();
      const Vec3 eye = Race().PlayerVehicle->ToLocal(Camera().GetObject().Position());
      ASSERT_GT(eye.y, 2 * Car().vehicleExtents.y + 0.3f) << "as low as the car's body";
    }
    for (const Key key : keys) Hold(key, 0);
  }
  EXPECT_EQ(hidden, 0);
}

/// In metres.
float DistanceToRacingLine(const vehicle_sim::QVAI_WaypointInstance& road, const Vec3& position) {
  const auto& points = road.qvaiWaypointNavigator;
  const auto nearest = std::ranges::min_element(
      points, {}, [&](const auto& point) { return Distance(point.valuesList[0].originalPostion, position); });
  const auto& line = nearest->valuesList[0];
  return std::abs((line.originalRotation.Inverse() * (position - line.originalPostion)).x);
}

class Lap : public AtTheWheel, public testing::WithParamInterface<const char*> {};

/// A player with the four arrow keys and the default driving assists.
TEST_P(Lap, IsDrivenWithKeys) {
  SitDown(GetParam());
  WaitForTheLights();
  const engine::Object &car = *Race().PlayerVehicle, &eye = Camera().GetObject();
  const vehicle_sim::QVAI_Main& driver = *car.Get<vehicle_sim::QVAI_Main>();

  constexpr float kSlowest = 15;  // m/s, on the average
  const auto points = static_cast<float>(driver.RaceTrack().qvaiWaypointSpeed.size());
  const float time = points * vehicle_sim::QVAI_WaypointInstance::kSpacing / kSlowest;
  app::KeyDriver keys;
  for (int frame = 0; driver.qvaiCore.lap < 1; ++frame) {
    SCOPED_TRACE("at point " + std::to_string(driver.qvaiCore.waypointRaceIndex));
    ASSERT_LT(frame, 30 * time);
    const Vec3 position = car.Position();
    const engine::Quat view = eye.Rotation();
    keys.Update();
    host->GetWorld().Frame(1 / 30.0f);
    ASSERT_LT(Distance(position, car.Position()), 5) << "it was put back on the road";
    ASSERT_LT(DistanceToRacingLine(driver.RaceTrack(), car.Position()), frame < 150 ? 6 : 3) << "it holds its line";

    const Vec3 seen = eye.ToLocal(car.Position()).Normalized();
    ASSERT_LT(std::abs(seen.x), 0.2f) << "the car is centred on the screen";
    ASSERT_LT(std::abs(seen.y + 0.2f), 0.2f) << "... and in its lower half";
    ASSERT_TRUE(SeesTheCar());
    ASSERT_LT(Angle(view, eye.Rotation()), 3) << "the view jumps";
    ASSERT_LT(std::abs(eye.Right().y), 0.17f) << "the camera rolls more than the road's banking";
  }
  EXPECT_THAT(errors, testing::IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(OnAllTracks, Lap, testing::Values("GreenLands", "Iceland", "InnerStreet", "ExpressWay"));

}  // namespace
}  // namespace tests
