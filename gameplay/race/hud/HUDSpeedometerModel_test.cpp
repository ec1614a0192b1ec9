/*
 * Checks the texts for speeds and gears, with a settings source of its own for the miles.
 */
#include "gameplay/race/hud/HUDSpeedometerModel.hpp"

#include <gtest/gtest.h>

#include "framework/Settings.hpp"

namespace gameplay {
namespace {

TEST(HUDSpeedometerModel, WritesSpeedsAndGears) {
  struct Miles : framework::SettingsSource {
    framework::SpeedUnitType SpeedUnit() const override { return framework::SpeedUnitType::MPH; }
  } miles;
  const HUDSpeedometerModel& model = HUDSpeedometerModel::Instance();
  EXPECT_EQ(model.GetSpeedTextDisplay(5, true), "005");
  EXPECT_EQ(model.GetSpeedTextDisplay(1234, true), "999");
  EXPECT_EQ(model.GetSpeedTextDisplay(-3, false), "0");
  EXPECT_EQ(model.GetGearDisplay(-1) + model.GetGearDisplay(0), "RN");
  // Runs before the source is replaced and so expects the default unit, km/h.
  EXPECT_EQ(model.GetCurrentUnitSpeedDisplay(100, true), "100.0 KM/H");
  framework::SetSettingsSource(&miles);
  EXPECT_EQ(model.GetCurrentUnitSpeedDisplay(100, false), "62.1 mph");
  // `miles` ends with this test, so the pointer to it must not stay behind.
  framework::SetSettingsSource(nullptr);
}

}  // namespace
}  // namespace gameplay
