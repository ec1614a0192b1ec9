#pragma once
#include "engine/assets/Resources.hpp"

namespace vehicle_sim {

/// Registers a loader for YAML settings assets of type T, a map of its declared fields.
template <class T>
void RegisterSettingsLoader(engine::Resources& resources) {
  resources.RegisterLoader<T>(".yaml",
                              [](const std::string& bytes, engine::Report& report, engine::Resources& loading) {
                                auto asset = std::make_shared<T>();
                                engine::Loader loader{.report = report, .resources = &loading};
                                engine::FieldsOf<T>().Read(asset.get(), engine::ParseYaml(bytes, report), loader);
                                return report.Ok() ? asset : nullptr;
                              });
}

}  // namespace vehicle_sim
