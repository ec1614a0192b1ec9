/*
 * Runs the driving overlay: its panels, the choice of controller, the touch controls and the tyre
 * list. Start binds the buttons, and later choices go into the shared resources_, from where
 * ChangeController copies them to the canvas. OpenPanel is the one place here that shows, hides
 * and refills panels and sets the time scale, so the other methods go through it. Frame reopens
 * the current panel when the followed car changes. Positions in the tables below double as enum
 * values or option numbers, so their order matters.
 */
#include "gameplay/developer/vehicle_kit/KitCanvas.hpp"

#include "engine/input/Input.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/Dropdown.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/RawImage.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"
#include "gameplay/developer/vehicle_kit/TouchControls.hpp"
#include "gameplay/developer/vehicle_kit/TuningPanels.hpp"
#include "gameplay/developer/vehicle_kit/TyreGraphs.hpp"

namespace gameplay {

using vehicle_sim::QVC_Controller;
using vehicle_sim::QVC_Main;
using vehicle_sim::QVC_MobileController;

namespace {

// These must match the names of children of "Panels", since OpenPanel compares them with the
// objects' names.
constexpr std::string_view kControllerPanel = "Controller";
constexpr std::string_view kTireSelector = "TireSelector";

/// The children of "Touch", in the order of QVC_CanvasSceneManager::Control.
constexpr std::array kTouchButtons = {"Gas",   "Brake",   "Handbrake", "Left",     "Right",
                                      "Boost", "GasZone", "BrakeZone", "LeftZone", "RightZone"};

/// Racing wheels have no driver, so they aren't offered.
constexpr std::array<std::pair<QVC_Controller, const char*>, 5> kControllers = {{
    {QVC_Controller::Keyboard, "Keyboard"},
    {QVC_Controller::MousePointer, "Mouse"},
    {QVC_Controller::Mobile, "Touch"},
    {QVC_Controller::XBox360One, "Gamepad A"},
    {QVC_Controller::PS4, "Gamepad B"},
}};

// Joins a toggle's path to the setting it controls. The member pointer names no car, so the same
// entry works for whichever car is followed at the moment of use.
struct GearboxSwitch {
  const char* path;
  bool vehicle_sim::QVC_VehicleSettings::*setting;
};
constexpr GearboxSwitch kGearboxSwitches[] = {
    {"AutomaticGear/Switch", &vehicle_sim::QVC_VehicleSettings::automaticGear},
    {"HShifter/Switch", &vehicle_sim::QVC_VehicleSettings::logi_useHShifter},
};

// The controls are names of children of "Touch", and ChangeController hides the children that the
// current mode doesn't list. Modes that need tilt are left out of the drop-down on a device
// without an accelerometer.
struct TouchMode {
  const char* name;
  bool needsTilt;
  std::vector<std::string_view> controls;
};

/// In the order of QVC_MobileController.
const std::array<TouchMode, 5> kTouchModes = {{
    {"Buttons", false, {"Left", "Right", "Gas", "Brake", "Boost", "Handbrake"}},
    {"Automatic throttle", false, {"LeftZone", "RightZone"}},
    {"Tilt", true, {"Boost", "Handbrake"}},
    {"Tilt and automatic throttle", true, {"BrakeZone", "GasZone", "Boost", "Handbrake"}},
    {"Joysticks", false, {"JoyGas", "JoySteer", "Boost", "Handbrake"}},
}};

}  // namespace

// The arrow keys go into a private copy of the kit's resources, so the loaded ones keep their own
// bindings. The controller choice is still read from and written to resources_, not to this copy.
void KitCanvas::Start() {
  resources_ = vehicle_sim::KitAssets(GetWorld().Get<engine::Resources>()).resources;
  auto own = std::make_shared<vehicle_sim::QVC_Resources>(*resources_);
  own->kb.ThrottleInput = "UpArrow";
  own->kb.BrakeInput = "DownArrow";
  own->kb.SteeringLeftInput = "LeftArrow";
  own->kb.SteeringRightInput = "RightArrow";
  settings = std::move(own);

  // One index picks the button's name, its Control value and its entry in controls, so a misplaced
  // name would drive another control. The Marker is optional, and MoveMarker checks for it.
  for (size_t i = 0; i < kTouchButtons.size(); ++i) {
    engine::Object& object = kit::Child(kit::Child(GetObject(), "Touch"), kTouchButtons[i]);
    TouchButton& button = object.Add<TouchButton>();
    button.canvas = *this;
    button.control = static_cast<Control>(i);
    controls[i].floating = object.Find("Marker");
  }
  BindToolbar();
  BindControllerPanel();
  ChangeController();
  if (!kit::SceneCamera(GetWorld())) engine::LogError("No QVC camera in the scene");
}

// Buttons are found by the panels' names: a panel "Help" belongs to "Toolbar/ShowHelp". A click on
// the button of the open panel passes an empty name and so closes it.
void KitCanvas::BindToolbar() {
  for (const auto& panel : kit::Child(GetObject(), "Panels").Children())
    kit::OnClick(*this, "Toolbar/Show" + panel->name,
                 [this, name = panel->name] { OpenPanel(openPanel_ == name ? "" : name); });
  for (const auto& [path, step] : {std::pair{"Camera/Previous", -1}, {"Camera/Next", 1}})
    kit::OnClick(*this, path, [this, step = step] {
      if (QVS_Camera* camera = kit::SceneCamera(GetWorld())) camera->ChangeCamera(step);
    });
  // The previous and next camera buttons are hidden in a scene that has a race manager.
  const bool hasRaceControl = GetWorld().Find<vehicle_sim::QVAI_SceneManager>() != nullptr;
  kit::Child(GetObject(), "Camera").SetActive(!hasRaceControl);
  for (const GearboxSwitch& gearbox : kGearboxSwitches) {
    // The reference to gearbox outlives this loop because the table is static. The car is looked
    // up at the time of the click, so the listener still works after the car has been replaced.
    const auto write = [this, &gearbox](bool on) {
      if (QVC_Main* car = kit::FollowedCar(GetWorld())) car->qvcVS.*gearbox.setting = on;
    };
    kit::Control<engine::Toggle>(GetObject(), gearbox.path).onValueChanged.Add(write, *this);
  }
}

void KitCanvas::Frame() {
  // The joystick values are copied before the check for a car, so they stay current while none is
  // followed.
  qvc_joySteer = kit::Control<TouchJoystick>(GetObject(), "Touch/JoySteer").inputValue;
  qvc_joyGas = kit::Control<TouchJoystick>(GetObject(), "Touch/JoyGas").inputValue;
  ReleaseKeyFocus();
  QVC_Main* car = kit::FollowedCar(GetWorld());
  if (!car) return;
  // A new car refills the open panel with its values, and OpenPanel then records it in shownCar_,
  // so this runs once per change. The copy keeps the argument from being a view of the very string
  // that OpenPanel overwrites.
  if (car != shownCar_.Get()) OpenPanel(std::string(openPanel_));
  UpdateGearboxSwitches(*car);
}

/// The arrow keys drive the car, so they must not move the slider that was touched last.
void KitCanvas::ReleaseKeyFocus() const {
  engine::EventDispatcher* dispatcher = GetWorld().Get<engine::Ui>().Dispatcher();
  const engine::Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  if (selected && selected->Get<engine::Slider>()) dispatcher->Select(nullptr);
}

void KitCanvas::UpdateGearboxSwitches(const QVC_Main& car) const {
  const vehicle_sim::VehicleAI* driver = car.qvaiMain;
  // An AI that controls the throttle makes the automatic gearbox switch pointless, but only while
  // the player's default controller is off.
  const bool aiShifts =
      driver && !car.enableDefaultController && (driver->MaximumPilotThrottleAI() || driver->IsAutoThrottle());
  kit::Child(GetObject(), "AutomaticGear").SetActive(!aiShifts);
  // Reading the settings back in each frame shows changes made elsewhere, such as by a key.
  // Setting the toggle without notice keeps the listener from BindToolbar from writing the value
  // again.
  for (const GearboxSwitch& gearbox : kGearboxSwitches)
    kit::Control<engine::Toggle>(GetObject(), gearbox.path).SetWithoutNotify(car.qvcVS.*gearbox.setting);
}

// ---- panels ----

void KitCanvas::OpenPanel(std::string_view name) {
  engine::Object& panels = kit::Child(GetObject(), "Panels");
  openPanel_ = name;
  for (const auto& panel : panels.Children()) panel->SetActive(panel->name == name);
  // Going from the controller panel to another one, or closing it, takes the scale from 0 back to
  // 1.
  GetWorld().timeScale = name == kControllerPanel ? 0 : 1;
  // These three are filled whichever panel opens, and even without a car. The tyre list below
  // needs a car, and is rebuilt just when its own panel opens.
  FillControllerPanel();
  FillHelp();
  panels.Get<TuningPanels>()->Fill();
  QVC_Main* car = kit::FollowedCar(GetWorld());
  if (!car) return;
  shownCar_ = *car;
  if (name == kTireSelector) PopulateTireSelector(*car);
}

void KitCanvas::FillHelp() {
  // The private copy is read here, so the table shows the arrow keys that Start put in.
  const vehicle_sim::KeyboardKeys& keys = settings->kb;
  const auto either = [](const std::string& first, const std::string& second) { return first + " / " + second; };
  const std::pair<const char*, std::string> lines[] = {
      {"Throttle, brake", either(keys.ThrottleInput, keys.BrakeInput)},
      {"Steering", either(keys.SteeringLeftInput, keys.SteeringRightInput)},
      {"Handbrake", keys.Handbrake},
      {"Boost", keys.NOS},
      {"Start or stop the engine", keys.StartStopEngine},
      {"Automatic gearbox", keys.ToggleAutomaticGear},
      {"Shift up, down", either(keys.ShiftGearUp, keys.ShiftGearDown)},
      {"Lights", keys.BeamLights},
      {"High beam", keys.HighBeamLights},
      {"Indicators", keys.LeftBlinkersIndicator + keys.RightBlinkersIndicator},
      {"Hazard lights", keys.HazardIndicator},
      {"Reset the car", keys.ResetVehicle},
      {"Detach the trailer", keys.DetachTrailer},
      {"Change the car", either(keys.ChangeVehicleUp, keys.ChangeVehicleDn)},
      {"Change the camera", either(keys.ChangeVehicleCameraUp, keys.ChangeVehicleCameraDn)},
      {"Camera angle", keys.ChangeVehicleCameraAngle},
      {"Look left, right", either(keys.LookLeftCamera, keys.LookRightCamera)},
      {"Look back", keys.LookBackCamera},
      {"Trackside cameras", "H"},
      {"Hide the overlay", "Tab"},
  };
  std::string actions;
  std::string bindings;
  for (const auto& [action, key] : lines) {
    // Chosen before actions grows, so the first row gets no line break in either column. Both
    // texts then have the same number of lines, which keeps an action level with its key.
    const char* separator = actions.empty() ? "" : "\n";
    actions += separator + std::string(action);
    bindings += separator + key;
  }
  kit::SetText(GetObject(), "Panels/Help/Table/Actions_Text", actions);
  kit::SetText(GetObject(), "Panels/Help/Table/Keys_Text", bindings);
}

// ---- controllers ----

void KitCanvas::BindControllerPanel() {
  // The device options are the same throughout, so they are added once and an option's number is
  // its index in kControllers. The touch modes vary, so FillControllerPanel supplies them and
  // offeredModes_ translates their numbers.
  auto& device = kit::Control<engine::Dropdown>(GetObject(), "Panels/Controller/Device");
  for (const auto& [controller, name] : kControllers) device.options.emplace_back(name);
  device.onValueChanged.Add([this](int index) { SelectController(kControllers[static_cast<size_t>(index)].first); },
                            *this);
  kit::Control<engine::Dropdown>(GetObject(), "Panels/Controller/TouchMode")
      .onValueChanged.Add([this](int index) { SelectMobileController(offeredModes_[static_cast<size_t>(index)]); },
                          *this);
}

void KitCanvas::FillControllerPanel() {
  const auto chosen = std::ranges::find(kControllers, qvc_controller, &decltype(kControllers)::value_type::first);
  kit::Control<engine::Dropdown>(GetObject(), "Panels/Controller/Device")
      .SetWithoutNotify(static_cast<int>(chosen - kControllers.begin()));

  std::vector<std::string> names;
  // Without an accelerometer modes 2 and 3 are skipped and offeredModes_ becomes 0, 1, 4, so
  // option 2 means mode 4, the joysticks. Names and modes must be added in pairs to keep this
  // mapping.
  offeredModes_.clear();
  for (size_t i = 0; i < kTouchModes.size(); ++i) {
    if (kTouchModes[i].needsTilt && !GetWorld().Get<engine::Input>().HasAccelerometer()) continue;
    names.emplace_back(kTouchModes[i].name);
    offeredModes_.push_back(static_cast<QVC_MobileController>(i));
  }
  auto& modes = kit::Control<engine::Dropdown>(GetObject(), "Panels/Controller/TouchMode");
  modes.SetOptions(std::move(names));
  // This is the way back from mode to option: with the list 0, 1, 4, mode 4 selects option 2.
  modes.SetWithoutNotify(
      static_cast<int>(std::ranges::find(offeredModes_, qvc_mobileController) - offeredModes_.begin()));
  modes.GetObject().SetActive(qvc_controller == QVC_Controller::Mobile);
}

// The choice is stored first because ChangeController reads it from resources_. Touch leaves the
// controller panel open and the game paused, while the other devices close it and let time run.
void KitCanvas::SelectController(QVC_Controller controller) {
  resources_->qvc_controller = controller;
  ChangeController();
  OpenPanel(controller == QVC_Controller::Mobile ? kControllerPanel : "");  // touch has modes to choose from
}

void KitCanvas::SelectMobileController(QVC_MobileController mode) {
  resources_->qvc_mobileController = mode;
  ChangeController();
  OpenPanel("");
}

void KitCanvas::ChangeController() {
  qvc_controller = resources_->qvc_controller;
  qvc_mobileController = resources_->qvc_mobileController;
  if (qvc_controller == QVC_Controller::XBox360One || qvc_controller == QVC_Controller::PS4) return;
  const auto& shown = kTouchModes[static_cast<size_t>(qvc_mobileController)].controls;
  // With the keyboard or mouse this hides all the touch controls. In touch mode 1 it leaves just
  // LeftZone and RightZone.
  for (const auto& control : kit::Child(GetObject(), "Touch").Children())
    control->SetActive(qvc_controller == QVC_Controller::Mobile && std::ranges::count(shown, control->name) > 0);
}

// Shows the control's marker at the point of the press, and hides it again once the press has
// ended.
void KitCanvas::MoveMarker(Control zone) {
  const vehicle_sim::QVC_UIController& state = controls[zone];
  if (!state.floating) return;
  state.floating->SetActive(state.isPressed);
  if (state.isPressed) state.floating->SetPosition({state.pressPosition.x, state.pressPosition.y, 0});
}

// ---- tyres ----

void KitCanvas::ToggleTireSelector(bool active) {
  // A request to close has an effect only while the tyre selector is the open panel, so it can't
  // close a different one.
  if (active || openPanel_ == kTireSelector) OpenPanel(active ? kTireSelector : "");
}

void KitCanvas::PopulateTireSelector(QVC_Main& car) {
  auto& resources = GetWorld().Get<engine::Resources>();
  const engine::Object& panel = kit::Child(GetObject(), "Panels/TireSelector");
  engine::Object& list = kit::Child(panel, "Tires");
  // Without this, another opening would add a second set of buttons below the first.
  kit::DestroyChildren(GetWorld(), list);
  int index = 0;
  for (const vehicle_sim::QVC_TireType& type : car.qvcVS.tireTypes) {
    engine::Object& button = kit::Instantiate(GetWorld(), resources_->qvc_TireButtonSelector, &list);
    button.name = type.name;
    kit::SetText(button, "Name_Text", type.name);
    kit::Control<engine::Image>(button, "Tyre_Image").picture = resources.Load<engine::Sprite>(type.image);
    // The button keeps its own copy of index, which is the type's position in tireTypes. Choosing
    // a tyre hides the panel without rebuilding the list, so the clicked button isn't destroyed
    // during its own click.
    button.Get<engine::Button>()->onClick.Add([this, index] { SelectTire(index); }, *this);
    ++index;
  }

  // The first wheel settings stand for the whole car. If no type matches, the buttons are still
  // there and the graphs keep their former pictures.
  const auto* fitted = vehicle_sim::ElementAt(car.qvcVS.tireTypes, car.qvcVS.qvcWheelSettings.at(0).tireType);
  if (!fitted) return;
  const TyreGraphs graphs(resources);
  const auto show = [&](const char* name, const QVC_InspectorGraphic& graph) {
    kit::Control<engine::RawImage>(kit::Child(panel, "Graphs"), name).texture = graph.GetPicture();
  };
  show("Temperature", graphs.Temperature(*fitted));
  show("Pressure", graphs.Pressure(*fitted));
  show("Product", graphs.Product(*fitted, car, 0));
}

void KitCanvas::SelectTire(int tireType) {
  QVC_Main* car = kit::FollowedCar(GetWorld());
  if (!car) return;
  car->SelectTires(tireType);
  ToggleTireSelector(false);
  // A car in a pit stop gets its tyres first, and then its driver runs the end of the stop. A car
  // without this component just gets the tyres.
  auto* driver = car->GetObject().Get<vehicle_sim::QVAI_Main>();
  if (driver && driver->IsInPitStop()) driver->Run(driver->FinalizePitstopEnumerator());
}

}  // namespace gameplay
