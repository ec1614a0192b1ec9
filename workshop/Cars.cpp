#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>

#include "engine/assets/Resources.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/Sky.hpp"
#include "engine/storage/Files.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

using namespace engine;  // NOLINT: a tool's own file

namespace {

struct View {
  float around, above;  ///< degrees from the nose, and from the ground
  bool light = false;   ///< the model for opponents
};
constexpr View kViews[] = {{-38, 9}, {-90, 4}, {-145, 12}, {-38, 9, true}};
constexpr View kMenuView = {-36, 8};

/// A dark hall with lamps above and beside the car.
class Studio {
 public:
  Studio(int width, int height) : display_(Display::Headless(width, height)), resources_("content"), world_(Types()) {
    Renderer::Teach(resources_);
    Renderer& renderer = world_.AddSystem<Renderer>(*display_);
    renderer.SetQuality({2048, 4});
    Sky& sky = world_.Create("Hall").Add<Sky>();
    sky.zenith = *Color::FromHex("363B43"), sky.horizon = *Color::FromHex("4A5058"),
    sky.ground = *Color::FromHex("2C2E32");
    sky.towardsSun = {0, 0, 0, 1};
    sky.clouds = sky.hillHeight = 0;
    sky.hazeDistance = 1e5f;
    sky.panels = {{{0, 1, 0.1f}, 0.5f, 1.6f, {1, 1, 1, 1}, 2.2f},
                  {{1, 0.32f, 0.25f}, 1.3f, 0.13f, {1, 1, 1, 1}, 3},
                  {{-1, 0.36f, 0.2f}, 1.3f, 0.13f, {1, 1, 1, 1}, 2.4f},
                  {{0.15f, 0.30f, 1}, 0.7f, 0.10f, {1, 1, 1, 1}, 2},
                  {{0, 0.30f, -1}, 0.7f, 0.10f, {1, 1, 1, 1}, 2}};
    Object& sun = world_.Create("Lamp");
    sun.SetRotation(Quat::Euler(52, 205, 0));
    sun.Add<Light>().kind = Light::Kind::Sun;
    sun.Get<Light>()->intensity = 0.55f;
    sun.Get<Light>()->shadowReach = 8;
    Object& eye = world_.Create("Camera");
    camera_ = &eye.Add<Camera>();
    camera_->fieldOfView = 17;
    camera_->clear = Camera::Clear::Color;
  }

  void Show(const std::string& name, bool light) {
    if (car_) world_.Destroy(*car_, true);
    car_ = &world_.Create(name);
    Model& model = car_->Add<Model>();
    model.file = resources_.Load<ModelFile>("cars/" + name + "/" + name + (light ? "_light" : ""));
    model.Build();
    points_.clear();
    bounds_ = {{1e9f, 1e9f, 1e9f}, {-1e9f, -1e9f, -1e9f}};
    for (const MeshView* part : car_->FindAll<MeshView>(Search::Children))
      for (const Mesh::Vertex& vertex : part->mesh->vertices) {
        points_.push_back(part->GetObject().ToWorld(vertex.position));
        bounds_.Include(points_.back());
      }
    AddShadow();
  }

  /// The car from one side, as large as fits, before a plain colour.
  Asset<Picture> Shoot(const View& view, const Color& behind) {
    const float around = view.around * kDegrees, above = view.above * kDegrees;
    const Vec3 towards = {std::sin(around) * std::cos(above), std::sin(above), std::cos(around) * std::cos(above)};
    const Quat turn = Quat::Look(towards * -1);
    camera_->GetObject().SetPositionAndRotation(turn * PlaceFor(turn.Inverse()), turn);
    camera_->color = behind;
    world_.Frame(0.02f);
    Asset<Picture> picture = display_->Capture();
    display_->Show();
    return picture;
  }

 private:
  /// Where a camera, turned like that, comes nearest to the car with all of it in the picture; in its own directions.
  Vec3 PlaceFor(const Quat& toCamera) const {
    const float high = std::tan(camera_->fieldOfView / 2 * kDegrees);
    const float side = high * 0.95f * static_cast<float>(display_->Width()) / static_cast<float>(display_->Height());
    const float above = high * 0.93f, below = high * 0.84f;  // room for the shadow
    float left = 1e9f, right = -1e9f, low = 1e9f, top = -1e9f;
    for (const Vec3& point : points_) {
      const Vec3 p = toCamera * point;
      left = std::min(left, p.x + side * p.z);
      right = std::max(right, p.x - side * p.z);
      low = std::min(low, p.y + below * p.z);
      top = std::max(top, p.y - above * p.z);
    }
    const float z = std::min((left - right) / (2 * side), (low - top) / (above + below));
    return {(left + right) / 2, (low - below * z + top + above * z) / 2, z};
  }

  static ComponentTypes& Types() {
    static ComponentTypes types;
    static const bool once = (Renderer::Teach(types), true);
    (void)once;
    return types;
  }

