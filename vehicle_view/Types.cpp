#include "vehicle_view/Types.hpp"

#include "vehicle_view/effects/LampMesh.hpp"
#include "vehicle_view/effects/LensFlare.hpp"
#include "vehicle_view/effects/OpponentModel.hpp"
#include "vehicle_view/effects/QVC_Exhaust.hpp"
#include "vehicle_view/effects/QVC_LightController.hpp"
#include "vehicle_view/effects/QVC_SkidTrail.hpp"
#include "vehicle_view/effects/SignalLamp.hpp"
#include "vehicle_view/effects/SkidParticles.hpp"
#include "vehicle_view/effects/VehicleContacts.hpp"
#include "vehicle_view/effects/VehicleDeformation.hpp"
#include "vehicle_view/effects/VehicleParts.hpp"
#include "vehicle_view/race/HelpArrows.hpp"
#include "vehicle_view/race/RaceCanvas.hpp"
#include "vehicle_view/race/Signs.hpp"
#include "vehicle_view/sound/CarSound.hpp"

namespace vehicle_view {

void AddViewTypes(engine::ComponentTypes& types) {
  types.Add<OpponentModel, QVC_LightController, LampMesh, SignalLamp, LensFlare, SkidParticles, QVC_SkidTrail,
            QVC_Exhaust, VehicleContacts, VehicleDeformation, CarSound, LayeredEngineSound>();
  types.Add<HelpArrows, VehicleLabel, ScreenLamp, QVAI_InfoStrip, RaceCanvas>();
  types.Add<VehiclePaintingPart, LicensePlateText, VehicleLightPart>();
}

}  // namespace vehicle_view
