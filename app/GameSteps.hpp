#pragma once
#include "engine/host/Host.hpp"

namespace app {

/// Adds the script steps that need the framework: panels, popups, scenes and bus messages.
/// `sentMessages` must collect the IDs of all messages; `wait message` consumes them.
void AddGameSteps(engine::Host& host, std::vector<std::string>& sentMessages);

}  // namespace app
