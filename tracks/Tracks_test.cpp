/*
 * Builds small tracks from YAML text and checks what BuildTrack complains about or writes, then
 * tests the triangulation by itself. Most track cases start from one oval whose two halves are
 * kept apart, so that a case can put corners between them or append stretches and plantings. Read
 * turns the text into a drawing, Plain supplies minimal surroundings, and BuildTrack gets both.
 * Placement tests then read positions back out of the level map's text through LevelMapOf and
 * PlacesOf, so they depend on how that text is laid out.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <set>
#include <sstream>

#include "engine/assets/testing/TestGlb.hpp"
#include "engine/core/Random.hpp"
#include "engine/storage/Files.hpp"
#include "tracks/BuildTrack.hpp"
#include "tracks/Lap.hpp"
#include "tracks/Triangulation.hpp"

namespace tracks {
namespace {

// Parsing gets its own report, so a mistake in a test's YAML fails here and isn't mixed up with
// the complaints that BuildTrack is tested for.
TrackDrawing Read(const std::string& text) {
  Report report;
  TrackDrawing drawing;
  Loader loader{.report = report};
  FieldsOf<TrackDrawing>().Read(&drawing, ParseYaml(text, report), loader);
  EXPECT_TRUE(report.Ok()) << report.lines.front();
  return drawing;
}

/// A lap with room for the grid; each case changes some of it.
const std::string kOval =
    "width: 12\nstart: East -250\ncorners:\n"
    "- {name: East, at: [500, 0], radius: 60}\n- {name: South, at: [500, -200], radius: 60}\n";
// Kept apart from kOval so that a case can insert a corner between South and West, or replace
// these two with versions that have heights.
const std::string kWest = "- {name: West, at: [0, -200], radius: 60}\n- {name: North, at: [0, 0], radius: 60}\n";

// Every ground role names the single ground, and the barrier names the single wall, so the names
// resolve. Tests add the spectators, boards or linings they look at.
Surroundings Plain() {
  Surroundings plain;
  plain.road = "Road";
  plain.grounds = {Ground{.name = "Grass", .material = "Grass"}};
  plain.vergeGround = plain.runOffGround = plain.apronGround = plain.land.ground = "Grass";
  plain.barriers = {Barrier{.name = "Wall"}};
  plain.barrier = "Wall";
  plain.land.reach = 100;
  return plain;
}

std::string LevelMapOf(const TrackDrawing& drawing, const Surroundings& surroundings) {
  Report report;
  return BuildTrack("Test", drawing, surroundings, report).files["Prefabs/GameSystem/LevelMap/Test.yaml"];
}

/// Where a level map places a model.
std::vector<Vec3> PlacesOf(const std::string& model, const std::string& levelMap) {
  const size_t start = levelMap.find("  /" + model + ":\n");
  EXPECT_NE(start, std::string::npos) << model;
  // A model's section runs to the next "  /" header. For the last one, find returns npos, and the
  // huge count makes substr read to the end.
  std::istringstream lines(levelMap.substr(start, levelMap.find("  /", start + 1) - start));
  std::vector<Vec3> places;
  Vec3 at;
  // The header line fails the pattern and is skipped. Only lines that yield all three numbers
  // count.
  for (std::string line; std::getline(lines, line);)
    if (std::sscanf(line.c_str(), " - [%f, %f, %f", &at.x, &at.y, &at.z) == 3) places.push_back(at);
  return places;
}

TEST(Tracks, InvalidLayoutsAreRejectedWithTheirPosition) {
  struct Case {
    const char* name;
    std::string drawing;
    std::vector<std::string> words;  ///< of the only complaint; none: it is built
  };
  // The numbers in the complaints follow from the layouts. Twist lies 30 m from South along both
  // axes, and the root of 30² + 30² is 42 m. In the crossing, the leg from B to C meets the leg
  // from E to A at x = 320, as it has covered 300 of its 500 m in the second coordinate there.
  const Case cases[] = {
      {"an oval", kOval + kWest, {}},
      {"a bend tighter than its road",
       kOval + "- {name: Needle, at: [250, -300], radius: 9}\n" + kWest,
       {"'Needle' is too tight", "9 m", "10 m"}},
      {"bends too close to each other",
       kOval + "- {name: Twist, at: [470, -230], radius: 60}\n" + kWest,
       {"'South' and 'Twist' need", "there are 42 m"}},
      {"a crossing at one height",
       "width: 12\nstart: A -200\ncorners:\n- {name: A, at: [500, 0], radius: 50}\n- {name: B, at: [500, -300], "
       "radius: 50}\n"
       "- {name: C, at: [200, 200], radius: 40}\n- {name: D, at: [0, 200], radius: 40}\n- {name: E, at: [0, 0], "
       "radius: 40}\n",
       {"meets itself at one height", "A -", "C -", "6 m"}},
      {"a grid on a slope",
       kOval + "- {name: West, at: [0, -200], radius: 60, height: 0}\n- {name: North, at: [0, 0], radius: 60, height: "
               "20}\n",
       {"grid lies on a slope", "behind the line"}},
      {"an open side",
       kOval + kWest + "stretches:\n- {from: South +20, to: South +50, side: Right, barrier: None}\n",
       {"right side is open", "South +"}},
      {"an unknown place",
       "start: Nowhere +3\n" + kOval.substr(kOval.find("corners")) + kWest,
       {"no corner 'Nowhere'"}},
      {"a stretch at an unknown place",
       kOval + kWest + "stretches:\n- {from: Sout +20, to: South +50, verge: 3}\n",
       {"no corner 'Sout'"}},
  };
  for (const Case& one : cases) {
    Report report{"Track.yaml", {}};
    BuildTrack("Test", Read(one.drawing), Plain(), report);
    if (one.words.empty()) {
      EXPECT_TRUE(report.Ok()) << one.name << ": " << report.lines.front();
      continue;
    }
    // Exactly one line: a fault that sets off follow-up complaints fails too. The assertion also
    // guards lines[0] below, and ends the test for the remaining cases.
    ASSERT_EQ(report.lines.size(), 1u) << one.name;
    for (const std::string& word : one.words)
      EXPECT_NE(report.lines[0].find(word), std::string::npos) << one.name << ": " << report.lines[0];
  }
}

// The corners of the crossing that is rejected above, but B and C are at height 9 and the others
// at 0. The leg from B to C thus passes 9 m above the one from E to A, more than the 6 m in that
// complaint.
TEST(Tracks, ACrossingWithClearanceIsBuilt) {
  Report report;
  BuildTrack(
      "Test",
      Read("width: 12\nstart: A -200\ncorners:\n- {name: A, at: [500, 0], radius: 50, height: 0}\n"
           "- {name: B, at: [500, -300], radius: 50, height: 9}\n- {name: C, at: [200, 200], radius: 40, height: 9}\n"
           "- {name: D, at: [0, 200], radius: 40, height: 0}\n- {name: E, at: [0, 0], radius: 40, height: 0}\n"
           "stretches:\n- {from: B +40, to: C -20, bridge: true}\n"),
      Plain(), report);
  EXPECT_TRUE(report.Ok()) << report.lines.front();
}

TEST(Tracks, BuildsAreDeterministic) {
  const TrackDrawing drawing = Read(kOval + kWest);
  Report report;
  const BuiltTrack first = BuildTrack("Test", drawing, Plain(), report);
  const BuiltTrack second = BuildTrack("Test", drawing, Plain(), report);
  // Two empty results would be equal as well, so this keeps the comparison meaningful.
  EXPECT_FALSE(first.files.empty());
  EXPECT_TRUE(first.files == second.files);
}

TEST(Tracks, CrowdsStandBehindTheBarrierAndMoveNothingElse) {
  Surroundings surroundings = Plain();
  surroundings.spectators = {"Fans"};
  TrackDrawing drawing = Read(kOval + kWest + "plantings:\n- {models: [Tree], every: 30}\n");
  const std::string empty = LevelMapOf(drawing, surroundings);
  // From 60 to 160 is 100 m, which at a density of 1 gives the roughly 100 fans expected below.
  drawing.crowds = {Crowd{.from = {"", 60}, .to = {"", 160}, .side = Side::Left, .density = 1}};  // on the straight
  std::string crowded = LevelMapOf(drawing, surroundings);

  const std::vector<Vec3> fans = PlacesOf("Fans", crowded);
  for (const Vec3& at : fans) EXPECT_NEAR(at.z, drawing.width / 2 + surroundings.verge, 0.3f) << at.x;
  EXPECT_NEAR(static_cast<float>(fans.size()), 100, 5);
  const size_t start = crowded.find("  /Fans:\n");
  const size_t end = crowded.find("  /", start + 1);
  // With the fans' section cut out, the text must equal the map without a crowd, character by
  // character. The trees are there to notice if placing a crowd shifts other objects.
  EXPECT_EQ(crowded.erase(start, end - start), empty);
}

TEST(Tracks, AMissingModelIsTheOnlyFault) {
  // The process id keeps test runs that share a temporary directory out of each other's files.
  const std::filesystem::path content = testing::TempDir() + "tracks-" + std::to_string(getpid());
  const std::string model = engine::MakeTriangleGlb(R"("scenes": [{"nodes": [0]}], "nodes": [{"mesh": 0}])");
  engine::WriteFile(content / "surroundings" / "House.glb", model);
  engine::WriteFile(content / "surroundings" / "Plain.yaml",
                    "{road: Road, grounds: [{name: Grass, material: Grass}], vergeGround: Grass, runOffGround: Grass,"
                    " apronGround: Grass, land: {ground: Grass, reach: 100}, barriers: [{name: Wall}], barrier: Wall}");
  // Hause has no file, while House does. It is named by a landmark and by a planting but may be
  // reported only once, and the planting's spacing of 0 must not add a complaint.
  engine::WriteFile(content / "tracks" / "Test.yaml",
                    "surroundings: Plain\n" + kOval + kWest +
                        "landmarks:\n- {model: Surroundings/Hause, at: [250, -100]}\n"
                        "- {model: Surroundings/House, at: [200, -100]}\n"
                        "plantings:\n- {models: [Surroundings/Hause], row: true, every: 0}\n");
  Report report;
  BuildTrack(content, "Test", report);
  // Comes before the assertion, which would return from the test and leave the directory behind.
  std::filesystem::remove_all(content);
  ASSERT_EQ(report.lines.size(), 1u);
  EXPECT_NE(report.lines[0].find("Surroundings/Hause"), std::string::npos);
}

TEST(Tracks, BrakingBoardsStandInFrontOfWalls) {
  // A vertical wall at x, from slightly below the ground up to the given height.
  const auto wall = [](float height, float x) { return Profile{.points = {{x, -0.2f}, {x, height}}}; };
  const struct {
    const char* name;
    Profile barrier;
    std::optional<Profile> lining;
    // Measured to the board's centre. At 0.5 its inner edge is on the barrier's line, so it stands
    // behind a low wall; at -0.55 its outer edge is 5 cm in front of a high one.
    float out;  ///< m behind the barrier's line, of boards that are 1 m wide
  } cases[] = {{"a low barrier", wall(1, 0), {}, 0.5f},
               {"a rampart", wall(8, 0), {}, -0.55f},
               {"a tunnel", wall(1, 0), wall(5, 0), -0.55f},
               {"a hall with some room", wall(1, 0), wall(5, -0.02f), -0.11f}};  // its walls are set in road widths
  for (const auto& each : cases) {
    Surroundings surroundings = Plain();
    surroundings.brakeBoards = {"Board"};
    surroundings.runOff = 0;
    surroundings.barriers[0].profiles = {each.barrier};
    TrackDrawing drawing = Read(kOval + kWest);
    // Only the first board is measured, so the lined stretch before East has to include it.
    if (each.lining) {
      surroundings.linings = {Lining{.name = "Roof", .profiles = {*each.lining}}};
      drawing.stretches = {Stretch{.from = {"East", -300}, .to = {"East", -100}, .lining = "Roof"}};
    }
    const std::vector<Vec3> boards = PlacesOf("Board", LevelMapOf(drawing, surroundings));
    ASSERT_FALSE(boards.empty());
    EXPECT_NEAR(boards[0].z, drawing.width / 2 + surroundings.verge + each.out, 0.02f) << each.name;
  }
}

TEST(Triangulation, CoversTheHullAndKeepsConstrainedEdges) {
  Random random(5);
  // The first four are the hull. Point 6 is exactly halfway between 4 and 5, and point 7 repeats
  // point 4.
  std::vector<Vec2> points{{0, 0}, {100, 0}, {100, 100}, {0, 100}, {20, 10}, {80, 92}, {50, 51}, {20, 10}};
  for (int i = 0; i < 400; ++i) points.push_back({random.Range(0.0f, 100.0f), random.Range(0.0f, 100.0f)});
  Triangulation mesh(points);
  EXPECT_EQ(mesh.CanonicalIndex(7), 4);
  EXPECT_TRUE(mesh.ConstrainEdge(4, 5));
  float area = 0;
  std::set<std::pair<int, int>> edges;
  for (const auto& [a, b, c] : mesh.Triangles()) {
    const Vec2 p = points[static_cast<size_t>(a)];
    const Vec2 q = points[static_cast<size_t>(b)] - p;
    const Vec2 r = points[static_cast<size_t>(c)] - p;
    // Twice the triangle's area, positive if clockwise. For p (0, 0), q (0, 2) and r (2, 0) it is
    // 2 * 2 - 0 * 0 = 4, so the area is 2.
    EXPECT_GT(q.y * r.x - q.x * r.y, 0) << "clockwise";
    area += (q.y * r.x - q.x * r.y) / 2;
    // Directed edges. An inner edge appears in both directions, once from each of its triangles,
    // so the lookups below may use either.
    edges.insert({{a, b}, {b, c}, {c, a}});
  }
  EXPECT_NEAR(area, 100 * 100, 2);  // its outline may be a little hollow
  EXPECT_TRUE(edges.contains({4, 6}) && edges.contains({6, 5})) << "a point lies in the middle of the kept edge";
  // This diagonal follows x + y = 100. Point 4 has the sum 30 and point 6 has 101, so it crosses
  // the piece between them and touches neither.
  EXPECT_FALSE(mesh.ConstrainEdge(1, 3)) << "it would cross the kept edge";
}

}  // namespace
}  // namespace tracks
