/*
 * Plays the car and race demos with scripted input and checks the live world for the results. A
 * base fixture opens a demo and offers lookups for the followed car, the canvas and the camera;
 * the fixtures built on it choose the demo and add ways to move controls, touch the screen or
 * measure a drive. Within a test the world keeps its state from one script to the next, so the
 * order of steps and table rows matters. Some tests reach past the scripts and set or read the
 * simulation directly.
 */
#include <set>

#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/developer/vehicle_kit/KitCanvas.hpp"
#include "gameplay/developer/vehicle_kit/KitDemos.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"
#include "gameplay/developer/vehicle_kit/RaceControls.hpp"
#include "gameplay/developer/vehicle_kit/TuningTable.hpp"
#include "gameplay/developer/vehicle_kit/TyreGraphs.hpp"
#include "tests/GameRun.hpp"
#include "vehicle_view/effects/QVC_BoneConnector.hpp"

namespace gameplay {
namespace {

using vehicle_sim::QVC_Main;

// Lets a test watch the world while a script is playing, as Play returns only when the script is
// over. Set onFrame before the next frame runs, because calling an empty std::function throws.
struct FrameProbe : engine::Component {
  FIELDS(FrameProbe)
  void AfterFrame() override { onFrame(); }
  std::function<void()> onFrame;
};

class KitDemo : public tests::GameRun {
 protected:
  void Open(const char* demo, const std::string& steps) {
    types.Add<FrameProbe>();
    // The raw pointer positions in the touch test, such as {1800, 100}, count on this screen size.
    options.width = 1920;
    options.height = 1080;
    gameOptions.drive.demo = demo;
    // A fatal failure here returns from Open only, but since SetUp calls it, GoogleTest then skips
    // the test's body.
    ASSERT_TRUE(Play(steps));
  }
  // Fails a test that left errors behind, even if all its own expectations held.
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }
  engine::World& World() { return host->GetWorld(); }
  // Looked up on each call because spawning or switching cars changes the answer. Don't keep the
  // reference across such a step.
  QVC_Main& Car() { return *kit::FollowedCar(World()); }
  KitCanvas& Canvas() { return *World().Find<KitCanvas>(); }
  QVS_Camera& Camera() { return *kit::SceneCamera(World()); }
  engine::Vec3 Eye() {
    // Negative z is behind the car and x is to its side, so the result doesn't depend on where the
    // car has driven.
    return Car().GetObject().ToLocal(Camera().activeCamera->GetObject().Position());
  }  ///< car space

  // The condition is called both before and after the steps, so it must read the live state and
  // not a value saved earlier.
  struct Effect {
    std::string steps;
    std::function<bool()> holds;
  };
  /// Plays the rows in order. Each row's condition must be false before its steps and true after them.
  void ExpectEffects(std::initializer_list<Effect> effects) {
    for (const auto& [steps, holds] : effects) {
      // A condition that held already would say nothing about the steps.
      EXPECT_FALSE(holds()) << "before " << steps;
      // A script that fails ends the list, since later rows build on the state that earlier ones
      // leave.
      ASSERT_TRUE(Play(steps));
      EXPECT_TRUE(holds()) << "after " << steps;
    }
  }
};

class CarDemo : public KitDemo {
 protected:
  void SetUp() override { Open("car", "wait pressable ShowHelp within 60\nwait 2"); }
  // Reads the settings in table order, so that entry i belongs to row i of the table.
  std::vector<float> Settings() {
    std::vector<float> values;
    for (const TuningRow& row : TuningTable()) values.push_back(row.setting.get(Car()));
    return values;
  }
  void Move(const TuningRow& row, float value) {
    // The panel is the first part of the group's path: "A/B" opens "A". A group without a slash is
    // taken whole, because substr accepts npos as a length.
    Canvas().OpenPanel(row.group.substr(0, row.group.find('/')));
    const engine::Object& control = kit::Child(Canvas().GetObject(), "Panels/" + row.group + "/" + row.name);
    // The value goes through the control and not through the row's setter, so the link from the
    // panel to the car is tested as well. A slider may round the value to its step.
    if (row.IsSwitch())
      kit::Control<engine::Toggle>(control, "Switch").Set(value != 0);
    else
      kit::Control<engine::Slider>(control, "Slider").Set(value);
  }
  void Touch(engine::InputEvent::Kind kind, engine::Vec2 position) {
    World().Get<engine::Input>().FeedPointer(kind, position);
    // Gives the controls time to react to the event before the test reads the outcome.
    Frames(2);
  }
};

/// Stands in for the speakers: adds up the volumes and pitches that the engine's layers are given.
struct EngineSoundMeter : vehicle_sim::VehicleAudio {
  struct Voice : vehicle_sim::VehicleVoice {
    explicit Voice(EngineSoundMeter& owner) : meter(owner) {}
    // Adds up over all calls and layers instead of keeping the latest value. The sums can
    // therefore be compared only between drives with the same number of frames, and must be set to
    // zero before each one.
    void SetVolume(float gain) override { meter.volume += gain; }
    void SetPitch(float ratio) override { meter.pitch += ratio; }
    bool IsPlaying() const override { return true; }
    void Restart() override {}
    EngineSoundMeter& meter;
  };
  std::unique_ptr<vehicle_sim::VehicleVoice> Play(const vehicle_sim::VoiceRequest& request, engine::Object&) override {
    // Other sounds get no voice, so they can't blur the engine's sums.
    return request.clip.starts_with("EngineSounds/") ? std::make_unique<Voice>(*this) : nullptr;
  }
  float ClipLength(const std::string&) const override { return 0; }
  void AddReverbZone(engine::Object&, int) override {}

