// Trailers: a second QVC_Main, hitched by a ball joint.
#include "engine/physics/Joint.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// Does nothing once a trailer exists, so repeated calls don't make more copies. The copy is placed
// before it is hitched because AttachTrailer refuses points that are too far apart.
void QVC_Main::InstantiateTrailer() {
  if (!qvcVS.connectTrailer || !connectedTrailer || trailer_qvc_VehicleController) return;
  Object& instance = GetWorld().Copy(connectedTrailer->Root());
  trailer_qvc_VehicleController = instance.Get<QVC_Main>();
  if (!trailer_qvc_VehicleController) return;
  SetTrailerPosition();
  AttachTrailer();
}

void QVC_Main::SetTrailerPosition() {
  QVC_Main* towed = trailer_qvc_VehicleController.Get();
  if (!towed || !towed->trailerAttachmentPoint || !tractorAttachmentPoint) return;
  // Speed is reset before the move, so that the trailer doesn't carry its old motion to the new
  // place.
  QVS_Utility::ResetVehicleSpeed(towed->GetObject(), {});
  towed->GetObject().SetPositionAndRotation(GetObject().Position(), GetObject().Rotation());
  // Measured after the rotation is applied, since turning the trailer moves its attachment point.
  const Vec3 offset = tractorAttachmentPoint->Position() - towed->trailerAttachmentPoint->Position();
  towed->GetObject().SetPosition(towed->GetObject().Position() + offset);
}

void QVC_Main::AttachTrailer() {
  constexpr float kMaxHitchDistance = 0.5f;  // m
  QVC_Main* towed = trailer_qvc_VehicleController.Get();
  if (!towed || towed->trailer.configurableJoint || !towed->trailerAttachmentPoint || !tractorAttachmentPoint) return;
  Object& object = towed->GetObject();
  const Vec3 offset = tractorAttachmentPoint->Position() - towed->trailerAttachmentPoint->Position();
  // A gap of 0.3 m is closed by the move below; one of 0.5 m or more leaves the trailer unhitched.
  if (offset.Length() >= kMaxHitchDistance) return;
  object.SetPosition(object.Position() + offset);
  Joint& joint = object.Add<Joint>();
  joint.connected = vehicleRigidbody;
  // The two points coincide after the move, so the joint starts without a pull.
  joint.anchor = object.ToLocal(tractorAttachmentPoint->Position());
  joint.angular = {JointMotion::Free, JointMotion::Free, JointMotion::Free};
  joint.collide = true;
  joint.breakForce = qvcVS.trailerBreakForce;
  towed->trailer.configurableJoint = joint;
  // Both vehicles carry the flag. DetachTrailer leaves it set, and PutsOutStandEnumerator clears
  // it later.
  jointAttached = towed->jointAttached = true;
  Object* stand = towed->trailer.trailerStand.Get();
  if (!stand) return;
  if (towed->trChassis) stand->SetParent(towed->trChassis->Parent());  // it mustn't sway
  stand->SetActive(false);
}

void QVC_Main::DetachTrailer() {
  if (!IsPlayerCar()) return;
  QVC_Main* towed = trailer_qvc_VehicleController.Get();
  if (!towed || !towed->trailer.configurableJoint) return;
  towed->GetObject().Remove(*towed->trailer.configurableJoint);
}

void QVC_Main::PutsOutStand() {
  if (IsPlayerCar() && trailer_qvc_VehicleController) Run(PutsOutStandEnumerator());
}

/// The stand comes out, and a while later the trailer can be hitched again.
Task QVC_Main::PutsOutStandEnumerator() {
  co_await Seconds(0.1f);
  // Checked again after the wait, because the trailer may have gone in the meantime.
  if (trailer_qvc_VehicleController && trailer_qvc_VehicleController->trailer.trailerStand)
    trailer_qvc_VehicleController->trailer.trailerStand->SetActive(true);
  constexpr float kPause = 5;
  co_await Seconds(kPause);
  // Cleared about 5.1 s after the start, the sum of both waits.
  jointAttached = false;
  if (trailer_qvc_VehicleController) trailer_qvc_VehicleController->jointAttached = false;
}

// With the joint still in place AttachTrailer returns early, so this just realigns the trailer;
// otherwise it also hitches it again.
void QVC_Main::ResetTrailer() {
  if (qvcVS.isTrailer || !qvcVS.connectTrailer || !trailer_qvc_VehicleController) return;
  SetTrailerPosition();
  AttachTrailer();
}

}  // namespace vehicle_sim
