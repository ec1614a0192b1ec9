#include "vehicle_view/sound/CarSound.hpp"

#include "vehicle_sim/common/QVS_Utility.hpp"

namespace vehicle_view {

namespace {

/// Collects every sound in a settings tree: the fields with "Clip" in their names.
void CollectClips(const engine::Value& from, bool isClip, std::vector<std::string>& paths) {
  isClip = isClip || from.key.find("Clip") != std::string::npos;
  for (const engine::Value& item : from.items) CollectClips(item, isClip, paths);
  if (isClip && !from.text.empty() && std::ranges::find(paths, from.text) == paths.end()) paths.push_back(from.text);
}

template <class T>
void CollectClipsOf(const T& record, std::vector<std::string>& paths) {
  engine::Value value;
  engine::FieldsOf<T>().Write(&record, nullptr, value);
  CollectClips(value, false, paths);
}

/// Copies a preset, but keeps the destination's priority.
void CopySounds(const QVC_EngineSound& from, QVC_EngineSound& to) {
  const int priority = to.priority;
  to = from;
  to.priority = priority;
}

}  // namespace

void CarSound::Wake() {
  car_ = GetObject().Get<QVC_Main>();
  ENGINE_ASSERT(car_);
  for (auto* player : GetObject().FindAll<LayeredEngineSound>(Search::Children, true))
    (player->isInterior ? interior : exterior) = player;
  DisablePlayers();
  auto* resources = GetWorld().FindService<Resources>();
  if (!resources || !GetWorld().FindService<VehicleSounds>()) return;
  std::vector<std::string> paths;
  CollectClipsOf(car_->qvcVS, paths);
  for (const QVC_GroundMaterial& ground : KitAssets(*resources).resources->qvc_groundMaterial)
    CollectClipsOf(ground, paths);
  for (const LayeredEngineSound* player : {exterior, interior})
    if (player) CollectClipsOf(*player, paths);
  std::erase_if(paths, [&](const std::string& path) { return !resources->Has<SoundClip>(path); });
  preloadedClips_ = resources->LoadAll<SoundClip>(paths);
}

void CarSound::Disable() {
  auto* sounds = GetWorld().FindService<VehicleSounds>();
  if (!sounds || sounds->followedCar != this) return;
  sounds->followedCar = nullptr;
  SetMasterFilter(0, engine::kNoLowPass);
}

void CarSound::SetInteriorEngineSound(bool isInterior) {
  car_->isInteriorVehicleSound = isInterior;
  ApplyInteriorEngineSound();
}

void CarSound::ApplyInteriorEngineSound() {
  auto* sounds = GetWorld().FindService<VehicleSounds>();
  if (!sounds || !IsOn()) return;
  if (sounds->followedCar && sounds->followedCar != this) sounds->followedCar->car_->isInteriorVehicleSound = false;
  sounds->followedCar = this;
  const QVC_VehicleSettings& settings = car_->qvcVS;
  if (car_->isInteriorVehicleSound)
    SetMasterFilter(settings.interior_Attenuation, settings.interior_LowPassFrequency);
  else
    SetMasterFilter(settings.exterior_Attenuation, settings.exterior_LowPassFrequency);
}

void CarSound::SetMasterFilter(float decibels, float cutoff) const {
  engine::Mixer& mixer = GetWorld().Get<engine::Sound>().GetMixer();
  const int group = mixer.Group(car_->kit->resources->audioMixerMaster);
  mixer.SetVolume(group, db_linear(decibels));
  mixer.SetLowPass(group, cutoff);
}

void CarSound::SwitchDoppler(bool on) {
  auto* sounds = GetWorld().FindService<VehicleSounds>();
  if (sounds && car_->qvcVS.useDoppler) sounds->SetDoppler(*car_->goAudioContainer, on ? car_->qvcVS.dopplerLevel : 0);
}

void CarSound::DisablePlayers() {
  if (exterior) exterior->SetEnabled(false);
  if (interior) interior->SetEnabled(false);
}

void CarSound::RunLayeredEngineSound() {
  constexpr float kRpmSmoothing = 25;  // 1/s
  kitSound.DestroyAll();
  const bool inside = car_->isInteriorVehicleSound;
  LayeredEngineSound& player = inside ? *interior : *exterior;
  LayeredEngineSound& other = inside ? *exterior : *interior;
  const bool isSwitching = other.IsEnabled();
  if (isSwitching) player.engineCurrentRPM = other.engineCurrentRPM;
  player.SetEnabled(true);
  player.isOpponent = !car_->isPlayer;
  player.maxRPMLimit = car_->qvcVS.maximumRPM + LayeredEngineSound::kOverRevs;
  player.carMaxSpeed = car_->qvcVS.maximumSpeed_kph;
  player.useRPMLimit = car_->qvcVS.useRPMLimitForLES;
  player.masterVolume = car_->qvcVS.masterVolumeForLES;
  // engineRPMSmoothed isn't updated for opponents, so smooth the rpm here.
  if (car_->engineRunning)
    Ease(player.engineCurrentRPM, car_->engineRPM, GetWorld().Delta() * kRpmSmoothing);
  else
    player.engineCurrentRPM = 0;
  player.carCurrentSpeed = car_->rigidSpeed_kph;
  player.gasPedalPressing = car_->changingGear ? 0 : Clamp01(std::abs(car_->throttleInput));
  player.isReversing = car_->currentGear == -1 && player.enableReverseGear;
  if (isSwitching) player.TakeOverFrom(other);
}

void CarSound::RunQVCEngineSounds() {
  DisablePlayers();
  kitSound.Run(*car_);
}

void CarSound::DestroyAllEngineSounds() {
  DisablePlayers();
  kitSound.DestroyAll();
}

void CarSound::PlayBrakeSound(float level) {
  const QVC_VehicleSettings& settings = car_->qvcVS;
  constexpr float kGain = 2.5f;
  constexpr float kMinVolume = 0.0001f;
  constexpr float kQuietPitch = 0.5f;
  const float volume = car_->brakeInput * kGain * settings.brakesSoundVolume * level;
  UpdateLoop(brakes_, settings.brakesSoundOn, settings.audioClip_brakes, car_->kit->resources->audioMixerGroupBrakes,
             volume, kMinVolume, Lerp(kQuietPitch, 1.0f, volume) * settings.brakesSoundPitch);
}

void CarSound::PlayWindSound(float level) {
  const QVC_VehicleSettings& settings = car_->qvcVS;
  constexpr float kMinVolume = 0.001f;
  constexpr float kLoudPitch = 0.7f;
  const float volume = settings.windSoundVolume * level;
  UpdateLoop(wind_, settings.windSoundOn,
             car_->isInteriorVehicleSound ? settings.audioClip_windInt : settings.audioClip_windExt,
             car_->kit->resources->audioMixerGroupWind, volume, kMinVolume,
             Lerp(1.0f, kLoudPitch, volume) * settings.windSoundPitch);
}

void CarSound::UpdateLoop(std::unique_ptr<VehicleVoice>& voice, bool isOn, const std::string& clip,
                          const std::string& group, float volume, float minVolume, float pitch) {
  if (car_->vehicleOutOfRange || !isOn || volume <= minVolume)
    voice = nullptr;
  else
    car_->AddAudioSource(voice, clip, group, true, *car_->goAudioContainer);
  if (!voice) return;
  voice->SetVolume(volume);
  voice->SetPitch(pitch);
}

void CarSound::LoadEngineSound(size_t preset) {
  const std::vector<QVC_EngineSound>& presets = car_->kit->resources->qvc_engineSound;
  if (preset >= presets.size()) return;
  car_->StopAllSounds();
  CopySounds(presets[preset], car_->qvcVS.qvc_engineSound);
}

void CarSound::SaveEngineSound(size_t preset) {
  std::vector<QVC_EngineSound>& presets = car_->kit->resources->qvc_engineSound;
  if (preset >= presets.size()) return;
  car_->StopAllSounds();
  CopySounds(car_->qvcVS.qvc_engineSound, presets[preset]);
}

void CarSound::Load_audioClip_gearShifting(size_t set) {
  const std::vector<QVC_GearShiftingSound>& sets = car_->kit->resources->gearShiftingSounds;
  if (set >= sets.size()) return;
  car_->qvcVS.audioClipGearShiftingExtDown = sets[set].audioClipGearShiftingExtDown;
  car_->qvcVS.audioClipGearShiftingExtUp = sets[set].audioClipGearShiftingExtUp;
  car_->qvcVS.audioClipGearShiftingIntDown = sets[set].audioClipGearShiftingIntDown;
  car_->qvcVS.audioClipGearShiftingIntUp = sets[set].audioClipGearShiftingIntUp;
}

}  // namespace vehicle_view
