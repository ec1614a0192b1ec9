/*
 * Registers the garage's screen modules with the feature list in a single call, covering the
 * vehicle list, upgrades, customization, vehicle capture and new cars. A module belongs in this
 * type list to be provided along with them.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/garage/screens/Editors.hpp"
#include "gameplay/garage/screens/GarageHubs.hpp"
#include "gameplay/garage/screens/UpgradeDetail.hpp"
#include "gameplay/garage/screens/VehicleList.hpp"

namespace gameplay {

void RegisterGarageScreens(FeatureList& features) {
  features.Provide<CustomCamberModule, CustomLicensePlateModule, CustomPaintingModule, CustomRimSizeModule,
                   CustomSuspensionModule, GetNewCarModule, UpgradeDetailModule, VehicleCaptureModule,
                   VehicleCustomizationModule, VehicleListModule, VehiclesModule, VehicleUpgradeModule>();
}

}  // namespace gameplay
