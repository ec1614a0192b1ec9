// Skid marks, dust and smoke particles, and tyre sounds.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

namespace {

// Slip is divided by this and clamped before the ground's start threshold is taken off, so 2.5 m/s
// counts as 0.5 and anything above 5 m/s as 1.
constexpr float kFullTrailSlip = 5;        // m/s
constexpr float kTrailLift = 0.03f;        // m above the ground, against z-fighting
constexpr float kMinBumpInterval = 0.16f;  // s
constexpr float kSilence = 5e-4f;          // quieter voices are stopped, since they cost as much as loud ones

constexpr PitchRange kRollingPitch{.quiet = 0.75f, .rise = 0.5f};
constexpr PitchRange kFadingPitch{.quiet = 0.8f, .rise = 0.4f};
constexpr PitchRange kSkidPitch{.quiet = 0.75f, .rise = 0.25f};

}  // namespace

/// Switches the effects when the surface changes.
void QVC_Wheel::ChangePhysicsMaterial() {
  // Nothing is rebuilt while the material stays the same, so effects and voices run on
  // undisturbed.
  if (shownMaterial_ == qvc_groundMaterial) return;
  shownMaterial_ = qvc_groundMaterial;
  if (particlesObject_) GetWorld().Destroy(*particlesObject_);
  particles_ = nullptr;
  // Off any known ground, marks and sounds are left alone here; UpdateSkidTrail and
  // UpdateWheelAudio end them when they find no material.
  if (!qvc_groundMaterial) return;
  // A voice whose clip is the same on the new ground is kept, so the sound does not restart at the
  // border between two surfaces.
  if (move_ && move_->clip != qvc_groundMaterial->audioClip_tireMoveSound) move_ = nullptr;
  for (size_t slot = 0; slot < skid_.size(); ++slot)
    if (skid_[slot] && skid_[slot]->clip != qvc_groundMaterial->audioClip_tireSkidSound[slot]) skid_[slot] = nullptr;
  skidTrail_ = FindEffect(GetWorld(), qvc_groundMaterial->skidTrail);
  if (const Asset<Template> dust = FindEffect(GetWorld(), qvc_groundMaterial->skidParticles)) {
    Object& instance = GetWorld().Copy(dust->Root(), &GetObject());
    particlesObject_ = instance;
    particles_ = instance.Get<VehicleParticles>();
  }
  // A running mark was copied from the previous surface's template, so it ends here and the next
  // UpdateSkidTrail starts one from the new skidTrail_.
  for (ContactKind kind : kAllKinds) EndSkidTrail(kind, qvc_groundMaterial->skidTrailtrailDestroySpeed);
}

/// The contact point for rendering. The car is interpolated between physics steps, so the simulated contact may be a
/// metre away.
Vec3 QVC_Wheel::InterpolatedContact(ContactKind kind) const {
  const WheelContactPoint& contact = wheelHit.At(kind);
  const Vec3 moved = GetObject().Position() - hitPosition_;
  // Only the part of the movement along the contact plane is added, which keeps the point on the
  // ground. With the normal (0, 1, 0), a movement of (1, 0.2, 0) shifts the point by (1, 0, 0).
  // The normal must have unit length for this.
  return contact.point + moved - contact.normal * Dot(moved, contact.normal);
}

// ---- skid marks ----

void QVC_Wheel::UpdateSkidTrail() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  if (!qvc_groundMaterial || !settings.enableSkidTrail || qvcMain->camDistance >= settings.skidTrailCullingDistance) {
    // There may be no ground material to take a dissolve speed from, hence the fixed 1.
    for (ContactKind kind : kAllKinds) EndSkidTrail(kind, 1);
    return;
  }
  UpdateSkidTrail(kBottom);
  // Contacts on the other sides of the tyre are followed only when the wheel works with raycasts.
  if (UsesRaycasts())
    for (ContactKind kind : {kTop, kFront, kRear}) UpdateSkidTrail(kind);
}

