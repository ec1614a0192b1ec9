/*
 * Hands the vehicle feature's models and proxies to the feature list in a single call, so a model
 * or proxy that is to be provided with them belongs in this argument list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/race/vehicles/CustomLicensePlateModel.hpp"
#include "gameplay/race/vehicles/CustomPaintingModel.hpp"
#include "gameplay/race/vehicles/VehicleCustomModel.hpp"
#include "gameplay/race/vehicles/VehicleListModel.hpp"
#include "gameplay/race/vehicles/VehicleProxy.hpp"
#include "gameplay/race/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

void RegisterRaceVehicles(FeatureList& features) {
  features.Provide<CustomLicensePlateModel, CustomPaintingModel, VehicleCustomModel, VehicleListModel,
                   VehicleUpgradeModel, VehicleCustomProxy, VehicleProxy, VehicleUpgradeProxy>();
}

}  // namespace gameplay
