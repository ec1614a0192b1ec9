/*
 * Builds a closed race track and its surroundings entirely from formulas, without any files. The
 * constructor first samples a closed curve into kSegments points at equal distances, with a
 * sideways direction at each. Point and At turn those into positions and poses, and the Add
 * functions place everything through them. Surfaces are laid as Sheets, grids of corners that get
 * their triangles when the Sheet is destroyed, and Show turns a finished mesh into an object. Most
 * ground is cut into chunks of kChunk segments, whose border rows coincide so that no gaps open.
 */
#include "workshop/Circuit.hpp"

#include <algorithm>
#include <cmath>
#include <functional>

#include "engine/core/Random.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/MeshView.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

// kSegments has to be a multiple of kChunk: the loops step by whole chunks, and AddRoad indexes
// right_ up to the end of a chunk without wrapping.
constexpr int kSegments = 720, kChunk = 20;
constexpr float kRoad = 6, kRail = 13;  ///< m from the middle

Pixel ToPixel(const Vec3& c) {
  const auto byte = [](float f) { return static_cast<uint8_t>(Clamp01(f) * 255 + 0.5f); };
  return {byte(c.x), byte(c.y), byte(c.z), 255};
}

/// Noise that repeats after `cells`, 0 to 1.
float Noise(float x, float y, int cells) {
  // Hashes a lattice point to a value from 0 to just below 1. The double remainder wraps negative
  // columns too, so -1 becomes 3 with four cells. Adding `cells` gives each grid size a pattern of
  // its own.
  const auto at = [&](int column, int row) {
    auto h =
        static_cast<uint32_t>((column % cells + cells) % cells * 7919 + (row % cells + cells) % cells * 104729 + cells);
    h = (h ^ h >> 15) * 0x2c1b3c6du;
    h = (h ^ h >> 12) * 0x297a2d39u;
    return static_cast<float>(h >> 8) / 16777216.0f;
  };
  const float fx = std::floor(x), fy = std::floor(y), u = x - fx, v = y - fy;
  const int c = static_cast<int>(fx), r = static_cast<int>(fy);
  // Smoothed weights have no slope at the lattice lines, which would otherwise show as creases.
  const float s = u * u * (3 - 2 * u), t = v * v * (3 - 2 * v);
  return Lerp(Lerp(at(c, r), at(c + 1, r), s), Lerp(at(c, r + 1), at(c + 1, r + 1), s), t);
}

// Without `paint` the material has no picture, and the look comes from the mesh's vertex colours.
// With it, `paint` is called for each pixel with coordinates from 0 to just below 1, and has to
// repeat at 1 or seams will show.
Asset<Material> Surface(float smoothness, const std::function<Vec3(float, float)>& paint = {}) {
  auto material = std::make_shared<Material>();
  material->smoothness = smoothness;
  if (!paint) return material;
  constexpr int kSize = 512;
  material->picture = std::make_shared<Picture>(kSize, kSize);
  material->picture->repeat = true;
  std::vector<Pixel>& pixels = material->picture->Change();
  for (int i = 0; i < kSize * kSize; ++i)
    pixels[static_cast<size_t>(i)] =
        ToPixel(paint(static_cast<float>(i % kSize) / kSize, static_cast<float>(i / kSize) / kSize));
  return material;
}

Vec3 Asphalt(float x, float y) {
  // Each scale equals its cell count, so the noise closes exactly at the texture's edge. Changing
  // one without the other breaks the tiling.
  const float stones = Noise(x * 512, y * 512, 512) * 0.5f + Noise(x * 256, y * 256, 256) * 0.5f;
  const float patches =
      Noise(x * 4, y * 4, 4) * 0.5f + Noise(x * 13, y * 13, 13) * 0.3f + Noise(x * 47, y * 47, 47) * 0.2f;
  // Average noise of 0.5 leaves the base grey of 0.285. Stones above 0.78 jump by another 0.09,
  // which makes single bright chips instead of a smooth gradient.
  const float grey = 0.285f + (stones - 0.5f) * 0.17f + (patches - 0.5f) * 0.10f + (stones > 0.78f ? 0.09f : 0.0f);
  return Vec3{1.01f, 1.0f, 0.985f} * grey;
}

