/*
 * Decides which painting a car shows. A preview for that car comes first, then the painting in the
 * player's record, then the car's default. Selecting a painting changes only the preview and tells
 * the garage and the panel; the choice reaches the server on saving, and a success clears the
 * preview.
 */
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "gameplay/race/vehicles/VehicleMessageID.hpp"
#include "gameplay/race/vehicles/VehicleProxy.hpp"

namespace gameplay {

std::vector<const records::PaintingConfig*> CustomPaintingModel::GetPaintingConfigList(const Car& car) {
  std::vector<const Painting*> paintings;
  for (const Painting& painting : framework::PaintingConfigModel::Instance().List())
    if (painting.vehicleid() == car.id()) paintings.push_back(&painting);
  return paintings;
}

const records::PaintingConfig* CustomPaintingModel::GetDefaultPaintingConfig(const Car& car) {
  const std::vector<const Painting*> paintings = GetPaintingConfigList(car);
  for (const Painting* painting : paintings)
    if (painting->isdefault()) return painting;
  // With no painting marked as default the first row of the table stands in, so null means that
  // the car has no paintings at all.
  return paintings.empty() ? nullptr : paintings.front();
}

const records::PaintingConfig* CustomPaintingModel::GetPlayerCurrentPaintingConfig(const Car& car) {
  const records::VehicleInfo* owned = VehicleListModel::GetVehicleInfo(car.id());
  const Painting* chosen =
      owned ? framework::PaintingConfigModel::Instance().GetConfigByID(owned->inusingpaintingid()) : nullptr;
  // The default is used for a car that isn't owned and for a recorded id that no row has.
  return chosen ? chosen : GetDefaultPaintingConfig(car);
}

const records::PaintingConfig* CustomPaintingModel::GetGarageShowingPaintingConfig(const Car& car) const {
  // A preview for car 3 doesn't affect car 5, which goes on showing its own painting.
  const bool isPreviewed = CurrentSelectedPainting && CurrentSelectedPainting->vehicleid() == car.id();
  return isPreviewed ? CurrentSelectedPainting : GetPlayerCurrentPaintingConfig(car);
}

void CustomPaintingModel::SelectPainting(const Painting* painting) {
  // Set before the messages, so that a listener that asks for the painting gets the new one.
  CurrentSelectedPainting = painting;
  framework::Send(VehicleMessageID::PaintingEdited);
  framework::Send(framework::PanelMessageID::CustomPaintingPanel_Refresh);
}

void CustomPaintingModel::SaveCurrentPainting() {
  if (!CurrentSelectedPainting || !VehicleListModel::HasOwnVehicle(CurrentSelectedPainting->vehicleid()))
    return framework::LogUtils::Error("no painting of an owned vehicle is selected");
  VehicleCustomProxy::Instance().SetPainting(CurrentSelectedPainting->id(),
                                             CustomSaveHandler([this] { ResetPainting(); }));
}

}  // namespace gameplay
