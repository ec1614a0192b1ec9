#pragma once

namespace app {

/// Gives each name of the core's lists its class. A new model, proxy, screen or system is one line here.
void ProvideFeatures();

}  // namespace app
