/*
 * Registers the session's models, proxies, launch system and LoginManager with the feature list,
 * and names the starter that shows the splash screen.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/session/AccountProxy.hpp"
#include "gameplay/account/session/GamePlayLaunchSystem.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/session/LoginModel.hpp"
#include "gameplay/account/session/LoginProxy.hpp"
#include "gameplay/account/session/RegisterProxy.hpp"
#include "gameplay/account/session/SystemProxy.hpp"

namespace gameplay {

void RegisterAccountSession(FeatureList& features) {
  features.Provide<LoginModel, LoginProxy, RegisterProxy, AccountProxy>();
  features.Provide<ServerTimeProxy, ServerConfigChangedProxy, ServerMaintenanceProxy, GMProxy, Proxy>();
  features.Provide<GamePlayLaunchSystem>();
  features.ProvideManager<LoginManager>("LoginManager");
  // The lambda looks up the launch system when the starter runs, not while features are still
  // being registered.
  features.ProvideStarter("ShowSplash", [] { GamePlayLaunchSystem::Instance().ShowSplash(); });
}

}  // namespace gameplay
