#pragma once
#include <memory>
#include <string>

#include "engine/objects/Templates.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

/// Interfaces through which the simulation reaches rendering and audio. Components on or below the car implement them
/// (see vehicle_view); all are optional and none affects the physics.
namespace vehicle_sim {

class QVC_Main;
class VehicleVoice;

/// Loads a visual effect's template; null in headless builds that don't package it.
inline Asset<Template> FindEffect(const World& world, const std::string& path) {
  auto* resources = world.FindService<Resources>();
  return resources && !path.empty() && resources->Has<Template>(path) ? resources->Load<Template>(path) : nullptr;
}

/// Parameters of a 3D sound on a car. Distances in m.
struct VoiceRequest {
  std::string clip;   ///< path
  std::string group;  ///< mixer group
  bool loop = false;
  int priority = 128;
  float minRolloffDistance = 5;
  float maxRolloffDistance = 500;
  float doppler = 0;
  float start = 0;                           ///< start offset, as a fraction of the clip
  const VehicleVoice* inStepWith = nullptr;  ///< a loop to phase-lock with, so that engine layers fire together
};

/// Handle of a playing sound, which stops when the handle is destroyed.
class VehicleVoice {
 public:
  virtual ~VehicleVoice() = default;
  virtual void SetVolume(float volume) = 0;
  virtual void SetPitch(float pitch) = 0;
  virtual bool IsPlaying() const = 0;
  virtual void Restart() = 0;  ///< from the beginning

  std::string clip;
  float volume = 0;  ///< as last set by the car
};

/// A voice's pitch by its volume: the louder, the higher.
struct PitchRange {
  float quiet;
  float rise;  ///< at full volume

  float At(float volume) const { return quiet + rise * Clamp01(volume); }
};

/// World service that plays the cars' sounds; without it they are silent.
class VehicleAudio {
 public:
  virtual ~VehicleAudio() = default;
  virtual std::unique_ptr<VehicleVoice> Play(const VoiceRequest& request, Object& at) = 0;
  virtual float ClipLength(const std::string& clip) const = 0;  ///< s
  virtual void AddReverbZone(Object& at, int preset) = 0;       ///< an engine::ReverbPreset
};

/// Engine, brake and wind audio; lives on the car's root object.
class VehicleEngineSound {
 public:
  virtual ~VehicleEngineSound() = default;
  virtual bool HasLayeredPlayers() const { return false; }
  virtual void RunLayeredEngineSound() {}
  virtual void RunQVCEngineSounds() {}
  virtual void DestroyReverseEngineSound() {}
  virtual void DestroyMaximumEngineSound() {}
  virtual void DestroyAllEngineSounds() {}
  virtual void PlayBrakeSound(float /*level*/) {}
  virtual void PlayWindSound(float /*level*/) {}
};

/// A particle emitter for dust or smoke.
class VehicleParticles {
 public:
  virtual ~VehicleParticles() = default;
  virtual void Emit(const Vec3& position, int maxAlive) = 0;
  virtual void Stop() = 0;
};

/// A skid mark.
class VehicleTrail {
 public:
  virtual ~VehicleTrail() = default;
  virtual void SetAlpha(float alpha) = 0;  ///< opacity of the segments added from now on
  virtual void Dissolve(float speed) = 0;  ///< fades, then destroys its object
};

/// A lamp mesh with emissive materials.
class VehicleLamp {
 public:
  virtual ~VehicleLamp() = default;
  virtual Color OwnColor(int material) const = 0;
  virtual void SetEmission(int material, bool on) = 0;
  virtual void SetColors(int material, const Color& color, const Color& emission) = 0;
};

/// A spot light or lens flare.
class VehicleLightSpot {
 public:
  virtual ~VehicleLightSpot() = default;
  virtual void InitLight(int /*light*/) {}
  virtual void SetLensFlareStatus(bool on) = 0;
  virtual void SetLightSpotStatus(bool on) = 0;
};

/// A text label.
class VehicleText {
 public:
  virtual ~VehicleText() = default;
  virtual void SetText(const std::string& text) = 0;
};

/// A mesh whose material can be changed by name.
class VehicleMesh {
 public:
  virtual ~VehicleMesh() = default;
  virtual void SetMaterial(int slot, const std::string& material) = 0;
  virtual void SetColor(const std::string& /*material*/, const Color& /*color*/) {}  ///< affects this instance only
};

/// A suspension or engine part that is posed between two anchors.
class VehicleBone {
 public:
  virtual ~VehicleBone() = default;
  virtual void UpdateBone() = 0;
  virtual void SetAxisRotation(const Vec3& degrees) = 0;
};

/// The body's mesh deformation.
class VehicleBodywork {
 public:
  virtual ~VehicleBodywork() = default;
  virtual bool InitVehicleMeshFilters() = 0;  ///< whether the meshes can be deformed
  virtual void RepairVehicle(float seconds) = 0;
};

/// A mirror's camera.
class VehicleMirror {
 public:
  virtual ~VehicleMirror() = default;
  virtual void SetCullingMask(uint32_t layers) = 0;
};

/// The race camera, on the object named "QVS Camera".
class VehicleCamera {
 public:
  virtual ~VehicleCamera() = default;
  virtual void Follow(Object& car, Object* steeringWheel) = 0;
  virtual void LookAt(Object& target) = 0;
  virtual void Init(bool firstActivation) = 0;
  virtual QVC_Main* FollowedCar() const = 0;
};

/// An on-board camera, optionally attached by a spring joint.
class VehicleCameraMount {
 public:
  virtual ~VehicleCameraMount() = default;
  virtual float JointMass() const = 0;  ///< kg; 0 for a rigid mount
};

/// The driver's avatar, on or below QVC_Main::qvc_driver.
class VehicleDriver {
 public:
  virtual ~VehicleDriver() = default;
  virtual void InitRagDoll() = 0;
  virtual void ResetPositions() = 0;
  virtual void SetAnimated(bool animated) = 0;
  virtual Object* MiddleSpine() = 0;
};

}  // namespace vehicle_sim
