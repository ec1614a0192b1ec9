/*
 * Connects the kit's race screen to the running simulation. Widgets write through callbacks set up
 * in Start(), and the Frame() methods read the state back, so a change made elsewhere shows up
 * too. Buttons act on the race or on the PathRecorder beside them, and the indicators find that
 * recorder among their parents. The minimap works apart from these: Wake() picks its layer,
 * InitPath() draws the road, and only then does Frame() move the markers and the camera.
 */
#include "gameplay/developer/vehicle_kit/RaceControls.hpp"

#include "engine/core/Text.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/elements/Image.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using engine::Quat;
using engine::Vec3;
using vehicle_sim::QVAI_Main;
using vehicle_sim::QVAI_SceneManager;

// ---- autopilot ----

QVAI_Main* AutopilotPanel::Driver() const {
  // Looked up afresh on each call, because the camera may have moved on to another car.
  const vehicle_sim::QVC_Main* car = kit::FollowedCar(GetWorld());
  return car ? car->GetObject().Get<QVAI_Main>() : nullptr;
}

// Ties one widget to the same setting in two places: the followed car and, if writesRules is set,
// the race's rules. Both are found when the value changes, not when the widget is bound, and
// either may be missing.
template <class Widget, class Type, class Owner>
void AutopilotPanel::Bind(std::string_view path, Type Owner::*setting, Type vehicle_sim::QVAI_Resources::*rule) {
  // Captures the member pointers by value, since the callback is still called after Bind() has
  // returned.
  const auto write = [=, this](Type value) {
    if (QVAI_Main* driver = Driver()) driver->qvaiCore.qvaiVS.*setting = value;
    if (auto* race = GetWorld().Find<QVAI_SceneManager>(); race && writesRules) race->Rules().*rule = value;
  };
  kit::Control<Widget>(GetObject(), path).onValueChanged.Add(write, *this);
}

void AutopilotPanel::Start() {
  using Car = vehicle_sim::QVAICore_VehicleSettings;
  using Rules = vehicle_sim::QVAI_Resources;
  Bind<engine::Toggle>("AI/Switch", &Car::activeAIControl, &Rules::activeAIControl);
  Bind<engine::Toggle>("Settings/AutoSteer/Switch", &Car::maximumPilotSteeringAI, &Rules::maximumPilotSteeringAI);
  Bind<engine::Toggle>("Settings/AutoGas/Switch", &Car::maximumPilotThrottleAI, &Rules::maximumPilotThrottleAI);
  Bind<engine::Slider>("Settings/SteerAssist/Slider", &Car::steeringDrivingLevelHelp, &Rules::steeringDrivingLevelHelp);
  Bind<engine::Slider>("Settings/GasAssist/Slider", &Car::throttleBrakeDrivingLevelHelp,
                       &Rules::throttleBrakeDrivingLevelHelp);
}

// Shows the followed car's settings, not the rules. SetWithoutNotify() matters here: a notifying
// setter would run the callback from Bind() and write the displayed value back. Without a driver
// the panel keeps its last state.
void AutopilotPanel::Frame() {
  const QVAI_Main* driver = Driver();
  if (!driver) return;
  const vehicle_sim::QVAICore_VehicleSettings& settings = driver->Settings();
  engine::Object& group = kit::Child(GetObject(), "Settings");
  group.SetActive(settings.activeAIControl);
  kit::Control<engine::Toggle>(GetObject(), "AI/Switch").SetWithoutNotify(settings.activeAIControl);
  kit::Control<engine::Toggle>(group, "AutoSteer/Switch").SetWithoutNotify(settings.maximumPilotSteeringAI);
  kit::Control<engine::Toggle>(group, "AutoGas/Switch").SetWithoutNotify(settings.maximumPilotThrottleAI);
  const auto showAssist = [&](const char* name, bool isAutomatic, float level) {
    const engine::Object& row = kit::Child(group, name);
    auto& slider = kit::Control<engine::Slider>(row, "Slider");
    slider.SetInteractable(!isAutomatic);
    // An automatic control shows full assistance and locks its slider, but the stored level is
    // untouched: 0.4 reads as 1.00 while the autopilot steers, and as 0.40 once it stops.
    slider.SetWithoutNotify(isAutomatic ? 1 : level);
    kit::SetText(row, "Slider Value/Text", engine::FormatFixed(slider.value, 2));
  };
  showAssist("SteerAssist", settings.maximumPilotSteeringAI, settings.steeringDrivingLevelHelp);
  // The gas slider also locks when the driver reports automatic throttle, even with the setting
  // off.
  showAssist("GasAssist", settings.maximumPilotThrottleAI || driver->IsAutoThrottle(),
             settings.throttleBrakeDrivingLevelHelp);
}