void QVC_Wheel::UpdateSkidTrail(ContactKind kind) {
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  const bool isTouching = kind == kBottom ? wheelCollider.isGrounded() : wheelCollider.isGrounded(kind);
  // With a threshold of 0.4, a sideways slip of 3 m/s gives 0.6 - 0.4 = 0.2.
  const float sideways = Clamp01(SlipSideways(kind) / kFullTrailSlip) - ground.skidSidewayTrailStartThreshold;
  const float forward = Clamp01(SlipForward(kind) / kFullTrailSlip) - ground.skidForwardTrailStartThreshold;
  // Each direction is clamped before adding, so that one below its threshold, say at -0.2, does
  // not cancel the other.
  const float overSlip = Clamp01(sideways) + Clamp01(forward);
  // On ground with trailerAlwaysActive a rolling wheel leaves a mark without any slip, but it
  // still has to touch.
  if (!isTouching || (overSlip <= 0 && !ground.trailerAlwaysActive))
    return EndSkidTrail(kind, ground.skidTrailtrailDestroySpeed);

  Effects& effects = effects_[kind];
  // The mark is created on the first frame of slip and then moved along until EndSkidTrail lets go
  // of it. Each contact kind has its own.
  if (!effects.trail) {
    if (!skidTrail_) return;
    Object& trail = GetWorld().Copy(skidTrail_->Root(), &GetObject());
    constexpr float kGroundMark = 2.75f;  // trail widths per tyre width
    constexpr float kWallMark = 3.5f;
    // A tyre width of 0.2 gives a scale of 0.55 for the tread and 0.7 for the other sides.
    trail.SetLocalScale({width * (kind == kBottom ? kGroundMark : kWallMark), 1, 1});
    effects.trail = trail;
  }
  PlaceTrail(*effects.trail, kind);
  if (auto* shown = effects.trail->Get<VehicleTrail>()) shown->SetAlpha(TrailAlpha(kind, overSlip));
}

/// Aligns the skid mark with the ground, whatever the body's roll and pitch.
void QVC_Wheel::PlaceTrail(Object& trail, ContactKind kind) const {
  const Vec3& normal = wheelHit.At(kind).normal;
  trail.SetPositionAndRotation(InterpolatedContact(kind) + normal * kTrailLift, Quat::FromTo(Vec3::kForward, normal));
}

// Opacity grows with the compression at this contact. The vehicle-wide trailerIntensity, doubled,
// counts for the bottom contact and for always-active ground only. With a load of 0.5, a
// vehicle-wide 0.8 and an overSlip of 0.5, the bottom gets 0.5 * 0.8 * 2 * 0.5 = 0.4 and another
// side 0.25.
float QVC_Wheel::TrailAlpha(ContactKind kind, float overSlip) const {
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  const float load = ground.trailerIntensity * wheelCollider.compression(kind);
  const float general = load * qvcMain->qvcVS.trailerIntensity * 2;
  if (ground.trailerAlwaysActive) return general;
  return (kind == kBottom ? general : load) * overSlip;
}

// Does nothing without a running mark, so callers may call it every frame. The slot is emptied
// before the mark fades, which lets the next slip start a new mark while the old one is still
// dissolving.
void QVC_Wheel::EndSkidTrail(ContactKind kind, float trailDestroySpeed) {
  Effects& effects = effects_[kind];
  if (!effects.trail) return;
  Object& trail = *effects.trail;
  effects.trail = {};
  constexpr const char* kContainer = "Skid Trails Container";  // finished marks must not follow the car
  Object* container = GetWorld().Find(kContainer);
  // The container is looked up by name and created by the first mark that needs it; later marks
  // then share it.
  trail.SetParent(container ? container : &GetWorld().Create(kContainer));
  // Without a VehicleTrail nothing could fade the object and remove it later, so it is destroyed
  // at once.
  if (auto* shown = trail.Get<VehicleTrail>())
    shown->Dissolve(trailDestroySpeed);
  else
    GetWorld().Destroy(trail);
}

// ---- particles ----

void QVC_Wheel::UpdateParticles() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  if (!particles_ || !particlesObject_ || !qvc_groundMaterial || !settings.enableSkidParticles ||
      qvcMain->camDistance >= settings.skidParticleCullingDistance)
    return;
  constexpr float kSlipPerRpm = 0.1f;  // m/s of slip that raise as much dust as rolling on loose ground
  // Rolling at 300 rpm adds 30 m/s to the forward slip, so loose ground raises dust without
  // wheelspin. The other sides get their plain slip.
  const float rolling = qvc_groundMaterial->particlesAlwaysActive ? wheelCollider.rpm() * kSlipPerRpm : 0;
  RenderParticles(kBottom, SlipForward(kBottom) + rolling);
  for (ContactKind kind : {kTop, kFront, kRear})
    if (wheelCollider.Get(&WheelTuning::activeCollision)[kind]) RenderParticles(kind, SlipForward(kind));
}

