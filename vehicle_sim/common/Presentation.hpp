#pragma once
#include <memory>
#include <string>

#include "engine/objects/Templates.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

/// What a car needs to be seen and heard. Components beside or below it implement these; without them it drives all the
/// same. The car finds them by interface.
namespace vehicle_sim {

class VehicleVoice;

/// Something that is only seen, by its packaged path; none where a program has no such files.
inline Asset<Template> FindEffect(const World& world, const std::string& path) {
  auto* resources = world.FindService<Resources>();
  return resources && !path.empty() && resources->Has<Template>(path) ? resources->Load<Template>(path) : nullptr;
}

/// How a sound on a car is played. Distances in m.
struct VoiceRequest {
  std::string clip;   ///< path
  std::string group;  ///< of the mixer
  bool loop = false;
  int priority = 128;
  float minRolloffDistance = 5, maxRolloffDistance = 500;
  float doppler = 0;
  float start = 0;                           ///< share of the clip, 0 to 1
  const VehicleVoice* inStepWith = nullptr;  ///< another loop of the same engine, so that they fire together
};

/// A playing sound. It stops when it is deleted.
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

/// A service of the world; without it all is silent.
class VehicleAudio {
 public:
  virtual ~VehicleAudio() = default;
  virtual std::unique_ptr<VehicleVoice> Play(const VoiceRequest& request, Object& at) = 0;
  virtual float ClipLength(const std::string& clip) const = 0;  ///< s
  virtual void AddReverbZone(Object& at, int preset) = 0;       ///< counted as the sound part does
};

/// The sound of the engine, in layers; on the car's own object.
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

/// A cloud of dust or smoke.
class VehicleParticles {
 public:
  virtual ~VehicleParticles() = default;
  virtual void Emit(const Vec3& place, int most) = 0;  ///< one more, while no more than `most` are there
  virtual void Stop() = 0;
};

/// A trace that a tyre leaves.
class VehicleTrail {
 public:
  virtual ~VehicleTrail() = default;
  virtual void SetAlpha(float alpha) = 0;  ///< how strong it is from here on
  virtual void Dissolve(float speed) = 0;  ///< fades, then destroys its object
};

/// A lamp's mesh.
class VehicleLamp {
 public:
  virtual ~VehicleLamp() = default;
  virtual Color OwnColor(int material) const = 0;
  virtual void SetEmission(int material, bool on) = 0;
  virtual void SetColors(int material, const Color& color, const Color& emission) = 0;
};

/// A light spot or lens flare.
class VehicleLightSpot {
 public:
  virtual ~VehicleLightSpot() = default;
  virtual void InitLight(int /*light*/) {}
  virtual void SetLensFlareStatus(bool on) = 0;
  virtual void SetLightSpotStatus(bool on) = 0;
};

/// A number or word on a dashboard.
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
  virtual void SetColor(const std::string& /*material*/, const Color& /*color*/) {}  ///< of this mesh alone
};

/// A moving part of engine or suspension that follows two joints.
class VehicleBone {
 public:
  virtual ~VehicleBone() = default;
  virtual void UpdateBone() = 0;
  virtual void SetAxisRotation(const Vec3& degrees) = 0;
};

/// The body's panels: their dents come out again.
class VehicleBodywork {
 public:
  virtual ~VehicleBodywork() = default;
  virtual bool InitVehicleMeshFilters() = 0;  ///< whether all panels can be dented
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
};

/// A camera that is fixed to the car, and may hang on a soft joint.
class VehicleCameraMount {
 public:
  virtual ~VehicleCameraMount() = default;
  virtual float JointMass() const = 0;  ///< kg; 0: it doesn't hang
};

/// The figure at the wheel; on the object that the car calls its driver.
class VehicleDriver {
 public:
  virtual ~VehicleDriver() = default;
  virtual void InitRagDoll() = 0;
  virtual void ResetPositions() = 0;
  virtual void SetAnimated(bool animated) = 0;
  virtual Object* MiddleSpine() = 0;
};

}  // namespace vehicle_sim
