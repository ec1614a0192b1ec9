/*
 * Puts the demo's tyre types on a car at the proving ground and writes their graphs as PNG files.
 * The types come from a prefab, through resources that live only while they are read. Each type is
 * then selected on the car before its graphs are drawn, because the product graphs read the car as
 * well as the type. The friction curves of the two axles follow at the end.
 */
#include <cstdio>

#include "engine/storage/Files.hpp"
#include "gameplay/developer/vehicle_kit/KitDemos.hpp"
#include "gameplay/developer/vehicle_kit/TyreGraphs.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

// The list is returned by value, so it outlasts the resources and the prefab it was read from.
// Throws if the prefab can't be loaded.
std::vector<vehicle_sim::QVC_TireType> DemoTireTypes() {
  engine::ComponentTypes types;
  types.Add<gameplay::DemoEquipment>();
  engine::Resources resources(engine::PackagedFolder());
  const engine::Templates templates(types, resources);
  const auto prefab = resources.Load<engine::Template>("Prefabs/VehicleKit/DemoEquipment");
  if (!prefab) throw std::runtime_error("The demo's tyre types can't be loaded");
  return prefab->Root().Get<gameplay::DemoEquipment>()->tireTypes;
}

}  // namespace

/// Writes the grip graphs of each tyre type, and the four friction curves of a car.
int DrawGraphs(Words words) {
  std::string name = "Lowen_Finch";
  std::string out = "graphs";
  CommandLine line("./lab graphs");
  line.AddArgument("CAR", "its prefab name; default: " + name, CommandLine::Text(name));
  line.Add({"--out", "DIR", "the folder for the pictures", CommandLine::Text(out)});
  line.ParseOrExit(words);

  tests::Paddock paddock;
  const auto makeCar = [&](engine::World& world) -> vehicle_sim::QVC_Main& { return paddock.Car(world, name); };
  vehicle_sim::ProvingGround ground(paddock.Resources(), makeCar, paddock.Types());
  vehicle_sim::QVC_Main& car = ground.Car();
  car.qvcVS.tireTypes = DemoTireTypes();
  car.qvcVS.tireSystem = true;

  std::filesystem::create_directories(out);
  bool isWritten = true;
  // A failed write doesn't stop the rest: &= keeps the failure until the end, where it makes the
  // exit code 1.
  const auto write = [&](const std::string& title, const gameplay::QVC_InspectorGraphic& graph) {
    const std::string file = out + "/" + title + ".png";
    isWritten &= engine::WriteFile(file, graph.GetPicture()->ToPng());
    std::printf("%s\n", file.c_str());
  };
  const gameplay::TyreGraphs graphs(paddock.Resources());
  int index = 0;
  for (const vehicle_sim::QVC_TireType& type : car.qvcVS.tireTypes) {
    // The index counts along with the loop, so the car wears the very type that is being drawn.
    // Both calls must come before graphs.Product, which is given the car.
    car.SelectTires(index++);
    car.UpdateTires();
    write(type.name + "_temperature", graphs.Temperature(type));
    write(type.name + "_pressure", graphs.Pressure(type));
    for (size_t wheel = 0; wheel < car.qvc_wheels.size(); ++wheel)
      write(type.name + "_product_" + car.qvc_wheels[wheel]->GetObject().name, graphs.Product(type, car, wheel));
  }
  for (const auto position : {vehicle_sim::AxlePosition::Front, vehicle_sim::AxlePosition::Rear}) {
    const vehicle_sim::AxleSettings axle = car.qvcVS.Axle(position);
    const std::string graph = position == vehicle_sim::AxlePosition::Front ? "friction_front" : "friction_rear";
    write(graph + "_forward", graphs.Friction(axle.forwardFriction));
    write(graph + "_sideways", graphs.Friction(axle.sidewaysFriction));
  }
  return isWritten ? 0 : 1;
}

}  // namespace workshop
