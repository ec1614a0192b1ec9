/*
 * Turns the car's physics contacts into impact sounds, particles, a scraping sound and dents.
 * ContactBegin() handles the hit and starts a silent scrape, ContactStay() sets its volume and
 * pitch from the sliding speed, and ContactEnd() stops it. `collisionTransform_` remembers the
 * object touched last, and only that one keeps the scrape going.
 */
#include "vehicle_view/effects/VehicleContacts.hpp"

#include "engine/render/Particles.hpp"
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_sim/controller/CollisionResponse.hpp"
#include "vehicle_view/effects/VehicleDeformation.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

/// A body that bottoms out on a kerb or on grass hasn't collided with anything.
static bool IsGround(int layer, const vehicle_sim::QVS_LayerManager& layers) {
  return layer == layers.layerRoad || layer == layers.layerCurb || layer == layers.layerOffroad ||
         layer == layers.layerTerrain;
}

/// A car touches with several colliders in turn.
static Object& Touched(const Contact& contact) {
  // A body stands for all its colliders, so sliding from one to the next still counts as the same
  // object.
  const Body* body = contact.other->GetBody();
  return body ? body->GetObject() : contact.other->GetObject();
}

void VehicleContacts::Start() {
  car_ = GetObject().Get<vehicle_sim::QVC_Main>();
}

void VehicleContacts::Disable() {
  // Releases the voices; later contacts create them again on demand.
  for (auto& voice : collisions_) voice = nullptr;
  scratch_ = nullptr;
}

void VehicleContacts::ContactBegin(const Contact& contact) {
  if (!car_ || contact.points.empty() || !contact.other) return;
  const Vec3& velocity = contact.relativeVelocity;
  const float impact = vehicle_sim::ImpactStrength(contact);
  if (impact > vehicle_sim::kMinImpactStrength) CollisionSounds(impact);
  CollisionParticles(contact, impact);
  StartScratch(contact);
  const vehicle_sim::QVC_VehicleSettings& settings = car_->qvcVS;
  // The dent vector has the direction of the velocity, turned into car space, and the length
  // `impact` times the multiplier. An impact of 0.5 with a multiplier of 2 gives length 1,
  // whatever the speed.
  if (settings.enableVehicleDeformation &&
      impact * settings.deformationMultiplier > settings.collisionMagnitudeThreshold)
    if (auto* panels = GetObject().Get<VehicleDeformation>())
      panels->Deform(contact, GetObject().Rotation().Inverse() * velocity *
                                  (impact / velocity.Length() * settings.deformationMultiplier));
  // Effects run for any car and surface, but the game hears only of the player's contacts off the
  // ground layers. Their strength isn't tested, so a light touch counts too.
  if (!car_->isPlayer || IsGround(contact.other->GetObject().layer, *car_->kit->layers)) return;
  if (auto* game = GetWorld().FindService<vehicle_sim::RaceGame>()) game->OnPlayerCollision();
}

void VehicleContacts::ContactStay(const Contact& contact) {
  if (!car_ || contact.points.empty() || !contact.other || collisionTransform_ != Ref(Touched(contact))) return;
  // ContactEnd() may have dropped the voice because another contact ended, so a scrape that goes
  // on starts it again.
  if (!scratch_) StartScratch(contact);
  const float speed = contact.relativeVelocity.Length();
  constexpr float kFullScratchSpeed = 10;  // m/s
  constexpr float kMinStrength = 0.001f;
  constexpr float kLowestPitch = 0.75f;
  // At 5 m/s the strength is 0.5, which gives half the set volume and 1.25 times the set pitch.
  // From 10 m/s on, both stay at their highest.
  const float strength = std::min(speed / kFullScratchSpeed, 1.0f);
  if (strength <= kMinStrength) return;
  if (scratch_) {
    scratch_->SetVolume(strength * car_->qvcVS.vehicleScratchSoundVolume);
    scratch_->SetPitch((strength + kLowestPitch) * car_->qvcVS.vehicleScratchSoundPitch);
  }
  CollisionParticles(contact, speed);
}

void VehicleContacts::StopScratch(const Contact& contact) {
  if (contact.other && collisionTransform_ == Ref(Touched(contact))) scratch_ = nullptr;
}

void VehicleContacts::ContactEnd(const Contact&) {
  scratch_ = nullptr;
}

/// The harder the hit, the later its clip in the list, and the louder.
void VehicleContacts::CollisionSounds(float impact) {
  constexpr float kClipsPerImpact = 12;
  constexpr float kSoftestVolume = 0.75f;
  const vehicle_sim::QVC_VehicleSettings& settings = car_->qvcVS;
  if (!settings.vehicleCollisionsSoundOn) return;
  const size_t last = collisions_.size() - 1;
  // An impact of 0.25 picks clip 3 of 0 to 5, played at 0.9 of the set volume. Each clip has its
  // own voice, so hits of different strength can overlap. The settings need a clip for every
  // voice.
  const size_t which = std::min(static_cast<size_t>(impact * kClipsPerImpact), last);
  auto& voice = collisions_[which];
  car_->AddAudioSource(voice, settings.audioClip_vehicleCollisions[which],
                       car_->kit->resources->audioMixerGroupVehicleCollisions, false, GetObject());
  if (!voice) return;
  voice->SetVolume(Lerp(kSoftestVolume, 1.0f, static_cast<float>(which) / static_cast<float>(last)) *
                   settings.vehicleCollisionsSoundVolume);
  voice->SetPitch(settings.vehicleCollisionsSoundPitch);
}

void VehicleContacts::CollisionParticles(const Contact& contact, float strength) {
  const int count = TruncateToInt(strength * car_->qvcVS.vehicleContactParticlesAmount);
  if (!car_->qvcVS.enableVehicleContactParticles || count <= 0) return;
  for (const Ref<Object>& effect : car_->contactParticlesList) {
    auto* main = effect ? effect->Get<Particles>() : nullptr;
    // The effects form a pool: the first idle one is moved to the contact and played. While all
    // are busy, a contact adds no particles, which also limits what ContactStay() can start.
    if (!main || main->IsPlaying()) continue;
    // They fly off along the other's surface.
    effect->SetPositionAndRotation(contact.points[0].point,
                                   Quat::Look(contact.relativeVelocity + contact.points[0].normal * (strength * 0.3f)));
    main->emission = true;
    main->maxParticles = count;
    for (const char* child : {"Sparks", "Smoke"})
      if (const Object* part = effect->Find(child))
        if (auto* particles = part->Get<Particles>()) particles->maxParticles = count;
    return main->Play();
  }
}

void VehicleContacts::StartScratch(const Contact& contact) {
  if (!car_->qvcVS.vehicleScratchSoundOn) return;
  // Set before the sound is chosen, so ContactStay() follows this object even if no voice can be
  // made.
  collisionTransform_ = Touched(contact);
  const auto& grounds = car_->kit->resources->qvc_groundMaterial;
  if (grounds.empty()) return;
  const auto found = std::find_if(grounds.begin(), grounds.end(), [&](const vehicle_sim::QVC_GroundMaterial& ground) {
    return ground.physicMaterial == contact.other->material;
  });
  // A surface that isn't listed uses the first entry's sound. The voice starts silent because only
  // ContactStay() knows how fast the car slides.
  if (car_->AddAudioSource(scratch_, (found == grounds.end() ? grounds.front() : *found).audioClip_vehicleScratchSound,
                           car_->kit->resources->audioMixerGroupVehicleCollisions, true, GetObject()))
    scratch_->SetVolume(0);
}

}  // namespace vehicle_view