// ---- buttons and lap texts ----

void RaceControls::Start() {
  // May be null, so each race button tests it when clicked. The recorder has no such test, here or
  // in Frame(), and must sit on the same object.
  race_ = GetWorld().Find<QVAI_SceneManager>();
  recorder_ = GetObject().Get<PathRecorder>();
  const auto onRace = [this](const char* path, std::function<void(QVAI_SceneManager&)> action) {
    // Copies the action, as the parameter is gone by the time of the click.
    kit::OnClick(*this, path, [this, action] {
      if (race_) action(*race_);
    });
  };
  onRace("Buttons/PreviousCar", [](QVAI_SceneManager& race) { race.ChangeVehicle(false); });
  onRace("Buttons/NextCar", [](QVAI_SceneManager& race) { race.ChangeVehicle(true); });
  onRace("Buttons/TVCamera", &QVAI_SceneManager::PressTVButton);
  onRace("Buttons/AutoCamera", &QVAI_SceneManager::ToggleAutoChangeCamera);
  onRace("Buttons/HelpArrows", &QVAI_SceneManager::ToggleHelpArrows);
  onRace("Buttons/Ranking", &QVAI_SceneManager::ToggleRanking);
  onRace("Buttons/InfoStrip", &QVAI_SceneManager::ToggleInfoStrip);
  // The camera buttons don't go through onRace: they need only a camera and work without race
  // control.
  for (const auto& [path, step] : {std::pair{"Buttons/PreviousCamera", -1}, {"Buttons/NextCamera", 1}})
    kit::OnClick(*this, path, [this, step = step] {
      if (QVS_Camera* camera = kit::SceneCamera(GetWorld())) camera->ChangeCamera(step);
    });

  const auto onRecorder = [this](const char* path, std::function<void(PathRecorder&)> action) {
    kit::OnClick(*this, path, [this, action] {
      // Recorder methods dereference the driver, so a click without one does nothing. That
      // includes the record buttons, whose flags then stay as they are.
      if (recorder_->Driver()) action(*recorder_);
    });
  };
  onRecorder("Presets/Speed/Tools/Record", [](PathRecorder& recorder) { recorder.recordingWaypointSpeed ^= true; });
  onRecorder("Presets/Speed/Tools/Preview", &PathRecorder::PreviewRecordedSpeedElements);
  onRecorder("Presets/Speed/Tools/Clear", &PathRecorder::ResetRecordedSpeedElements);
  onRecorder("Presets/Line/Tools/Record", [](PathRecorder& recorder) { recorder.recordingWaypointNavigator ^= true; });
  onRecorder("Presets/Line/Tools/Preview", &PathRecorder::PreviewRecordedNavigatorElements);
  onRecorder("Presets/Line/Tools/Clear", &PathRecorder::ResetRecordedNavigatorElements);
  onRecorder("Buttons/ComeBack", &PathRecorder::ComeBack);

  // Flips both panels, so they take turns only if exactly one of them is active at the start.
  kit::OnClick(*this, "Buttons/SwapAutopilot", [this] {
    for (const char* name : {"RulesAutopilot", "CarAutopilot"}) {
      engine::Object& panel = kit::Child(GetObject(), name);
      panel.SetActive(!panel.IsActiveSelf());
    }
  });
}

