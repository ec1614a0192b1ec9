#include "engine/physics/CollisionMesh.hpp"

#include <gmock/gmock.h>

#include <cstring>

namespace engine {
namespace {

/// One triangle under the node "Wall", which is moved and made larger.
std::string MakeGlb(int indexBeyond = 2) {
  const float corners[] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
  const uint16_t indices[] = {0, 1, static_cast<uint16_t>(indexBeyond), 0};
  std::string json = R"({"asset":{"version":"2.0"},"scene":0,"scenes":[{"nodes":[0,2]}],
    "nodes":[{"name":"Track","children":[1],"translation":[10,0,0]},{"name":"Wall","mesh":0,"scale":[2,2,2]},
             {"name":"Road","mesh":0}],
    "meshes":[{"primitives":[{"attributes":{"POSITION":0},"indices":1}]}],
    "accessors":[{"bufferView":0,"componentType":5126,"count":3,"type":"VEC3"},
                 {"bufferView":1,"componentType":5123,"count":3,"type":"SCALAR"}],
    "bufferViews":[{"buffer":0,"byteLength":36},{"buffer":0,"byteOffset":36,"byteLength":6}],
    "buffers":[{"byteLength":44}]})";
  json.resize((json.size() + 3) / 4 * 4, ' ');
  std::string glb = "glTF";
  const auto add = [&](uint32_t number) { glb.append(reinterpret_cast<const char*>(&number), 4); };
  add(2);
  add(static_cast<uint32_t>(12 + 8 + json.size() + 8 + 44));
  add(static_cast<uint32_t>(json.size()));
  add(0x4E4F534A);
  glb += json;
  add(44);
  add(0x004E4942);
  glb.append(reinterpret_cast<const char*>(corners), 36);
  glb.append(reinterpret_cast<const char*>(indices), 8);
  return glb;
}

TEST(CollisionMesh, ReadsNodesMirrored) {
  Report report;
  Resources resources("");
  const Asset<CollisionMesh> mesh = CollisionMesh::Read(MakeGlb(), report, resources);
  ASSERT_TRUE(mesh) << testing::PrintToString(report.lines);
  EXPECT_THAT(mesh->Corners("Wall"), testing::ElementsAre(Vec3{-12, 0, 0}, Vec3{-10, 0, 2}, Vec3{-10, 2, 0}));
  EXPECT_THAT(mesh->Corners("Road"), testing::ElementsAre(Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 1, 0}));
  EXPECT_EQ(mesh->Corners("Track"), mesh->Corners("Wall"));
  EXPECT_EQ(mesh->Corners("").size(), 6u);
  EXPECT_FALSE(mesh->Has("Pit"));
}

TEST(CollisionMesh, TellsOfDamage) {
  Resources resources("");
  const std::string good = MakeGlb();
  std::string cut = good.substr(0, good.size() - 20), noGlb = "PNG";
  for (const std::string& bytes : {cut, noGlb, MakeGlb(3)}) {
    Report report;
    EXPECT_FALSE(CollisionMesh::Read(bytes, report, resources));
    EXPECT_FALSE(report.Ok());
  }
}

}  // namespace
}  // namespace engine
