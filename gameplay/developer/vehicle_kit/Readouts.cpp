/*
 * Polls the car returned by kit::FollowedCar and shows its values in two displays. The tyre
 * display refreshes on world time, matches its number of blocks to the car's wheels, and only then
 * fills each block. The telemetry refreshes on frame count and writes into text objects that
 * already exist below it. Neither is told of changes or writes to the car, and without a followed
 * car both leave the last values standing.
 */
#include "gameplay/developer/vehicle_kit/Readouts.hpp"

#include "engine/core/Text.hpp"
#include "engine/ui/elements/Image.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using vehicle_sim::QVC_Main;

namespace {

// Equal bounds give 0 instead of a division by zero. With bounds -30 and 30, a value of 15 gives
// 45 / 60 = 0.75.
float FractionBetween(float low, float high, float value) {
  return low == high ? 0 : engine::Clamp01((value - low) / (high - low));
}

std::string Percent(float fraction) {
  return engine::FormatFixed(fraction * 100, 0) + "%";
}

/// Values from 1 up are cut to whole numbers.
std::string TelemetryLine(const char* name, float value) {
  constexpr float kPrecision = 0.001f;
  // Negative values are below 1 too, so they keep their decimals: 250.4 shows as 250, but -250.4
  // goes through kit::Rounded.
  return name + (": " + (value < 1 ? kit::Rounded(value, kPrecision) : kit::Shortest(std::trunc(value)))) + "\n";
}

std::string EngineTelemetry(const QVC_Main& car) {
  using vehicle_sim::SuspensionType;
  // The clutch value is inverted, so a clutchLiftsStatus of 0.25 shows as 0.75, and a gear change
  // forces it to 0. The suspension name is looked up by the enum's numeric value, so NamesOf must
  // list the names in enum order.
  return "Vehicle: " + car.GetObject().name + "\nEngine: \n" + TelemetryLine("Motor torque", car.finalMotorTorque) +
         TelemetryLine("Throttle input", car.throttleInput) + TelemetryLine("Brake input", car.brakeInput) +
         TelemetryLine("RPM", car.engineRPM) +
         TelemetryLine("Clutch", car.changingGear ? 0 : 1 - car.clutchLiftsStatus) +
         "Current gear: " + std::to_string(car.currentGear) +
         "\nSuspension type: " + NamesOf(SuspensionType{})[static_cast<size_t>(car.qvcVS.suspensionType)];
}

std::string WheelTelemetry(const vehicle_sim::QVC_Wheel& wheel) {
  const auto& collider = wheel.wheelCollider;
  return wheel.GetObject().name + "\nGrounded: " + (collider.isGrounded() ? "True\n" : "False\n") +
         TelemetryLine("Force", wheel.wheelHit.force.y) + TelemetryLine("RPM", collider.rpm()) +
         TelemetryLine("Motor torque", collider.motorTorque()) + TelemetryLine("Brake torque", collider.brakeTorque()) +
         TelemetryLine("Forward slip", wheel.SlipForward(vehicle_sim::kBottom)) +
         TelemetryLine("Sideways slip", wheel.SlipSideways(vehicle_sim::kBottom)) +
         "Compression: " + engine::FormatFixed(collider.compression(), 3);
}

}  // namespace

void QVC_DisplayTires::Frame() {
  constexpr double kRefreshInterval = 0.1;  // s
  engine::World& world = GetWorld();
  if (world.Time() < nextRefresh_) return;
  // Set before the car is looked up, so the wait also applies while there is no car or its tyre
  // system is off.
  nextRefresh_ = world.Time() + kRefreshInterval;
  const QVC_Main* car = kit::FollowedCar(world);
  if (!car || !car->qvcVS.tireSystem) return;
  // Going from a car with four wheels to one with six adds "Wheel 4" and "Wheel 5"; the name is
  // taken after the insertion, hence the - 1.
  while (blocks_.size() < car->qvc_wheels.size()) {
    blocks_.emplace_back(kit::Instantiate(world, car->kit->resources->qvc_WheelStatus, &GetObject()));
    blocks_.back()->name = "Wheel " + std::to_string(blocks_.size() - 1);
  }
  // The body runs before pop_back, so the object is destroyed while the list still refers to it.
  for (; blocks_.size() > car->qvc_wheels.size(); blocks_.pop_back()) world.Destroy(*blocks_.back());
  for (size_t i = 0; i < blocks_.size(); ++i) ShowWheel(*blocks_[i], *car, i);
}

