#pragma once
#include "engine/objects/Templates.hpp"
#include "tables/TableSet.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/testing/RaceRun.hpp"

namespace tests {

/// All that a race of the game needs, without the game around it: tracks, cars, and what the tables say about them.
class Paddock {
 public:
  Paddock();

  /// Cars as the game chooses opponents: by chance, from one class (1 to 5). `car` names the only kind instead.
  std::vector<vehicle_sim::RaceRun::Entrant> Field(int cars, int vehicleClass, uint64_t seed,
                                                   const std::string& car = {});
  /// A car as it is bought, with nobody in it; `name` is its PrefabName.
  vehicle_sim::QVC_Main& Car(engine::World& world, const std::string& name);
  /// None when there is no such track.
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
