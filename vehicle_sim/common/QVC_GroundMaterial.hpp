#pragma once
#include "engine/math/Fields.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// A fixed-size list of clip paths; entries may be empty.
template <size_t N>
using ClipSlots = std::array<std::string, N>;
using ThreeVolumes = std::array<float, 3>;

/// A surface type: its grip, particles, skid marks and sounds.
struct QVC_GroundMaterial {
  FIELDS(QVC_GroundMaterial)
  FIELD(std::string, physicMaterial);  ///< the physics material that selects it
  FIELD(float, forwardFriction_Stiffness, 1);
  FIELD(float, sidewaysFriction_Stiffness, 1);
  FIELD(float, particleForwardStartThreshold, 1);  ///< m/s of slip, as are the others
  FIELD(float, particleSidewayStartThreshold, 1);
  FIELD(float, particleForwardAmount, 0.5f);
  FIELD(float, particleSidewayAmount, 0.5f);
  FIELD(float, skidForwardTrailStartThreshold, 0.95f);  ///< of 5 m/s
  FIELD(float, skidSidewayTrailStartThreshold, 0.9f);
  FIELD(bool, particlesAlwaysActive);  ///< emits even without slip
  FIELD(float, skidForwardVolume, 0.5f);
  FIELD(float, skidSidewayVolume, 0.5f);
  FIELD(float, skidTrailtrailDestroySpeed, 0.4f);
  FIELD(float, wheelDampingRate, 1);
  FIELD(std::string, skidParticles);  ///< a template with VehicleParticles
  FIELD(std::string, skidTrail);      ///< a template with a VehicleTrail
  FIELD(float, trailerIntensity, 1);
  FIELD(bool, trailerAlwaysActive);
  FIELD(std::string, audioClip_tireMoveSound);
  FIELD(float, audioClip_tireMoveSoundVolume, 1);
  FIELD(std::string, audioClip_vehicleScratchSound);
  FIELD(float, audioClip_vehicleScratchSoundVolume, 1);
  FIELD(ClipSlots<3>, audioClip_tireSkidSound);  ///< 0 and 1 sideways, 2 forwards
  FIELD(ThreeVolumes, audioClip_tireSkidSoundVolume, 1, 1, 1);
  FIELD(float, wheelForwardSkidSoundThreshold, 0.01f);
  FIELD(float, wheelSidewaySkidSoundThreshold, 0.01f);
};

}  // namespace vehicle_sim
