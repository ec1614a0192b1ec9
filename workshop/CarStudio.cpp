/*
 * Puts one car at a time into a headless world and photographs it. Show replaces the stage object
 * with a new car, collects its vertices and bounds, and adds a soft shadow and the lighting. Shoot
 * then uses those vertices to place a telephoto camera as close as the frame allows, while
 * ShootFrom takes a given position. Both end in Capture, which renders one frame and reads it
 * back. MenuPicture shoots the same view on black and on white and derives transparency from the
 * difference. Show has to come before Shoot or MenuPicture, which have nothing to frame otherwise.
 */
#include "workshop/CarStudio.hpp"

#include <algorithm>
#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Sky.hpp"

namespace workshop {

using namespace engine;  // NOLINT

namespace {

constexpr CarStudio::Side kMenuSide = {-36, 8};
constexpr float kTelephotoFov = 17;  // degrees
constexpr float kWideFov = 58;
constexpr int kShadowFade = 64;  // pixels over which the shadow fades out at a thumbnail's edge

ComponentTypes& Types() {
  static ComponentTypes types;
  // Registers only while the list is empty, so a second studio in the same process reuses the
  // types.
  if (types.All().empty()) Renderer::RegisterComponents(types);
  return types;
}

// Only x and z of `halfSize` count; the level comes from `height`. The floor is a child of the
// stage, so it belongs to the current car's scene.
void AddFloor(Object& stage, const Vec3& centre, const Vec3& halfSize, float height, Asset<Material> material) {
  auto floor = std::make_shared<Mesh>();
  for (const Vec2 corner : {Vec2{-1, -1}, Vec2{-1, 1}, Vec2{1, 1}, Vec2{1, -1}})
    floor->vertices.push_back({{centre.x + corner.x * halfSize.x, height, centre.z + corner.y * halfSize.z},
                               Vec3::kUp,
                               (corner + Vec2{1, 1}) / 2});
  floor->indices = {0, 1, 2, 0, 2, 3};
  floor->submeshes = {{0, 6}};
  floor->Changed();
  MeshView& view = stage.GetWorld()->Create("Floor", &stage).Add<MeshView>();
  view.mesh = floor;
  view.materials = {std::move(material)};
  view.castsShadow = false;
}

/// Difference matting: recovers alpha from renders on black and on white, and downsamples by two.
Picture ExtractMatte(const Picture& onBlack, const Picture& onWhite) {
  // An odd last row or column is dropped by the division; 1280 by 680 becomes 640 by 340.
  Picture out(onBlack.Width() / 2, onBlack.Height() / 2);
  for (int y = 0; y < out.Height(); ++y)
    for (int x = 0; x < out.Width(); ++x) {
      int r = 0;
      int g = 0;
      int b = 0;
      int background = 0;
      // Sums over a block of four pixels, so each total runs up to 4 * 255 = 1020.
      for (const auto& [dx, dy] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const Pixel dark = onBlack.Get(x * 2 + dx, y * 2 + dy);
        const Pixel bright = onWhite.Get(x * 2 + dx, y * 2 + dy);
        r += dark.r;
        g += dark.g;
        b += dark.b;
        background += bright.g - dark.g;
      }
      // Where the car is opaque both renders agree, so the difference is 0 and alpha 1020. Where
      // nothing is drawn, white minus black gives 1020 and alpha 0. Green alone is enough because
      // both backgrounds are grey. The clamp catches pixels that come out darker on white than on
      // black.
      const int alpha = std::clamp(4 * 255 - background, 0, 4 * 255);
      // On black, a colour is already scaled by its coverage, so it is divided out again. If two
      // of the four pixels are covered with 200, c is 400 and alpha 510, and 400 * 255 / 510 gives
      // back 200. Zero alpha would divide by zero.
      const auto unpremultiply = [&](int c) {
        return static_cast<uint8_t>(alpha ? std::min(c * 255 / alpha, 255) : 0);
      };
      // Pure black that lets some background through is taken for shadow. Only that fades, so a
      // car close to the edge keeps its full opacity.
      const bool isShadow = r + g + b == 0 && background > 0;
      // Distance to the left and right edges and to row 0, but not to the last row. At 16 pixels
      // from an edge a shadow keeps 16 / 64, a quarter, of its alpha.
      const int toEdge = std::min({x, y, out.Width() - 1 - x, kShadowFade});
      const int shown = isShadow ? alpha * toEdge / kShadowFade : alpha;
      out.Set(x, y, {unpremultiply(r), unpremultiply(g), unpremultiply(b), static_cast<uint8_t>(shown / 4)});
    }
  return out;
}

}  // namespace

CarStudio::CarStudio(int width, int height)
    : display_(Display::Headless(width, height)), resources_("content"), world_(Types()) {
  Renderer::RegisterLoaders(resources_);
  world_.AddSystem<Renderer>(*display_).SetQuality({2048, 4});
  camera_ = &world_.Create("Camera").Add<Camera>();
  camera_->near = 0.1f;
}

void CarStudio::Show(const std::string& name, Detail detail, Lighting lighting) {
  // The old stage goes first, along with its lights and floors, so that they don't light or cover
  // the new car.
  if (stage_) world_.Destroy(*stage_, true);
  stage_ = &world_.Create(name);
  Model& model = stage_->Add<Model>();
  model.file = resources_.Load<ModelFile>("cars/" + name + "/" + name + (detail == Detail::Full ? "" : "_light"));
  model.Build();
  points_.clear();
  // An inside-out box, so the first vertex sets both of its corners.
  bounds_ = {{1e9f, 1e9f, 1e9f}, {-1e9f, -1e9f, -1e9f}};
  // This has to run after Build, which makes the parts, and before any floor is added. Floors are
  // MeshViews below the stage too, and the framing would then include them.
  for (const MeshView* part : stage_->FindAll<MeshView>(Search::Children))
    for (const Mesh::Vertex& vertex : part->mesh->vertices) {
      points_.push_back(part->GetObject().ToWorld(vertex.position));
      bounds_.Include(points_.back());
    }
  AddBlobShadow();
  if (lighting == Lighting::Hall)
    BuildHall();
  else
    BuildDay();
}

void CarStudio::BuildHall() {
  Sky& sky = world_.Create("Hall", stage_).Add<Sky>();
  sky.zenith = *Color::FromHex("4A505A");
  sky.horizon = *Color::FromHex("646B75");
  sky.ground = *Color::FromHex("2C2E32");
  sky.towardsSun = {0, 0, 0, 1};
  sky.clouds = 0;
  sky.hillHeight = 0;
  sky.hazeDistance = 1e5f;
  sky.panels = {{{0, 1, 0.1f}, 0.5f, 1.6f, {1, 1, 1, 1}, 1.3f},
                {{1, 0.32f, 0.25f}, 1.3f, 0.13f, {1, 1, 1, 1}, 1.7f},
                {{-1, 0.36f, 0.2f}, 1.3f, 0.13f, {1, 1, 1, 1}, 1.4f},
                {{0.15f, 0.30f, 1}, 0.7f, 0.10f, {1, 1, 1, 1}, 1.2f},
                {{0, 0.30f, -1}, 0.7f, 0.10f, {1, 1, 1, 1}, 1.2f}};
  Object& sun = world_.Create("Lamp", stage_);
  sun.SetRotation(Quat::Euler(52, 205, 0));
  sun.Add<Light>().kind = Light::Kind::Sun;
  sun.Get<Light>()->intensity = 1.1f;
  sun.Get<Light>()->shadowReach = 8;
}

void CarStudio::BuildDay() {
  Object& sun = world_.Create("Sun", stage_);
  sun.SetRotation(Quat::Euler(38, 55, 0));
  Light& light = sun.Add<Light>();
  light.kind = Light::Kind::Sun;
  light.intensity = 2.6f;
  light.shadowReach = 12;
  auto asphalt = std::make_shared<Material>();
  asphalt->color = *Color::FromHex("45474B");
  asphalt->smoothness = 0;
  AddFloor(*stage_, {}, {40, 0, 60}, 0, asphalt);
}

// Paints a rounded dark patch whose alpha falls to zero before the texture ends, so the quad shows
// no edge. Needs bounds_ from Show.
void CarStudio::AddBlobShadow() {
  constexpr int kSize = 128;
  auto blob = std::make_shared<Material>();
  blob->transparent = true;
  blob->baseColorMap = std::make_shared<Picture>(kSize, kSize);
  std::vector<Pixel>& pixels = blob->baseColorMap->MutablePixels();
  for (int i = 0; i < kSize * kSize; ++i) {
    // Zero within 0.55 of the half width, rising to 1 at 0.97. The quad is 1.36 times the car's
    // size, so the middle of a car's side lies at 0.735: outside is 0.44, dark 0.56, and alpha
    // about 70 of at most 225.
    const auto outside = [](int at) {
      return std::max(std::abs(static_cast<float>(at) * 2 / kSize - 1) - 0.55f, 0.0f) / 0.42f;
    };
    const float distance = std::hypot(outside(i % kSize), outside(i / kSize));
    const float dark = std::max(1 - distance, 0.0f);
    pixels[static_cast<size_t>(i)] = {0, 0, 0, static_cast<uint8_t>(dark * dark * 225)};
  }
  // Slightly above the asphalt at height 0, since two surfaces at the same height would flicker.
  AddFloor(*stage_, bounds_.Centre(), bounds_.Size() * 0.68f, 0.002f, blob);
}

Asset<Picture> CarStudio::Shoot(const Side& side, const Color& background) {
  const float azimuth = side.azimuth * kDegrees;
  const float elevation = side.elevation * kDegrees;
  const Vec3 towards = {std::sin(azimuth) * std::cos(elevation), std::sin(elevation),
                        std::cos(azimuth) * std::cos(elevation)};
  const Quat rotation = Quat::Look(towards * -1);
  // Set before FramingPosition is called, which reads the field of view from the camera.
  camera_->fieldOfView = kTelephotoFov;
  camera_->clear = Camera::Clear::Color;
  camera_->color = background;
  // The position is worked out in camera space, where the frustum's sides are simple to test, and
  // is then rotated back into the world.
  camera_->GetObject().SetPositionAndRotation(rotation * FramingPosition(rotation.Inverse()), rotation);
  return Capture();
}

Asset<Picture> CarStudio::ShootFrom(const Vec3& position, float pitch) {
  camera_->fieldOfView = kWideFov;
  camera_->clear = Camera::Clear::Sky;
  camera_->GetObject().SetPositionAndRotation(position, Quat::Euler(pitch, 0, 0));
  return Capture();
}

Picture CarStudio::MenuPicture() {
  const Asset<Picture> onBlack = Shoot(kMenuSide, {0, 0, 0, 1});
  // The same side and the same car give the same framing, so the two renders match pixel for
  // pixel, as ExtractMatte needs.
  return ExtractMatte(*onBlack, *Shoot(kMenuSide, {1, 1, 1, 1}));
}

Asset<Picture> CarStudio::Capture() {
  world_.Frame(0.02f);
  Asset<Picture> picture = display_->Capture();
  display_->Show();
  return picture;
}

/// The closest camera position, in camera space, whose frustum contains every vertex of the car.
Vec3 CarStudio::FramingPosition(const Quat& toCamera) const {
  const float tanHalfFov = std::tan(camera_->fieldOfView / 2 * kDegrees);
  // The factors below 1 are margins: the car may fill 95% of the half width, and 93% of the half
  // height above the middle but only 84% below it.
  const float side =
      tanHalfFov * 0.95f * static_cast<float>(display_->Width()) / static_cast<float>(display_->Height());
  const float above = tanHalfFov * 0.93f;  // room for the shadow
  const float below = tanHalfFov * 0.84f;
  float left = 1e9f;
  float right = -1e9f;
  float low = 1e9f;
  float top = -1e9f;
  for (const Vec3& point : points_) {
    const Vec3 p = toCamera * point;
    // A point is inside the right plane if p.x - x <= side * (p.z - z), so x - side * z must be at
    // least p.x - side * p.z. The largest such value decides for all points, and the other three
    // planes work alike.
    left = std::min(left, p.x + side * p.z);
    right = std::max(right, p.x - side * p.z);
    low = std::min(low, p.y + below * p.z);
    top = std::max(top, p.y - above * p.z);
  }
  // Each pair of planes allows z up to a limit, and the smaller one satisfies both. Points at x =
  // -1 and 1 with z = 0 and side = 0.25 give (-1 - 1) / 0.5 = -4: four metres back, where the half
  // width is exactly 1.
  const float z = std::min((left - right) / (2 * side), (low - top) / (above + below));
  // The direction that didn't decide z has room to spare, so the camera is centred within it.
  return {(left + right) / 2, (low - below * z + top + above * z) / 2, z};
}

}  // namespace workshop
