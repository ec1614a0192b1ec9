#include "vehicle_view/authoring/TrackSurfaces.hpp"

#include <gmock/gmock.h>

#include "engine/core/Log.hpp"
#include "engine/physics/Collider.hpp"
#include "engine/render/MeshView.hpp"
#include "vehicle_view/testing/Content.hpp"

namespace vehicle_view {
namespace {

using namespace engine;  // NOLINT: a test's own file
using testing::ElementsAre;

class Surfaces : public testing::Test {
 protected:
  ~Surfaces() override { SetLogSink(previousSink); }

  Object& AddPart(const char* name, const Asset<Material>& material) {
    Object& part = track.goTrack.AddChild(name);
    part.Add<MeshView>().materials = {material};
    part.Add<BoxCollider>();
    return part;
  }

  std::vector<std::string> log;
  LogSink previousSink = SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
  World world{Content::Get().types};
  TrackSurfaces track{world.Create("Track")};
  Asset<Material> asphalt = std::make_shared<Material>();
  Asset<Material> concrete = std::make_shared<Material>();
  Object& road = AddPart("Road", asphalt);
  Object& wall = AddPart("Wall", concrete);
  Object& tree = AddPart("Tree", std::make_shared<Material>());
};

TEST_F(Surfaces, TheLastListWithAMaterialGivesTheLayer) {
  const auto layers = Content::Get().resources.Load<TrackSurfaces::Layers>(TrackSurfaces::Layers::kPath);
  track.layerRoadMaterials = {asphalt, concrete};
  track.layerObstacleMaterials = {concrete};
  track.defaultLayer = 1;
  road.layer = layers->layerRoad;
  track.ApplyLayers(*layers);
  track.ApplyDefaultLayers(*layers);
  EXPECT_THAT(log,
              ElementsAre("Wall - layer : layerRoad", "Wall - layer : layerObstacle", "Tree - layer : defaultLayer"));
  EXPECT_EQ(wall.layer, layers->layerObstacle);
  track.RemoveLayers();
  EXPECT_EQ(road.layer, 0);
}

TEST_F(Surfaces, UnlistedPartsGetTheDefaultPhysicsMaterial) {
  const vehicle_sim::QVC_GroundMaterial grounds[] = {{.physicMaterial = "Asphalt"}, {.physicMaterial = "Grass"}};
  track.physicMaterialFromMaterials = {{{asphalt}}, {}};
  track.defaultPhysicMaterial = "Stone";
  wall.Get<Collider>()->material = "Grass";
  tree.Get<Collider>()->material = "Stone";
  track.ApplyPhysicMaterials(grounds);
  track.ApplyDefaultPhysicMaterials(grounds);
  EXPECT_THAT(log, ElementsAre("Road - physic material : Asphalt", "Wall - physic material : Stone"));
  track.RemovePhysicMaterials();
  EXPECT_EQ(road.Get<Collider>()->material, "");
}

}  // namespace
}  // namespace vehicle_view
