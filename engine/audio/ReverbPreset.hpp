#pragma once
#include "engine/core/Fields.hpp"

namespace engine {

/// How a place answers to sound, from none to much: the open plain is nearly dry, tunnels and halls ring.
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
