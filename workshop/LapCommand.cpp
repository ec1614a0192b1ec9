/*
 * Renders pictures of one track with a line of cars, and measures how long the frames take. The
 * words are parsed first, then a headless world is filled with the scene, the map, the cars and a
 * camera. For each place along the lap, the cars and the camera are set anew for every frame, and
 * the last frame is captured. All poses come from one function that turns metres along the
 * waypoint path into a position and a rotation. The captures end up on one sheet, and the sorted
 * timings give the medians that are printed.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>

#include "engine/host/Host.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "vehicle_sim/paths/PathTypes.hpp"
#include "vehicle_sim/paths/QVAI_WaypointManager.hpp"
#include "workshop/Commands.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

// Indexed with i % 8 below, so the modulus has to change together with the number of colours. The
// ninth car has the first car's colour again.
const char* const kLapPaints[] = {"C8102E", "F2A900", "1B4FA0", "E8EAED", "0E6B3A", "23262B", "F05A1A", "5B2B8A"};

}  // namespace

/// Draws a track with cars on it as one sees it from behind the last of them, from its seat, or from above.
int DrawLap(Words words) {
  std::string out = "lap.png", view = "chase", scene;
  std::vector<float> places;
  int width = 640, height = 360, samples = 4, columns = 4, every = 200, cars = 8, frames = 1;
  const std::string name = words.empty() ? "LevelMap_GreenLands" : words[0];
  // Word 0 is the track, so the pairs of option and value begin at 1. A last word without a value
  // is ignored, and so is a pair with an unknown option. A repeated option overwrites the earlier
  // value, except --at, which adds its places. For example, "--at 0,250,900" gives 0, 250 and 900:
  // after the first number, each is read from just behind its comma.
  for (size_t i = 1; i + 1 < words.size(); i += 2) {
    const std::string &word = words[i], &value = words[i + 1];
    if (word == "--out") out = value;
    if (word == "--view") view = value;
    if (word == "--scene") scene = value;
    if (word == "--columns") columns = std::atoi(value.c_str());
    if (word == "--every") every = std::atoi(value.c_str());
    if (word == "--samples") samples = std::atoi(value.c_str());
    if (word == "--cars") cars = std::atoi(value.c_str());
    if (word == "--frames") frames = std::atoi(value.c_str());
    if (word == "--size") std::sscanf(value.c_str(), "%dx%d", &width, &height);
    if (word == "--at")
      for (size_t at = 0; at != std::string::npos; at = value.find(',', at + 1))
        places.push_back(std::strtof(value.c_str() + at + (at ? 1 : 0), nullptr));
  }
  const auto display = Display::Headless(width, height);
  ComponentTypes types;
  Host::AddTypes(types);
  vehicle_sim::AddPathTypes(types);
  Resources resources(PackagedFolder());
  Renderer::Teach(resources);
  Physics::Teach(resources);
  const Templates templates(types, resources);
  World world(types);
  Renderer& renderer = world.AddSystem<Renderer>(*display);
  renderer.SetQuality({1024, samples});

  // Without --scene, the track's name decides: one that contains "Ocean" gets the ocean city, any
  // other the green lands.
  if (scene.empty()) scene = name.find("Ocean") == std::string::npos ? "GreenLandsScene" : "OceanCityScene";
  const auto surroundings = resources.Load<Template>("Scenes/" + scene);
  const auto map = resources.Load<Template>("Prefabs/GameSystem/LevelMap/" + name);
  if (!surroundings || !map) return 1;
  world.EnterScene(surroundings->Root());
  const auto* manager = world.Copy(map->Root()).Find<vehicle_sim::QVAI_WaypointManager>(Search::Children);
  // A reference into the copied map, used by every pose below, so that copy has to stay in the
  // world until the last frame.
  const vehicle_sim::QVAI_WaypointInstance& path = manager->qvaiWaypointInstances.at(0);
  const auto count = static_cast<float>(path.qvaiWaypointNavigator.size());
  // The path's points count as 5 m apart. 12 m gives place 2.4, which is 40% of the way from point
  // 2 to point 3; the last point blends into the first, which closes the lap. The offset is
  // rotated with the track, so aside stays sideways in a bend.
  const auto at = [&](float metres, float aside, float up) {
    const float place = Repeat(metres / 5, count);
    const auto first = static_cast<size_t>(place);
    const auto& a = path.qvaiWaypointNavigator[first].valuesList[0];
    const auto& b = path.qvaiWaypointNavigator[(first + 1) % path.qvaiWaypointNavigator.size()].valuesList[0];
    const float t = place - static_cast<float>(first);
    const Quat turn = Slerp(a.originalRotation, b.originalRotation, t);
    return Pose{Lerp(a.originalPostion, b.originalPostion, t) + turn * Vec3{aside, up, 0}, turn, Vec3::kOne};
  };

  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator("content/cars"))
    if (entry.is_directory()) names.push_back(entry.path().filename().string());
  // The order of a directory listing is unspecified. Sorting makes the same cars appear in the
  // same order on each run.
  std::sort(names.begin(), names.end());
  std::vector<Object*> field;
  for (size_t i = 0; i < static_cast<size_t>(cars); ++i) {
    Object& car = world.Create("Car");
    Model& model = car.Add<Model>();
    // Steps through the sorted names by three, starting at the fifth: with 10 names the cars are
    // 4, 7, 0, 3 and so on. Only the first car gets the full model, the others the "_light" one.
    const std::string& kind = names[(i * 3 + 4) % names.size()];
    model.file = resources.Load<ModelFile>("Cars/" + kind + "/" + kind + (i ? "_light" : ""));
    model.Build();
    for (MeshView* part : car.FindAll<MeshView>(Search::Children))
      for (size_t m = 0; m < part->materials.size(); ++m)
        if (part->materials[m]->name == "paint") part->OwnMaterial(m).color = *Color::FromHex(kLapPaints[i % 8]);
    field.push_back(&car);
  }
  Object& eye = world.Create("Camera");
  eye.tag = "MainCamera";
  Camera& camera = eye.Add<Camera>();
  camera.fieldOfView = 55;
  camera.depth = 10;

  // Without --at, the lap is sampled from its start. With 500 points it is 2500 m long, and the
  // default step of 200 m gives 13 places, from 0 to 2400.
  if (places.empty())
    for (int metres = 0; metres < static_cast<int>(count) * 5; metres += every)
      places.push_back(static_cast<float>(metres));
  std::vector<Asset<Picture>> pictures;
  std::vector<double> times, work;
  for (const float place : places)
    for (int frame = 0; frame < frames; ++frame) {
      // Each frame moves everything on by 1 m. At 60 frames a second that is 60 m/s, or 216 km/h.
      const float here = place + static_cast<float>(frame);
      for (size_t i = 0; i < field.size(); ++i) {
        // The first car is on the line at this place. The others are ahead of it, 9 m apart, the
        // odd ones 1.8 m to one side and the even ones 1.8 m to the other.
        const Pose pose = at(here + static_cast<float>(i) * 9, i ? (i % 2 ? 1.8f : -1.8f) : 0, 0);
        field[i]->SetPositionAndRotation(pose.position, pose.rotation);
      }
      const bool fromSeat = view == "seat";
      // From the seat, the camera is inside the first car, whose model would block the view.
      if (!field.empty()) field[0]->SetActive(!fromSeat);
      if (view == "plan") {
        Vec3 low = path.qvaiWaypointSpeed[0].transform.position, high = low;
        for (const auto& point : path.qvaiWaypointSpeed) {
          const Vec3& on = point.transform.position;
          low = {std::min(low.x, on.x), 0, std::min(low.z, on.z)};
          high = {std::max(high.x, on.x), 0, std::max(high.z, on.z)};
        }
        const float aspect = static_cast<float>(width) / static_cast<float>(height);
        camera.orthographic = true;
        // Dividing by the aspect turns the width into the height that it needs, and the larger
        // need wins. A track of 1600 by 600 m in a 640 by 360 picture needs 900 against 600, so
        // the size is 504.
        camera.size = std::max((high.x - low.x) / aspect, high.z - low.z) * 0.56f;
        eye.SetPosition((low + high) / 2 + Vec3{0, 900, 0});
        eye.SetRotation(Quat::Euler(90, 0, 0));
      } else if (view == "above") {
        const Pose pose = at(here, 0, 0);
        // This offset is along the world's axes, so unlike the other views from a place, it
        // doesn't turn with the track.
        eye.SetPosition(pose.position + Vec3{0, 160, -120});
        eye.LookAt(pose.position);
      } else {
        eye.SetPosition(fromSeat ? at(here, -0.3f, 1.15f).position : at(here - 6.5f, 0, 2.3f).position);
        eye.LookAt(fromSeat ? at(here + 20, -0.2f, 0.9f).position : at(here + 10, 0, 0.9f).position);
      }
      const auto begun = std::chrono::steady_clock::now();
      const std::clock_t workBegun = std::clock();
      world.Frame(1.0f / 60);
      // Only the last frame of a place gets into the sheet; those before it count for the timings
      // alone. Capture and Show are both inside the measured span.
      if (frame + 1 == frames)
        pictures.push_back(display->Capture());
      else
        display->Show();
      work.push_back(static_cast<double>(std::clock() - workBegun) * 1e3 / CLOCKS_PER_SEC);
      times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count());
    }
  WriteSheet(out, pictures, columns);
  std::sort(times.begin(), times.end());
  std::sort(work.begin(), work.end());
  // The medians are the middle entries of the sorted lists; with an even number, the upper of the
  // two, such as the sixth of ten.
  std::printf("%s: median frame %.1f ms (%.0f over all cores), last one %d meshes, %d triangles\n", out.c_str(),
              times[times.size() / 2], work[work.size() / 2], renderer.LastFrame().meshes,
              renderer.LastFrame().triangles);
  return 0;
}

}  // namespace workshop
