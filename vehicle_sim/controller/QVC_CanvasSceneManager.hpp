#pragma once
#include "vehicle_sim/controller/QVC_Resources.hpp"

namespace vehicle_sim {

/// State of an on-screen button or touch zone.
struct QVC_UIController {
  float inputValue = 0;  ///< 0 to 1
  bool isPressed = false;
  Vec2 pressPosition;    ///< px
  Ref<Object> floating;  ///< marker at the touch position
};

/// The simulation's view of the driving UI: active input device, touch controls and panel visibility. The UI derives
/// from it; a scene need not have one.
class QVC_CanvasSceneManager : public Component {
 public:
  FIELDS(QVC_CanvasSceneManager)
  FIELD(QVC_Controller, qvc_controller, QVC_Controller::Mobile);
  FIELD(QVC_MobileController, qvc_mobileController, QVC_MobileController::Buttons);

  enum Control {
    gasButton,
    brakeButton,
    handBrakeButton,
    leftButton,
    rightButton,
    nosButton,
    gasButtonZone,
    brakeButtonZone,
    leftButtonZone,
    rightButtonZone,
    kControls
  };
  std::array<QVC_UIController, kControls> controls;
  float qvc_joySteer = 0;                                                             ///< -1 to 1
  float qvc_joyGas = 0;                                                               ///< -1 to 1
  std::shared_ptr<const QVC_Resources> settings = std::make_shared<QVC_Resources>();  ///< keys and sensitivities

  enum Panel {
    LedDisplay,
    NeedleDisplay,
    WarningButtons,
    LightButtons,
    NOSDisplay,
    FourWheelsInput,
    TwoWheelsInput,
    TiresDisplay
  };
  virtual void ShowPanel(Panel /*panel*/, bool /*shown*/) {}
  virtual void MoveMarker(Control /*zone*/) {}         ///< moves the zone's marker to the touch, or hides it
  virtual void ToggleTireSelector(bool /*active*/) {}  ///< the tyre menu of a pit stop
};

}  // namespace vehicle_sim
