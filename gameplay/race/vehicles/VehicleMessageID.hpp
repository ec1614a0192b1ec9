#pragma once
#include <string_view>

namespace gameplay {

/// What changes in the unsaved edits of the player's car. The garage follows on the car that it shows.
struct VehicleMessageID {
  static constexpr std::string_view StanceEdited = "StanceEdited";  ///< with the records::VehicleCustomType
  static constexpr std::string_view PaintingEdited = "PaintingEdited";
  static constexpr std::string_view LicensePlateEdited = "LicensePlateEdited";
  static constexpr std::string_view EditsDropped = "EditsDropped";
};

}  // namespace gameplay
