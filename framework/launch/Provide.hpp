#pragma once
#include "framework/registry/Managers.hpp"
#include "framework/screens/UIModuleManager.hpp"

namespace framework {

/// Registers the classes of models, proxies, systems and modules before start-up. They start in the order of
/// Members.hpp, whatever their order here.
template <class T, class... More>
void Provide() {
  if constexpr (std::is_base_of_v<ModelBase, T>)
    ModelManager::Instance().members.Provide<T>();
  else if constexpr (std::is_base_of_v<ProxyBase, T>)
    ProxyManager::Instance().members.Provide<T>();
  else if constexpr (std::is_base_of_v<GameSystemBase, T>)
    GameSystemManager::Instance().members.Provide<T>();
  else
    UIModuleManager::Instance().members.Provide<T>();
  (Provide<More>(), ...);
}

}  // namespace framework