void RaceControls::Frame() {
  constexpr engine::Color kWhite{1, 1, 1, 1};
  constexpr engine::Color kGrey{0.5f, 0.5f, 0.5f, 1};
  constexpr engine::Color kRed{1, 0, 0, 1};
  const auto tint = [this](const char* path, const engine::Color& color) {
    kit::Control<engine::Image>(GetObject(), path).iconColor = color;
  };
  // Set before the race is tested, because the record lights depend on the recorder alone.
  tint("Presets/Speed/Tools/Record", recorder_->recordingWaypointSpeed ? kRed : kGrey);
  tint("Presets/Line/Tools/Record", recorder_->recordingWaypointNavigator ? kRed : kGrey);
  if (!race_) return;
  const auto* canvas = race_->qvc_CanvasSceneManager.Get();
  const bool hasTouchPedals = canvas && canvas->qvc_controller == vehicle_sim::QVC_Controller::Mobile;
  kit::Child(GetObject(), "Presets").SetActive(!hasTouchPedals);  // they share a corner
  const vehicle_sim::QVAI_Resources& rules = race_->Rules();
  // Here grey means on and white means off, whereas a record button is grey when off and red when
  // on.
  for (const auto& [path, isOn] : {std::pair{"Buttons/TVCamera", race_->tvCameraActive},
                                   {"Buttons/AutoCamera", race_->autoChangeVehicleCamera},
                                   {"Buttons/HelpArrows", rules.showHelpArrows},
                                   {"Buttons/Ranking", rules.rankingActive},
                                   {"Buttons/InfoStrip", rules.showInfoStripOnVehicles}})
    tint(path, isOn ? kGrey : kWhite);
  // Without a driver the lap texts keep their last content.
  if (const QVAI_Main* driver = recorder_->Driver()) ShowLap(driver->qvaiCore);
}

void RaceControls::ShowLap(const vehicle_sim::QVAICore& core) const {
  const std::string none = "--.--.--";
  // A negative lap means that the car hasn't started, which blanks all three texts. Lap 2 of 5
  // reads "LAP: 2 / 5", and a car without a best time yet shows dashes in that row only.
  const bool hasStarted = core.lap >= 0;
  const bool hasBest = hasStarted && core.lapBestTime != vehicle_sim::LapState::kNoLapTime;
  const std::string lap = std::to_string(core.lap) + " / " + std::to_string(core.qvaiVS.lapNumber);
  kit::SetText(GetObject(), "Laps/Lap_Text", "LAP: " + (hasStarted ? lap : "-"));
  kit::SetText(GetObject(), "Laps/Time_Text",
               "TIME: " + (hasStarted ? QVAI_SceneManager::CalcMSTime(core.lapTime) : none));
  kit::SetText(GetObject(), "Laps/Best_Text",
               "BEST: " + (hasBest ? QVAI_SceneManager::CalcMSTime(core.lapBestTime) : none));
}

// ---- indicators ----

