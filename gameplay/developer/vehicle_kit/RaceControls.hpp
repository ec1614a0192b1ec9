#pragma once
#include "engine/render/Camera.hpp"
#include "engine/render/Picture.hpp"
#include "gameplay/developer/vehicle_kit/PathRecorder.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {

/// The followed car's autopilot: AI control, full automatic steering and pedals, and the two assist levels.
class AutopilotPanel : public engine::Component {
 public:
  FIELDS(AutopilotPanel)
  FIELD(bool, writesRules);  ///< changes also go into the race's rules

  void Start() override;
  void Frame() override;

 private:
  vehicle_sim::QVAI_Main* Driver() const;
  template <class Widget, class Type, class Owner>
  void Bind(std::string_view path, Type Owner::*setting, Type vehicle_sim::QVAI_Resources::*rule);
};

/// Marks the two spacers of a box on the race canvas.
class QVAI_BoxFiller : public engine::Component {
 public:
  FIELDS(QVAI_BoxFiller)
  FIELD(engine::Ref<engine::Object>, filler1);
  FIELD(engine::Ref<engine::Object>, filler2);
};

/// Lap texts, and the buttons for cameras, cars, race control's display switches and the PathRecorder on its object.
class RaceControls : public engine::Component {
 public:
  FIELDS(RaceControls)

  void Start() override;
  void Frame() override;

 private:
  void ShowLap(const vehicle_sim::QVAICore& core) const;

  engine::Ref<vehicle_sim::QVAI_SceneManager> race_;
  engine::Ref<PathRecorder> recorder_;
};

enum class PresetSource { Automatic, Selected, Recorded, Recording };
constexpr auto NamesOf(PresetSource) {
  return std::to_array<const char*>({"Automatic", "Selected", "Recorded", "Recording"});
}

/// Shows the speed value or the lateral position at the followed car's waypoint, and the index of its preset.
class PresetIndicator : public engine::Component {
 public:
  FIELDS(PresetIndicator)
  FIELD(bool, showsPosition);
  FIELD(PresetSource, source, PresetSource::Automatic);

  void Frame() override;
};

/// The kit's minimap: flat sprites under the waypoints and the cars, and an overhead camera that sees only those.
class CircuitCamera : public vehicle_sim::QVAI_CircuitCamera {
 public:
  FIELDS_FROM(CircuitCamera, vehicle_sim::QVAI_CircuitCamera)
  FIELD(float, raceTrackMarkerY, -15);  ///< m from a waypoint to its sprite
  FIELD(float, vehicleMarkerY, -5);     ///< m from a car to its marker
  FIELD(engine::Asset<engine::Picture>, myArrowSprite);
  FIELD(engine::Color, myWPSpriteColor, 0, 0, 0, 1);
  FIELD(engine::Ref<engine::Camera>, camMarker);
  FIELD(engine::Ref<engine::Object>, circuitContainer);
  FIELD(engine::Ref<engine::Object>, vehicleContainer);

  void Wake() override;
  void Frame() override;
  void InitPath(engine::Component& waypoints) override;

 private:
  engine::Object& AddSprite(std::string name, engine::Object& parent, const engine::Asset<engine::Picture>& picture,
                            float metres, const engine::Color& color);
  void SetVehicleMarkers(size_t count);

  int layer_ = 0;
  engine::Ref<engine::Component> drawnPaths_;
  engine::Ref<vehicle_sim::QVAI_SceneManager> race_;
  std::vector<engine::Ref<engine::Object>> markers_;
};

}  // namespace gameplay
