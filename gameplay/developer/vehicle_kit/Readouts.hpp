#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

/// Grip, temperature, pressure and wear of the followed car's tyres: one block for each wheel.
class QVC_DisplayTires : public engine::Component {
 public:
  FIELDS(QVC_DisplayTires)
  FIELD(engine::Color, color1, 0.75f, 0, 0, 0.5f);  ///< of a worn tyre
  FIELD(engine::Color, color2, 0, 0.75f, 0, 0.5f);  ///< of a new one

  void Frame() override;

 private:
  void ShowWheel(const engine::Object& block, const vehicle_sim::QVC_Main& car, size_t index) const;

  std::vector<engine::Ref<engine::Object>> blocks_;
  double nextRefresh_ = 0;
};

/// The followed car's engine and wheel values as plain text, in its children "Engine_Text" and "Wheel N_Text".
class QVC_Telemetry : public engine::Component {
 public:
  FIELDS(QVC_Telemetry)

  void AfterFrame() override;

  // The game doesn't use these yet.
  static std::string Truncate(const std::string& value, size_t maxChars);  ///< a cut text ends in ".."
  static std::string ChangeCase(std::string text);                         ///< capitalises its first letter
};

}  // namespace gameplay
