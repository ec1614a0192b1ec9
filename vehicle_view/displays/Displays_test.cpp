#include <gmock/gmock.h>

#include "engine/ui/controls/Button.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/displays/DisplayCanvas.hpp"
#include "vehicle_view/displays/Gauges.hpp"
#include "vehicle_view/displays/Lamps.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

struct FakeCamera : Component, VehicleCamera {
  FIELDS(FakeCamera)
  void Follow(Object& car, Object*) override { followed = car.Get<QVC_Main>(); }
  void LookAt(Object&) override {}
  void Init(bool) override {}
  QVC_Main* FollowedCar() const override { return followed.Get(); }

  Ref<QVC_Main> followed;
};

class Displays : public testing::Test {
 protected:
  Displays() {
    camera.followed = car;
    for (const auto& panel : panels.Children()) panel->SetActive(true);
    car.SetEnabled(false);  // it stays as a test sets it
  }
  static Content& GetContent() {
    if (!Content::Get().types.Find("FakeCamera")) Content::Get().types.Add<FakeCamera>();
    return Content::Get();
  }
  template <class T>
  T& Updated() {
    world.Frame(0.001f);
    return *panels.Find<T>(Search::Children);
  }

  Content& content = GetContent();
  ProvingGround ground{content.resources, [this](World& in) -> QVC_Main& { return content.Make(in, "Lowen_Finch"); },
                       content.types};
  World& world = ground.GetWorld();
  QVC_Main& car = ground.Car();
  FakeCamera& camera = world.Create("Camera").Add<FakeCamera>();
  Object& panels = world.Copy(content.resources.Load<Template>("Prefabs/GameSystem/Displays/Panels")->Root());
};

TEST_F(Displays, LedDashboardReadsTheCar) {
  car.genericSpeed_kphSmoothed = 87.9f;
  car.currentGear = -1;
  car.qvcVS.engineTemperature = 91.26f;
  car.qvcVS.fuelTankCapacity = 0;
  car.qvcVS.ledDisplayRPMBoundary = 0.75f;
  for (const auto& [revs, lit] : {std::pair{0.75f, 0}, {0.8f, 7}, {1, 10}}) {
    car.engineRPMNormalized = revs;
    const auto& display = Updated<QVC_DisplayLed>();
    const auto isLit = [&](const Ref<Image>& led) {
      return led->color == display.greenOn || led->color == display.redOn;
    };
    EXPECT_EQ(std::ranges::count_if(display.led, isLit), lit);
  }
  const auto& display = Updated<QVC_DisplayLed>();
  EXPECT_EQ(display.speedText->text, "87");
  EXPECT_EQ(display.currentGearText->text, "R");
  EXPECT_EQ(display.heatIndicatorText->text, "91.3°C");
  EXPECT_EQ(display.fuelIndicatorValue->fillAmount, 0);
}

TEST_F(Displays, WarningLampsGlowWithTheAids) {
  car.brakeTorqueABSReductor = 0.2f;
  car.motorTorqueTCSReductor = 0.7f;
  car.angularSteeringCorrection = -0.3f;
  const auto& lamps = Updated<QVC_WarningButtons>();
  EXPECT_NEAR(lamps.warning_ABS->color.r, Lerp(lamps.warning_OffColor.r, lamps.warning_OnColor.r, 0.8f), 1e-5f);
  EXPECT_EQ(lamps.warning_TCS->color, lamps.warning_OffColor);
  EXPECT_NEAR(lamps.warning_DSP->color.r, lamps.warning_OnColor.r, 1e-5f);
}

TEST_F(Displays, BoostGaugeKeepsItsCarUntilItIsGone) {
  car.currentNosConsumption = car.qvcVS.nosAmount / 4;
  EXPECT_FLOAT_EQ(Updated<QVC_NOS>().nosAmount->fillAmount, 0.75f);
  camera.followed = content.Make(world, "Torvane_GT");
  camera.followed->qvcVS.nosAmount = 0;
  EXPECT_FLOAT_EQ(Updated<QVC_NOS>().nosAmount->fillAmount, 0.75f);
  world.Destroy(car.GetObject());
  EXPECT_EQ(Updated<QVC_NOS>().nosAmount->fillAmount, 0);
}

TEST_F(Displays, ParkingButtonSwitchesFrontAndRear) {
  const auto& buttons = Updated<QVC_LightsButtons>();
  panels.Find("LightButtons/Parking_Button")->Get<Button>()->onClick();
  EXPECT_TRUE(car.lights.vehicleLights[rearParking].mainLightOn);
  EXPECT_EQ(Updated<QVC_LightsButtons>().warning_ParkingLights->color, buttons.warning_lightOnColor);
}

TEST_F(Displays, CanvasHidesThePanelThatIsAskedFor) {
  auto& canvas = panels.Add<DisplayCanvas>();
  canvas.goNOSDisplay = panels.Find("NOSDisplay");
  canvas.ShowPanel(DisplayCanvas::TiresDisplay, false);
  EXPECT_TRUE(canvas.goNOSDisplay->IsActive());
  canvas.ShowPanel(DisplayCanvas::NOSDisplay, false);
  EXPECT_FALSE(canvas.goNOSDisplay->IsActive());
}

/// The painted speedometer of this car spans 260 degrees for 240 km/h, from 130 degrees left of the top.
TEST_F(Displays, CabinNeedlesAndGearReadRight) {
  car.SetEnabled(true);
  const auto angle = [](const Ref<Object>& needle) { return needle->LocalRotation().EulerAngles().z; };
  ground.Drive(1);
  const float idling = angle(car.dashboard.trRPM_Needle);
  ground.Cruise(120, 2);
  EXPECT_LT(DeltaAngle(idling, angle(car.dashboard.trRPM_Needle)), -20) << "clockwise";
  EXPECT_NEAR(DeltaAngle(0, angle(car.dashboard.trSpeed_Needle)), 0, 4);
  EXPECT_EQ(car.dashboard.txtCurrent_Gear.at(0)->Get<SceneText>()->text, std::to_string(car.currentGear));
}

}  // namespace
}  // namespace vehicle_view
