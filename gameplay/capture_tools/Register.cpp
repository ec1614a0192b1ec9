#include "gameplay/FeatureList.hpp"
#include "gameplay/capture_tools/CaptureTools.hpp"

namespace gameplay {

void RegisterCaptureTools(FeatureList& features) {
  features.AddComponents<CaptureMapToPng, CapturePosterTopng, CaptureRendererTextureToPng, CaptureScreenForCopyright,
                         CaptureScreenToJpeg, CapturePaintingToPng, CaptureVehicleToPng, CaptureVehicleManager>();
}

}  // namespace gameplay
