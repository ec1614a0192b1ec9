/*
 * Enters the device input code in the feature list: a starter that initialises the input manager,
 * the component types that take part, and a hook that adds the focus check when the game starts.
 */
#include "engine/host/Host.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/device_input/FocusCheck.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"
#include "gameplay/base/device_input/PauseInputComponent.hpp"
#include "gameplay/base/device_input/RaceArrowInputComponent.hpp"

namespace gameplay {

void RegisterBaseDeviceInput(FeatureList& features) {
  // The lambda puts off Instance() until the starter runs, so registration itself doesn't need the
  // manager.
  features.ProvideStarter("PhysicsDeviceInputManager", [] { PhysicsDeviceInputManager::Instance().Init(); });
  // InputActionHandler is abstract and stays out of this list.
  features.AddComponents<PhysicsDeviceInputManager, PhysicsDeviceInputIcon, DescForInputComponent, CanvasNavigator,
                         ArrowScrollViewInputComponent, PopupArrowInputComponent, BumperMultiButtonInputComponent,
                         PopupArrowHorizontalMultiButtonComponent, BumperTwoButtonInputComponent,
                         TriggerTwoButtonInputComponent, PopupArrowHorizontalTwoButtonInputComponent,
                         PopupArrowVerticalTwoButtonInputComponent, ConfirmInputComponent, CancelInputComponent,
                         PopupConfirmInputComponent, PopupCancelInputComponent, MenuInputComponent, XInputComponent,
                         YInputComponent, PauseInputComponent, RaceArrowInputComponent>();
  // The check needs the host's script, which the callback receives as part of the host.
  features.OnGameStart([](engine::Host& host) { AddFocusCheck(host.GetScript()); });
}

}  // namespace gameplay
