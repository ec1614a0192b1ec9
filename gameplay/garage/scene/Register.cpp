/*
 * Registers the new-car model and the garage's systems, then the component types for a displayed
 * car, its floor reflection and the showroom camera.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/garage/scene/GarageSceneSystem.hpp"
#include "gameplay/garage/scene/GetNewCarSceneSystem.hpp"
#include "gameplay/garage/scene/Showroom.hpp"
#include "gameplay/garage/scene/VehicleSystem.hpp"

namespace gameplay {

void RegisterGarageScene(FeatureList& features) {
  features.Provide<GetNewCarModel, GarageSceneSystem, GetNewCarSceneSystem, VehicleSystem>();
  features.AddComponents<DisplayedCar, FloorReflection, ShowroomCamera>();
}

}  // namespace gameplay
