#pragma once
#include "engine/audio/Sound.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Ui.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_view/Types.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace vehicle_view {

/// The packaged content, with all component types that a rendered, audible car needs.
struct Content {
  Content() {
    engine::Physics::AddTypes(types);
    engine::Renderer::RegisterComponents(types);
    engine::Ui::RegisterComponents(types);
    engine::Sound::AddTypes(types);
    AddVehicleTypes(types);
    AddViewTypes(types);
    engine::Physics::RegisterLoaders(resources);
    engine::Renderer::RegisterLoaders(resources);
    engine::Ui::RegisterLoaders(resources);
    engine::Sound::RegisterLoaders(resources);
    RegisterVehicleLoaders(resources);
  }
  static Content& Get() {
    static Content& content = *new Content;
    return content;
  }
  QVC_Main& Make(World& world, const std::string& name) {
    const auto file = resources.Load<Template>("Prefabs/GameSystem/QVCVehicle/" + name);
    return *world.Copy(file->Root()).Get<QVC_Main>();
  }

  ComponentTypes types;
  Resources resources{engine::PackagedFolder()};
  engine::Templates templates{types, resources};
};

}  // namespace vehicle_view