void QVC_Wheel::RenderParticles(ContactKind kind, float slipForward) {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  Effects& effects = effects_[kind];
  // What is smoothed is the slip in excess of the threshold. It may be negative, and thus sinks
  // below zero again once the slip ends.
  Damp(effects.diffSideways, SlipSideways(kind) - ground.particleSidewayStartThreshold, settings.particleSmooth,
       qvcMain->fixed_time_dt);
  Damp(effects.diffForward, slipForward - ground.particleForwardStartThreshold, settings.particleSmooth,
       qvcMain->fixed_time_dt);
  const bool isTouching = kind == kBottom ? wheelCollider.isGrounded() : wheelCollider.isGrounded(kind);
  if (!isTouching || (effects.diffSideways <= 0 && effects.diffForward <= 0)) {
    if (kind == kBottom) particles_->Stop();  // all sectors share one emitter
    return;
  }
  // Here at least one excess is above zero. The other is cut off at zero, or it would reduce the
  // amount: 0.5 sideways and -0.3 forward must count as 0.5 and 0.
  effects.diffSideways = std::max(effects.diffSideways, 0.0f);
  effects.diffForward = std::max(effects.diffForward, 0.0f);
  const float amount = effects.diffSideways * ground.particleSidewayAmount * settings.particleSidewayAmount +
                       effects.diffForward * ground.particleForwardAmount * settings.particleForwardAmount;
  constexpr float kParticles = 30;
  // Fractions are dropped: an amount of 0.5 emits 15 particles, and one below 1/30 emits none.
  particles_->Emit(InterpolatedContact(kind), TruncateToInt(kParticles * amount));
}

// ---- sounds ----

void QVC_Wheel::StopSounds() {
  // The wheel owns its voices, so emptying the slots discards them without a fade.
  move_ = nullptr;
  skid_ = {};
  impact_ = {};
}

void QVC_Wheel::UpdateWheelAudio() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  // PlayAudioMove and UpdateWheelAudioSkid dereference the ground material unchecked and rely on
  // this test. A wheel that leaves the ground loses both sounds at once, without their fades.
  const bool isAudible = !qvcMain->vehicleOutOfRange && wheelCollider.isGrounded() && qvc_groundMaterial;
  constexpr float kFullVolumeSpeed = 330;  // m/s
  const float speed = wheelCollider.qvsWheelCollider->WheelVelocity().Length();
  if (!isAudible || !settings.wheelMoveSoundOn)
    move_ = nullptr;
  else
    PlayAudioMove(settings.wheelMoveSoundVolume * speed / kFullVolumeSpeed);
  if (!isAudible || !settings.wheelSkidSoundOn)
    skid_ = {};
  else
    UpdateWheelAudioSkid();
}

void QVC_Wheel::UpdateWheelAudioSkid() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  constexpr float kSlipRate = 10;  // 1/s
  // The audio has its own smoothed slip, eased with the frame time, so that jumps in the simulated
  // slip are not heard as jumps in volume.
  Ease(audioSidewaysSlip_, SlipSideways(kBottom), GetWorld().Delta() * kSlipRate);
  Ease(audioForwardSlip_, SlipForward(kBottom), GetWorld().Delta() * kSlipRate);
  constexpr float kLoudestSlip2 = 60;  // m²/s²
  constexpr float kSkidGain = 4;
  constexpr float kSecondClip = 1.5f;  // times the first one's threshold
  const auto volume = [&](float slip, float own) {
    // The square keeps small slips quiet: 3 m/s gives 9 / 60 = 0.15, or 0.6 after the gain, before
    // the volume settings. From about 7.7 m/s on it grows no further.
    return std::min(slip * slip / kLoudestSlip2, 1.0f) * settings.wheelSkidSoundVolume * own * kSkidGain;
  };
  const float sideways = volume(audioSidewaysSlip_, ground.skidSidewayVolume);
  PlayAudioSkid(0, audioSidewaysSlip_ - ground.wheelSidewaySkidSoundThreshold, sideways);
  // The second sideways clip joins the first on harder slides: with a threshold of 2 m/s it starts
  // at 3 m/s.
  PlayAudioSkid(1, audioSidewaysSlip_ - kSecondClip * ground.wheelSidewaySkidSoundThreshold, sideways);
  PlayAudioSkid(2, audioForwardSlip_ - ground.wheelForwardSkidSoundThreshold,
                volume(audioForwardSlip_, ground.skidForwardVolume));
}