  /// The dark under the car.
  void AddShadow() {
    constexpr int kSize = 128;
    auto blot = std::make_shared<Material>();
    blot->seeThrough = true;
    blot->picture = std::make_shared<Picture>(kSize, kSize);
    std::vector<Pixel>& pixels = blot->picture->Change();
    for (int i = 0; i < kSize * kSize; ++i) {
      const auto outside = [](int at) {
        return std::max(std::abs(static_cast<float>(at) * 2 / kSize - 1) - 0.55f, 0.0f) / 0.42f;
      };
      const float away = std::hypot(outside(i % kSize), outside(i / kSize));
      const float dark = std::max(1 - away, 0.0f);
      pixels[static_cast<size_t>(i)] = {0, 0, 0, static_cast<uint8_t>(dark * dark * 225)};
    }
    auto ground = std::make_shared<Mesh>();
    const Vec3 half = bounds_.Size() * 0.68f, middle = bounds_.Centre();
    for (const Vec2 corner : {Vec2{-1, -1}, Vec2{-1, 1}, Vec2{1, 1}, Vec2{1, -1}})
      ground->vertices.push_back(
          {{middle.x + corner.x * half.x, 0.002f, middle.z + corner.y * half.z}, Vec3::kUp, (corner + Vec2{1, 1}) / 2});
    ground->corners = {0, 1, 2, 0, 2, 3};
    ground->parts = {{0, 6}};
    ground->Changed();
    MeshView& view = world_.Create("Shadow", car_).Add<MeshView>();
    view.mesh = ground;
    view.materials = {blot};
    view.castsShadow = false;
  }

  std::unique_ptr<Display> display_;
  Resources resources_;
  World world_;
  Camera* camera_ = nullptr;
  Object* car_ = nullptr;
  std::vector<Vec3> points_;  ///< of the car's surface
  Mesh::Bounds bounds_;
};

/// What a picture shows without its background, at half its size: from two pictures, before black and before white.
Picture CutOut(const Picture& onBlack, const Picture& onWhite) {
  Picture out(onBlack.Width() / 2, onBlack.Height() / 2);
  for (int y = 0; y < out.Height(); ++y)
    for (int x = 0; x < out.Width(); ++x) {
      int r = 0, g = 0, b = 0, behind = 0;
      for (const auto& [dx, dy] : {std::pair{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const Pixel dark = onBlack.Get(x * 2 + dx, y * 2 + dy), bright = onWhite.Get(x * 2 + dx, y * 2 + dy);
        r += dark.r, g += dark.g, b += dark.b;
        behind += bright.g - dark.g;
      }
      const int alpha = std::clamp(4 * 255 - behind, 0, 4 * 255);
      const auto whole = [&](int c) { return static_cast<uint8_t>(alpha ? std::min(c * 255 / alpha, 255) : 0); };
      out.Set(x, y, {whole(r), whole(g), whole(b), static_cast<uint8_t>(alpha / 4)});
    }
  return out;
}

}  // namespace

int DrawCars(Words words) {
  std::vector<std::string> names;
  std::string out = "cars.png";
  bool forMenus = false;
  for (size_t i = 0; i < words.size(); ++i) {
    if (words[i] == "--out" && i + 1 < words.size())
      out = words[++i];
    else if (words[i] == "--menu")
      forMenus = true;
    else
      names.push_back(words[i]);
  }
  const std::filesystem::path folder = "content/cars";
  if (names.empty())
    for (const auto& entry : std::filesystem::directory_iterator(folder))
      if (entry.is_directory()) names.push_back(entry.path().filename().string());
  std::sort(names.begin(), names.end());

  if (forMenus) {
    Studio studio(1280, 680);
    for (const std::string& name : names) {
      studio.Show(name, false);
      const Asset<Picture> black = studio.Shoot(kMenuView, {0, 0, 0, 1}), white = studio.Shoot(kMenuView, {1, 1, 1, 1});
      WriteFile(folder / name / "preview.png", CutOut(*black, *white).ToPng());
    }
    return 0;
  }
  constexpr int kWidth = 480, kHeight = 240;
  Studio studio(kWidth, kHeight);
  Picture sheet(kWidth * static_cast<int>(std::size(kViews)), kHeight * static_cast<int>(names.size()));
  for (size_t row = 0; row < names.size(); ++row)
    for (size_t column = 0; column < std::size(kViews); ++column) {
      studio.Show(names[row], kViews[column].light);
      const Asset<Picture> tile = studio.Shoot(kViews[column], *Color::FromHex("3A3D44"));
      const int left = static_cast<int>(column) * kWidth, low = static_cast<int>(names.size() - 1 - row) * kHeight;
      for (int y = 0; y < kHeight; ++y)
        for (int x = 0; x < kWidth; ++x) sheet.Set(left + x, low + y, tile->Get(x, y));
    }
  WriteFile(out, sheet.ToPng());
  std::printf("%s: %zu cars\n", out.c_str(), names.size());
  return 0;
}

}  // namespace workshop
