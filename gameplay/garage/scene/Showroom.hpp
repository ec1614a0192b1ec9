#pragma once
#include <map>
#include <optional>

#include "engine/render/MeshView.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "records/Tables.pb.h"

namespace framework {
class CameraHorizontalPivot;
}
namespace vehicle_sim {
class QVC_Main;
}

namespace gameplay {

/// Holds a car at the scene's origin with its engine off. Its suspension is still simulated, so it stands exactly as it
/// will on the grid.
class DisplayedCar : public engine::Component {
 public:
  FIELDS(DisplayedCar)
  /// Instantiates a car for display. Logs an error and returns null if its template is missing.
  static vehicle_sim::QVC_Main* Spawn(const records::VehicleConfig& car);

  void Physics() override;
};

/// A planar reflection without a second render pass: draws the meshes of its subtree mirrored below y = 0, where they
/// show through a slightly transparent floor.
class FloorReflection : public engine::Drawable {
 public:
  FIELDS_FROM(FloorReflection, Drawable)
  void Draw(engine::DrawList& list) override;

 private:
  engine::Mesh& Mirrored(const engine::Asset<engine::Mesh>& mesh);

  std::map<engine::Asset<engine::Mesh>, engine::Mesh> mirrored_;
};

/// On the camera, below a CameraHorizontalPivot and beside a CameraPinchZoom. Frames the car for any screen shape, and
/// keeps drags that begin on a control from turning the view. While it is there, edges are smooth on machines without a
/// graphics card, too.
class ShowroomCamera : public engine::Component {
 public:
  FIELDS(ShowroomCamera)
  FIELD(GarageView::Framing, framing, GarageView::BesidePanel);

  void SwingTo(std::optional<float> azimuth) { targetAzimuth_ = azimuth; }  ///< until the player drags

  void Enable() override;
  void Disable() override;
  void Start() override;
  void Frame() override;

 private:
  void FollowPointer();
  void Swing(float weight);
  void ApplyFraming(float weight);
  void FitToScreen();

  engine::Ref<framework::CameraHorizontalPivot> pivot_;
  std::optional<float> targetAzimuth_;  ///< degrees from the car's nose

  bool wasHeld_ = false;
  float halfHeight_ = 0;  ///< of the view, without the player's zoom, at a distance of 1 m
};

}  // namespace gameplay
