#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/vehicle_kit/KitCanvas.hpp"
#include "gameplay/vehicle_kit/KitDemos.hpp"
#include "gameplay/vehicle_kit/KitView.hpp"
#include "gameplay/vehicle_kit/RaceControls.hpp"
#include "gameplay/vehicle_kit/TuningTable.hpp"
#include "gameplay/vehicle_kit/TyreGraphs.hpp"
#include "tests/GameRun.hpp"

namespace gameplay {
namespace {

using vehicle_sim::QVC_Main;

class KitDemo : public tests::GameRun {
 protected:
  void Open(const char* demo, const std::string& steps) {
    options.width = 1920;
    options.height = 1080;
    gameOptions.drive.demo = demo;
    ASSERT_TRUE(Play(steps));
  }
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }
  engine::World& World() { return host->GetWorld(); }
  QVC_Main& Car() { return *kit::FollowedCar(World()); }
  KitCanvas& Canvas() { return *World().Find<KitCanvas>(); }
};

class CarDemo : public KitDemo {
 protected:
  void SetUp() override { Open("car", "wait pressable ShowHelp within 60\nwait 2"); }
  std::vector<float> Settings() {
    std::vector<float> values;
    for (const TuningRow& row : TuningTable()) values.push_back(row.setting.get(Car()));
    return values;
  }
  void Touch(engine::InputEvent::Kind kind, engine::Vec2 position) {
    World().Get<engine::Input>().FeedPointer(kind, position);
    Frames(2);
  }
};

TEST_F(CarDemo, ASofterSpringLowersTheCar) {
  const float height = Car().GetObject().Position().y;
  ASSERT_TRUE(Play("press ShowSuspension\nslide frontSpring/Slider 0.05\nslide rearSpring/Slider 0.05\nwait 3"));
  EXPECT_LT(Car().GetObject().Position().y, height - 0.02f);
}

TEST_F(CarDemo, WornTyresGripLess) {
  const float grip = Car().qvc_wheels[0]->totalGripReduction;
  Car().qvcVS.qvcWheelSettings[0].tireIntegrity = 0.1f;
  ASSERT_TRUE(Play("text equals \"Wheel 0/Integrity/Value_Text\" 10%"));
  EXPECT_LT(Car().qvc_wheels[0]->totalGripReduction, grip * 0.85f);
  Car().qvcCanvasSceneManager->ToggleTireSelector(true);
  ASSERT_TRUE(Play("press TireSelector/Medium\nwait 0.1"));
  EXPECT_NEAR(Car().qvc_wheels[0]->totalGripReduction, grip, 0.01f);
}

TEST_F(CarDemo, EachControlChangesItsOwnSettingOnly) {
  for (size_t i = 0; i < TuningTable().size(); ++i) {
    const TuningRow& row = TuningTable()[i];
    std::vector<float> expected = Settings();
    Canvas().OpenPanel(row.group.substr(0, row.group.find('/')));
    const engine::Object& control = kit::Child(Canvas().GetObject(), "Panels/" + row.group + "/" + row.name);
    if (row.IsSwitch()) {
      expected[i] = 1 - expected[i];
      kit::Control<engine::Toggle>(control, "Switch").Set(expected[i] != 0);
    } else {
      expected[i] += row.range.precision * (expected[i] < row.range.max ? 2 : -2);
      kit::Control<engine::Slider>(control, "Slider").Set(expected[i]);
      EXPECT_NEAR(Settings()[i], expected[i], row.range.precision * 0.51f) << row.name;
      expected[i] = Settings()[i];
    }
    EXPECT_EQ(Settings(), expected) << row.name;
  }
}

TEST_F(CarDemo, EveryCarFitsTheSliderRangesAndDrives) {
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
  EXPECT_EQ(World().timeScale, 0);
  ASSERT_TRUE(Play("press ShowSuspension"));
  EXPECT_EQ(World().timeScale, 1);
}

TEST_F(CarDemo, TouchControlsDriveAndLetGoWhenHidden) {
  using Kind = engine::InputEvent::Kind;
  ASSERT_TRUE(Play("press ShowController\npress Device\npress Device/Touch\npress ShowController"));
  Touch(Kind::PointerDown, {1800, 100});
  Seconds(2);
  EXPECT_GT(Car().rigidSpeed_kph, 10);
  Touch(Kind::PointerUp, {1800, 100});

  Canvas().SelectMobileController(vehicle_sim::QVC_MobileController::Joystick);
  Frames(1);
  Touch(Kind::PointerDown, {600, 600});
  Touch(Kind::PointerMove, {720, 600});
  EXPECT_FLOAT_EQ(Canvas().qvc_joySteer, 0.5f);
  Canvas().SelectMobileController(vehicle_sim::QVC_MobileController::Buttons);
  Frames(1);
  EXPECT_EQ(Canvas().qvc_joySteer, 0);
  Touch(Kind::PointerUp, {720, 600});

  for (const std::string mode : {"Tilt", "Tilt and automatic throttle"}) {
    const bool isLeft = mode == "Tilt";
    ASSERT_TRUE(Play(std::string(isLeft ? "tilt left" : "tilt right") +
                     " 30\npress ShowController\npress TouchMode\npress \"TouchMode/" + mode + "\"\nwait 1"));
    EXPECT_GT(Car().steerInput * (isLeft ? -1 : 1), 0.3f) << mode;
  }
}

TEST_F(CarDemo, GraphsFollowTheTyreFormulas) {
  const auto plots = [](const QVC_InspectorGraphic& graph, float x, float y) {
    const auto column = static_cast<int>(std::lround(graph.PixelX(x)));
    const auto row = static_cast<int>(std::lround(graph.PixelY(y)));
    return std::ranges::any_of(std::array{row - 1, row, row + 1}, [&](int near) {
      return graph.GetPicture()->Get(column, near) == engine::ToPixel(TyreGraphs::kCurveColor);
    });
  };
  const TyreGraphs graphs(World().Get<engine::Resources>());
  const vehicle_sim::QVC_TireType& type = Car().qvcVS.tireTypes[0];
  EXPECT_TRUE(plots(graphs.Temperature(type), type.targetTemperature, type.gripAtTargetTemperature));
  EXPECT_TRUE(plots(graphs.Pressure(type), type.targetPressure + type.highPressureRange, 0.98f));

  Car().qvcVS.rear_Suspension_ChamberVolume *= 2;  // the front left wheel must not use this one
  EXPECT_TRUE(plots(graphs.Product(type, Car(), 0), Car().qvcVS.qvcWheelSettings[0].tireTemperature,
                    Car().qvc_wheels[0]->tireIntegrityPressureTemperatureGripReductor));

  vehicle_sim::Q3DW_GenericWheelFrictionCurve curve = Car().qvcVS.qvsFrontForwardWheelFrictionCurve;
  curve.stiffness = 0;
  EXPECT_TRUE(plots(graphs.Friction(curve), curve.extremumSlip, curve.extremumValue));
}

class RaceDemo : public KitDemo {
 protected:
  void SetUp() override { Open("race", "press Cars/Lowen_Finch within 60\nwait 12"); }
};

TEST_F(RaceDemo, TheKitsKeysDriveUntilTheAutopilotTakesOver) {
  ASSERT_GT(Car().rigidSpeed_kph, 40);
  const float speed = Car().rigidSpeed_kph;
  ASSERT_TRUE(Play("press RulesAutopilot/AutoGas/Switch\nslide RulesAutopilot/GasAssist/Slider 0\nhold DownArrow 1.5"));
  const float braked = Car().rigidSpeed_kph;
  EXPECT_LT(braked, speed - 20);
  ASSERT_TRUE(Play("press RulesAutopilot/AutoGas/Switch\nwait 3"));
  EXPECT_GT(Car().rigidSpeed_kph, braked + 10);
}

TEST_F(RaceDemo, ARecordingIsPreviewedAndDiscarded) {
  PathRecorder& recorder = *World().Find<PathRecorder>();
  const vehicle_sim::QVAI_WaypointInstance& path = recorder.Driver()->Path();
  const auto speeds = path.qvaiWaypointSpeed;
  ASSERT_TRUE(Play("press Speed/Tools/Record\npress Line/Tools/Record\nwait 2"));
  const size_t waypoint = recorder.Waypoint();
  const PathRecorder::Sample sample = recorder.Recording()[waypoint];
  const auto& lines = path.qvaiWaypointNavigator[waypoint].valuesList;

  ASSERT_TRUE(Play("press ComeBack\npress Speed/Tools/Preview\npress Line/Tools/Preview"));
  EXPECT_NEAR(static_cast<double>((waypoint + speeds.size() - recorder.Waypoint()) % speeds.size()), 50, 4);
  EXPECT_NEAR(path.qvaiWaypointSpeed[waypoint].curveStraightnessForSpeedList.back(), sample.speed, 0.01f);
  EXPECT_LT(Distance(lines.back().originalPostion, sample.position), 1);
  EXPECT_NE(lines.back().originalPostion, lines[0].originalPostion);

  ASSERT_TRUE(Play("press Speed/Tools/Clear\npress Line/Tools/Clear"));
  EXPECT_TRUE(path.qvaiWaypointSpeed == speeds);
  EXPECT_EQ(lines.back().originalPostion, lines[0].originalPostion);
}

TEST_F(RaceDemo, ANewPathReplacesTheRoadOnTheMap) {
  CircuitCamera& map = *World().Find<CircuitCamera>();
  EXPECT_GT(map.circuitContainer->Children().size(), 100u);
  map.InitPath(World().Create("No paths").Add<vehicle_sim::QVAI_WaypointManager>());
  Frames(1);
  EXPECT_THAT(map.circuitContainer->Children(), testing::IsEmpty());
}

}  // namespace
}  // namespace gameplay