Vec3 Grass(float x, float y) {
  // Two noises stretched across each other. Their factors of 256 are twice the 128 cells, so they
  // repeat twice and still tile.
  const float blades = Noise(x * 256, y * 128, 128) * 0.5f + Noise(x * 128, y * 256, 128) * 0.5f;
  const float tufts = Noise(x * 23, y * 23, 23) * 0.5f + Noise(x * 7, y * 7, 7) * 0.5f;
  const Vec3 dark{0.155f, 0.215f, 0.085f}, light{0.365f, 0.395f, 0.185f};
  // The weights centre the mix: blades and tufts of 0.5 give 0.3 + 0.3 - 0.1 = 0.5.
  return Lerp(dark, light, blades * 0.6f + tufts * 0.6f - 0.1f);
}

/// Corners in rows, joined to triangles that face up when the first row lies behind and columns run to the right.
class Sheet {
 public:
  // Remembers where its own corners begin, so several sheets can share a mesh one after another.
  // Nothing else may add vertices to the mesh while a sheet is alive, since the destructor counts
  // all that follow as its own.
  Sheet(Mesh& mesh, int columns)
      : mesh_(mesh), columns_(columns), start_(static_cast<uint32_t>(mesh.vertices.size())) {}
  void Add(const Vec3& position, Vec2 uv = {}, const Vec3& color = Vec3::kOne) {
    mesh_.vertices.push_back({position, {}, uv, ToPixel(color)});
  }
  // Writes the triangles, so the sheet has to go out of scope before the mesh is used. Comparing r
  // + 1 with rows, not r with rows - 1, avoids unsigned wrap-around when nothing was added.
  ~Sheet() {
    const auto columns = static_cast<uint32_t>(columns_);
    const auto rows = (static_cast<uint32_t>(mesh_.vertices.size()) - start_) / columns;
    for (uint32_t r = 0; r + 1 < rows; ++r)
      for (uint32_t c = 0; c + 1 < columns; ++c) {
        const uint32_t a = start_ + r * columns + c, d = a + columns;
        // With three columns and start 0, the first cell has a = 0 and d = 3 and becomes 0, 3, 1
        // and 1, 3, 4. This order decides which side faces out.
        mesh_.corners.insert(mesh_.corners.end(), {a, d, a + 1, a + 1, d, d + 1});
      }
  }
  // A copy would write the same triangles a second time.
  Sheet(const Sheet&) = delete;

 private:
  Mesh& mesh_;
  int columns_;
  uint32_t start_;
};

void AddBox(Mesh& mesh, const Pose& pose, const Vec3& low, const Vec3& high, const Vec3& color) {
  const Vec3 size = high - low;
  // Each side gets four corners of its own, so computed normals stay flat instead of rounding the
  // edges. The side faces along up × across: for the first one y × x = -z, out of the box at its
  // low z.
  const auto side = [&](const Vec3& corner, const Vec3& across, const Vec3& up) {
    Sheet sheet(mesh, 2);
    for (const Vec3& place : {corner, corner + across, corner + up, corner + across + up})
      sheet.Add(pose.ToWorld(place), {}, color);
  };
  const Vec3 x{size.x, 0, 0}, y{0, size.y, 0}, z{0, 0, size.z};
  side(low, x, y);
  side(low + x, z, y);
  side(high - y, -x, y);
  side(low + z, -z, y);
  side(low + y, x, z);
  side(low + z, x, -z);
}

void Show(Object& parent, const char* name, Mesh&& made, const Asset<Material>& material, bool castsShadow) {
  // An empty mesh makes no object at all.
  if (made.corners.empty()) return;
  auto mesh = std::make_shared<Mesh>(std::move(made));
  mesh->parts = {{0, static_cast<uint32_t>(mesh->corners.size())}};
  // Sheets leave the normals empty, so they have to be computed once all triangles are there.
  mesh->ComputeNormals();
  mesh->Changed();
  MeshView& view = parent.AddChild(name).Add<MeshView>();
  view.mesh = mesh;
  view.materials = {material};
  view.castsShadow = castsShadow;
}

}  // namespace

