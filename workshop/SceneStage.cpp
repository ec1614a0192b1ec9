/*
 * Sets up a world with a renderer and camera but no window, in which tools place cars and take
 * pictures. The constructor registers component types and asset loaders, so it has done all the
 * wiring before the first AddCar. AddCar then loads a model by its folder name and dresses it with
 * paint, shadow and plate; LookFrom aims the one camera. CarNames lists the folders from which
 * AddCar's names come.
 */
#include "workshop/SceneStage.hpp"

#include <algorithm>
#include <filesystem>

#include "engine/core/Value.hpp"
#include "engine/host/Host.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "gameplay/developer/capture_tools/CaptureTools.hpp"
#include "gameplay/race/track_objects/AudioReverbAreaObject.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_view/Types.hpp"
#include "vehicle_view/effects/ContactShadow.hpp"

namespace workshop {

using namespace engine;  // NOLINT

namespace {

// Returns the types by value; the stage keeps them as a member, and both its templates and its
// world are constructed from that member.
ComponentTypes MakeTypes() {
  ComponentTypes types;
  Host::AddTypes(types);
  vehicle_sim::AddVehicleTypes(types);
  vehicle_view::AddViewTypes(types);
  types.Add<gameplay::AudioReverbAreaObject>();
  types.Add<gameplay::CaptureMapToPng, gameplay::CapturePosterTopng, gameplay::CaptureRendererTextureToPng,
            gameplay::CaptureScreenForCopyright, gameplay::CaptureScreenToJpeg>();
  return types;
}

}  // namespace

// Members are initialised in the order of their declaration in the header, and later ones use
// earlier ones: templates and world take `types`, the renderer takes the display, and the camera
// is created in the world. Reordering the declarations would hand out members that aren't
// constructed yet.
SceneStage::SceneStage(int width, int height, const DrawQuality& quality)
    : display(Display::Headless(width, height)),
      resources(PackagedFolder()),
      types(MakeTypes()),
      templates(types, resources),
      world(types),
      renderer(world.AddSystem<Renderer>(*display)),
      camera(world.Create("Camera").Add<Camera>()) {
  Renderer::RegisterLoaders(resources);
  Ui::RegisterLoaders(resources);
  Physics::RegisterLoaders(resources);
  vehicle_sim::RegisterVehicleLoaders(resources);
  renderer.SetQuality(quality);
  world.Provide(resources);
}

Object* SceneStage::AddCar(const std::string& name, bool lowDetail, const char* paint) {
  // With low detail, a car named X is loaded from Cars/X/X_light, otherwise from Cars/X/X.
  const auto file = resources.Load<ModelFile>("Cars/" + name + "/" + name + (lowDetail ? "_light" : ""));
  if (!file) return nullptr;
  Object& car = world.Create(name);
  Model& model = car.Add<Model>();
  model.file = file;
  model.Build();
  car.Add<vehicle_view::ContactShadow>();
  for (MeshView* part : car.FindAll<MeshView>(Search::Children)) {
    // Only materials named "paint" are recoloured. `paint` has to be a valid hex colour then,
    // because the parsed result is dereferenced at once.
    for (size_t i = 0; i < part->materials.size(); ++i)
      if (part->materials[i]->name == "paint") part->OwnMaterial(i).color = *Color::FromHex(paint);
    if (part->GetObject().name != "plate") continue;
    part->OwnMaterial(0).baseColorMap = nullptr;
    const Box bounds = part->mesh->GetBounds();
    // The normal of the first vertex stands for the whole plate, which presumes a flat one.
    const Vec3 outward = part->mesh->vertices[0].normal;
    Object& letters = part->GetObject().AddChild("Letters");
    // The letters float slightly in front of the plate; in the same plane, the two surfaces would
    // compete for the same depth.
    letters.SetLocalPosition(bounds.Centre() + outward * 0.004f);
    letters.SetLocalRotation(Quat::Look(-outward));
    SceneText& text = letters.Add<SceneText>();
    text.text = "TSV 508";
    text.style.fonts.main = resources.Load<Font>("UI/Fonts/Title");
    // Scales with the plate: one that is 0.2 high gets text of size 0.17.
    text.size = bounds.Size().y * 0.85f;
    text.color = {0.05f, 0.06f, 0.08f, 1};
    text.lit = true;
  }
  return &car;
}

// The position is set first, because the direction to `at` depends on where the camera stands.
void SceneStage::LookFrom(const Vec3& eye, const Vec3& at) {
  camera.GetObject().SetPosition(eye);
  camera.GetObject().LookAt(at);
}

// A folder that can't be opened gives an empty list instead of an exception, thanks to the error
// code. Sorting is needed because directory iteration has no defined order.
std::vector<std::string> CarNames(const Resources& resources) {
  std::vector<std::string> names;
  std::error_code ignored;
  for (const auto& entry : std::filesystem::directory_iterator(resources.Folder() / "Cars", ignored))
    if (entry.is_directory()) names.push_back(entry.path().filename().string());
  std::sort(names.begin(), names.end());
  return names;
}

}  // namespace workshop
