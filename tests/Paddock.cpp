#include "tests/Paddock.hpp"

#include <algorithm>

#include "engine/audio/Sound.hpp"
#include "engine/host/Host.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/ui/Ui.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "gameplay/race/flow/VehicleValues.hpp"
#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"
#include "tables/CompileTables.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_view/Types.hpp"

namespace tests {

using engine::Template;
using framework::PrefabPathConst;
using vehicle_sim::RaceRun;

Paddock::Paddock() : resources_(engine::PackagedFolder()), templates_(types_, resources_) {
  engine::Host::AddTypes(types_);
  vehicle_sim::AddVehicleTypes(types_);
  types_.Add<gameplay::AudioReverbAreaObject>();
  vehicle_view::AddViewTypes(types_);
  RaceRun::AddTypes(types_);
  engine::Renderer::RegisterLoaders(resources_);
  engine::Ui::RegisterLoaders(resources_);
  engine::Physics::RegisterLoaders(resources_);
  engine::Sound::RegisterLoaders(resources_);
  vehicle_sim::RegisterVehicleLoaders(resources_);
  tables::Faults faults;
  tables_ = CompileTables(tables::FilesIn("content/tables"), faults).tables;
}

RaceRun::Entrant Paddock::Entrant(const records::VehicleConfig& car, const PartLevels& levels) {
  const auto file = resources_.Load<Template>(PrefabPathConst::OfAIVehicle(car.prefabname()));
  const auto* row = tables_.Of<records::VehiclePerformanceConfig>().GetConfigByID(car.id());
  if (!file || !row) throw std::runtime_error("There is no car " + car.prefabname() + ".");
  file->Root().name = car.prefabname();
  std::vector<const records::VehicleUpgradeConfig*> parts;
  for (const records::VehicleUpgradeConfig& part : tables_.Of<records::VehicleUpgradeConfig>().List()) {
    const int level = part.id() % 10;  // the last digit of a part's ID
    if (part.vehicleid() == car.id() && level == levels.at(static_cast<size_t>(part.upgradetype() - 1)))
      parts.push_back(&part);
  }
  const vehicle_sim::RaceValues values = gameplay::VehicleValues(*row, parts);
  return {&file->Root(), values.maximumSpeed_kph, values};
}

std::vector<RaceRun::Entrant> Paddock::Field(int cars, int vehicleClass, uint64_t seed, const std::string& car,
                                             const PartLevels& levels) {
  std::vector<const records::VehicleConfig*> kinds;
  for (const records::VehicleConfig& row : tables_.Of<records::VehicleConfig>().List())
    if (car.empty() ? row.vehicleclass() == vehicleClass : row.prefabname() == car) kinds.push_back(&row);
  if (kinds.empty() && !car.empty()) throw std::runtime_error("There is no car " + car + ".");
  std::vector<const records::VehicleConfig*> drawn;
  engine::Random random(seed);
  for (int i = 0; i < cars && !kinds.empty(); ++i)
    drawn.push_back(kinds[static_cast<size_t>(random.Range(0, static_cast<int>(kinds.size())))]);
  gameplay::SortGrid(drawn);
  std::vector<RaceRun::Entrant> field;
  for (const records::VehicleConfig* kind : drawn) field.push_back(Entrant(*kind, levels));
  return field;
}

vehicle_sim::QVC_Main& Paddock::Car(engine::World& world, const std::string& name) {
  const auto file = resources_.Load<Template>(PrefabPathConst::OfVehicle(name));
  const auto& rows = tables_.Of<records::VehicleConfig>().List();
  const auto kind = std::ranges::find(rows, name, &records::VehicleConfig::prefabname);
  if (!file || kind == rows.end()) throw std::runtime_error("There is no car " + name + ".");
  auto& car = *world.Copy(file->Root()).Get<vehicle_sim::QVC_Main>();
  if (const auto* row = tables_.Of<records::VehiclePerformanceConfig>().GetConfigByID(kind->id()))
    car.ApplyRaceValues(gameplay::VehicleValues(*row, gameplay::StockParts(tables_, kind->id())));
  return car;
}

std::function<void(engine::World&)> Paddock::Track(const std::string& name) {
  const auto map = resources_.Load<Template>(PrefabPathConst::OfLevelMap(name));
  if (!map) throw std::runtime_error("There is no track " + name + ".");
  return [map](engine::World& world) { world.Copy(map->Root()); };
}

}  // namespace tests
