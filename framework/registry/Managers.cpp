#include "framework/registry/Managers.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

#define NAME(Space, Class, accessor) #Class,

ModelManager::ModelManager() : members({FRAMEWORK_MODELS(NAME)}) {}
ProxyManager::ProxyManager() : members({FRAMEWORK_PROXIES(NAME)}) {}
GameSystemManager::GameSystemManager() : members({FRAMEWORK_SYSTEMS(NAME)}) {}

#undef NAME

void ModelManager::Init() {
  members.Start();
  Listen<&ModelManager::OnAllConfigLoadFinish>(CoreMessageID::AllConfigLoadFinish, this);
}

void ModelManager::Dispose() {
  members.DisposeAll();
  Unlisten<&ModelManager::OnAllConfigLoadFinish>(CoreMessageID::AllConfigLoadFinish, this);
}

void ModelManager::OnAllConfigLoadFinish() {
  members.ForEach(&ModelBase::OnConfigLoaded);
}

void ProxyManager::Init() {
  members.Start();
}

void ProxyManager::Dispose() {
  members.DisposeAll();
}

void ProxyManager::ReInitAllProxy() {
  LogUtils::Info("重新注册全部Proxy的事件监听");
  members.ForEach(&ProxyBase::ReInit);
}

void GameSystemManager::Init() {
  members.Start();
}

void GameSystemManager::Dispose() {
  members.DisposeAll();
}

void GameSystemManager::Update(float deltaTime) {
  members.ForEach(&GameSystemBase::Update, deltaTime);
}
void GameSystemManager::FixedUpdate(float step) {
  members.ForEach(&GameSystemBase::FixedUpdate, step);
}
void GameSystemManager::LateUpdate(float deltaTime) {
  members.ForEach(&GameSystemBase::LateUpdate, deltaTime);
}
void GameSystemManager::UpdatePerSecond() {
  members.ForEach(&GameSystemBase::UpdatePerSecond);
}

}  // namespace framework
