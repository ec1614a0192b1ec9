/*
 * Drives one exhaust outlet of a car: its smoke, its two flames and the backfire sound. Each
 * unpaused frame decides whether the outlet is shown, works out a brightness for each flame, then
 * sets the lights before the flares, which read the lights' intensity. The outlets share one
 * backfire voice held by the car, and `ownsBang_` marks the outlet that may drop it.
 */
#include "vehicle_view/effects/QVC_Exhaust.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout
using vehicle_sim::QVC_ExhaustEmitter;
using vehicle_sim::QVC_Main;

namespace {

constexpr float kFlameJitter = 0.12f;  // of a bang's pitch and a flame's brightness

/// A flame's light flickers, and is the brighter the higher its sound.
float Flicker(Random& random, float pitch) {
  constexpr float kIntensityPerPitch = 3;
  constexpr float kDimmest = 0.3f;
  return pitch * kIntensityPerPitch * random.Range(kDimmest, 1.0f);
}

}  // namespace

void QVC_Exhaust::Start() {
  car_ = GetObject().Find<QVC_Main>(Search::Parents);
  white_ = GetObject().Get<Particles>();
  // The children are optional, but without its own Particles the outlet does nothing in Frame().
  const Object* black = GetObject().Find("QVC_ExhaustBlack");
  black_ = black ? black->Get<Particles>() : nullptr;
  flame_ = FindFlame("QVC_ExhaustFlame");
  nos_ = FindFlame("QVC_ExhaustNOS");
}

QVC_Exhaust::Flame QVC_Exhaust::FindFlame(const char* child) const {
  const Object* at = GetObject().Find(child);
  if (!at) return {};
  Flame flame{at->Get<Particles>(), at->Find<Light>(Search::Children), at->Find<LensFlare>(Search::Children)};
  // The colour passes from particles to light to flare, so this order matters. Without a light,
  // the flare keeps its own colour.
  if (flame.light && flame.particles) flame.light->color = flame.particles->startColor.WithAlpha(1);
  if (flame.light && flame.flare) flame.flare->color = flame.light->color;
  return flame;
}

void QVC_Exhaust::Flame::Show(float intensity) {
  if (particles) particles->emission = intensity > 0;
  if (light) light->intensity = intensity;
}

void QVC_Exhaust::Frame() {
  if (!car_ || !white_ || GetWorld().timeScale == 0) return;  // a paused flame doesn't flicker
  // A negative index becomes a huge one here, so the size check rejects it like one past the end.
  const auto emitterIndex = static_cast<size_t>(index);
  const std::vector<QVC_ExhaustEmitter>& emitters = car_->qvcVS.exhaustEmitters;
  const QVC_ExhaustEmitter* emitter = emitterIndex < emitters.size() ? &emitters[emitterIndex] : nullptr;
  const bool isShown = emitter && car_->engineRunning && emitter->active && car_->qvcVS.useExhaust &&
                       car_->camDistance < emitter->cullingDistance;
  Random& random = GetWorld().random;
  float flame = 0;
  float nos = 0;
  // Emitter() indexes the list unchecked, so the methods that use it run only here, once the
  // emitter is known to exist.
  if (isShown) {
    UpdateEmissionSmoke();
    if (Backfires()) {
      // Adds up only the frames that backfire; Backfires() holds the sum against its limit and
      // resets it.
      exhaustFlameStartTime_ += GetWorld().Delta();
      const float jitter = random.Range(-kFlameJitter, kFlameJitter);
      PlayFlameSound(jitter);
      const float pitch = car_->audioSource_exhaust ? car_->qvcVS.backFireSoundPitch + jitter : 1;
      flame = Flicker(random, pitch) + jitter;
    }
    if (emitter->enableExhaustNOS && car_->nosInput > 0 && !car_->nosExhausted) {
      nos = Flicker(random, car_->nosSoundPitch);
      nos += random.Range(-kFlameJitter, kFlameJitter) * car_->nosInput;
    }
  } else {
    white_->emission = false;
    if (black_) black_->emission = false;
  }
  // Once its flame is out or the outlet is hidden, the owner drops the car's voice. The flame is
  // tested first, so a burning outlet keeps its ownership.
  if (flame == 0 && std::exchange(ownsBang_, false)) car_->audioSource_exhaust = nullptr;
  flame_.Show(flame);
  nos_.Show(nos);
  UpdateLensFlare(flame_);
  UpdateLensFlare(nos_);
}

// ---- smoke ----

