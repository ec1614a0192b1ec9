#pragma once
#include "engine/core/Fields.hpp"

namespace engine {

/// EFX reverb presets, ordered roughly from dry to reverberant.
enum class ReverbPreset {
  None,
  Plain,
  Forest,
  Mountains,
  City,
  Alley,
  Grandstand,
  ParkingLot,
  Underpass,
  Tunnel,
  Hangar
};
constexpr auto NamesOf(ReverbPreset) {
  return std::to_array<const char*>({"None", "Plain", "Forest", "Mountains", "City", "Alley", "Grandstand",
                                     "ParkingLot", "Underpass", "Tunnel", "Hangar"});
}

}  // namespace engine
