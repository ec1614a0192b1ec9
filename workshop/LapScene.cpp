/*
 * Sets up a track with its environment and cars on a given stage, and renders it from a chosen
 * view at any distance along the lap. The constructor copies the scene and the map into the
 * stage's world and keeps a pointer to the map's first waypoint path. Draw then places the cars
 * and the camera, both through PoseAt, and runs one frame. The stage is held by reference and the
 * path is inside its world, so the stage has to outlive the scene.
 */
#include "workshop/LapScene.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/storage/Files.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "records/Enumerations.hpp"
#include "tables/CompileTables.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "vehicle_view/race/NightLights.hpp"

namespace workshop {

using namespace engine;  // NOLINT
using framework::PrefabPathConst;

namespace {

constexpr std::array kFieldPaints{"C8102E", "F2A900", "1B4FA0", "E8EAED", "0E6B3A", "23262B", "F05A1A", "5B2B8A"};

}  // namespace

// Keeps only those rows of the level table whose map prefab exists as a YAML file in the packaged
// folder. The row's scene number becomes the name under which the constructor loads the scene.
std::vector<TrackEntry> BuiltTracks() {
  tables::Faults faults;
  const tables::TableSet all = CompileTables(tables::FilesIn("content/tables"), faults).tables;
  std::vector<TrackEntry> built;
  for (const records::LevelMapConfig& row : all.Of<records::LevelMapConfig>().List())
    if (std::filesystem::exists(PackagedFolder() / (PrefabPathConst::OfLevelMap(row.prefabname()) + ".yaml")))
      built.push_back({row.prefabname(), std::string(NameOf(static_cast<records::SceneID>(row.sceneid())))});
  return built;
}

LapScene::LapScene(SceneStage& stage, const TrackEntry& track, int cars) : stage_(stage) {
  const auto copy = [&](const std::string& path) -> Object& {
    const auto loaded = stage.resources.Load<Template>(path);
    if (!loaded) throw std::runtime_error(path + " can't be loaded");
    return stage.world.Copy(loaded->Root());
  };
  copy("Scenes/" + track.scene);
  Object& map = copy(PrefabPathConst::OfLevelMap(track.track));
  path_ = &map.Find<vehicle_sim::QVAI_WaypointManager>(Search::Children)->qvaiWaypointInstances.at(0);
  const std::vector<std::string> names = CarNames(stage.resources);
  // With four cars, the first keeps its full model and the other three are light.
  const bool useLod = cars > 3;  // up to three cars keep their full-detail models
  for (size_t i = 0; i < static_cast<size_t>(cars); ++i)
    cars_.push_back(
        stage.AddCar(names.at((i * 3 + 4) % names.size()), i > 0 && useLod, kFieldPaints[i % kFieldPaints.size()]));
  // The world is searched after the scene and the map are in it, since either may bring the
  // lights. Where there are none, the cars are left as they are.
  if (auto* night = stage.world.Find<vehicle_view::NightLights>())
    for (Object* car : cars_) night->Add(*car);
  stage.camera.far = 3000;
  // Takes the layer of the "Small map" object out of the camera's mask. If it were layer 5, bit 32
  // would be cleared.
  stage.camera.layers &= ~(1u << map.Find("Small map")->layer);
}

// Counts the points of qvaiWaypointSpeed, while PoseAt wraps over qvaiWaypointNavigator. A lap
// ends where PoseAt starts again as long as both lists have the same number of points.
float LapScene::Length() const {
  return static_cast<float>(path_->qvaiWaypointSpeed.size()) * path_->kSpacing;
}

// Turns the distance into a fractional index and blends the two points around it; index 2.4 is 40%
// of the way from point 2 to point 3. The modulo lets the last point blend into the first.
Pose LapScene::PoseAt(float distance, float lateralOffset, float up) const {
  const auto& points = path_->qvaiWaypointNavigator;
  const float index = Repeat(distance / path_->kSpacing, static_cast<float>(points.size()));
  const auto first = static_cast<size_t>(index);
  const auto& a = points[first % points.size()].valuesList[0];
  const auto& b = points[(first + 1) % points.size()].valuesList[0];
  const float t = index - static_cast<float>(first);
  const Quat rotation = Slerp(a.originalRotation, b.originalRotation, t);
  return {Lerp(a.originalPostion, b.originalPostion, t) + rotation * Vec3{lateralOffset, up, 0}, rotation, Vec3::kOne};
}

// The first car marks the distance itself. In the poster and menu views the others line up behind
// it: car 2 is 11 m back and 2.2 m to the right. In the front view it is 18 m back, and in the
// remaining views 18 m ahead.
Pose LapScene::PoseOf(size_t car, float distance, View view) const {
  if (car == 0) return PoseAt(distance, 0, 0);
  const auto order = static_cast<float>(car);
  if (view == View::Poster || view == View::Menu) return PoseAt(distance - 5.5f * order, car % 2 ? -0.2f : 2.2f, 0);
  const float gap = view == View::Front ? -9 : 9;  // m: the others are where the camera looks
  return PoseAt(distance + gap * order, car % 2 ? 1.8f : -1.8f, 0);
}

void LapScene::Draw(float distance, View view) {
  for (size_t i = 0; i < cars_.size(); ++i) {
    const Pose pose = PoseOf(i, distance, view);
    cars_[i]->SetPositionAndRotation(pose.position, pose.rotation);
  }
  // Set on every call and not only for the seat, so that the first car comes back when the next
  // view is another one.
  if (!cars_.empty()) cars_[0]->SetActive(view != View::Seat);
  PlaceCamera(distance, view);
  // Show comes before the new frame is rendered, so that frame is still there for the caller to
  // Capture after Draw.
  stage_.display->Show();
  stage_.world.Frame(1.0f / 60);
}

void LapScene::PlaceCamera(float distance, View view) {
  const auto at = [&](float ahead, float lateralOffset, float up) {
    return PoseAt(distance + ahead, lateralOffset, up).position;
  };
  stage_.camera.fieldOfView = view == View::Poster || view == View::Menu ? 30 : 55;
  // The first figure of each point is metres ahead of the first car. At 100 m the chase camera is
  // at 93.5 m and looks at 110 m.
  switch (view) {
    case View::Chase: return stage_.LookFrom(at(-6.5f, 0, 2.3f), at(10, 0, 0.9f));
    case View::Seat: return stage_.LookFrom(at(0, -0.3f, 1.15f), at(20, -0.2f, 0.9f));
    case View::Front: return stage_.LookFrom(at(8.5f, -2.6f, 1.1f), at(-14, 1.5f, 2));
    case View::Poster: return stage_.LookFrom(at(8.6f, 4.2f, 0.8f), at(-2.4f, 1.1f, 1.15f));
    case View::Menu: return stage_.LookFrom(at(7.0f, 5.2f, 1.5f), at(0.5f, -0.25f, -0.3f));
    case View::Above: return stage_.LookFrom(at(0, 0, 0) + Vec3{0, 160, -120}, at(0, 0, 0));
    case View::Plan: return PlaceTopDownCamera();
  }
}

void LapScene::PlaceTopDownCamera() {
  Box bounds;
  for (const auto& point : path_->qvaiWaypointSpeed) bounds.Include(point.transform.position);
  const float aspect = static_cast<float>(stage_.display->Width()) / static_cast<float>(stage_.display->Height());
  stage_.camera.orthographic = true;
  // The extent that needs more height decides. 800 by 1000 m in a 16:9 picture needs 450 against
  // 1000, so the size is 560.
  stage_.camera.size = std::max(bounds.Size().x / aspect, bounds.Size().z) * 0.56f;
  stage_.camera.GetObject().SetPositionAndRotation(bounds.Centre() + Vec3{0, 900, 0}, Quat::Euler(90, 0, 0));
}

}  // namespace workshop
