// Starting, stopping and distance culling of a car's sounds.
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

// Returns true just when a new voice was started; false also covers a sound that was already
// playing. The slot owns its voice, so setting it to null destroys the voice. A loop that is
// already in the slot is left as it is.
bool QVC_Main::AddAudioSource(std::unique_ptr<VehicleVoice>& slot, const std::string& clip, const std::string& group,
                              bool loop, Object& container, int priority, const VehicleVoice* inStepWith) {
  auto* audio = GetWorld().FindService<VehicleAudio>();
  if (!audio || clip.empty()) return false;
  // Tested before the slot is looked at, so a sound already playing is also dropped when the
  // camera moves away or time is stopped.
  if (camDistance > qvcVS.audioCullingDistance || GetWorld().timeScale == 0) {
    slot = nullptr;
    return false;
  }
  if (slot && !loop && !slot->IsPlaying()) slot = nullptr;  // a finished one-shot
  if (slot) {
    if (!loop) slot->Restart();
    return false;
  }
  VoiceRequest request;
  request.clip = clip;
  request.group = group;
  request.loop = loop;
  request.priority = priority;
  request.minRolloffDistance = qvcVS.minRolloffDistance;
  request.maxRolloffDistance = qvcVS.maxRolloffDistance;
  request.doppler = qvcVS.useDoppler ? qvcVS.dopplerLevel : 0;
  request.start = loop ? GetWorld().random.Unit() : 0;  // a random offset keeps identical cars from phasing
  request.inStepWith = inStepWith;
  slot = audio->Play(request, container);
  if (slot) slot->clip = clip;
  return slot != nullptr;
}

void QVC_Main::StopAllSounds() {
  for (auto* voice : {&gearSound_, &turboSound_, &nosSound_, &indicatorSound_, &startSound_, &audioSource_exhaust})
    *voice = nullptr;
  if (auto* engine = GetObject().Get<VehicleEngineSound>()) {
    engine->DestroyAllEngineSounds();
    engine->PlayBrakeSound(0);
    engine->PlayWindSound(0);
  }
  ForEachWheel([](QVC_Wheel& wheel, const QVC_WheelSettings&) { wheel.StopSounds(); });
}

void QVC_Main::UpdateSounds() {
  // Without an active camera nothing is changed, not even to silence.
  if (!activeQVSCamera) return;
  vehicleOutOfRange = camDistance > qvcVS.maxRolloffDistance;
  auto* engine = GetObject().Get<VehicleEngineSound>();
  if (engine) {
    // Squaring keeps low speeds quiet: at half of full speed the value is 0.25.
    engine->PlayBrakeSound(normalizedSpeed * normalizedSpeed);
    engine->PlayWindSound(normalizedSpeed * normalizedSpeed);
  }
  // Comes before the engine check, so wheels and one-shots also fall silent on a car without a
  // VehicleEngineSound.
  if (vehicleOutOfRange) return StopAllSounds();
  if (!engine) return;
  const bool layered = qvcVS.engineSoundType == EngineSoundType::LayeredEngineSound && engine->HasLayeredPlayers();
  // A stopped engine stays audible until its revs reach 0. The engineSoundOn switch doesn't affect
  // layered sound.
  if ((!engineRunning && engineRPM == 0) || (!layered && !qvcVS.engineSoundOn)) return engine->DestroyAllEngineSounds();
  if (currentGear >= 0)
    engine->DestroyReverseEngineSound();
  else
    engine->DestroyMaximumEngineSound();
  if (layered)
    engine->RunLayeredEngineSound();
  else
    engine->RunQVCEngineSounds();
}

}  // namespace vehicle_sim
