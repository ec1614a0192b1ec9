#pragma once
#include <string>
#include <vector>

#include "engine/objects/Object.hpp"

namespace vehicle_sim {
class QVC_Main;
}

namespace vehicle_view {

/// Recolours a car's body. It changes the car's own copies of the materials, so other cars keep their colour.
class VehiclePaintingPart : public engine::Component {
 public:
  FIELDS(VehiclePaintingPart)
  FIELD(std::vector<std::string>, PaintingMaterials, "paint");  ///< names of the materials that take the colour

  void ChangeColor(const engine::Color& color);
};

/// On a plate's mesh. The plate shows its texture, the car's name, until it gets a number.
class LicensePlateText : public engine::Component {
 public:
  FIELDS(LicensePlateText)
  FIELD(engine::Ref<engine::Object>, anchor);  ///< the centre of the letters, which are read along its forward axis
  FIELD(float, maxWidth, 0.47f);               ///< m; a wider number is condensed

  void ApplyLicenseNumber(const std::string& number);
};

/// Switches groups of light objects by the state of the car's controller.
class VehicleLightPart : public engine::Component {
 public:
  using Group = std::vector<engine::Ref<engine::Object>>;
  FIELDS(VehicleLightPart)
  FIELD(Group, FrontLights);  ///< on in a race
  FIELD(Group, BrakeLights);
  FIELD(Group, ReverseLights);

  void SetFrontLightsActive(bool on) { Switch(FrontLights, IsFrontLightsOn, on); }
  void SetBrakeLightsActive(bool on) { Switch(BrakeLights, IsBrakeLightsOn, on); }
  void SetReverseLightsActive(bool on) { Switch(ReverseLights, IsReverseLightsOn, on); }

  void Wake() override;
  void Frame() override;

  // True at first, so that Wake switches everything off whatever the template says.
  bool IsFrontLightsOn = true;
  bool IsBrakeLightsOn = true;
  bool IsReverseLightsOn = true;

 private:
  static void Switch(const Group& lights, bool& state, bool on);

  engine::Ref<vehicle_sim::QVC_Main> qvcMain_;
};

}  // namespace vehicle_view
