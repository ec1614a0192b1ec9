/*
 * Feeds a test car from fake input devices and on-screen canvas controls, and checks what
 * steering, throttle, brake, boost, gear and light states come out. The fixture registers one
 * device object with the world and gives the car one canvas, and the tests then alter both in
 * place. One test calls the input capture directly for a table of controllers; the others let
 * simulated time pass with ground.Drive and look at the car's state afterwards.
 */
#include <gmock/gmock.h>

#include <set>

#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

using Canvas = QVC_CanvasSceneManager;

struct FakeDevices : VehicleDevices {
  // Axes share the held set with keys but read 0.25 instead of a full press, so an expected 0.25
  // shows that an axis was read and a 1 that a key was.
  float Axis(const std::string& name) const override { return held.contains(name) ? 0.25f : 0; }
  bool IsHeld(const std::string& key) const override { return held.contains(key); }
  bool WentDown(const std::string& key) const override { return key == justPressed; }
  bool WentUp(const std::string&) const override { return false; }
  Vec2 Pointer() const override { return {0.75f, 0.25f}; }
  Vec3 Acceleration() const override { return {0.1f, 0, -0.5f}; }

  std::set<std::string> held;
  std::string justPressed;
};

class Controls : public PlainCarTest {
 protected:
  Controls() {
    car.qvcCanvasSceneManager = canvas;
    ground.GetWorld().Provide<VehicleDevices>(devices);
  }
  // Shows the key as just pressed for a single 0.02 s drive and then clears it, so that later
  // driving does not see the same press again. The controller stays on Keyboard afterwards.
  void PressKey(const std::string& key) {
    canvas.qvc_controller = QVC_Controller::Keyboard;
    devices.justPressed = key;
    ground.Drive(0.02f);
    devices.justPressed.clear();
  }
  bool IsOn(Light_Types light) const { return car.lights.vehicleLights[light].mainLightOn; }

  FakeDevices devices;
  // ground belongs to the base class and canvas is bound before the constructor body runs, so the
  // body can already hand it to the car.
  Canvas& canvas = ground.GetWorld().Create("Canvas").Add<Canvas>();
};

TEST_F(Controls, AreReadFromEachDevice) {
  using C = QVC_Controller;
  using M = QVC_MobileController;
  struct Case {
    C controller;
    M mobile;
    int gear;
    float steer;
    float throttle;
    float brake;
  };
  devices.held = {"D", "W", "Xbox_Horizontal", "Xbox_TriggerRight", "PS4_TriggerLeft"};
  // Plain buttons get 0.5 and zones 0.75, so the result tells which was read: Buttons steers by
  // -0.5 from the left button, AutoThrottleBrake by 0.75 from the right zone.
  canvas.controls[Canvas::leftButton].inputValue = canvas.controls[Canvas::gasButton].inputValue = 0.5f;
  canvas.controls[Canvas::rightButtonZone].inputValue = canvas.controls[Canvas::brakeButtonZone].inputValue = 0.75f;
  canvas.qvc_joySteer = canvas.qvc_joyGas = -1;
  // In a negative gear the two pedals trade places: W gives throttle 1 in gear 1 but brake 1 in
  // gear -1. Pulling the joystick to -1 in gear 1 also ends up as brake, here 0.4.
  for (const Case& expected : {Case{C::Keyboard, {}, 1, 1, 1, 0},
                               {C::Keyboard, {}, -1, 1, 0, 1},
                               {C::MousePointer, {}, 1, 0.4f, 0, 0.4f},
                               {C::XBox360One, {}, 1, 0.25f, 0.25f, 0},
                               {C::XBox360One, {}, -1, 0.25f, 0, 0.25f},
                               {C::PS4, {}, 1, 0, 0, 0.25f},
                               {C::LogitechSteeringWheel, {}, 1, 0, 0, 0},
                               {C::Mobile, M::Buttons, 1, -0.5f, 0.5f, 0},
                               {C::Mobile, M::Buttons, -1, -0.5f, 0, 0.5f},
                               {C::Mobile, M::AutoThrottleBrake, 1, 0.75f, 0.5f, 0},
                               {C::Mobile, M::Gyro, 1, 0.32f, 0.6f, 0},
                               {C::Mobile, M::Gyro, -1, 0.32f, 0, 0.6f},
                               {C::Mobile, M::GyroAutoThrottleBrake, 1, 0.32f, 0, 0.75f},
                               {C::Mobile, M::Joystick, 1, -0.4f, 0, 0.4f}}) {
    SCOPED_TRACE(testing::Message() << NamesOf(C{})[static_cast<size_t>(expected.controller)] << ' '
                                    << NamesOf(M{})[static_cast<size_t>(expected.mobile)] << " in gear "
                                    << expected.gear);
    canvas.qvc_controller = expected.controller;
    canvas.qvc_mobileController = expected.mobile;
    car.currentGear = expected.gear;
    float steer = 0;
    float throttle = 0;
    float brake = 0;
    float handbrake = 0;
    car.CaptureUserInputs(steer, throttle, brake, handbrake);
    EXPECT_NEAR(steer, expected.steer, 1e-5f);
    EXPECT_NEAR(throttle, expected.throttle, 1e-5f);
    EXPECT_NEAR(brake, expected.brake, 1e-5f);
  }
}

