/*
 * Registers the garage scene's models and systems with the feature list, and adds the component
 * types for the displayed car, floor reflection and showroom camera.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/garage_scene/GarageSceneSystem.hpp"
#include "gameplay/garage_scene/GetNewCarSceneSystem.hpp"
#include "gameplay/garage_scene/Showroom.hpp"
#include "gameplay/garage_scene/VehicleSystem.hpp"

namespace gameplay {

void RegisterGarageScene(FeatureList& features) {
  features.Provide<GetNewCarModel, GarageSceneSystem, GetNewCarSceneSystem, VehicleSystem>();
  features.AddComponents<DisplayedCar, FloorReflection, ShowroomCamera>();
}

}  // namespace gameplay