  float volume = 0;
  float pitch = 0;
};

// Measures a car by driving it, so that two settings of a control can be compared by what the car
// does. Each call of Drive starts over with a new car.
class TuningTrial : public CarDemo {
 protected:
  using Measurements = std::map<std::string, float>;

  /// Moves a control of a new car (a slider to that fraction of its range), and drives a fixed manoeuvre.
  Measurements Drive(const TuningRow* row = nullptr, float fraction = 0) {
    // The meter, the random seed and the start pose are set before the new car is selected, so
    // that each trial starts alike. Without this, two drives could differ although no control was
    // moved.
    World().Provide<vehicle_sim::VehicleAudio>(sound_);
    World().random = engine::Random(1);
    Car().GetObject().SetPositionAndRotation({0, Car().spawnQuote, 0}, engine::Quat::Euler(0, 180, 0));
    World().Find<QVC_VehicleManager>()->VehicleSelected(0);
    Frames(1);
    if (row)
      Move(*row,
           row->IsSwitch() ? 1 - row->setting.get(Car()) : engine::Lerp(row->range.min, row->range.max, fraction));
    Canvas().OpenPanel("");
    // Drops what the setup added. The sums then cover 1.5 seconds of standing and the first second
    // of throttle.
    sound_.volume = sound_.pitch = 0;
    Seconds(1.5f);

    QVC_Main& car = Car();
    const engine::Object& body = car.GetObject();
    // The idle speed wobbles, so it is only taken coarsely.
    Measurements result{{"height", body.Position().y}, {"idle", std::round(car.engineRPM / 500)}};
    for (const bool isFront : {true, false}) {
      // One wheel stands for each axle: 0 for the front and 3 for the rear.
      const vehicle_sim::QVC_Wheel& wheel = *car.qvc_wheels[isFront ? 0 : 3];
      // The space is part of the key: the trends are looked up under names such as "front width".
      const std::string axle = isFront ? "front " : "rear ";
      result[axle + "width"] = wheel.width;
      // The height of the wheel's sideways axis is the sine of its lean: 0 when upright, about
      // 0.05 at 3 degrees. The sign is dropped, as it depends on the side of the car.
      result[axle + "camber"] = std::abs(wheel.wheelModel->Right().y);
    }
    Hold({Key::UpArrow}, 1);
    result["volume"] = sound_.volume;
    result["pitch"] = sound_.pitch;
    Hold({Key::UpArrow}, 5);
    // Read before the brakes are used, because the braking result is the speed lost from this
    // value.
    result["speed"] = car.rigidSpeed_kph;
    result["gear"] = static_cast<float>(car.currentGear);
    result["fuel"] = car.qvcVS.currentFuelAmount;
    result["heat"] = car.qvcVS.engineTemperature;
    Hold({Key::DownArrow}, 0.6f);
    result["braking"] = result["speed"] - car.rigidSpeed_kph;
    Hold({Key::LeftArrow}, 1);
    // The car starts out facing along the z axis, so x is the sine of the angle turned: 30 degrees
    // give 0.5.
    result["turn"] = std::abs(body.Forward().x);
    Hold({Key::Space, Key::LeftArrow}, 1);
    // Runs from -1 on the starting heading through 0 at a quarter turn to 1 when the car faces
    // back.
    result["spin"] = body.Forward().z;
    result["drift"] = body.Position().x;
    return result;
  }

 private:
  using Key = engine::Key;

  /// One frame for each physics step, unlike a script's "hold", so that trials are repeatable.
  void Hold(std::initializer_list<Key> keys, float seconds) {
    for (const Key key : keys) World().Get<engine::Input>().FeedKey(key, 1);
    Seconds(seconds);
    for (const Key key : keys) World().Get<engine::Input>().FeedKey(key, 0);
  }