/// A strip along the lap.
struct Circuit::Band {
  // Offset from the middle and height of the two long edges. Columns run from `from` to `to`, and
  // that order decides which side is visible.
  float from, fromUp, to, toUp;
  int cells;
  Vec3 color, otherColor;
  int stripe = kChunk;  ///< segments until the other colour
};

Circuit::Circuit(Object& parent) {
  // All angles are whole multiples of `a`, so the curve closes after one turn. The radius stays
  // within 175 ± 66 m and the height within ± 4 m.
  const auto at = [](float a) {
    const float r = 175 + 42 * std::sin(2 * a + 0.5f) + 24 * std::cos(3 * a);
    return Vec3{r * std::sin(a), 2.5f * std::sin(3 * a) + 1.5f * std::cos(2 * a), r * std::cos(a)};
  };
  constexpr int kFine = 20000;
  const auto angle = [](int i) { return 2 * kPi * static_cast<float>(i) / kFine; };
  std::vector<float> travelled{0};
  // Adds up the length over many short chords, because equal steps in angle are not equal steps in
  // distance.
  for (int i = 1; i <= kFine; ++i) travelled.push_back(travelled.back() + Distance(at(angle(i)), at(angle(i - 1))));
  length_ = travelled.back();
  // The targets only grow, so `i` moves forward through the table once. They stay below the full
  // length, which keeps it inside the table.
  for (int s = 0, i = 0; s < kSegments; ++s) {
    while (travelled[static_cast<size_t>(i)] < length_ * static_cast<float>(s) / kSegments) ++i;
    middle_.push_back(at(angle(i)));
    // Direction of travel from ten fine steps either side, also across the start, as the curve
    // repeats. The cross product with up is horizontal, so the road has no banking.
    right_.push_back(Cross(Vec3::kUp, at(angle(i + 10)) - at(angle(i - 10))).Normalized());
  }
  // The builders read middle_, right_ and length_, so they come after the loop.
  AddRoad(parent);
  AddCountry(parent);
  AddTrees(parent);
  AddGantries(parent);
}

Vec3 Circuit::Point(int segment, float aside, float up) const {
  // Accepts any segment: -1 becomes 719 and 720 becomes 0, which lets callers run over the finish
  // line.
  const auto s = static_cast<size_t>((segment % kSegments + kSegments) % kSegments);
  return middle_[s] + right_[s] * aside + Vec3{0, up, 0};
}

Pose Circuit::At(float along, float aside) const {
  const float s = Repeat(along / length_, 1) * kSegments;
  const int i = CutToInt(s);
  const float t = s - static_cast<float>(i);
  // Blends the directions at both ends of the segment. At t = 1 it equals the next segment's
  // direction at t = 0, so a pose moving along the lap turns without jerks.
  const Vec3 ahead = Lerp(Point(i + 1, 0, 0) - Point(i - 1, 0, 0), Point(i + 2, 0, 0) - Point(i, 0, 0), t);
  return {Lerp(Point(i, aside, 0), Point(i + 1, aside, 0), t), Quat::Look(ahead), Vec3::kOne};
}