TEST_F(Controls, EndTheBoostWithTheThrottle) {
  canvas.controls[Canvas::gasButton].inputValue = canvas.controls[Canvas::nosButton].inputValue = 1;
  canvas.controls[Canvas::nosButton].isPressed = true;
  ground.Drive(0.5f);
  EXPECT_EQ(car.nosInput, 1);
  // The boost control stays pressed, so the drop of nosInput to 0 can only come from the released
  // throttle.
  canvas.controls[Canvas::gasButton].inputValue = 0;
  ground.Drive(0.5f);
  EXPECT_EQ(car.nosInput, 0);
}

TEST_F(Controls, ShiftManuallyOneGearAtATime) {
  PressKey("G");
  PressKey("P");
  PressKey("P");  // the first change is still under way
  // Each PressKey advances 0.02 s, so the second P falls within the default gearShiftingDelay of
  // 0.1 s and is ignored. Half a second is then ample for the first change to finish.
  ground.Drive(0.5f);
  EXPECT_EQ(car.currentGear, 1);
  devices.held = {"W"};
  ground.Drive(5);
  EXPECT_EQ(car.currentGear, 1);
  EXPECT_NEAR(ground.Speed(), 45, 10);  // at the limiter
  PressKey("P");
  ground.Drive(0.5f);
  EXPECT_EQ(car.currentGear, 2);
}

TEST_F(Controls, SwitchTheLights) {
  // The presses build up and then clear: 1 gives parking lights, 2 adds low beam, 3 adds high
  // beam, 4 turns all three off.
  for (int presses = 1; presses <= 4; ++presses) {
    PressKey("L");
    EXPECT_EQ(IsOn(rearParking), presses < 4);
    EXPECT_EQ(IsOn(lowBeam), presses == 2 || presses == 3);
    EXPECT_EQ(IsOn(highBeam), presses == 3);
  }
  PressKey("J");
  PressKey("I");
  EXPECT_FALSE(car.lights.lightTurnLeftActive);
  const auto blinks = [&] {
    return ground.DriveUntil([&, was = IsOn(turnRearRight)] { return IsOn(turnRearRight) != was; }, 1);
  };
  // The first call only runs up to a switching edge. The second then measures one whole on or off
  // phase instead of the rest of one.
  blinks();
  EXPECT_NEAR(blinks(), 0.66f, 0.03f);
  EXPECT_EQ(IsOn(turnFrontLeft), IsOn(turnRearRight));
}

}  // namespace
}  // namespace vehicle_sim
