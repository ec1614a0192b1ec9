#pragma once
#include "vehicle_sim/common/QVC_Resources.hpp"

namespace vehicle_sim {

/// A button or zone on the screen.
struct QVC_UIController {
  float inputValue = 0;  ///< 0 to 1
  bool isPressed = false;
  Vec2 pressPosition;    ///< px
  Ref<Object> floating;  ///< a mark that shows where a zone is pressed
};

/// The driving screen as a car sees it: which device steers, what is pressed, and which panels it wants shown. The
/// screen itself derives from this; a scene may have none.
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
  float qvc_joySteer = 0, qvc_joyGas = 0;                                             ///< -1 to 1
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
  virtual void MoveMarker(Control /*zone*/) {}  ///< its mark follows the finger, or hides
};

}  // namespace vehicle_sim
