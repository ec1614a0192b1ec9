/*
 * Registers the overlay components, and provides the manager that switches the console and two of
 * the meters.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/developer/debug_overlay/RuntimeConsoleManager.hpp"

namespace gameplay {

void RegisterDeveloperDebugOverlay(FeatureList& features) {
  features.AddComponents<LogConsole, RuntimeHUDFPS, RuntimeHUDMemory, RuntimeHUDCPU, DragToMove, ExpandCanvas>();
  features.ProvideManager<RuntimeConsoleManager>("RuntimeConsoleManager");
}

}  // namespace gameplay
