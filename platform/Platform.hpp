#pragma once
#include <functional>
#include <string_view>

namespace engine {
class Host;
}

namespace platform {

/// Registers this part's managers for start-up.
void SetUp(engine::Host& host);

/// Receives what would leave the device, for `--trace`: ("open", URL) and ("event", name).
inline std::function<void(std::string_view kind, std::string_view detail)> onTrace;

}  // namespace platform
