/*
 * Registers the debug overlay's components by type, then the manager that goes with them.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/debug_overlay/RuntimeConsoleManager.hpp"

namespace gameplay {

void RegisterDebugOverlay(FeatureList& features) {
  features.AddComponents<LogConsole, RuntimeHUDFPS, RuntimeHUDMemory, RuntimeHUDCPU, DragToMove, ExpandCanvas>();
  features.ProvideManager<RuntimeConsoleManager>("RuntimeConsoleManager");
}

}  // namespace gameplay
