/*
 * Registers the parts of a session: the login model, the proxies for login, registration, account
 * and server messages, and the login manager, which is provided under its own name.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/session/AccountProxy.hpp"
#include "gameplay/session/LoginManager.hpp"
#include "gameplay/session/LoginModel.hpp"
#include "gameplay/session/LoginProxy.hpp"
#include "gameplay/session/RegisterProxy.hpp"
#include "gameplay/session/SystemProxy.hpp"

namespace gameplay {

void RegisterSession(FeatureList& features) {
  features.Provide<LoginModel, LoginProxy, RegisterProxy, AccountProxy>();
  features.Provide<ServerTimeProxy, ServerConfigChangedProxy, ServerMaintenanceProxy, GMProxy, Proxy>();
  features.ProvideManager<LoginManager>("LoginManager");
}

}  // namespace gameplay
