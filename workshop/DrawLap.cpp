#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "engine/math/Numbers.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "workshop/Commands.hpp"
#include "workshop/SceneStage.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

const char* const kTrackPaints[] = {"C8102E", "F2A900", "1B4FA0", "E8EAED", "0E6B3A", "23262B", "F05A1A", "5B2B8A"};

/// A track with cars on it, and where they are.
class LapScene {
 public:
  LapScene(SceneStage& stage, const std::string& track, int cars) : stage_(stage) {
    const bool isTown = track.find("Ocean") != std::string::npos;
    const auto scene = stage.resources.Load<Template>(isTown ? "Scenes/OceanCityScene" : "Scenes/GreenLandsScene");
    const auto map = stage.resources.Load<Template>("Prefabs/GameSystem/LevelMap/" + track);
    if (!scene || !map) return;
    stage.world.Copy(scene->Root());
    path_ = &stage.world.Copy(map->Root())
                 .Find<vehicle_sim::QVAI_WaypointManager>(Search::Children)
                 ->qvaiWaypointInstances.at(0);
    const std::vector<std::string> names = CarNames(stage.resources);
    for (size_t i = 0; i < static_cast<size_t>(cars) && !names.empty(); ++i)
      cars_.push_back(stage.AddCar(names[(i * 3 + 4) % names.size()], i > 0 && cars > 3, kTrackPaints[i % 8]));
  }

  bool IsThere() const { return path_; }
  float Length() const { return static_cast<float>(path_->qvaiWaypointSpeed.size()) * path_->kSpacing; }

  /// Metres along the lap; `aside` to the right of the racing line.
  Pose At(float along, float aside, float up) const {
    const auto& points = path_->qvaiWaypointNavigator;
    const float place = Repeat(along / path_->kSpacing, static_cast<float>(points.size()));
    const auto first = static_cast<size_t>(place);
    const auto &a = points[first].valuesList[0], &b = points[(first + 1) % points.size()].valuesList[0];
    const float t = place - static_cast<float>(first);
    const Quat turn = Slerp(a.originalRotation, b.originalRotation, t);
    return {Lerp(a.originalPostion, b.originalPostion, t) + turn * Vec3{aside, up, 0}, turn, Vec3::kOne};
  }

  void Show(float along, const std::string& view) {
    for (size_t i = 0; i < cars_.size(); ++i) {
      const Pose pose = At(along + static_cast<float>(i) * (view == "front" ? -9 : 9),
                           i == 0  ? 0
                           : i % 2 ? 1.8f
                                   : -1.8f,
                           0);
      cars_[i]->SetPositionAndRotation(pose.position, pose.rotation);
    }
    if (!cars_.empty()) cars_[0]->SetActive(view != "seat");
    stage_.camera.fieldOfView = 55;
    if (view == "plan")
      LookDown();
    else if (view == "above")
      stage_.LookFrom(At(along, 0, 0).position + Vec3{0, 160, -120}, At(along, 0, 0).position);
    else if (view == "seat")
      stage_.LookFrom(At(along, -0.3f, 1.15f).position, At(along + 20, -0.2f, 0.9f).position);
    else if (view == "poster")
      LookUpAtTheLeaders(along);
    else if (view == "front")
      stage_.LookFrom(At(along + 8.5f, -2.6f, 1.1f).position, At(along - 14, 1.5f, 2).position);
    else
      stage_.LookFrom(At(along - 6.5f, 0, 2.3f).position, At(along + 10, 0, 0.9f).position);
  }

 private:
  /// The picture behind the start screen: low, long and close, with room for the name at the upper left.
  void LookUpAtTheLeaders(float along) {
    for (size_t i = 1; i < cars_.size(); ++i) {
      const auto place = static_cast<float>(i);
      const Pose pose = At(along - 5.5f * place, i % 2 ? -0.2f : 2.2f, 0);
      cars_[i]->SetPositionAndRotation(pose.position, pose.rotation);
    }
    stage_.camera.fieldOfView = 30;
    stage_.LookFrom(At(along + 8.6f, 4.2f, 0.8f).position, At(along - 2.4f, 1.1f, 1.15f).position);
  }

  /// The whole lap from above.
  void LookDown() {
    Mesh::Bounds bounds{path_->qvaiWaypointSpeed[0].transform.position, path_->qvaiWaypointSpeed[0].transform.position};
    for (const auto& point : path_->qvaiWaypointSpeed) bounds.Include(point.transform.position);
    const float aspect = static_cast<float>(stage_.display->Width()) / static_cast<float>(stage_.display->Height());
    stage_.camera.orthographic = true;
    stage_.camera.size = std::max(bounds.Size().x / aspect, bounds.Size().z) * 0.56f;
    stage_.camera.GetObject().SetPositionAndRotation(bounds.Centre() + Vec3{0, 900, 0}, Quat::Euler(90, 0, 0));
  }

  SceneStage& stage_;
  const vehicle_sim::QVAI_WaypointInstance* path_ = nullptr;
  std::vector<Object*> cars_;
};

}  // namespace

/// Draws a track as one sees it from behind a car, from its seat, or from above; several places beside each other.
int DrawLap(Words words) {
  const std::string track = words.empty() ? "LevelMap_GreenLands" : words[0];
  std::string out = "lap.png", view = "chase";
  std::vector<float> places;
  int width = 640, height = 360, samples = 4, columns = 4, every = 200, cars = 8, frames = 1;
  for (size_t i = 1; i + 1 < words.size(); i += 2) {
    const std::string &word = words[i], &value = words[i + 1];
    if (word == "--out") out = value;
    if (word == "--view") view = value;
    if (word == "--columns") columns = std::atoi(value.c_str());
    if (word == "--every") every = std::max(1, std::atoi(value.c_str()));
    if (word == "--samples") samples = std::atoi(value.c_str());
    if (word == "--cars") cars = std::atoi(value.c_str());
    if (word == "--frames") frames = std::max(1, std::atoi(value.c_str()));
    if (word == "--size") std::sscanf(value.c_str(), "%dx%d", &width, &height);
    if (word == "--at")
      for (size_t at = 0; at != std::string::npos; at = value.find(',', at + 1))
        places.push_back(std::strtof(value.c_str() + at + (at ? 1 : 0), nullptr));
  }
  if (view == "plan") places = {0};
  SceneStage stage(width, height, {1024, samples});
  LapScene scene(stage, track, cars);
  if (!scene.IsThere()) return 1;
  for (float along = 0; places.empty() || (along > 0 && along < scene.Length()); along += static_cast<float>(every))
    places.push_back(along);

  std::vector<Asset<Picture>> pictures;
  std::vector<double> times;
  for (const float place : places) {
    for (int frame = 0; frame < frames; ++frame) {
      scene.Show(place + static_cast<float>(frame), view);
      const auto begun = std::chrono::steady_clock::now();
      stage.display->Show();
      stage.world.Frame(1.0f / 60);
      stage.display->Capture();
      times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count());
    }
    pictures.push_back(stage.display->Capture());
  }
  WriteSheet(out, pictures, columns);
  std::sort(times.begin(), times.end());
  const Renderer::Figures& figures = stage.renderer.LastFrame();
  std::printf("%s: median frame %.1f ms, last one %d meshes, %d triangles\n", out.c_str(), times[times.size() / 2],
              figures.meshes, figures.triangles);
  return 0;
}

}  // namespace workshop
