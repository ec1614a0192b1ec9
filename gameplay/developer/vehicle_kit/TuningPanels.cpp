/*
 * Builds one switch or slider for each entry of the TuningTable and carries values between these
 * controls and the followed car. An entry and its control share an index, which is their only
 * link. A change by the user goes through Write into the car and runs the entry's update; for
 * sliders, Fill then reads the settings back. Fill sets the controls without notifying, so it
 * doesn't lead back into Write.
 */
#include "gameplay/developer/vehicle_kit/TuningPanels.hpp"

#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/elements/RawImage.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"
#include "gameplay/developer/vehicle_kit/TyreGraphs.hpp"
#include "vehicle_view/sound/CarSound.hpp"

namespace gameplay {

void TuningPanels::Start() {
  for (const TuningRow& row : TuningTable()) {
    const std::string path = std::string("Prefabs/VehicleKit/") + (row.IsSwitch() ? "SwitchRow" : "SliderRow");
    engine::Object& object = kit::Instantiate(GetWorld(), path, &kit::Child(GetObject(), row.group));
    object.name = row.name;
    kit::SetText(object, "Name_Text", row.label);
    // The index is taken before the row is appended below, so it is the position that this row is
    // about to get.
    const auto write = [this, index = rows_.size()](float value) { Write(index, value); };
    if (row.IsSwitch()) {
      kit::Control<engine::Toggle>(object, "Switch").onValueChanged.Add(write, *this);
    } else {
      auto& slider = kit::Control<engine::Slider>(object, "Slider");
      slider.minValue = row.range.min;
      slider.maxValue = row.range.max;
      slider.wholeNumbers = row.range.precision == 1;
      // Added after the limits are set, so that setting them can't reach Write.
      slider.onValueChanged.Add(write, *this);
    }
    rows_.emplace_back(object);
  }
  kit::OnClick(*this, "Sound/Preset/Previous", [this] { SelectEngineNextSound(false); });
  kit::OnClick(*this, "Sound/Preset/Next", [this] { SelectEngineNextSound(true); });
}

void TuningPanels::Fill() {
  vehicle_sim::QVC_Main* car = kit::FollowedCar(GetWorld());
  if (!car) return;
  for (size_t i = 0; i < rows_.size(); ++i) {
    const TuningRow& row = TuningTable()[i];
    // Rows in closed panels are skipped here; they need another Fill once their panel is open.
    if (!rows_[i]->IsActive()) continue;
    const float value = row.setting.get(*car);
    if (row.IsSwitch()) {
      kit::Control<engine::Toggle>(*rows_[i], "Switch").SetWithoutNotify(value != 0);
    } else {
      kit::Control<engine::Slider>(*rows_[i], "Slider").SetWithoutNotify(value);
      kit::SetText(*rows_[i], "Slider Value/Text", kit::Rounded(value, row.range.precision));
    }
  }
  kit::SetText(GetObject(), "Sound/Preset/Name_Text",
               "Preset " + std::to_string(car->qvcVS.selectedEngineSoundPreset + 1));
  ShowFrictionGraphs(*car);
}

void TuningPanels::Write(size_t index, float value) {
  vehicle_sim::QVC_Main* car = kit::FollowedCar(GetWorld());
  if (!car || !rows_[index]->IsActive()) return;
  const TuningRow& row = TuningTable()[index];
  // The car gets exactly the number that the panel shows, so that it can be copied into the car's files.
  row.setting.set(*car, row.IsSwitch() ? value : std::stof(kit::Rounded(value, row.range.precision)));
  // Runs after the setter because it works from the new value.
  if (row.update) row.update(*car);
  // A slider at 0.537 with a precision of 0.01 writes 0.54; Fill then shows that number and moves
  // the knob to it. A switch has no number to refresh.
  if (!row.IsSwitch()) Fill();
}

void TuningPanels::ShowFrictionGraphs(vehicle_sim::QVC_Main& car) const {
  const engine::Object& curves = kit::Child(GetObject(), "Friction/Curves");
  if (!curves.IsActive()) return;
  const TyreGraphs graphs(GetWorld().Get<engine::Resources>());
  const auto show = [&](const std::string& name, const vehicle_sim::Q3DW_GenericWheelFrictionCurve& curve) {
    kit::Control<engine::RawImage>(curves, name + "/Graph").texture = graphs.Friction(curve).GetPicture();
  };
  show("fwdFront", car.qvcVS.qvsFrontForwardWheelFrictionCurve);
  show("sdwFront", car.qvcVS.qvsFrontSidewaysWheelFrictionCurve);
  show("fwdRear", car.qvcVS.qvsRearForwardWheelFrictionCurve);
  show("sdwRear", car.qvcVS.qvsRearSidewaysWheelFrictionCurve);
}

void TuningPanels::SelectEngineNextSound(bool next) {
  vehicle_sim::QVC_Main* car = kit::FollowedCar(GetWorld());
  auto* sound = car ? car->GetObject().Get<vehicle_view::CarSound>() : nullptr;
  const int count = sound ? static_cast<int>(car->kit->resources->qvc_engineSound.size()) : 0;
  // Also keeps the modulo below from dividing by zero.
  if (count == 0) return;
  int& preset = car->qvcVS.selectedEngineSoundPreset;
  // Adding count - 1 steps back without going negative: with five presets, 0 becomes (0 + 4) % 5 =
  // 4.
  preset = (preset + (next ? 1 : count - 1)) % count;
  sound->LoadEngineSound(static_cast<size_t>(preset));
  Fill();
}

}  // namespace gameplay
