/*
 * Loads the kit's three settings assets and puts a default-constructed object in place of each
 * that fails, so the pointers are set either way and `missing` tells the cases apart.
 */
#include "vehicle_sim/controller/KitAssets.hpp"

#include "vehicle_sim/common/SettingsAsset.hpp"

namespace vehicle_sim {

PadNames PadNames::With(const std::string& prefix) {
  PadNames names;
  // Works on the registered fields, and the cast holds only while each of them is a std::string.
  for (const Field& field : FieldsOf<PadNames>()) static_cast<std::string*>(field.In(&names))->insert(0, prefix);
  return names;
}

void KitAssets::RegisterLoaders(Resources& resources) {
  RegisterSettingsLoader<QVC_Resources>(resources);
  RegisterSettingsLoader<QVS_LayerManager>(resources);
  RegisterSettingsLoader<QVS_Resources>(resources);
}

KitAssets::KitAssets(Resources& loadedFrom) {
  const auto load = [&]<class T>(Asset<T>& asset) {
    asset = loadedFrom.Load<T>(T::kPath);
    if (asset) return;
    missing.emplace_back(T::kPath);
    asset = std::make_shared<T>();
  };
  load(resources);
  load(layers);
  load(cameras);
}

}  // namespace vehicle_sim