void PresetIndicator::Frame() {
  auto* recorder = GetObject().Find<PathRecorder>(engine::Search::Parents);
  const QVAI_Main* driver = recorder ? recorder->Driver() : nullptr;
  // Has to come before Waypoint(), Recording() and Live(), which rely on a driver.
  if (!driver) return;
  const vehicle_sim::QVAI_WaypointInstance& path = driver->Path();
  const size_t waypoint = recorder->Waypoint();
  const vehicle_sim::QVAICore& core = driver->qvaiCore;
  const int presetInUse = showsPosition ? core.used_navigatorPresetIndexPath : core.used_speedPresetIndexPath;
  // Recorded and live values have no preset of their own, so the index text then names the one
  // that the driver uses.
  const auto preset = static_cast<size_t>(source == PresetSource::Automatic ? 0 : presetInUse);

  PathRecorder::Sample sample;
  if (source == PresetSource::Recorded)
    sample = recorder->Recording()[waypoint];
  else if (source == PresetSource::Recording)
    sample = recorder->Live();
  else if (showsPosition)
    sample.position = path.qvaiWaypointNavigator.at(waypoint).valuesList.at(preset).originalPostion;
  else
    sample.speed = path.qvaiWaypointSpeed[waypoint].curveStraightnessForSpeedList.at(preset);

  const vehicle_sim::PathPoint& centre = path.qvaiWaypointSpeed[waypoint].transform;
  // Projects the distance from the centre line onto the road's right, in half widths: 2.5 m to the
  // right on a 10 m road gives 0.5. An empty sample gives 0 and so appears in the middle.
  const float offset = sample.position == Vec3{}
                           ? 0
                           : Dot(centre.Right(), sample.position - centre.position) * 2 / path.raceWidths.at(waypoint);
  // Turns -1 to 1 into 1 to 0, so the road's left edge is the slider's upper end: an offset of 0.5
  // becomes 0.25.
  kit::Control<engine::Slider>(GetObject(), "Slider").SetWithoutNotify(showsPosition ? (1 - offset) / 2 : sample.speed);
  kit::SetText(GetObject(), "Slider Value/Text", kit::Rounded(showsPosition ? offset : sample.speed, 0.01f));
  kit::SetText(GetObject(), "Index_Text", std::to_string(preset));
}

// ---- minimap ----

void CircuitCamera::Wake() {
  constexpr int kPictureSize = 320;  // px
  // AddSprite() uses this layer, so Wake() has to run before anything is drawn.
  layer_ = vehicle_sim::KitAssets(GetWorld().Get<engine::Resources>()).layers->layerMarker;
  // A mask with a single bit, which limits this camera to the sprites on the marker layer.
  camMarker->layers = 1u << layer_;
  camMarker->picture = std::make_shared<engine::Picture>(kPictureSize, kPictureSize);
}

engine::Object& CircuitCamera::AddSprite(std::string name, engine::Object& parent,
                                         const engine::Asset<engine::Picture>& picture, float metres,
                                         const engine::Color& color) {
  engine::Object& object = GetWorld().Create(std::move(name), &parent);
  object.layer = layer_;
  auto& sprite = object.Add<engine::SceneSprite>();
  sprite.picture = picture;
  // Makes the sprite the given number of metres wide whatever the picture's resolution: 64 px over
  // 8 m is 8 px per metre.
  sprite.pixelsPerUnit = static_cast<float>(picture->Width()) / metres;
  sprite.color = color;
  return object;
}

void CircuitCamera::InitPath(engine::Component& waypoints) {
  constexpr float kWidthScale = 0.45f;
  constexpr float kLengthScale = 9;
  constexpr float kDefaultScale = 10;
  constexpr float kSpriteSize = 1.6f;  // m
  // Asking again for the paths already drawn costs nothing; others replace the whole drawing. The
  // race is looked up only past this point.
  if (drawnPaths_.Get() == &waypoints) return;
  drawnPaths_ = waypoints;
  race_ = GetWorld().Find<QVAI_SceneManager>();
  kit::DestroyChildren(GetWorld(), *circuitContainer);
  const auto white = std::make_shared<engine::Picture>(1, 1, engine::Pixel{255, 255, 255, 255});
  // The cast throws if the component is no waypoint manager.
  for (const auto& path : dynamic_cast<vehicle_sim::QVAI_WaypointManager&>(waypoints).qvaiWaypointInstances) {
    const std::string prefix =
        "Road Element " + (path.trInstanceContainer ? path.trInstanceContainer->name : "") + " - ";
    // Without a centre line the road is drawn from the positions of navigator preset 0 instead.
    const bool hasCentreLine = !path.qvaiWaypointSpeed.empty();
    for (size_t i = 0; i < std::max(path.qvaiWaypointSpeed.size(), path.qvaiWaypointNavigator.size()); ++i) {
      const vehicle_sim::PathPoint& point = hasCentreLine ? path.qvaiWaypointSpeed.at(i).transform
                                                          : path.qvaiWaypointNavigator[i].valuesList.at(0).transform;
      engine::Object& road =
          AddSprite(prefix + std::to_string(i), *circuitContainer, white, kSpriteSize, myWPSpriteColor);
      // Scales multiply the 1.6 m sprite: a 10 m road gives a tile 7.2 m wide and 14.4 m long.
      // Waypoints without a known width get a 16 m square.
      road.SetLocalScale(i < path.raceWidths.size() ? Vec3{kWidthScale * path.raceWidths[i], kLengthScale, 1}
                                                    : Vec3{kDefaultScale, kDefaultScale, 1});
      // The tilt applies first and lays the upright sprite flat; the waypoint's rotation then
      // turns it along the road.
      road.SetPositionAndRotation(point.position + Vec3::kUp * raceTrackMarkerY,
                                  point.rotation * Quat::Euler(90, 0, 0));
    }
  }
}

