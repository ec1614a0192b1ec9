/*
 * Turns vehicle actions into requests to the server and passes each outcome to the caller's
 * callback as a success flag. Nothing is changed locally when a request is sent. Saves of
 * customisations share a handler that reports the result and ends the edit only on success.
 */
#include "gameplay/race/vehicles/VehicleProxy.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "gameplay/base/player/PropertyManager.hpp"

namespace gameplay {

void VehicleProxy::AddListener() {
  ListenToPush<protocol::SyncVehicleData_Server2Client>();
}

void VehicleUpgradeProxy::SendUpgradeVehicleRequest(int vehicleUpgradeConfigID, framework::BoolCallback onDone) {
  protocol::VehicleUpgrade_Client2Server request;
  request.set_vehicleupgradeconfigid(vehicleUpgradeConfigID);
  Request(request, Outcome<protocol::VehicleUpgrade_Server2Client>(std::move(onDone)));
}

void VehicleCustomProxy::SetLicensePlate(int vehicleCustomConfigID, const std::string& licensePlate,
                                         framework::BoolCallback onDone) {
  protocol::VehicleCustom_Client2Server request;
  request.set_vehiclecustomconfigid(vehicleCustomConfigID);
  // Plate and stance saves use the same message type. This one leaves the front and rear values
  // unset, and the row id names what is being customised.
  request.set_customlicenseplate(licensePlate);
  Request(request, Outcome<protocol::VehicleCustom_Server2Client>(std::move(onDone)));
}

void VehicleCustomProxy::SetVehicleCustomValue(int vehicleCustomConfigID, float frontValue, float rearValue,
                                               framework::BoolCallback onDone) {
  protocol::VehicleCustom_Client2Server request;
  request.set_vehiclecustomconfigid(vehicleCustomConfigID);
  // The values are progresses, not angles or distances, as VehicleCustomModel passes them without
  // applying the table's range.
  request.set_frontvalue(frontValue);
  request.set_rearvalue(rearValue);
  Request(request, Outcome<protocol::VehicleCustom_Server2Client>(std::move(onDone)));
}

void VehicleCustomProxy::SetPainting(int paintingConfigID, framework::BoolCallback onDone) {
  protocol::VehiclePainting_Client2Server request;
  request.set_paintingconfigid(paintingConfigID);
  Request(request, Outcome<protocol::VehiclePainting_Server2Client>(std::move(onDone)));
}

framework::BoolCallback CustomSaveHandler(framework::Callback endEdit) {
  // Owns endEdit, because the answer arrives after the function that started the save has
  // returned.
  return [endEdit = std::move(endEdit)](bool succeeded) {
    // A failure leaves without calling endEdit, so the player's edit remains and can be saved
    // again.
    if (!succeeded) return framework::PopupMessageManager::Instance().ShowTip("Failed to Apply");
    PropertyManager::Instance().RefreshAllProperty(true);
    framework::PopupMessageManager::Instance().ShowTip("Changes Successfully Applied");
    endEdit();
  };
}

}  // namespace gameplay