void QVC_DisplayTires::ShowWheel(const engine::Object& block, const QVC_Main& car, size_t index) const {
  constexpr float kTemperatureSpan = 30;  // °C on either side of the target
  constexpr float kWornGrip = 0.75f;
  const vehicle_sim::QVC_VehicleSettings& settings = car.qvcVS;
  const vehicle_sim::QVC_Wheel& wheel = *car.qvc_wheels[index];
  const vehicle_sim::QVC_WheelSettings& state = settings.qvcWheelSettings[index];
  const vehicle_sim::QVC_TireType* type = vehicle_sim::ElementAt(settings.tireTypes, state.tireType);
  // Without a matching tyre type there are no targets to measure against, so the block keeps its
  // previous content.
  if (!type) return;
  const auto showGauge = [&](const char* name, bool isShown, float fraction, std::string text) {
    engine::Object& gauge = kit::Child(block, name);
    gauge.SetActive(isShown);
    kit::Control<engine::Image>(gauge, "Frame/Bar_Image").fillAmount = fraction;
    kit::SetText(gauge, "Value_Text", std::move(text));
  };
  kit::SetText(block, "Type_Text", type->name);
  const float grip = wheel.tireIntegrityPressureTemperatureGripReductor;
  // Only the bar is clamped: a grip of 1.1 fills it completely and reads 110%.
  showGauge("Grip", true, engine::Clamp01(grip), Percent(grip));
  // The bar is half full at the target temperature; 15 °C above it gives 0.75.
  showGauge("Temperature", settings.useTireTemperature,
            FractionBetween(-kTemperatureSpan, kTemperatureSpan, state.tireTemperature - type->targetTemperature),
            engine::FormatFixed(state.tireTemperature, 0));
  // The scale ends at twice each range. With a low range of 2 and a high range of 4 it runs from
  // -4 to 8, so the target pressure sits at a third of the bar, not at its middle.
  showGauge("Pressure", settings.useTirePressure,
            FractionBetween(-2 * type->lowPressureRange, 2 * type->highPressureRange,
                            wheel.tirePressure - type->targetPressure),
            engine::FormatFixed(wheel.tirePressure, 1));
  showGauge("Integrity", settings.useTireConsumption, state.tireIntegrity, Percent(state.tireIntegrity));
  // A grip factor of 0.75 or less gives color1, 1 gives color2, and 0.875 the middle of the two.
  if (settings.useTireConsumption)
    kit::Control<engine::Image>(block, "Wear_Image").color =
        Lerp(color1, color2, FractionBetween(kWornGrip, 1, wheel.tireIntegrityGripReductor));
}

std::string QVC_Telemetry::Truncate(const std::string& value, size_t maxChars) {
  // The dots come on top of the limit: "Gearbox" cut to 4 becomes "Gear..".
  return value.size() > maxChars ? value.substr(0, maxChars) + ".." : value;
}

std::string QVC_Telemetry::ChangeCase(std::string text) {
  // std::toupper is undefined for negative values other than EOF, which a plain char can hold,
  // hence the cast to unsigned char.
  if (!text.empty()) text[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(text[0])));
  return text;
}

void QVC_Telemetry::AfterFrame() {
  constexpr uint32_t kRefreshFrames = 5;
  const QVC_Main* car = GetWorld().FrameCount() % kRefreshFrames == 0 ? kit::FollowedCar(GetWorld()) : nullptr;
  if (!car) return;
  kit::SetText(GetObject(), "Engine_Text", EngineTelemetry(*car));
  // Texts and wheels are paired by position, not by name. Surplus texts are emptied, and wheels
  // beyond the last text are not shown. Each child needs an engine::Text.
  const auto& texts = kit::Child(GetObject(), "Wheels").Children();
  for (size_t i = 0; i < texts.size(); ++i)
    texts[i]->Get<engine::Text>()->text = i < car->qvc_wheels.size() ? WheelTelemetry(*car->qvc_wheels[i]) : "";
}

}  // namespace gameplay
