/*
 * Registers the component classes of the vehicle's view with the engine's type registry, from
 * cameras, effects and sound to the driver, displays and race overlays. It holds a single
 * function, which passes the classes as template arguments in several batches; the includes above
 * it are there to supply their declarations. No component is created here.
 */
#include "vehicle_view/Types.hpp"

#include "vehicle_view/cameras/CameraMounts.hpp"
#include "vehicle_view/cameras/MirrorCamera.hpp"
#include "vehicle_view/displays/DisplayCanvas.hpp"
#include "vehicle_view/displays/Gauges.hpp"
#include "vehicle_view/displays/Lamps.hpp"
#include "vehicle_view/driver/QVC_Driver.hpp"
#include "vehicle_view/effects/ContactShadow.hpp"
#include "vehicle_view/effects/LampMesh.hpp"
#include "vehicle_view/effects/LensFlare.hpp"
#include "vehicle_view/effects/MeshMaterials.hpp"
#include "vehicle_view/effects/OpponentModel.hpp"
#include "vehicle_view/effects/PlayerOnly.hpp"
#include "vehicle_view/effects/QVC_BoneConnector.hpp"
#include "vehicle_view/effects/QVC_Exhaust.hpp"
#include "vehicle_view/effects/QVC_LightController.hpp"
#include "vehicle_view/effects/QVC_SkidTrail.hpp"
#include "vehicle_view/effects/SignalLamp.hpp"
#include "vehicle_view/effects/SkidParticles.hpp"
#include "vehicle_view/effects/VehicleContacts.hpp"
#include "vehicle_view/effects/VehicleDeformation.hpp"
#include "vehicle_view/effects/VehicleParts.hpp"
#include "vehicle_view/race/HelpArrows.hpp"
#include "vehicle_view/race/NightLights.hpp"
#include "vehicle_view/race/RaceCanvas.hpp"
#include "vehicle_view/race/Signs.hpp"
#include "vehicle_view/sound/CarSound.hpp"

namespace vehicle_view {

// The caller owns the registry, which is only added to. A class is registered here only if it is
// named in one of these lists; including its header isn't enough. One header can serve several
// entries, as with the sound classes.
void AddViewTypes(engine::ComponentTypes& types) {
  types.Add<OpponentModel, QVC_LightController, LampMesh, SignalLamp, LensFlare, SkidParticles, QVC_SkidTrail,
            QVC_Exhaust, VehicleContacts, VehicleDeformation, CarSound, LayeredEngineSound>();
  types.Add<QVS_FirstPersonCamera, QVS_ExternalFixedCamera, MirrorCamera, MeshMaterials, PlayerOnly, ContactShadow,
            QVC_BoneConnector>();
  types.Add<QVC_Driver, QVC_DriverAnimator, QVC_DriverJoint, QVC_IKPositions, QVC_IKDriverTarget, QVC_SteeringWheelHand,
            QVC_InputPedals>();
  types.Add<DisplayCanvas, QVC_DisplayLed, QVC_Speedometer, QVC_NOS, QVC_WarningButtons, QVC_LightsButtons,
            QVC_InputsDisplay>();
  types.Add<HelpArrows, NightLights, VehicleLabel, ScreenLamp, QVAI_InfoStrip, RaceCanvas>();
  types.Add<VehiclePaintingPart, LicensePlateText, VehicleLightPart>();
}

}  // namespace vehicle_view
