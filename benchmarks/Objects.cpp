#include <benchmark/benchmark.h>

#include "engine/objects/World.hpp"

namespace {

using namespace engine;  // NOLINT

class Idle : public Component {
 public:
  FIELDS(Idle)
  FIELD(float, value, 1);
};

class Busy : public Component {
 public:
  FIELDS(Busy)
  float sum = 0;
  void Frame() override { sum += GetWorld().Delta(); }
};

/// 1,000 objects of two components each.
void CreateAndDestroy(benchmark::State& state) {
  ComponentTypes types;
  types.Add<Idle, Busy>();
  World world(types);
  for (auto _ : state) {
    for (int i = 0; i < 1000; ++i) {
      Object& object = world.Create("Object");
      object.Add<Idle>();
      object.Add<Busy>();
    }
    while (!world.Roots().empty()) world.Destroy(*world.Roots().back());
    world.Frame(0.02f);
  }
}
BENCHMARK(CreateAndDestroy)->Name("objects/create and destroy 1000");

void CopyTree(benchmark::State& state) {
  ComponentTypes types;
  types.Add<Idle, Busy>();
  World world(types);
  Object original;
  for (int i = 0; i < 60; ++i) original.AddChild("Part").Add<Idle>();
  for (auto _ : state) {
    world.Destroy(world.Copy(original), true);
    world.Frame(0);
  }
}
BENCHMARK(CopyTree)->Name("objects/copy a tree of 60");

}  // namespace
