#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "engine/objects/Templates.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "workshop/Circuit.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

const char* const kPaints[] = {"C8102E", "F2A900", "1B4FA0", "E8EAED", "0E6B3A", "23262B", "F05A1A", "5B2B8A"};

}  // namespace

int DrawCircuit(Words words) {
  std::string out = "scene.png", view = "0";
  int frames = 1, width = 1280, height = 720, samples = 4;
  for (size_t i = 0; i + 1 < words.size(); i += 2) {
    if (words[i] == "--out") out = words[i + 1];
    if (words[i] == "--view") view = words[i + 1];
    if (words[i] == "--frames") frames = std::atoi(words[i + 1].c_str());
    if (words[i] == "--samples") samples = std::atoi(words[i + 1].c_str());
    if (words[i] == "--size") std::sscanf(words[i + 1].c_str(), "%dx%d", &width, &height);
  }
  const auto display = Display::Headless(width, height);
  ComponentTypes types;
  Renderer::Teach(types);
  Resources resources("content");
  Renderer::Teach(resources);
  World world(types);
  Renderer& renderer = world.AddSystem<Renderer>(*display);
  renderer.SetQuality({1024, samples});

  const Circuit circuit(world.Create("Circuit"));
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator("content/cars"))
    if (entry.is_directory()) names.push_back(entry.path().filename().string());
  std::sort(names.begin(), names.end());
  std::vector<Object*> cars;
  for (size_t i = 0; i < 8 && !names.empty(); ++i) {
    Object& car = world.Create("Car " + std::to_string(i));
    Model& model = car.Add<Model>();
    const std::string& name = names[i % names.size()];
    model.file = resources.Load<ModelFile>("cars/" + name + "/" + name + (i ? "_light" : ""));
    model.Build();
    for (MeshView* part : car.FindAll<MeshView>(Search::Children))
      for (size_t m = 0; m < part->materials.size(); ++m)
        if (part->materials[m]->name == "paint") part->OwnMaterial(m).color = *Color::FromHex(kPaints[i]);
    cars.push_back(&car);
  }
  Object& eye = world.Create("Camera");
  eye.Add<Camera>().fieldOfView = 50;

  std::vector<double> times;
  for (int frame = 0; frame < frames; ++frame) {
    const float time = static_cast<float>(frame) / 60;
    for (size_t i = 0; i < cars.size(); ++i) {
      const Pose pose = circuit.At(130 + time * 40 + static_cast<float>(i) * 6.5f, (i % 2 ? 2.1f : -2.0f));
      cars[i]->SetPositionAndRotation(pose.position, pose.rotation);
    }
    const auto at = [&](float along, float aside, float up) {
      return circuit.At(130 + time * 40 + along, aside).position + Vec3{0, up, 0};
    };
    if (view == "1") {
      eye.SetPosition(at(4.6f, -4.6f, 1.1f));
      eye.LookAt(at(0.2f, -1.7f, 0.55f));
    } else if (view == "2") {
      eye.SetPosition(at(-4.5f, 1.2f, 1.5f));
      eye.LookAt(at(0.2f, -1.8f, 0.5f));
    } else {
      eye.SetPosition(at(-6.5f, -1.4f, 2.2f));
      eye.LookAt(at(10, -0.6f, 0.4f));
    }
    const auto begun = std::chrono::steady_clock::now();
    world.Frame(1.0f / 60);
    if (frame + 1 < frames) display->Show();
    if (frames > 1) display->Screen().Bind();
    times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begun).count());
  }
  WriteFile(out, display->Capture()->ToPng());
  std::sort(times.begin(), times.end());
  std::printf("%s: median frame %.1f ms, %d meshes, %d triangles\n", out.c_str(), times[times.size() / 2],
              renderer.LastFrame().meshes, renderer.LastFrame().triangles);
  return 0;
}

}  // namespace workshop
