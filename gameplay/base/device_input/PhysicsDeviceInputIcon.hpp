#pragma once
#include "engine/objects/Object.hpp"
#include "records/EnumerationNames.hpp"

namespace gameplay {

/// The glyphs; each is the object of that name in the icon's template.
ENUMERATION(PhysicsDeviceInputType, None = 0, KeyboardMinus = 1, KeyboardPlus = 2, KeyboardComma = 3,
            KeyboardPeriod = 4, KeyboardReturn = 5, KeyboardEscape = 6, KeyboardX = 7, KeyboardY = 8, KeyboardSpace = 9,
            KeyboardArrow = 10, KeyboardArrowUp = 11, KeyboardArrowDown = 12, KeyboardArrowLeft = 13,
            KeyboardArrowRight = 14, ControllerLeftBumper = 15, ControllerRightBumper = 16, ControllerLeftTrigger = 17,
            ControllerRightTrigger = 18, ControllerButtonA = 19, ControllerButtonB = 20, ControllerButtonX = 21,
            ControllerButtonY = 22, ControllerMenu = 23, ControllerDPad = 24, ControllerDPadUp = 25,
            ControllerDPadDown = 26, ControllerDPadLeft = 27, ControllerDPadRight = 28)

/// A button prompt: shows the key or gamepad control of the input component above it (the part `InputIcon`).
class PhysicsDeviceInputIcon : public engine::Component {
 public:
  FIELDS(PhysicsDeviceInputIcon)
  /// Glyphs are copied from the template at first use. None deactivates the icon, so that it leaves no gap in a row.
  void UpdateIconDisplay(PhysicsDeviceInputType iconType);

  engine::Ref<engine::Object> CurrentTypeIcon;
};

}  // namespace gameplay
