#pragma once
#include <string>

#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Applies the server's pushes of the vehicle record.
class VehicleProxy : public ServerProxy<VehicleProxy> {
 public:
  void AddListener() override;
};

class VehicleUpgradeProxy : public ServerProxy<VehicleUpgradeProxy> {
 public:
  /// Installs a part that the player owns.
  void SendUpgradeVehicleRequest(int vehicleUpgradeConfigID, framework::BoolCallback onDone);
};

/// Saves customisations. The server charges the price of the row that a request names.
class VehicleCustomProxy : public ServerProxy<VehicleCustomProxy> {
 public:
  void SetLicensePlate(int vehicleCustomConfigID, const std::string& licensePlate, framework::BoolCallback onDone);
  void SetVehicleCustomValue(int vehicleCustomConfigID, float frontValue, float rearValue,
                             framework::BoolCallback onDone);
  void SetPainting(int paintingConfigID, framework::BoolCallback onDone);
};

/// The handler of a save: tells the player how it went, and after a success updates the currency bar and ends the edit.
framework::BoolCallback CustomSaveHandler(framework::Callback endEdit);

}  // namespace gameplay
