#include "gameplay/FeatureList.hpp"
#include "gameplay/vehicles/CustomLicensePlateModel.hpp"
#include "gameplay/vehicles/CustomPaintingModel.hpp"
#include "gameplay/vehicles/VehicleCustomModel.hpp"
#include "gameplay/vehicles/VehicleListModel.hpp"
#include "gameplay/vehicles/VehicleProxy.hpp"
#include "gameplay/vehicles/VehicleUpgradeModel.hpp"

namespace gameplay {

void RegisterVehicles(FeatureList& features) {
  features.Provide<CustomLicensePlateModel, CustomPaintingModel, VehicleCustomModel, VehicleListModel,
                   VehicleUpgradeModel, VehicleCustomProxy, VehicleProxy, VehicleUpgradeProxy>();
}

}  // namespace gameplay