void Circuit::AddRoad(Object& parent) const {
  const Vec3 white{0.75f, 0.75f, 0.73f}, red{0.55f, 0.02f, 0.015f}, steel{0.50f, 0.52f, 0.54f};
  const Asset<Material> asphalt = Surface(0.35f, Asphalt), grass = Surface(0.05f, Grass), painted = Surface(0.3f);
  std::vector<Band> verges, props;
  for (const float side : {-1.0f, 1.0f}) {
    // Bands are written for the right side. On the left the offsets change sign and the edges
    // swap, so columns still run left to right and the surface faces up: a kerb from 6 to 6.5 m,
    // rising to 0.05, becomes -6.5 to -6, falling from 0.05.
    const auto add = [&](std::vector<Band>& list, Band band) {
      band.from *= side;
      band.to *= side;
      if (side < 0) {
        std::swap(band.from, band.to);
        std::swap(band.fromUp, band.toUp);
      }
      list.push_back(band);
    };
    // Lifted 4 mm, or the line would flicker against the asphalt.
    add(props, {kRoad - 0.3f, 0.004f, kRoad - 0.12f, 0.004f, 1, white, white});
    add(props, {kRoad, 0, kRoad + 0.5f, 0.05f, 1, red, white, 2});
    add(props, {kRoad + 0.5f, 0.05f, kRoad + 1.1f, 0.02f, 1, red, white, 2});
    add(verges, {kRoad + 1.1f, 0, kRail, 0.1f, 6, Vec3::kOne, Vec3::kOne});
    for (const float up : {0.30f, 0.62f})  // two rails with a rounded front
      for (int i = 0; i < 4; ++i) {
        // Half a sine wave over four steps: 0, 0.05, 0.07, 0.05 and 0 m towards the road. Each
        // step is 0.075 m high, so one rail is 0.30 m tall.
        const auto bulge = [](int step) { return 0.07f * std::sin(static_cast<float>(step) * kPi / 4); };
        const float low = up + 0.075f * static_cast<float>(i);
        add(props, {kRail - bulge(i), low, kRail - bulge(i + 1), low + 0.075f, 1, steel, steel});
      }
  }
  for (int first = 0; first < kSegments; first += kChunk) {
    // One mesh per material, since Show gives an object just one.
    Mesh road, sides, fixtures;
    const auto lay = [&](Mesh& mesh, const Band& band, bool textured) {
      // A plain band is one sheet per chunk. A band with stripe 2 becomes ten sheets, whose
      // separate corners keep the colours from blending into each other.
      const int step = std::min(band.stripe, kChunk);
      for (int start = first; start < first + kChunk; start += step) {
        Sheet sheet(mesh, band.cells + 1);
        // Stripes are counted from the start of the lap, not of the chunk. With stripe 2 a lap has
        // 360 of them, an even number, so the alternation also closes at the finish.
        const Vec3& color = start / step % 2 && band.stripe < kChunk ? band.otherColor : band.color;
        // Includes the row where the next sheet begins, so neighbours touch. At the end of the lap
        // s reaches 720, which Point wraps.
        for (int s = start; s <= start + step; ++s)
          for (int c = 0; c <= band.cells; ++c) {
            const float t = static_cast<float>(c) / static_cast<float>(band.cells);
            const float aside = Lerp(band.from, band.to, t), along = static_cast<float>(s) * length_ / kSegments;
            // Tyres polish and darken their lines.
            const float worn = textured ? 1 - 0.30f * std::exp(-Square((std::abs(aside) - 1.7f) * 1.1f)) : 1;
            sheet.Add(Point(s, aside, Lerp(band.fromUp, band.toUp, t)), {aside / 4, along / 4}, color * worn);
          }
      }
    };
    // Reaches 0.1 m under the kerbs to leave no gap. Twelve cells put a column about every metre,
    // which carries the worn lines: 2.03 m from the middle, the colour is multiplied by about
    // 0.74.
    lay(road, {-kRoad - 0.1f, 0, kRoad + 0.1f, 0, 12, Vec3::kOne, Vec3::kOne}, true);
    for (const Band& band : verges) lay(sides, band, false);
    for (const Band& band : props) lay(fixtures, band, false);
    // Posts at every second segment, just behind the rails at 13 m. They start 0.2 m below the
    // ground and end level with the upper rail at 0.92 m.
    for (int s = first; s < first + kChunk; s += 2)
      for (const float side : {-1.0f, 1.0f})
        AddBox(fixtures,
               {Point(s, (kRail + 0.06f) * side, 0), Quat::Look(Cross(right_[static_cast<size_t>(s)], Vec3::kUp)),
                Vec3::kOne},
               {-0.05f, -0.2f, -0.06f}, {0.05f, 0.92f, 0.06f}, steel * 0.8f);
    Show(parent, "Road", std::move(road), asphalt, false);
    Show(parent, "Verge", std::move(sides), grass, false);
    Show(parent, "Fixtures", std::move(fixtures), painted, true);
  }
}

