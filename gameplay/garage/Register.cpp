/*
 * Registers the twelve modules of the garage's screens in one call, from the editors and vehicle
 * lists to upgrades, capture and the new car. The scene's systems aren't registered here.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/garage/Editors.hpp"
#include "gameplay/garage/GarageHubs.hpp"
#include "gameplay/garage/UpgradeDetail.hpp"
#include "gameplay/garage/VehicleList.hpp"

namespace gameplay {

void RegisterGarage(FeatureList& features) {
  features.Provide<CustomCamberModule, CustomLicensePlateModule, CustomPaintingModule, CustomRimSizeModule,
                   CustomSuspensionModule, GetNewCarModule, UpgradeDetailModule, VehicleCaptureModule,
                   VehicleCustomizationModule, VehicleListModule, VehiclesModule, VehicleUpgradeModule>();
}

}  // namespace gameplay
