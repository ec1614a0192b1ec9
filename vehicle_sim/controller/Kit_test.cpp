/*
 * Checks the kit's data files against the physics rules, and the terrain code against small
 * hand-made inputs. The asset tests build KitAssets twice, from the real test resources and from a
 * folder that yields none of its files. The terrain tests first classify textures by name and
 * average colour, then cast rays at a two-layer terrain and ask the wheel side and the sensor side
 * what lies at the same hit point.
 */
#include <gmock/gmock.h>

#include <set>

#include "vehicle_sim/controller/QVAICore_TerrainLayersManager.hpp"
#include "vehicle_sim/testing/TestWorld.hpp"

namespace vehicle_sim {
namespace {

TEST(KitAssets, MatchThePhysicsLayersAndMaterials) {
  const KitAssets kit(TestResources());
  EXPECT_THAT(kit.missing, testing::IsEmpty());
  const Asset<PhysicsRules> rules = TestResources().Load<PhysicsRules>("Assets/Physics");
  // Stops the test here, since the rules are dereferenced below.
  ASSERT_TRUE(rules);
  std::set<int> layers;
  const QVS_LayerManager& names = *kit.layers;
  for (const auto& [number, name] : {std::pair{names.layerRoad, names.s_layerRoad},
                                     {names.layerVehicle, names.s_layerVehicle},
                                     {names.layerOffroad, names.s_layerOffroad},
                                     {names.layerCurb, names.s_layerCurb},
                                     {names.layerObstacle, names.s_layerObstacle},
                                     {names.layerMarker, names.s_layerMarker},
                                     {names.layerHelmet, names.s_layerHelmet},
                                     {names.layerTrigger, names.s_layerTrigger},
                                     {names.layerAttachmentPoint, names.s_layerAttachmentPoint},
                                     {names.layerTerrain, names.s_layerTerrain},
                                     {names.layerTrackObject, names.s_layerTrackObject},
                                     {names.layerMagneticZone, names.s_layerMagneticZone}}) {
    // insert() reports false for a number already in the set, so two layers that both kept the
    // default 0 fail at the second one.
    EXPECT_TRUE(layers.insert(number).second) << name;
    EXPECT_EQ(rules->Number(name), number) << name;
  }
  // Comparing the names also catches a lookup that returns some other material.
  for (const QVC_GroundMaterial& ground : kit.resources->qvc_groundMaterial)
    EXPECT_EQ(rules->Material(ground.physicMaterial).name, ground.physicMaterial);
}

TEST(KitAssets, ReportMissingFiles) {
  Resources empty("vehicle_sim/wheel");
  KitAssets::RegisterLoaders(empty);
  const KitAssets kit(empty);
  // One entry for each load in the constructor.
  EXPECT_EQ(kit.missing.size(), 3u);
  EXPECT_TRUE(kit.resources && kit.layers && kit.cameras);
}

TEST(TerrainManager, ClassifiesTextures) {
  struct Case {
    const char* texture;
    Color average;
    int ground;
  };
  const Color kGrey{0.35f, 0.35f, 0.35f, 1};
  const Color kGreen{0.3f, 0.6f, 0.2f, 1};
  const Color kRed{0.9f, 0.1f, 0.1f, 1};
  // The red and green averages show that a telling name beats the colour: "Dirt road" gives 4
  // although it is green. "asphalt_grass" holds two known words and grass wins. Only "Plain" is
  // decided by its colour, where grey 0.35 gives 5 and the darker 0.2 gives 2.
  for (const Case& texture : {Case{"Old_Asphalt", kRed, 0},
                              {"asphalt_grass", kRed, 1},
                              {"Plain", kGreen, 1},
                              {"Dirt road", kGreen, 4},
                              {"Plain", {0.75f, 0.65f, 0.5f, 1}, 4},
                              {"Plain", kGrey, 5},
                              {"Plain", {0.2f, 0.2f, 0.2f, 1}, 2},
                              {"Concrete", kRed, 5}})
    EXPECT_EQ(QVS_TerrainManager::ClassifyTexture({texture.texture, texture.average, true}), texture.ground)
        << texture.texture;
}

TEST(TerrainManager, WheelsTakeTheLastLayerAndSensorsTheFirst) {
  const Asset<Terrain> terrain = Terrain::Make({10, 1, 10}, 2, 2, {0, 0, 0, 0});
  terrain->layers = {{"Grass", {}, false}, {"Asphalt", {}, false}};
  terrain->mapColumns = 2;
  terrain->mapRows = 1;
  terrain->weights = {255, 0, 20, 235};  // grass on the left, both on the right

  // The world is built from this table, so the types are added before it.
  static ComponentTypes types;
  Physics::AddTypes(types);
  AddVehicleTypes(types);
  World world(types);
  world.Provide(TestResources());
  Physics& physics = world.AddSystem<Physics>(world, nullptr);
  const KitAssets kit(TestResources());
  const auto sensors = TestResources().Load<QVAICore_LayerManager>(QVAICore_LayerManager::kPath);
  Object& ground = world.Create("Land");
  ground.layer = kit.layers->layerTerrain;
  auto& collider = ground.Add<TerrainCollider>();
  collider.terrain = terrain;
  collider.Changed();
  auto& manager = ground.Add<QVS_TerrainManager>();
  manager.GetTerrainProps();
  // Both rays start 1 above the flat ground and reach 2 down. On a terrain 10 wide with two map
  // columns, x = 2 falls in the first column and x = 8 in the second.
  const RayHit left = physics.Cast({{2, 1, 5}, {0, -1, 0}, 2});
  const RayHit right = physics.Cast({{8, 1, 5}, {0, -1, 0}, 2});
  ASSERT_TRUE(left && right);
  EXPECT_EQ(manager.GetTerrainMaterial(left.point), "Grass");
  EXPECT_EQ(manager.GetTerrainMaterial(right.point), "Asphalt");
  EXPECT_FALSE(QVAICore_TerrainLayersManager::CheckTerrainLayer(right, *sensors));
  // Only entry 0 changes, yet the result for the right side flips. The sensors therefore go by
  // grass, with weight 20, where the wheels get asphalt, with 235.
  manager.layers[0] = sensors->layerCurb;
  EXPECT_TRUE(QVAICore_TerrainLayersManager::CheckTerrainLayer(right, *sensors));
  // An empty hit passes the check too.
  EXPECT_TRUE(QVAICore_TerrainLayersManager::CheckTerrainLayer({}, *sensors));
}

}  // namespace
}  // namespace vehicle_sim