void Circuit::AddCountry(Object& parent) const {
  const Asset<Material> grass = Surface(0.05f, Grass);
  const auto hills = [](float x, float z) {
    return 14 * std::sin(x * 0.011f + 1) * std::cos(z * 0.009f) + 6 * std::sin(x * 0.031f) * std::sin(z * 0.027f + 2);
  };
  constexpr int kCells = 12;
  for (int first = 0; first < kSegments; first += kChunk)
    for (const float side : {-1.0f, 1.0f}) {
      Mesh country;
      {
        // The block around this sheet ends before Show is called, because the triangles are only
        // written when the sheet is destroyed.
        Sheet sheet(country, kCells + 1);
        for (int s = first; s <= first + kChunk; ++s)
          for (int c = 0; c <= kCells; ++c) {
            // The power crowds the cells near the rail, where the camera is: outside the lap the
            // first ends about 10 m away, while the last is about 130 m wide. On the left the
            // columns are reversed to keep the ground facing up.
            const float t = std::pow(static_cast<float>(side < 0 ? kCells - c : c) / kCells, 1.8f);
            // Starts at the height where the verge ends, 0.1 m, so the two meet.
            const Vec3 edge = Point(s, kRail * side, 0.1f), outward = right_[static_cast<size_t>(s % kSegments)] * side;
            // True where outward points back to the lap's centre. That land narrows to a single
            // point there, while the rest stretches 900 m away.
            const bool inside = Dot(outward, edge) < 0;
            // Turns from the road's own normal to the direction away from the centre. Following
            // the normals alone, rows would cross where the lap bends inwards.
            const Vec3 radial = Lerp(outward, ProjectOnPlane(edge, Vec3::kUp).Normalized(), t * 8).Normalized();
            Vec3 p = inside ? Lerp(edge, Vec3{0, 3, 0}, t) : edge + radial * (t * 900);
            // Hills are held flat up to t = 0.02 and reach full height at 0.5, so none rise
            // through the verge. At t = 0.26 grown is 0.5, and half the height applies.
            const float grown = Clamp01((t - 0.02f) / 0.48f);
            p.y += (hills(p.x, p.z) + (inside ? 0 : 55 * t)) * grown * grown * (3 - 2 * grown);
            const float dry = 0.5f + 0.5f * std::sin(p.x * 0.05f) * std::cos(p.z * 0.06f);
            // Texture coordinates come from the world position, so the grass runs on across
            // chunks.
            sheet.Add(p, Vec2{p.x, p.z} / 7, Lerp(Vec3{0.75f, 0.85f, 0.75f}, Vec3{1.0f, 0.95f, 0.80f}, dry));
          }
      }
      Show(parent, "Country", std::move(country), grass, false);
    }
}

