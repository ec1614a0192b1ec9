#pragma once
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {

/// Enters a demo scene, "car" or "race", with the keyboard and all camera views. The tables must be loaded.
void StartKitDemo(engine::World& world, const std::string& name);

/// What the demos' cars have and those of the game's races don't: tyre wear, fuel, heat, dents, the kit's own engine
/// sound, and a driver who can be thrown out.
class DemoEquipment : public engine::Component {
 public:
  FIELDS(DemoEquipment)
  FIELD(std::vector<vehicle_sim::QVC_TireType>, tireTypes);
  FIELD(float, fuelConsumptionRate, 0.1f);  ///< the fuel lasts about half an hour

  void FitTo(vehicle_sim::QVC_Main& car) const;
};

/// The root of a demo's overlay. Tab hides and shows it.
class QVS_CanvasManager : public engine::Component {
 public:
  FIELDS(QVS_CanvasManager)
  FIELD(std::string, scene);  ///< the path that the reset button loads again
  FIELD(bool, enableToggleGUI, true);
  bool isActive = false;  ///< a car has been spawned

  void Start() override;
  void Frame() override;

 private:
  bool guiActive_ = true;
};

/// The car demo's spawner: one of all the game's cars at a time, chosen in a drop-down or with Z and X.
class QVC_VehicleManager : public engine::Component {
 public:
  FIELDS(QVC_VehicleManager)
  FIELD(vehicle_sim::QVAI_VehicleDisplaySettings, displays);

  void Start() override;
  void Frame() override;
  void VehicleSelected(int index);  ///< replaces the car where it stands

 private:
  void ReplaceVehicle(const engine::Pose& ground);
  void SpawnVehicle(const engine::Pose& ground);

  engine::Ref<vehicle_sim::QVC_Main> car_;
  int currentVehicleIndex_ = 0;
};

/// The race demo's start screen: a button for each car, which starts a race of that model.
class QVAI_DemoManager : public engine::Component {
 public:
  FIELDS(QVAI_DemoManager)
  FIELD(int, numberOfVehicles, 6);
  FIELD(vehicle_sim::QVAI_VehicleDisplaySettings, displays);
  FIELD(bool, directStart);  ///< starts with the first car at once

  void Start() override;
  void SelectVehicle(size_t index);

 private:
  engine::Ref<vehicle_sim::QVAI_SceneManager> race_;
};

/// A textured box with a collider, for the car demo's ground, wall and ramp.
class DemoBlock : public engine::Component {
 public:
  FIELDS(DemoBlock)

  void Wake() override;  ///< builds the mesh from the BoxCollider's size
};

}  // namespace gameplay
