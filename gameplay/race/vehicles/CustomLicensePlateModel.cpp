/*
 * Holds the player's plate edit as an optional text on top of the saved plate. While there is no
 * edit, readers get the saved plate, and a change starts from whatever they get at that moment. A
 * successful save ends the edit.
 */
#include "gameplay/race/vehicles/CustomLicensePlateModel.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "gameplay/race/vehicles/VehicleMessageID.hpp"
#include "gameplay/race/vehicles/VehicleProxy.hpp"

namespace gameplay {

namespace {

char StepThroughAlphabet(char current, size_t steps) {
  constexpr std::string_view kAlphabet = CustomLicensePlateModel::AvailablePlate;
  const size_t found = kAlphabet.find(current);
  // A character outside the alphabet counts as position 0, so one step on from it gives the second
  // character.
  const size_t position = found == std::string_view::npos ? 0 : found;
  return kAlphabet[(position + steps) % kAlphabet.size()];
}

}  // namespace

std::string CustomLicensePlateModel::GetSavedLicensePlate() {
  std::string plate = CurrentPlayer().playervehicledata().inusinglicenseplate();
  // A saved "AB" becomes "ABVORMEX": the default supplies only the missing places. A plate of
  // eight or more characters stays as it is.
  if (plate.size() < defaultLicensePlate.size()) plate += defaultLicensePlate.substr(plate.size());
  return plate;
}

char CustomLicensePlateModel::GetNextChar(char currentChar) {
  return StepThroughAlphabet(currentChar, 1);
}

char CustomLicensePlateModel::GetLastChar(char currentChar) {
  // After the modulo, size - 1 steps forward are one step back, without a negative position: 0
  // goes to the last character.
  return StepThroughAlphabet(currentChar, AvailablePlate.size() - 1);
}

void CustomLicensePlateModel::SelectPlateItem(int index) {
  CurrentSelectedPlateItemIndex = index;
  framework::Send(framework::PanelMessageID::CustomLicensePlatePanel_Refresh);
}

void CustomLicensePlateModel::ChangeChar(int index, char newChar) {
  std::string plate = GetPlayerCurrentLicensePlate();
  // An index outside the plate, also a negative one, makes at() throw before the edit is touched.
  plate.at(static_cast<size_t>(index)) = newChar;
  SetEdit(std::move(plate));
}

void CustomLicensePlateModel::ResetLicensePlate() {
  SetEdit(std::nullopt);
}

void CustomLicensePlateModel::SetEdit(std::optional<std::string> edit) {
  edit_ = std::move(edit);
  framework::Send(VehicleMessageID::LicensePlateEdited);
  framework::Send(framework::PanelMessageID::CustomLicensePlatePanel_Refresh);
}

void CustomLicensePlateModel::SaveCurrentLicensePlate() {
  const records::VehicleConfig* car = VehicleListModel::Instance().CurrentVehicleConfig;
  const records::VehicleCustomConfig* row =
      car ? VehicleCustomModel::GetVehicleCustomConfig(records::VehicleCustomType::LicensePlate, *car) : nullptr;
  // Without a car the row is null too, so car->id() isn't reached with a null car.
  if (!row || !VehicleListModel::HasOwnVehicle(car->id()))
    return framework::LogUtils::Error("the selected vehicle can't take a licence plate");
  VehicleCustomProxy::Instance().SetLicensePlate(row->id(), GetPlayerCurrentLicensePlate(),
                                                 CustomSaveHandler([this] { ResetLicensePlate(); }));
}

}  // namespace gameplay
