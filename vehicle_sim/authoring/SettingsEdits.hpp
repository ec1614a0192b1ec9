#pragma once
#include "vehicle_sim/controller/QVC_Resources.hpp"

/// Editing operations for tuning screens. The game doesn't use them yet.
namespace vehicle_sim::SettingsEdits {

// ---- list edits; an index out of range is ignored ----

template <class T>
void Remove(std::vector<T>& list, size_t index) {
  if (index < list.size()) list.erase(list.begin() + static_cast<std::ptrdiff_t>(index));
}
template <class T>
void MoveDown(std::vector<T>& list, size_t index) {
  if (index + 1 < list.size()) std::swap(list[index], list[index + 1]);
}
template <class T>
void MoveUp(std::vector<T>& list, size_t index) {
  if (index > 0) MoveDown(list, index - 1);
}

void AddWeather(QVC_Resources& kit);
void AddTireType(QVC_VehicleSettings& settings);
/// Copies materials and weather behaviour; the destination keeps its temperatures and pressures.
void CopyTireTypeElement(const QVC_TireType& source, QVC_TireType& destination);

/// Of a solid cylinder about a diameter, in kg m², limited to what a wheel's simulation can take.
inline float CalculateMomentOfInertia(float mass, float width, float radius) {
  constexpr float kMin = 0.005f;
  constexpr float kMax = 20;
  return std::clamp(mass / 12 * (width * width + 3 * radius * radius), kMin, kMax);
}

// ---- load sound presets into a car; an unknown preset changes nothing ----

void Load_default_audioClips(QVC_VehicleSettings& settings, const QVC_Resources& kit);  ///< all but the boost's
void Load_audioClip_gearShifting(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset);
void Load_audioClip_wind(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset);
void Load_audioClip_backFire(QVC_VehicleSettings& settings, const QVC_Resources& kit, int preset);
void Load_audioClip_NOS(QVC_VehicleSettings& settings, const QVC_Resources& kit);

}  // namespace vehicle_sim::SettingsEdits
