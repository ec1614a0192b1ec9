#pragma once
#include "app/OwnServer.hpp"

namespace app {

/// Adds the script steps that need the embedded server: its console, its balances, and the link to it.
void AddServerSteps(engine::Host& host, OwnServer& server);

}  // namespace app
