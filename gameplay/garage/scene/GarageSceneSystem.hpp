#pragma once
#include <optional>

#include "gameplay/base/scenes/SceneSystem.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// How a garage screen wants the car framed.
struct GarageView {
  enum Framing { CloseUp, AboveCells, BesidePanel };
  friend constexpr auto NamesOf(Framing) {
    return std::to_array<const char*>({"CloseUp", "AboveCells", "BesidePanel"});
  }

  Framing framing = BesidePanel;
  std::optional<float> azimuth = {};  ///< degrees from the car's nose that the camera swings to; none: it stays
};

class IGarageSceneComponent : public SceneComponent {
 public:
  virtual void RefreshEntity() {}
  virtual void UpdateForVehicleCustom(records::VehicleCustomType /*type*/) {}
  virtual void UpdateForLicensePlate() {}
  virtual void RefreshForPainting() {}
  virtual void SetView(const GarageView& /*view*/) {}
  virtual void OnLeaveGarageScene() {}
};

/// Runs the garage scene, and passes edits of the player's car on to the car on show. Outside the garage they do
/// nothing.
class GarageSceneSystem : public SceneSystem<IGarageSceneComponent>, public framework::Singleton<GarageSceneSystem> {
 public:
  void AddListener() override;
  /// Shows VehicleListModel's list, so set its type first. The exit callback must load the next scene.
  void EnterGarageScene(framework::Callback loadSceneFinishCallback, framework::Callback exitGarageSceneCallback);
  void LeaveGarage();

  void RefreshEntity() { ForEachComponent(&IGarageSceneComponent::RefreshEntity); }  ///< shows the selected car
  void OnCustomVehicle(const framework::MessageParams& parameters) {
    const auto type = parameters.GetData<records::VehicleCustomType>(0);
    ForEachComponent(&IGarageSceneComponent::UpdateForVehicleCustom, type);
  }
  void UpdateForLicensePlate() { ForEachComponent(&IGarageSceneComponent::UpdateForLicensePlate); }
  void RefreshForPainting() { ForEachComponent(&IGarageSceneComponent::RefreshForPainting); }
  void SetView(const GarageView& view) { ForEachComponent(&IGarageSceneComponent::SetView, view); }

 private:
  void OnSceneLoadFinish();

  framework::Callback exitGarageSceneCallback_;
};

}  // namespace gameplay
