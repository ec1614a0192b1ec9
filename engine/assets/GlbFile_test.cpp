/*
 * Feeds GlbFile::Read small GLB files built in memory and checks what comes back. Each test puts
 * its own JSON into a file holding one triangle, so a case differs from a working file by a single
 * detail. Successful reads are judged by the nodes they return, failed ones by the text left in
 * the Report.
 */
#include "engine/assets/GlbFile.hpp"

#include <gmock/gmock.h>

#include "engine/assets/testing/TestGlb.hpp"

namespace engine {
namespace {

// The members follow a comma inside node 0, so they must not be empty or start with a comma
// themselves.
std::string SingleNodeGlb(const std::string& members, uint16_t lastIndex = 2, float x = 1) {
  return MakeTriangleGlb(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0, )" + members + "}]", lastIndex, x);
}

// Rendering uses a node's pose and physics its matrix.
TEST(GlbFile, PoseAndMatrixAgreeHoweverTheTransformIsStored) {
  // The expected values include a mirrored x axis. In the first case (1, 2, 3) becomes (-1, 2, 3),
  // scaled (-2, 6, 12), turned 90 degrees about y (12, 6, 2), moved (22, 26, 32), and mirrored
  // back (-22, 26, 32). The matrix, stored column by column, is the same transform.
  const std::pair<const char*, Vec3> cases[] = {
      {R"("translation": [10, 20, 30], "rotation": [0, 0.70710678, 0, 0.70710678], "scale": [2, 3, 4])", {-22, 26, 32}},
      {R"("matrix": [0, 0, -2, 0,  0, 3, 0, 0,  4, 0, 0, 0,  10, 20, 30, 1])", {-22, 26, 32}},
      {R"("matrix": [1, 0, 0, 0,  0, -1, 0, 0,  0, 0, 1, 0,  0, 0, 0, 1])", {1, -2, 3}},  // a reflection
  };
  for (const auto& [transform, expected] : cases) {
    Report report;
    const std::optional<GlbFile> file = GlbFile::Read(SingleNodeGlb(transform), report);
    ASSERT_TRUE(file) << testing::PrintToString(report.lines);
    EXPECT_LT(Distance(file->nodes[0].pose.ToWorld({1, 2, 3}), expected), 1e-4f) << transform;
    EXPECT_LT(Distance(file->nodes[0].ToModelSpace({1, 2, 3}), expected), 1e-4f) << transform;
  }
}

TEST(GlbFile, ReadsOnlyTheDefaultScene) {
  const std::string scenes = R"("scenes": [{"nodes": [0]}, {"nodes": [1]}], "nodes": [{"name": "A"}, {"name": "B"}])";
  // Without a "scene" member the first scene counts as the default. The size check below proves
  // that the other scene's node was left out.
  for (const auto& [choice, name] : {std::pair("", "A"), std::pair(R"("scene": 1, )", "B")}) {
    Report report;
    const std::optional<GlbFile> file = GlbFile::Read(MakeTriangleGlb(choice + scenes), report);
    ASSERT_TRUE(file) << testing::PrintToString(report.lines);
    ASSERT_EQ(file->nodes.size(), 1u);
    EXPECT_EQ(file->nodes[0].name, name);
  }
}

TEST(GlbFile, ReportsInvalidFiles) {
  const std::string good = SingleNodeGlb(R"("name": "A")");
  // Index 3 is one past the triangle's last vertex. 3e38 is still a finite float, so it tests a
  // different error from infinity, while 1e300 fits only a double.
  const std::pair<std::string, const char*> cases[] = {
      {"PNG", "not a valid GLB file"},
      {good.substr(0, good.size() - 20), "not a valid GLB file"},
      {SingleNodeGlb(R"("name": "A")", 3), "corrupt"},
      {SingleNodeGlb(R"("name": "A")", 2, std::numeric_limits<float>::infinity()), "corrupt"},
      {SingleNodeGlb(R"("name": "A")", 2, 3e38f), "'A' is damaged"},
      {SingleNodeGlb(R"("name": "A", "translation": [0, 3e38, 0])"), "'A' is damaged"},
      {SingleNodeGlb(R"("name": "A", "scale": [1e300, 1, 1])"), "'A' is damaged"},
      {SingleNodeGlb(R"("children": [0])"), "don't form a tree"},
      {SingleNodeGlb(R"("matrix": [1, 0, 0, 0,  1, 1, 0, 0,  0, 0, 1, 0,  0, 0, 0, 1])"), "shear"},
      {MakeTriangleGlb(R"("scene": 1, "scenes": [{"nodes": []}])"), "no scene"},
  };
  for (const auto& [bytes, error] : cases) {
    Report report;
    EXPECT_FALSE(GlbFile::Read(bytes, report)) << error;
    // ElementsAre with one matcher also fails on additional lines, so an invalid file must yield
    // exactly one error.
    EXPECT_THAT(report.lines, testing::ElementsAre(testing::HasSubstr(error)));
  }
}

}  // namespace
}  // namespace engine