void QVC_Wheel::PlayAudioMove(float volume) {
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  const float pitch = qvcMain->qvcVS.wheelMoveSoundPitch;
  if (volume > kSilence && qvcMain->normalizedSpeed > 0) {
    qvcMain->AddAudioSource(move_, ground.audioClip_tireMoveSound, qvcMain->kit->resources->audioMixerGroupWheelMove,
                            true, GetObject());
    if (!move_) return;
    // The clamped volume is stored in the voice because the fade below continues from it.
    move_->volume = Clamp01(ground.audioClip_tireMoveSoundVolume * volume);
    move_->SetVolume(move_->volume);
    move_->SetPitch(kRollingPitch.At(move_->volume) * pitch);
  } else if (move_) {
    constexpr float kFade = 0.18f;  // all but silent after one frame
    // At 0.02 s per frame the factor is 0.0036: a volume of 0.5 drops to 0.0018, and on the next
    // frame falls below kSilence, which frees the voice.
    move_->volume *= GetWorld().Delta() * kFade;
    move_->SetVolume(move_->volume);
    move_->SetPitch(kFadingPitch.At(move_->volume) * pitch);
    if (move_->volume <= kSilence) move_ = nullptr;
  }
}

void QVC_Wheel::PlayAudioSkid(size_t slot, float difference, float volume) {
  const QVC_GroundMaterial& ground = *qvc_groundMaterial;
  std::unique_ptr<VehicleVoice>& voice = skid_[slot];
  const std::string& clip = ground.audioClip_tireSkidSound[slot];
  if (volume > kSilence && difference > 0) {
    // The level rises from zero at the threshold, so the skid comes in without a click: 0.5 m/s
    // above it at a volume of 0.6 and a clip volume of 1 give 0.3.
    const float level = Clamp01(difference * volume * ground.audioClip_tireSkidSoundVolume[slot]);
    // Without the test of the level, a voice too quiet to keep would be created here and discarded
    // at the end of the same call.
    if (!voice && level > kSilence)
      qvcMain->AddAudioSource(voice, clip, qvcMain->kit->resources->audioMixerGroupWheelSkid, true, GetObject());
    if (voice) voice->volume = level;
  } else if (voice) {
    constexpr float kFadeRate = 40;  // 1/s
    Ease(voice->volume, 0.0f, GetWorld().Delta() * kFadeRate);
  }
  if (!voice) return;
  voice->SetVolume(voice->volume);
  voice->SetPitch(kSkidPitch.At(voice->volume) * qvcMain->qvcVS.wheelSkidSoundPitch);
  if (voice->volume <= kSilence) voice = nullptr;
}

/// Plays up to three layered bump clips, more for harder impacts.
void QVC_Wheel::CheckTireImpact() {
  const QVC_VehicleSettings& settings = qvcMain->qvcVS;
  if (!settings.tireImpactSoundOn) return;
  const float force = wheelHit.force.y;
  // The stored force is replaced before the tests below, so the difference is between successive
  // calls even when no bump is played.
  const float forceDelta = force - std::exchange(previousWheelHitForce_, force);
  const auto now = static_cast<float>(GetWorld().Time());
  // A bump that comes too soon after the last one is dropped, not delayed, and does not restart
  // the interval.
  if (forceDelta < settings.bumpForceDeltaThreshold || now - lastWheelBumpTime_ <= kMinBumpInterval) return;
  lastWheelBumpTime_ = now;
  // With a threshold of 1000 and a maximum of 5000, a rise of 3000 gives a strength of 0.5.
  const float strength = InverseLerp(settings.bumpForceDeltaThreshold, settings.bumpMaximumForceDelta, forceDelta);
  constexpr float kStrengthPerClip = 0.33f;
  constexpr float kPitchFall = 0.1f;  // from clip to clip
  constexpr float kPitchRise = 0.2f;  // with the strength
  // Clip i needs a strength of i * 0.33, so 0.5 plays clips 0 and 1 but not 2, which needs 0.66.
  for (size_t i = 0; i < settings.audioClip_tireImpact.size() && strength >= static_cast<float>(i) * kStrengthPerClip;
       ++i) {
    std::unique_ptr<VehicleVoice>& voice = impact_[nextImpact_];
    qvcMain->AddAudioSource(voice, settings.audioClip_tireImpact[i],
                            qvcMain->kit->resources->audioMixerGroupWheelImpact, false, GetObject());
    if (!voice) continue;
    voice->SetVolume(Lerp(settings.bumpMinimumVolume, settings.bumpMaximumVolume, strength));
    // At a strength of 0.5 the first clip plays at 1.1 times the set pitch and the second at 1.0,
    // which keeps the layers apart.
    voice->SetPitch((1 - kPitchFall * static_cast<float>(i) + kPitchRise * strength) * settings.tireImpactSoundPitch);
    // Slots are used in rotation, so the layers of one bump do not all compete for the same voice.
    // A clip that got no voice leaves its slot to the next.
    nextImpact_ = (nextImpact_ + 1) % impact_.size();
  }
}

}  // namespace vehicle_sim
