#include "gameplay/race/flow/RacePreloadComponent.hpp"

#include "engine/audio/Sound.hpp"
#include "engine/core/ResourceUsage.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/ShaderPrecompiler.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace gameplay {

/// Loads the files directly in a folder into the asset cache, which keeps them until the next scene change.
template <class T>
static void PreloadFolder(engine::Resources& resources, const std::string& folder) {
  std::error_code ignored;
  for (const auto& file : std::filesystem::directory_iterator(resources.Folder() / folder, ignored))
    if (file.is_regular_file()) resources.Load<T>(folder + "/" + file.path().stem().string());
}

void RacePreloadComponent::InitEntity() {
  engine::Resources& resources = framework::GameWorld().Get<engine::Resources>();
  PreloadFolder<engine::Material>(resources, "Materials");
  PreloadFolder<engine::SoundClip>(resources, "Audios/Race");
  PreloadFolder<engine::Template>(resources, "Prefabs/GameSystem/Effects");
  for (const char* view : {"HUDLapInfoPanel", "HUDLapInfoMedalItem", "HUDAchievementPanel", "NewLapHintPanel",
                           "WrongWayPanel", "FinishRacePanel", "RacePausePanel"})
    resources.Load<engine::Template>(framework::PrefabPathConst::OfView(view));
  const records::RaceEventConfig* event = RaceSceneModel::Instance().CurrentRaceEventConfig;
  if (const auto* track =
          event ? framework::LevelMapConfigModel::Instance().GetConfigByID(event->levelmapid()) : nullptr)
    resources.Load<engine::Sprite>("Sprites/TrackMap/" + track->prefabname());  // of the pause
}

void RacePreloadComponent::Update(float /*deltaTime*/) {
  ++updates_;
  engine::World& world = framework::GameWorld();
  auto* renderer = world.FindService<engine::Renderer>();
  if (updates_ == 1 && renderer) {  // not earlier: the cars get their drivers and effects as they start
    for (auto* nameTag : world.FindAll<engine::SceneText>(true)) nameTag->Prepare();
    engine::ResourceUsage::ReturnFreeMemory();
    renderer->WarmUp();
  }
  if (updates_ != 2) return;
  engine::ResourceUsage::ReturnFreeMemory();  // which decoding and compiling have left
  // All that this race draws is compiled, and the race needs the cores.
  if (auto* precompiler = world.FindService<engine::ShaderPrecompiler>()) precompiler->Stop();
}

}  // namespace gameplay