void Circuit::AddTrees(Object& parent) const {
  // Layers of branches like skirts: light at their tips, dark below the next one.
  const auto tree = [](int layers, float width, const Vec3& dark, const Vec3& light) {
    Mesh mesh;
    constexpr int kAround = 10;
    const auto skirt = [&](float low, float high, float radius, const Vec3& below, const Vec3& above) {
      // Two rings of eleven corners, the last on top of the first to close the skirt.
      Sheet sheet(mesh, kAround + 1);
      for (const bool top : {false, true})
        for (int i = 0; i <= kAround; ++i) {
          // The layer's height is mixed into the angle, so the tips of one layer don't stand right
          // above those of the next.
          const float a = -2 * kPi * (static_cast<float>(i) + low * 7) / kAround;
          // Every other corner is pulled in, which gives five tips. kAround has to stay even, or
          // the closing corner would not match the first.
          const float r = top ? radius * 0.12f : radius * (i % 2 ? 0.68f : 1.0f);
          sheet.Add({std::cos(a) * r, top ? high : low + (i % 2 ? 0.03f : 0.0f), std::sin(a) * r}, {},
                    top ? above : below);
        }
    };
    skirt(-0.05f, 0.3f, 0.028f, {0.10f, 0.065f, 0.04f}, {0.05f, 0.03f, 0.02f});
    for (int i = 0; i < layers; ++i) {
      // Trees are built one unit tall and scaled later. Layers overlap, as each is 0.28 high but
      // starts only 0.11 to 0.16 above the one before, and the top is capped at 1.
      const float t = static_cast<float>(i) / static_cast<float>(layers), low = 0.10f + 0.80f * t;
      skirt(low, std::min(1.0f, low + 0.28f), width * (1 - t * 0.86f), light * (0.75f + 0.45f * t), dark);
    }
    mesh.parts = {{0, static_cast<uint32_t>(mesh.corners.size())}};
    mesh.ComputeNormals();
    mesh.Changed();
    return std::make_shared<Mesh>(std::move(mesh));
  };
  const Asset<Mesh> kinds[] = {tree(6, 0.19f, {0.008f, 0.018f, 0.007f}, {0.060f, 0.105f, 0.025f}),
                               tree(7, 0.15f, {0.006f, 0.016f, 0.009f}, {0.042f, 0.085f, 0.032f}),
                               tree(5, 0.24f, {0.012f, 0.022f, 0.006f}, {0.095f, 0.130f, 0.030f})};
  const Asset<Material> material = Surface(0.1f);
  // A fixed seed plants the same forest on each run. Adding, removing or reordering calls to it
  // changes every tree that follows.
  Random random(7);
  for (int first = 0; first < kSegments; first += kChunk)
    for (const float side : {-1.0f, 1.0f})
      for (int i = 0; i < 6; ++i) {
        Object& object = parent.AddChild("Tree");
        const int segment = first + random.Range(0, kChunk);
        // The product of two random numbers favours small values: trees stand 18 to 63 m from the
        // middle, but on average at about 29.
        const float away = 18 + 45 * random.Unit() * random.Unit();
        const float height = random.Range(6.0f, 12.0f);
        object.SetLocalPosition(Point(segment, away * side, -0.3f));
        object.SetLocalRotation(Quat::Euler(0, random.Range(0.0f, 360.0f), 0));
        object.SetLocalScale({height * random.Range(0.85f, 1.15f), height, height});
        MeshView& view = object.Add<MeshView>();
        // The three meshes are shared by all 432 trees. The integer Range must exclude its upper
        // bound, as the last index is 2.
        view.mesh = kinds[random.Range(0, 3)];
        view.materials = {material};
      }
}

void Circuit::AddGantries(Object& parent) const {
  const Asset<Material> painted = Surface(0.3f);
  // Segments 40, 220, 400 and 580, a quarter of a lap apart.
  for (int segment = 40; segment < kSegments; segment += 180) {
    // The boxes below are in this pose's space: x across the road from its middle, y up from its
    // surface.
    const Pose pose = At(static_cast<float>(segment) * length_ / kSegments, 0);
    Mesh mesh;
    const Vec3 steel{0.35f, 0.37f, 0.40f}, dark{0.01f, 0.012f, 0.018f}, red{0.75f, 0.03f, 0.025f};
    // The posts stand between the kerb, which ends at 7.1 m, and the rail at 13 m, and reach half
    // a metre into the ground.
    for (const float x : {-8.4f, 8.0f}) AddBox(mesh, pose, {x, -0.5f, -0.2f}, {x + 0.4f, 6.4f, 0.2f}, steel);
    AddBox(mesh, pose, {-8.4f, 5.2f, -0.3f}, {8.4f, 6.6f, 0.3f}, dark);
    AddBox(mesh, pose, {-8.4f, 5.05f, -0.32f}, {8.4f, 5.2f, 0.32f}, red);
    for (int i = 0; i < 12; ++i)
      for (int k = 0; k < 2; ++k)
        for (const float side : {-1.0f, 1.0f})
          if ((i + k) % 2) {
            // Computed from the square's centre, so both sides mirror each other. The twelve
            // columns span 6.525 to 8.325 m, within the beam's 8.4.
            const float x = side * (6.6f + 0.15f * static_cast<float>(i)) - 0.075f,
                        y = 5.6f + 0.25f * static_cast<float>(k);
            // Deeper than the beam by 0.01 m at the front and back, so the squares show on both
            // faces without flickering.
            AddBox(mesh, pose, {x, y, -0.31f}, {x + 0.15f, y + 0.25f, 0.31f}, {0.8f, 0.8f, 0.78f});
          }
    Show(parent, "Gantry", std::move(mesh), painted, true);
  }
}

}  // namespace workshop