void QVC_Exhaust::UpdateEmissionSmoke() {
  constexpr float kSmokelessSpeed = 60;  // km/h; above it only a lugging engine smokes
  constexpr float kLuggingThrottle = 0.7f;
  constexpr float kLuggingRevs = 0.5f;
  const float throttle = Clamp01(car_->throttleInput);
  const float slow = 1 - car_->genericSpeed_kph / kSmokelessSpeed;
  const bool isLugging = slow <= 0 && throttle > kLuggingThrottle && car_->engineRPMNormalized < kLuggingRevs;
  const float dark = Emitter().smokeDarkness;
  // At 30 km/h and half throttle, `slow` is 0.5 and `amount` 0.25. With a darkness of 0.4, white
  // smoke weighs 0.6 and black 0.4 * 1.5 / 2 = 0.3. A lugging engine gives full smoke instead, in
  // both colours unless the darkness is exactly 0 or 1.
  const float amount = isLugging ? 1 : Clamp01(slow * throttle);
  const bool smokes = slow > 0 || isLugging;
  const float white = isLugging && dark < 1 ? 1 : 1 - dark;
  const float black = isLugging && dark > 0 ? 1 : dark * (throttle + 1) / 2;
  Smoke(white_, smokes ? white : 0, amount, 1 - 0.5f * throttle);
  Smoke(black_, smokes ? black : 0, amount, 0.5f - 0.5f * throttle);
}

/// The opacity stays as the template has it.
void QVC_Exhaust::Smoke(Particles* smoke, float weight, float amount, float grey) {
  if (!smoke) return;
  smoke->emission = weight > 0;
  if (weight <= 0) return;
  const QVC_ExhaustEmitter& emitter = Emitter();
  // The weight scales speed, size and rate alike: a range of 2 to 6 at amount 0.25 and weight 0.5
  // gives 1.5.
  const float speed = weight * Lerp(emitter.min_startSpeed, emitter.max_startSpeed, amount);
  const float size = weight * Lerp(emitter.min_startSize, emitter.max_startSize, amount);
  smoke->rate = weight * Lerp(emitter.min_rateOverTime, emitter.max_rateOverTime, amount);
  smoke->startSpeed = {speed, speed};
  smoke->startSize = {size, size};
  smoke->startColor = {grey, grey, grey, smoke->startColor.a};
}

// ---- flames ----

/// A stalling engine misfires continuously; a healthy one backfires briefly on lift-off near peak torque.
bool QVC_Exhaust::Backfires() {
  constexpr float kLiftOffThrottle = 0.2f;
  constexpr float kMaxBackfireTime = 0.6f;  // s
  const QVC_ExhaustEmitter& emitter = Emitter();
  // Throttle or low revs rearm the timer. After lift-off the flame may burn until the time limit,
  // then stays out until one of them resets it.
  if (car_->engineLowRevs || car_->throttleInput >= kLiftOffThrottle) {
    exhaustFlameStartTime_ = 0;
    return car_->engineLowRevs;
  }
  const float rpmOffset = std::abs(car_->engineRPM - car_->qvcVS.maxEngineTorqueAtRPM);
  return emitter.enableExhaustFlame && exhaustFlameStartTime_ <= kMaxBackfireTime &&
         rpmOffset < emitter.exhaustFlameRPMRange * car_->rpmRangeRand;
}

/// One bang at a time for the whole car.
void QVC_Exhaust::PlayFlameSound(float jitter) {
  const vehicle_sim::QVC_VehicleSettings& settings = car_->qvcVS;
  if (!settings.backFireSoundOn || (car_->audioSource_exhaust && car_->audioSource_exhaust->IsPlaying())) return;
  const auto count = static_cast<int>(settings.audioClip_backFireSound.size());
  const std::string& clip = settings.audioClip_backFireSound[static_cast<size_t>(GetWorld().random.Range(0, count))];
  if (!car_->AddAudioSource(car_->audioSource_exhaust, clip, car_->kit->resources->audioMixerGroupBackFire, false,
                            GetObject()))
    return;
  // Ownership moves to this outlet and is taken from the others, so an earlier owner whose flame
  // dies can't cut off the new bang.
  for (QVC_Exhaust* outlet : car_->GetObject().FindAll<QVC_Exhaust>(Search::Children))
    outlet->ownsBang_ = outlet == this;
  car_->audioSource_exhaust->SetVolume(settings.backFireSoundVolume);
  car_->audioSource_exhaust->SetPitch(settings.backFireSoundPitch + jitter);
}

void QVC_Exhaust::UpdateLensFlare(Flame& flame) {
  constexpr float kFalloffPerDegree = 0.0111f;  // dark from just beyond 90 degrees off the pipe's axis
  constexpr float kReferenceDistance = 2;       // m at which the flare has `flareBrightness`
  if (!flame.flare) return;
  const float intensity = flame.light ? flame.light->intensity : 0;
  const Object* eye = intensity > 0 ? LensFlare::Eye(GetWorld()) : nullptr;
  if (eye) {
    const Vec3 to = eye->Position() - GetObject().Position();
    const float distance = to.Length();
    const float angle = LensFlare::Angle(to, GetObject().Forward());
    // At 45 degrees and 4 m, with a `flareBrightness` of 1, the glare is about 0.5 * 2 / 4 = 0.25.
    // Without a usable direction the last glare stays. Behind the pipe it turns negative, which
    // the clamp below makes dark.
    if (distance > 0 && angle > 0)
      flame.glare = (1 - kFalloffPerDegree * angle) * kReferenceDistance / distance * flareBrightness;
  }
  flame.flare->brightness = std::max(flame.glare * intensity, 0.0f);
}

}  // namespace vehicle_view