// Rebuilds all markers, so that markers_[i] belongs to the car at index i; only the names count
// from 1. The empty colour is a placeholder that Frame() replaces.
void CircuitCamera::SetVehicleMarkers(size_t count) {
  constexpr float kSpriteSize = 8;  // m
  kit::DestroyChildren(GetWorld(), *vehicleContainer);
  markers_.clear();
  for (size_t i = 1; i <= count; ++i) {
    markers_.emplace_back(AddSprite("Vehicle " + std::to_string(i), *vehicleContainer, myArrowSprite, kSpriteSize, {}));
    markers_.back()->SetLocalScale({1.5f, 2, 2});
    // Puts the arrows above the road tiles, which keep the default sorting layer.
    markers_.back()->Get<engine::SceneSprite>()->sortingLayer = 1;
  }
}

void CircuitCamera::Frame() {
  constexpr float kHeight = 1000;    // m
  constexpr float kFollowRate = 10;  // 1/s
  constexpr engine::Color kFollowed{0.1f, 1, 0.1f, 1};
  constexpr engine::Color kOther{1, 0.1f, 0.1f, 1};
  if (!drawnPaths_ || !race_) return;
  const std::vector<engine::Ref<engine::Object>>& cars = race_->spawnedVehicles;
  // With no cars the minimap switches its own object off.
  if (cars.empty()) return GetObject().SetActive(false);
  if (markers_.size() != cars.size()) SetVehicleMarkers(cars.size());
  const Quat faceDown = Quat::Euler(90, 0, 0);
  for (size_t i = 0; i < cars.size(); ++i) {
    // A car that is gone keeps its place in the list, so the indices still match; its marker stays
    // where it was.
    if (!cars[i]) continue;
    const engine::Object& car = *cars[i];
    const bool isFollowed = static_cast<int>(i) == camVehicle;
    markers_[i]->SetPositionAndRotation(car.Position() + car.Up() * vehicleMarkerY, car.Rotation() * faceDown);
    markers_[i]->Get<engine::SceneSprite>()->color = isFollowed ? kFollowed : kOther;
    if (!isFollowed) continue;
    engine::Object& camera = camMarker->GetObject();
    // Covers a share of the remaining way each frame: 0.02 s gives a fifth. The cap stops frames
    // longer than 0.1 s from overshooting the car.
    const float blend = std::min(GetWorld().Delta() * kFollowRate, 1.0f);
    // Drops the vertical part of the heading, so that slopes don't tilt the map. The camera looks
    // straight down and turns with the car, at a fixed world height.
    const Quat heading = Quat::Look({car.Forward().x, 0, car.Forward().z});
    camera.SetPositionAndRotation(Lerp(camera.Position(), Vec3{car.Position().x, kHeight, car.Position().z}, blend),
                                  Slerp(camera.Rotation(), heading * faceDown, blend));
  }
}

}  // namespace gameplay
