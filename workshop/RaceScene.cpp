/*
 * Places a short field of cars on the test circuit and points the camera at it, for pictures of a
 * race. The constructor adds the cars to the stage and gives the first one two skid marks with
 * smoke. Show then works out each pose from the time alone, so a car's place doesn't depend on
 * earlier calls.
 */
#include "workshop/RaceScene.hpp"

#include "engine/render/Particles.hpp"
#include "engine/render/Trail.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

/// Smoke and a black line behind a wheel.
void AddSkid(Object& car, const Vec3& place) {
  Object& wheel = car.AddChild("Skid");
  wheel.SetLocalPosition(place);
  wheel.SetLocalRotation(Quat::Look(Vec3::kUp, Vec3::kForward));
  Trail& trail = wheel.Add<Trail>();
  trail.width = 0.36f;
  trail.gradient.colorKeys.emplace_back().color = {0.04f, 0.04f, 0.04f, 1};
  trail.gradient.alphaKeys.emplace_back().alpha = 0.75f;
  Particles& smoke = wheel.Add<Particles>();
  smoke.rate = 80;
  smoke.startSpeed = {0.3f, 1.2f};
  smoke.spread = 60;
  smoke.startSize = {0.35f, 0.6f};
  smoke.growth = 4;
  smoke.inherit = 0.7f;
  smoke.drag = 1.4f;
  smoke.gravity = -0.5f;
  smoke.startColor = {0.93f, 0.93f, 0.95f, 0.6f};
  // The alpha falls from 0.6 to 0, so the smoke fades out instead of vanishing at once.
  smoke.endColor = {0.97f, 0.97f, 1, 0};
}

}  // namespace

RaceScene::RaceScene(SceneStage& stage) : stage_(stage), circuit_(stage.world.Create("Circuit")) {
  static constexpr const char* kPaints[] = {"C40D12", "F2A900", "1B4FA0", "E8EAED",
                                            "0E6B3A", "23262B", "F05A1A", "5B2B8A"};
  const std::vector<std::string> names = CarNames(stage.resources);
  // Fewer models than paints are reused in turn: three names give 0, 1, 2, 0, 1, 2, 0, 1. The
  // check for an empty list also prevents a remainder by zero.
  for (size_t i = 0; i < std::size(kPaints) && !names.empty(); ++i)
    if (Object* car = stage.AddCar(names[i % names.size()], i > 0, kPaints[i])) cars_.push_back(car);
  if (cars_.empty()) return;
  for (const float side : {-0.86f, 0.86f}) AddSkid(*cars_[0], {side, 0.02f, -1.4f});
}

void RaceScene::Show(float seconds, View view) {
  // The distance of car 0, at 40 m/s: 210 m after 2 s. The others are placed ahead of it, so it is
  // the last in the row.
  const float leader = 130 + seconds * 40;  // m
  for (size_t i = 0; i < cars_.size(); ++i) {
    // The cars stand 6.5 m apart and alternate between the two sides, which puts car 7 at 45.5 m
    // ahead of car 0.
    const Pose pose = circuit_.At(leader + static_cast<float>(i) * 6.5f, i % 2 ? 2.1f : -2.0f);
    cars_[i]->SetPositionAndRotation(pose.position, pose.rotation);
  }
  // Measured from car 0 along the circuit, so the camera follows the bends with the cars.
  const auto at = [&](float along, float aside, float up) {
    return circuit_.At(leader + along, aside).position + Vec3{0, up, 0};
  };
  stage_.camera.fieldOfView = 50;
  if (view == View::Behind) stage_.LookFrom(at(-6.5f, -1.4f, 2.2f), at(10, -0.6f, 0.4f));
  if (view == View::Front) stage_.LookFrom(at(4.6f, -4.6f, 1.1f), at(0.2f, -1.7f, 0.55f));
  if (view == View::Side) stage_.LookFrom(at(-4.5f, 1.2f, 1.5f), at(0.2f, -1.8f, 0.5f));
}

}  // namespace workshop