  static inline EngineSoundMeter sound_;  // outlives the cars
};

// Drives once with each control at either end of its range and demands that some measurement
// differs, in a known direction where the table of trends gives one. The stock car is driven first
// and again at the end, to show that the differences come from the controls.
TEST_F(TuningTrial, EachControlActsOnTheCar) {
  // What rises from one end of a slider to the other. Any other control must change something.
  struct Trend {
    const char* measurement;
    int sign;
  };
  // Keyed by the row's name. An entry that matches no row is never looked up, so rename the two
  // together.
  const std::map<std::string, Trend> kTrends = {
      {"frontSpring", {"height", 1}},
      {"rearSpring", {"height", 1}},
      {"frontRadiusScale", {"height", 1}},
      {"rearRadiusScale", {"height", 1}},
      {"frontWidthScale", {"front width", 1}},
      {"rearWidthScale", {"rear width", 1}},
      {"mass", {"height", -1}},
      {"motorTorque", {"speed", 1}},
      {"maximumSpeed", {"speed", 1}},
      {"brakeTorque", {"braking", 1}},
      {"minimumRPM", {"idle", 1}},
      {"numberOfGears", {"gear", 1}},
      {"sdwFrontStiffness", {"turn", 1}},
      {"engineSoundVolume", {"volume", 1}},
      {"engineSoundLowPitchMultiplier", {"pitch", 1}},
      {"engineSoundMinimumPitch", {"pitch", 1}},
      {"engineSoundMaximumPitch", {"pitch", 1}},
  };
  // Returns 1 for a rise, -1 for a fall and 0 for a change within the noise.
  const auto trendOf = [](const std::string& name, const Measurements& from, const Measurements& to) {
    const bool isSound = name == "pitch" || name == "volume";
    // The tolerance grows with the value but has a floor: a speed of 100 allows 0.2, and a height
    // of 0.5 allows 0.002. The sound sums get ten times as much.
    const float noise = (isSound ? 0.02f : 0.002f) * std::max(1.0f, std::abs(from.at(name)));
    const float change = to.at(name) - from.at(name);
    return (change > noise) - (change < -noise);
  };
  // Walks the names of the first drive and looks them up in the second with at(), which throws for
  // a missing one. Drive fills in the same names each time.
  const auto differ = [&](const Measurements& a, const Measurements& b) {
    return std::ranges::any_of(a, [&](const auto& entry) { return trendOf(entry.first, a, b) != 0; });
  };
  const Measurements stock = Drive();
  for (const TuningRow& row : TuningTable()) {
    if (row.name == "bones") continue;  // only one car has them
    const Measurements low = Drive(&row, 0);
    // For a switch the first drive had it flipped, so the stock car already shows its other state.
    const Measurements high = row.IsSwitch() ? stock : Drive(&row, 1);
    EXPECT_TRUE(differ(low, high)) << row.name;
    // Needed besides the comparison: with NaN both tests in trendOf are false, so a broken value
    // would pass for no change.
    for (const auto& [name, value] : low)
      EXPECT_TRUE(std::isfinite(value) && std::isfinite(high.at(name))) << row.name << name;
    if (const auto trend = kTrends.find(row.name); trend != kTrends.end()) {
      EXPECT_EQ(trendOf(trend->second.measurement, low, high), trend->second.sign) << row.name;
    }
  }
  // Comes after all the trials, so it also catches settings that leak from one car to the next,
  // not just chance.
  const Measurements again = Drive();
  EXPECT_FALSE(differ(stock, again)) << "the trial isn't repeatable: "
                                     << testing::PrintToString(std::pair{stock, again});
}

TEST_F(CarDemo, SuspensionArmsMoveOnlyWhileSwitchedOn) {
  ASSERT_TRUE(Play("press Spawner\npress Spawner/Apex_One\nwait 2\npress ShowSuspension"));
  const auto armTravel = [this](const std::string& steps) {
    std::map<const engine::Object*, engine::Vec3> before;
    // The positions are local, so the movement of the car as a whole doesn't count as travel.
    for (const auto* bone : Car().GetObject().FindAll<vehicle_view::QVC_BoneConnector>(engine::Search::Children))
      before[&bone->GetObject()] = bone->GetObject().LocalPosition();
    EXPECT_TRUE(Play(steps + "\nwait 1"));
    // The largest travel of any arm. It stays 0 if no arms were found, so the first expectation
    // below also proves that there are some.
    float travel = 0;
    for (const auto& [arm, position] : before) travel = std::max(travel, Distance(arm->LocalPosition(), position));
    return travel;
  };
  EXPECT_GT(armTravel("slide frontSpring/Slider 0.02"), 0.003f);
  ASSERT_TRUE(Play("press bones/Switch"));
  // The slider now moves much further than before, from 0.02 to 0.9, yet the arms must stay put.
  // The limit only leaves room for rounding.
  EXPECT_LT(armTravel("slide frontSpring/Slider 0.9"), 0.0001f);
}

TEST_F(CarDemo, WornTyresGripLess) {
  const float grip = Car().qvc_wheels[0]->totalGripReduction;
  Car().qvcVS.qvcWheelSettings[0].tireIntegrity = 0.1f;
  // Waits for the panel to show the new wear, which also gives the simulation time to work out the
  // grip again.
  ASSERT_TRUE(Play("text equals \"Wheel 0/Integrity/Value_Text\" 10%"));
  EXPECT_LT(Car().qvc_wheels[0]->totalGripReduction, grip * 0.85f);
  // Fitting a tyre must undo the wear. The last expectation counts on Medium gripping like the
  // tyres that the car started with.
  Car().qvcCanvasSceneManager->ToggleTireSelector(true);
  ASSERT_TRUE(Play("press TireSelector/Medium\nwait 0.1"));
  EXPECT_NEAR(Car().qvc_wheels[0]->totalGripReduction, grip, 0.01f);
}

TEST_F(CarDemo, EachControlChangesItsOwnSettingOnly) {
  for (size_t i = 0; i < TuningTable().size(); ++i) {
    const TuningRow& row = TuningTable()[i];
    std::vector<float> expected = Settings();
    if (row.IsSwitch()) {
      // Switch settings are 0 or 1, so this is the opposite state.
      expected[i] = 1 - expected[i];
      Move(row, expected[i]);
    } else {
      // Moves two steps up, or two down from the maximum: with a range of 0 to 1 and a step of
      // 0.1, 0.5 goes to 0.7 and 1 goes to 0.8.
      expected[i] += row.range.precision * (expected[i] < row.range.max ? 2 : -2);
      Move(row, expected[i]);
      // The slider may snap to its nearest step, which is at most half a step away. The extra
      // hundredth is for rounding.
      EXPECT_NEAR(Settings()[i], expected[i], row.range.precision * 0.51f) << row.name;
      // Takes over the snapped value, so that the exact comparison below can fail only through the
      // other settings.
      expected[i] = Settings()[i];
    }
    EXPECT_EQ(Settings(), expected) << row.name;
  }
}

TEST_F(CarDemo, EveryCarFitsTheSliderRangesAndDrives) {
  // The configuration only supplies the name for messages. The car under test is the current one,
  // and the X key at the end of each pass brings up the next.
  for (const auto& config : framework::VehicleConfigModel::Instance().List()) {
    SCOPED_TRACE(config.prefabname());
    for (const TuningRow& row : TuningTable()) {
      EXPECT_GE(row.setting.get(Car()), row.range.min) << row.name;
      EXPECT_LE(row.setting.get(Car()), row.range.max) << row.name;
    }
    ASSERT_TRUE(Play("wait 0.5\nhold UpArrow 2"));
    EXPECT_GT(Car().rigidSpeed_kph, 10);
    ASSERT_TRUE(Play("tap X\nwait 0.1"));
  }
}

TEST_F(CarDemo, AnyOtherPanelEndsTheControllerPanelsPause) {
  ASSERT_TRUE(Play("press ShowController"));
  // The pause is a time scale of 0, so a panel that failed to restore it would leave the car
  // standing still.
  EXPECT_EQ(World().timeScale, 0);
  ASSERT_TRUE(Play("press ShowSuspension"));
  EXPECT_EQ(World().timeScale, 1);
}

TEST_F(CarDemo, TouchControlsDriveAndLetGoWhenHidden) {
  using Kind = engine::InputEvent::Kind;
  // The last press closes the panel again, as the car can't drive while it holds the game paused.
  ASSERT_TRUE(Play("press ShowController\npress Device\npress Device/Touch\npress ShowController"));
  Touch(Kind::PointerDown, {1800, 100});
  Seconds(2);
  EXPECT_GT(Car().rigidSpeed_kph, 10);
  Touch(Kind::PointerUp, {1800, 100});

  Canvas().SelectMobileController(vehicle_sim::QVC_MobileController::Joystick);
  Frames(1);
  Touch(Kind::PointerDown, {600, 600});
  Touch(Kind::PointerMove, {720, 600});
  // A drag of 120 pixels to the right gives half of the full steering.
  EXPECT_FLOAT_EQ(Canvas().qvc_joySteer, 0.5f);
  // The finger is still down here. Hiding the joystick must centre the steering by itself, because
  // the hidden control can't count on seeing the release.
  Canvas().SelectMobileController(vehicle_sim::QVC_MobileController::Buttons);
  Frames(1);
  EXPECT_EQ(Canvas().qvc_joySteer, 0);
  Touch(Kind::PointerUp, {720, 600});

  for (const std::string mode : {"Tilt", "Tilt and automatic throttle"}) {
    // The two modes are tried with opposite tilts, so steering left over from the first can't
    // satisfy the second. Left is negative.
    const bool isLeft = mode == "Tilt";
    ASSERT_TRUE(Play(std::string(isLeft ? "tilt left" : "tilt right") +
                     " 30\npress ShowController\npress TouchMode\npress \"TouchMode/" + mode + "\"\nwait 1"));
    EXPECT_GT(Car().steerInput * (isLeft ? -1 : 1), 0.3f) << mode;
  }
}

TEST_F(CarDemo, ButtonsAndKeysWorkLightsGearboxAndCamera) {
  using vehicle_sim::LightsStatus;
  const vehicle_sim::VehicleLights& lights = Car().lights;
  // Asks the lamp itself and not the button, so a button that changes only its own look would
  // fail.
  const auto isLit = [&](vehicle_sim::Light_Types type) { return lights.vehicleLights[type].mainLightOn; };
  // The rows lean on each other. The gear keys need the manual gearbox that the switch selects, O
  // shifts down from the second gear that P reached, and the second E restarts the engine that the
  // first one stopped. Near the end, driving brings the camera back from the side to which the
  // drag had moved it.
  ExpectEffects({
      {"press Parking_Button", [&] { return isLit(vehicle_sim::rearParking); }},
      {"press Lights_Button\npress Lights_Button", [&] { return isLit(vehicle_sim::lowBeam); }},
      {"tap L", [&] { return isLit(vehicle_sim::highBeam); }},
      {"press LightButtons/Left_Button", [&] { return lights.lightTurnLeftActive; }},
      {"press LightButtons/Right_Button", [&] { return lights.lightTurnRightActive; }},
      {"press Hazard_Button", [&] { return lights.hazardButtonActive; }},
      {"tap J", [&] { return lights.lightTurnLeftActive; }},
      {"tap K", [&] { return lights.lightTurnRightActive; }},
      {"tap I", [&] { return lights.hazardButtonActive; }},
      {"press Kit/AutomaticGear/Switch\nwait 0.1", [&] { return !Car().automaticGear; }},
      {"tap P\nwait 1\ntap P\nwait 1", [&] { return Car().currentGear == 2; }},
      {"tap O\nwait 1", [&] { return Car().currentGear == 1; }},
      {"tap G\nwait on Kit/AutomaticGear/Switch", [&] { return Car().automaticGear; }},
      {"tap E\nwait 4", [&] { return !Car().engineRunning; }},
      {"tap E\nwait 3", [&] { return Car().engineRunning; }},
      {"press Kit/Camera/Next", [&] { return Camera().currentVehicleCameraIndex == 1; }},
      {"tap C C C\nwait 0.1", [&] { return Eye().Length() < 2; }},
      {"tap V V V\npress Kit/Camera/Previous\nwait 1", [&] { return Eye().z < -5; }},
      {"drag 0.5 0.6 0.7 0.6 0.5\nwait 1", [&] { return std::abs(Eye().x) > 3; }},
      {"hold UpArrow 3\nwait 0.5", [&] { return std::abs(Eye().x) < 1; }},
      {"tap U\nwait 1", [&] { return std::abs(Eye().x) > 3; }},
      {"tap R\nwait 0.2", [&] { return Car().rigidSpeed_kph < 5; }},
  });
}

TEST_F(CarDemo, EachControllerWorksTheCar) {
  const auto choose = [](const std::string& list, const std::string& option) {
    // The quotes keep option names with spaces in one piece, and the final line break lets more
    // steps be appended.
    return "press " + list + "\npress \"" + list + "/" + option + "\"\n";
  };
  const std::string open = "press ShowController\n";
  // The side is 1 for right and -1 for left. The inner lambda copies it, since the parameter is
  // gone once steers returns.
  const auto steers = [this](float side) { return [this, side] { return Car().steerInput * side > 0.1f; }; };
  const auto accelerates = [this] { return Car().throttleInput > 0.1f; };
  const auto brakes = [this] { return Car().brakeInput > 0.1f; };
  const auto pullsHandbrake = [this] { return Car().handbrakeInput > 0.1f; };
  const auto boosts = [this] { return Car().nosInput > 0.1f; };
  const std::string tiltWithZones = "tilt left 1\n" + open + choose("TouchMode", "Tilt and automatic throttle");
  // A device or touch mode stays chosen for the rows below until another row changes it, so rows
  // can't be moved freely.
  const Effect cases[] = {
      {"hold RightArrow 1", steers(1)},
      {"hold UpArrow F 1", boosts},
      {"hold Space 0.5", pullsHandbrake},
      {open + choose("Device", "Gamepad A") + "hold PadRightTrigger 1", accelerates},
      {"hold LeftStickLeft 1", steers(-1)},
      {open + choose("Device", "Gamepad B") + "hold PadRightTrigger 2", accelerates},
      {"hold PadLeftTrigger 0.3", brakes},
      {open + choose("Device", "Touch") + open + "touch Touch/Left 1", steers(-1)},
      {"touch Touch/Right 1", steers(1)},
      {"touch Touch/Gas Touch/Boost 2", boosts},
      {"touch Touch/Brake 0.3", brakes},
      {"touch Touch/Handbrake 0.5", pullsHandbrake},
      {open + choose("TouchMode", "Automatic throttle") + "touch Touch/LeftZone 1", steers(-1)},
      {"touch Touch/RightZone 1", steers(1)},
      {tiltWithZones + "touch Touch/GasZone 2", accelerates},
      {"touch Touch/BrakeZone 0.3", brakes},
      {open + choose("TouchMode", "Joysticks") + "drag 0.7 0.4 0.7 0.7 1", accelerates},
      {open + choose("Device", "Mouse") + "scroll 0.1 0.9 up 1\nwait 1", steers(-1)},
  };
  for (const auto& [steps, holds] : cases) {
    // The controls are let go when the steps end, so the effect is looked for during them.
    bool hasHeld = false;
    engine::Object& probe = World().Create("Probe");
    // Once the condition has held in one frame, the flag stays set for the rest of the case.
    probe.Add<FrameProbe>().onFrame = [&, &condition = holds] { hasHeld = hasHeld || condition(); };
    EXPECT_FALSE(holds()) << "before " << steps;
    // The extra second lets the inputs fall back to rest, as the next case expects its condition
    // to be false at first.
    ASSERT_TRUE(Play(steps + "\nwait 1"));
    // The callback refers to variables of this pass, so the probe must be gone before they are.
    World().Destroy(probe, true);
    EXPECT_TRUE(hasHeld) << steps;
  }
}

TEST_F(CarDemo, GraphsFollowTheTyreFormulas) {
  // Tells whether the curve passes through a point. It looks at the point's pixel and the ones
  // directly above and below, which allows for rounding, and accepts only the curve's colour, so
  // marker lines don't count.
  const auto plots = [](const QVC_InspectorGraphic& graph, float x, float y) {
    const auto column = static_cast<int>(std::lround(graph.PixelX(x)));
    const auto row = static_cast<int>(std::lround(graph.PixelY(y)));
    return std::ranges::any_of(std::array{row - 1, row, row + 1}, [&](int near) {
      return graph.GetPicture()->Get(column, near) == engine::ToPixel(TyreGraphs::kCurveColor);
    });
  };
  const TyreGraphs graphs(World().Get<engine::Resources>());
  const vehicle_sim::QVC_TireType& type = Car().qvcVS.tireTypes[0];
  const vehicle_sim::QVC_TireType standard;  // its grips were worked out by hand
  const QVC_InspectorGraphic byTemperature = graphs.Temperature(standard);
  for (const auto& [celsius, grip] : {std::pair{30.0f, 0.8153f}, {100.0f, 0.93f}, {125.0f, 0.9785f}, {220.0f, 1.0836f}})
    EXPECT_TRUE(plots(byTemperature, celsius, grip)) << celsius;
  // Shows that the check can fail: the curve is at 0.93 here, and 0.98 lies more than a pixel
  // away.
  EXPECT_FALSE(plots(byTemperature, 100, 0.98f));
  const QVC_InspectorGraphic byPressure = graphs.Pressure(standard);
  for (const auto& [bar, grip] :
       {std::pair{1.35f, 0.9558f}, {1.5f, 0.98f}, {1.65f, 0.995f}, {2.1f, 0.98f}, {2.2f, 0.9692f}})
    EXPECT_TRUE(plots(byPressure, bar, grip)) << bar;

  Car().qvcVS.rear_Suspension_ChamberVolume *= 2;  // the front left wheel must not use this one
  // No frame has run since the volume was changed, so the stored grip still belongs to the old
  // state and can serve as the expected value.
  EXPECT_TRUE(plots(graphs.Product(type, Car(), 0), Car().qvcVS.qvcWheelSettings[0].tireTemperature,
                    Car().qvc_wheels[0]->tireIntegrityPressureTemperatureGripReductor));

  vehicle_sim::Q3DW_GenericWheelFrictionCurve curve = Car().qvcVS.qvsFrontForwardWheelFrictionCurve;
  // Any use of this stiffness would flatten the curve to zero, and the peak would be missing.
  curve.stiffness = 0;
  curve.extremumValue = 15000;  // beyond the usual axis
  EXPECT_TRUE(plots(graphs.Friction(curve), curve.extremumSlip, curve.extremumValue));
  // The slip axis is 5 wide, so a later asymptote is looked for just inside its end.
  EXPECT_TRUE(plots(graphs.Friction(curve), std::min(curve.asymptoteSlip, 4.9f), curve.asymptoteValue));
}

class RaceDemo : public KitDemo {
 protected:
  // The long wait gets the race under way, so the cars are up to speed when a test begins.
  void SetUp() override { Open("race", "press Cars/Lowen_Finch within 60\nwait 12"); }
};

TEST_F(RaceDemo, TheKitsKeysDriveUntilTheAutopilotTakesOver) {
  // Needed for the braking check, which wants the car to lose more than 20.
  ASSERT_GT(Car().rigidSpeed_kph, 40);
  const float speed = Car().rigidSpeed_kph;
  // With the automatic throttle off and its help at 0, the loss of speed can be put down to the
  // key.
  ASSERT_TRUE(Play("press RulesAutopilot/AutoGas/Switch\nslide RulesAutopilot/GasAssist/Slider 0\nhold DownArrow 1.5"));
  const float braked = Car().rigidSpeed_kph;
  EXPECT_LT(braked, speed - 20);
  // No key is held now, so the gain in speed must come from the autopilot.
  ASSERT_TRUE(Play("press RulesAutopilot/AutoGas/Switch\nwait 3"));
  EXPECT_GT(Car().rigidSpeed_kph, braked + 10);
}

TEST_F(RaceDemo, BothAutopilotPanelsSetTheFollowedCar) {
  // These are the settings of one car, while the rules below belong to the whole scene. Both are
  // references, so the conditions see each change.
  const vehicle_sim::QVAICore_VehicleSettings& car = Car().GetObject().Get<vehicle_sim::QVAI_Main>()->Settings();
  const vehicle_sim::QVAI_Resources& rules = World().Find<vehicle_sim::QVAI_SceneManager>()->Rules();
  // The rules panel must change both places, so its slider rows test the smaller of the two
  // values. The car panel must change only the car. Holding the left arrow works because automatic
  // steering is off by then and its help is at 0; the row after it turns the steering back on.
  ExpectEffects({
      {"press RulesAutopilot/AutoSteer/Switch",
       [&] { return !car.maximumPilotSteeringAI && !rules.maximumPilotSteeringAI; }},
      {"press RulesAutopilot/AutoGas/Switch",
       [&] { return !car.maximumPilotThrottleAI && !rules.maximumPilotThrottleAI; }},
      {"slide RulesAutopilot/SteerAssist/Slider 0.95",
       [&] { return std::min(car.steeringDrivingLevelHelp, rules.steeringDrivingLevelHelp) > 0.9f; }},
      {"slide RulesAutopilot/GasAssist/Slider 0.95",
       [&] { return std::min(car.throttleBrakeDrivingLevelHelp, rules.throttleBrakeDrivingLevelHelp) > 0.9f; }},
      {"press RulesAutopilot/AI/Switch", [&] { return !car.activeAIControl && !rules.activeAIControl; }},
      // The other panel leaves the rules alone.
      {"press SwapAutopilot\npress CarAutopilot/AI/Switch",
       [&] { return car.activeAIControl && !rules.activeAIControl; }},
      {"slide CarAutopilot/GasAssist/Slider 0",
       [&] { return car.throttleBrakeDrivingLevelHelp == 0 && rules.throttleBrakeDrivingLevelHelp > 0; }},
      {"press CarAutopilot/AutoGas/Switch",
       [&] { return car.maximumPilotThrottleAI && !rules.maximumPilotThrottleAI; }},
      {"slide CarAutopilot/SteerAssist/Slider 0",
       [&] { return car.steeringDrivingLevelHelp == 0 && rules.steeringDrivingLevelHelp > 0; }},
      {"hold LeftArrow 0.4", [&] { return Car().steerInput < -0.3f; }},
      {"press CarAutopilot/AutoSteer/Switch",
       [&] { return car.maximumPilotSteeringAI && !rules.maximumPilotSteeringAI; }},
  });
}

TEST_F(RaceDemo, TheToolbarSwitchesCarsCamerasAndSigns) {
  using vehicle_sim::Camera_Type;
  const auto& race = *World().Find<vehicle_sim::QVAI_SceneManager>();
  // Compares the objects themselves, so two cars of the same model can't be confused.
  const auto follows = [&](size_t slot) {
    return [&, slot] { return &Car().GetObject() == race.spawnedVehicles[slot].Get(); };
  };
  const auto showsArrows = [&] {
    for (const auto& point : race.Driver(0)->Path().qvaiWaypointNavigator)
      for (const auto& line : point.valuesList)
        if (line.isArrowVisible) return true;
    return false;
  };
  const auto showsNames = [&] { return race.Driver(2)->trDriverInfoStrip->IsActive(); };
  // The camera must be detached from the car and more than 9 away from it, so the mode flag alone
  // isn't enough.
  const auto isTrackside = [&] {
    return Camera().GetTVCameraActive() && !Camera().GetObject().IsDescendantOf(Car().GetObject()) &&
           Eye().Length() > 9;
  };
  // The arrows and name strips are visible at the start, so the first press hides them and the
  // second brings them back. Stepping back from slot 0 wraps round to slot 5.
  ExpectEffects({
      {"press Buttons/HelpArrows\nwait 0.5", std::not_fn(showsArrows)},
      {"press Buttons/HelpArrows\nwait 0.5", showsArrows},
      {"press Buttons/InfoStrip\nwait 0.5", std::not_fn(showsNames)},
      {"press Buttons/InfoStrip\nwait 0.5", showsNames},
      {"press Buttons/NextCar", follows(0)},
      {"press Buttons/PreviousCar", follows(5)},
      {"press Buttons/TVCamera\nwait 0.5", isTrackside},
      {"tap H\nwait 0.5", std::not_fn(isTrackside)},
      {"press Buttons/NextCamera", [&] { return Camera().thirdPersonCameraIndex == 1; }},
      {"press Buttons/PreviousCamera", [&] { return Camera().thirdPersonCameraIndex == 0; }},
  });

  // Collects the different views seen in 45 seconds, sampled once a second. Their order and timing
  // are left open, and only their presence is checked.
  std::set<std::pair<Camera_Type, bool>> views;
  ASSERT_TRUE(Play("press Buttons/AutoCamera"));
  for (int second = 0; second < 45; ++second) {
    Seconds(1);
    views.emplace(Camera().currentCameraType, isTrackside());
  }
  EXPECT_THAT(views,
              testing::IsSupersetOf({std::pair{Camera_Type::THIRD_PERSON, false}, {Camera_Type::FIRST_PERSON, false}}));
  // Any camera type will do for the trackside view.
  EXPECT_THAT(views, testing::Contains(testing::Pair(testing::_, true)));
}

TEST_F(RaceDemo, ARecordingIsPreviewedAndDiscarded) {
  PathRecorder& recorder = *World().Find<PathRecorder>();
  const vehicle_sim::QVAI_WaypointInstance& path = recorder.Driver()->Path();
  // A copy, taken before recording, so that the end of the test can show that nothing of the
  // preview remains.
  const auto speeds = path.qvaiWaypointSpeed;
  ASSERT_TRUE(Play("press Speed/Tools/Record\npress Line/Tools/Record\nwait 2"));
  const size_t waypoint = recorder.Waypoint();
  // Copied as well, because the recording is cleared later on.
  const PathRecorder::Sample sample = recorder.Recording()[waypoint];
  const auto& lines = path.qvaiWaypointNavigator[waypoint].valuesList;

  ASSERT_TRUE(Play("press ComeBack\npress Speed/Tools/Preview\npress Line/Tools/Preview"));
  // Coming back puts the car about 50 waypoints before the recorded one. Adding the size first
  // keeps the unsigned difference from wrapping below zero: with 200 waypoints, 10 + 200 - 160
  // leaves 50.
  EXPECT_NEAR(static_cast<double>((waypoint + speeds.size() - recorder.Waypoint()) % speeds.size()), 50, 4);
  // The preview is found in the last entry of each waypoint's list.
  EXPECT_NEAR(path.qvaiWaypointSpeed[waypoint].curveStraightnessForSpeedList.back(), sample.speed, 0.01f);
  EXPECT_LT(Distance(lines.back().originalPostion, sample.position), 1);
  // Without a difference from the first line, the comparison after clearing would prove nothing.
  EXPECT_NE(lines.back().originalPostion, lines[0].originalPostion);

  ASSERT_TRUE(Play("press Speed/Tools/Clear\npress Line/Tools/Clear"));
  EXPECT_TRUE(path.qvaiWaypointSpeed == speeds);
  EXPECT_EQ(lines.back().originalPostion, lines[0].originalPostion);
}

TEST_F(RaceDemo, ANewPathReplacesTheRoadOnTheMap) {
  CircuitCamera& map = *World().Find<CircuitCamera>();
  // Makes sure that there is a road to remove, as an empty container would pass the last check
  // anyway.
  EXPECT_GT(map.circuitContainer->Children().size(), 100u);
  map.InitPath(World().Create("No paths").Add<vehicle_sim::QVAI_WaypointManager>());
  // The old pieces are counted a frame later, so that a removal which waits for the end of the
  // frame is complete.
  Frames(1);
  EXPECT_THAT(map.circuitContainer->Children(), testing::IsEmpty());
}

}  // namespace
}  // namespace gameplay
