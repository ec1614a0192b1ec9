/*
 * Hands the capture components, together with the vehicle capture manager class, to the given
 * feature list in a single AddComponents call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/developer/capture_tools/CaptureTools.hpp"

namespace gameplay {

void RegisterDeveloperCaptureTools(FeatureList& features) {
  features.AddComponents<CaptureMapToPng, CapturePosterTopng, CaptureRendererTextureToPng, CaptureScreenForCopyright,
                         CaptureScreenToJpeg, CapturePaintingToPng, CaptureVehicleToPng, CaptureVehicleManager>();
}

}  // namespace gameplay
