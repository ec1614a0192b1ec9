/*
 * Teaches the resource system to turn .yaml bytes into a layer settings asset. Parsing and field
 * reading share one report, so an error in either yields null instead of half-filled layers.
 */
#include "vehicle_sim/paths/QVAICore_LayerManager.hpp"

namespace vehicle_sim {

void QVAICore_LayerManager::Teach(engine::Resources& resources) {
  resources.Teach<QVAICore_LayerManager>(
      ".yaml", [](const std::string& bytes, engine::Report& report, engine::Resources& loading) {
        auto layers = std::make_shared<QVAICore_LayerManager>();
        engine::Loader loader{.report = report, .resources = &loading};
        engine::FieldsOf<QVAICore_LayerManager>().Read(layers.get(), engine::ParseYaml(bytes, report), loader);
        return report.Ok() ? layers : nullptr;
      });
}

}  // namespace vehicle_sim
