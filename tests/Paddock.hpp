#pragma once
#include "engine/objects/Templates.hpp"
#include "tables/TableSet.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/testing/RaceRun.hpp"

namespace tests {

/// A fixture for races without the rest of the game: tracks, cars and their table values. Throws for a car or a track
/// that doesn't exist.
class Paddock {
 public:
  Paddock();

  /// The upgrade level of engine, gearbox, brakes and boost; 0 is the stock part.
  using PartLevels = std::array<int, 4>;
  static PartLevels AllParts(int level) { return {level, level, level, level}; }
  /// One car for a race.
  vehicle_sim::RaceRun::Entrant Entrant(const records::VehicleConfig& car, const PartLevels& levels = {});
  /// A random field from one class (1 to 5), as the game picks opponents; or only the model `car`.
  std::vector<vehicle_sim::RaceRun::Entrant> Field(int cars, int vehicleClass, uint64_t seed,
                                                   const std::string& car = {}, const PartLevels& levels = {});
  /// A stock car without a driver; `name` is its PrefabName.
  vehicle_sim::QVC_Main& Car(engine::World& world, const std::string& name);
  std::function<void(engine::World&)> Track(const std::string& name);

  const engine::ComponentTypes& Types() const { return types_; }
  engine::Resources& Resources() { return resources_; }
  const tables::TableSet& Tables() const { return tables_; }

 private:
  engine::ComponentTypes types_;
  engine::Resources resources_;
  engine::Templates templates_;
  tables::TableSet tables_;
};

}  // namespace tests
