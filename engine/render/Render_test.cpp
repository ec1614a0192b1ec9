// Renders small scenes on a headless display and checks the pixels.
#include <GLES3/gl3.h>
#include <gmock/gmock.h>

#include "engine/core/Random.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Animator.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/PostEffects.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/Scatter.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/render/ShaderPrecompiler.hpp"
#include "engine/render/Trail.hpp"
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/storage/Files.hpp"

namespace engine {
namespace {

/// A camera 5 m behind the origin, looking forward at a black background.
struct Stage {
  explicit Stage(int width = 64, int height = 64) : display(Display::Headless(width, height)) {
    eye.clear = Camera::Clear::Color;
    eye.GetObject().SetPosition({0, 0, -5});
  }

  static ComponentTypes Types() {
    ComponentTypes types;
    Renderer::RegisterComponents(types);
    return types;
  }
  /// An emissive 2 x 2 m quad that faces the camera.
  MeshView& AddSquare(const Vec3& position, const Color& emission) {
    auto mesh = std::make_shared<Mesh>();
    for (const float y : {-1.0f, 1.0f})
      for (const float x : {-1.0f, 1.0f})
        mesh->vertices.push_back({{x, y, 0}, -Vec3::kForward, {}, {255, 255, 255, 255}});
    mesh->indices = {0, 2, 1, 1, 2, 3};
    mesh->submeshes = {{0, 6}};
    mesh->Changed();
    MeshView& view = world.Create("Square").Add<MeshView>();
    view.GetObject().SetPosition(position);
    view.mesh = mesh;
    view.materials = {std::make_shared<Material>()};
    view.materials[0]->color = {0, 0, 0, 1};
    view.materials[0]->emissionColor = emission * 9;
    return view;
  }
  /// The bright channels of the pixel at a normalized screen position, such as "r" or "gb".
  std::string At(float x, float y) {
    const Asset<Picture> image = display->Capture();
    const Pixel pixel = image->Get(static_cast<int>(x * static_cast<float>(image->Width())),
                                   static_cast<int>(y * static_cast<float>(image->Height())));
    return std::string(pixel.r > 99 ? "r" : "") + (pixel.g > 99 ? "g" : "") + (pixel.b > 99 ? "b" : "");
  }
  std::string Draw() {
    world.Frame(0.02f);
    return At(0.5f, 0.5f);
  }

  std::unique_ptr<Display> display;
  ComponentTypes types = Types();
  World world{types};
  Renderer& renderer = world.AddSystem<Renderer>(*display);
  Camera& eye = world.Create("Camera").Add<Camera>();
};

constexpr Color kRed{1, 0, 0, 1};
constexpr Color kGreen{0, 1, 0, 1};
constexpr Color kBlue{0, 0, 1, 1};

/// The red channel along the middle row of the screen.
std::vector<int> RedRow(Stage& stage) {
  stage.world.Frame(0.02f);
  const Asset<Picture> image = stage.display->Capture();
  std::vector<int> row;
  for (int x = 0; x < image->Width(); ++x) row.push_back(image->Get(x, image->Height() / 2).r);
  return row;
}

TEST(PostEffects, MotionBlurSoftensEdgesOutsideTheSharpBoxes) {
  Stage stage(256, 256);
  stage.renderer.SetQuality(kSoftwareQuality);  // MSAA, which graphics cards use, softens edges too
  Object& square = stage.AddSquare({}, kRed).GetObject();
  auto& effects = stage.eye.GetObject().Add<PostEffects>();
  effects.motionBlur = PostEffects::Quality::High;
  const auto softPixelsAfterStep = [&](float step) {
    stage.eye.GetObject().SetPosition(stage.eye.GetObject().Position() + Vec3::kRight * step);
    return std::ranges::count_if(RedRow(stage), [](int red) { return red > 20 && red < 200; });
  };
  softPixelsAfterStep(0);
  EXPECT_EQ(softPixelsAfterStep(0), 0);
  EXPECT_GE(softPixelsAfterStep(0.4f), 4);
  effects.ResetHistory();
  EXPECT_EQ(softPixelsAfterStep(-0.4f), 0) << "a cut";
  effects.sharpBoxes.push_back({square, {}, {1.1f, 1.1f, 0.1f}});
  EXPECT_EQ(softPixelsAfterStep(0.4f), 0);
}

TEST(PostEffects, LeaveSharpSpritesAloneAndThePictureOpaque) {
  using enum PostEffects::Quality;
  Stage stage(256, 256);
  stage.renderer.SetQuality(kSoftwareQuality);
  stage.AddSquare({}, kBlue);
  auto& sprite = stage.world.Create("Label").Add<SceneSprite>();
  sprite.GetObject().SetPosition({0, 0, -0.1f});
  sprite.picture = std::make_shared<Picture>(100, 100, Pixel{255, 0, 0, 255});
  auto& effects = stage.eye.GetObject().Add<PostEffects>();
  for (const auto& [blur, occlusion] : {std::pair{High, Off}, {Off, High}, {High, High}})
    for (const bool isSharp : {false, true}) {
      effects.motionBlur = blur;
      effects.ambientOcclusion = occlusion;
      sprite.sharp = isSharp;
      RedRow(stage);
      stage.eye.GetObject().SetPosition(stage.eye.GetObject().Position() + Vec3::kRight * 0.2f);
      const auto soft = std::ranges::count_if(RedRow(stage), [](int red) { return red > 20 && red < 200; });
      EXPECT_EQ(soft > 0, blur == High && !isSharp) << isSharp;
      std::vector<Pixel> pixels(256 * 256);
      stage.display->Screen().Read(pixels.data());
      EXPECT_TRUE(std::ranges::all_of(pixels, [](const Pixel& pixel) { return pixel.a == 255; }));
    }
}

TEST(PostEffects, AmbientOcclusionDarkensCreasesButNotPlanes) {
  Stage stage(256, 256);
  for (const float side : {-1.0f, 1.0f})
    stage.AddSquare({0.7f * side, 0, 0}, kRed).GetObject().SetRotation(Quat::Euler(0, 45 * side, 0));
  const std::vector<int> plain = RedRow(stage);
  stage.eye.GetObject().Add<PostEffects>().ambientOcclusion = PostEffects::Quality::High;
  const std::vector<int> occluded = RedRow(stage);
  EXPECT_LT(occluded[127], plain[127] - 20);
  EXPECT_NEAR(occluded[95], plain[95], 2);
}

TEST(PostEffects, AmbientOcclusionLeavesTheDistanceAlone) {
  Stage stage(256, 256);
  for (const float side : {-1.0f, 1.0f})  // the crease ends just below the middle row
    stage.AddSquare({0.7f * side, -1.02f, 0}, kGreen).GetObject().SetRotation(Quat::Euler(0, 45 * side, 0));
  stage.AddSquare({0, 0, 200}, kRed).GetObject().SetLocalScale(Vec3::kOne * 200);
  const std::vector<int> plain = RedRow(stage);
  stage.eye.GetObject().Add<PostEffects>().ambientOcclusion = PostEffects::Quality::High;
  EXPECT_EQ(RedRow(stage), plain);
}

TEST(Picture, APreparedTextureGivesWayToALargerOne) {
  const auto display = Display::Headless(64, 64);
  const std::string file = Picture(200, 100).ToPng();
  for (const int shownWidth : {50, 200}) {
    Report report;
    const Asset<Picture> picture = Picture::Decode(file, report);
    picture->PrepareTexture(50, 25);
    picture->FitTexture(shownWidth, shownWidth / 2);
    EXPECT_EQ(picture->GetTexture().Width(), shownWidth);
  }
}

TEST(Picture, RoundTripsThroughPngAndRejectsCorruptFiles) {
  Picture picture(3, 2);
  picture.Set(0, 0, {10, 20, 30, 40});
  picture.Set(2, 1, {250, 0, 1, 255});
  picture.Set(3, 0, {1, 1, 1, 1});  // out of bounds: ignored
  const std::string png = picture.ToPng();
  Report report;
  const Asset<Picture> read = Picture::Decode(png, report);
  ASSERT_TRUE(read) << testing::PrintToString(report.lines);
  EXPECT_EQ(read->Pixels(), picture.Pixels());
  read->FreePixels();
  EXPECT_EQ(read->Pixels(), picture.Pixels()) << "decoded again";
  read->Set(0, 0, {9, 9, 9, 9});
  read->FreePixels();
  EXPECT_EQ(read->Get(0, 0), (Pixel{9, 9, 9, 9})) << "an edit isn't in the file";

  std::string huge = png;  // says that it is 2^24 pixels wide
  huge[16] = 1;
  for (const std::string& bytes : {std::string(), std::string("GIF89a"), png.substr(0, png.size() / 2), huge}) {
    Report errors;
    EXPECT_FALSE(Picture::Decode(bytes, errors));
    EXPECT_FALSE(errors.Ok());
  }
}

TEST(Display, RendersHeadlessAndTexturesSurviveAContextChange) {
  const auto checker = std::make_shared<Picture>(2, 1);
  checker->Set(0, 0, {255, 0, 0, 255});
  checker->Set(1, 0, {0, 0, 255, 255});
  for (const int width : {64, 32}) {  // the second context must upload the texture again
    const auto display = Display::Headless(width, 16);
    const Program program(
        "layout(location = 0) in vec2 position; out vec2 uv;"
        "void main() { uv = position; gl_Position = vec4(position * 2.0 - 1.0, 0, 1); }",
        "uniform sampler2D picture; in vec2 uv; out vec4 result;"
        "void main() { result = textureLod(picture, uv, 0.0); }",
        {{"picture", 1}});
    const VertexAttribute field[] = {{0, 2, 0}};
    Geometry quad(field, sizeof(Vec2));
    const Vec2 corners[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    const uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
    quad.SetVertices(corners);
    quad.SetIndices(std::span(triangles));
    display->Screen().Bind();
    program.Use();
    checker->GetTexture().Bind(1);
    quad.Draw(0, 6);
    const Asset<Picture> image = display->Capture();
    EXPECT_EQ(image->Get(1, 15), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(image->Get(width - 2, 0), (Pixel{0, 0, 255, 255}));
    display->Show();
    EXPECT_THROW(Program("void main() {}", "nonsense"), std::runtime_error);
  }
}

TEST(Camera, HasTheRightOrientationAndDepthOrder) {
  Stage stage;
  stage.AddSquare({2, 0, 0}, kRed);
  stage.AddSquare({0, 2, 0}, kGreen);
  stage.AddSquare({0, 0, 1}, kRed);
  stage.AddSquare({0, 0, 0}, kBlue);
  EXPECT_EQ(stage.Draw(), "b");
  EXPECT_EQ(stage.At(0.85f, 0.5f), "r");
  EXPECT_EQ(stage.At(0.15f, 0.5f), "");
  EXPECT_EQ(stage.At(0.5f, 0.85f), "g");

  stage.eye.GetObject().SetRotation(Quat::Euler(10, 20, 0));
  for (const bool orthographic : {false, true}) {
    stage.eye.orthographic = orthographic;
    const Vec3 point{0.3f, -0.4f, 2};
    EXPECT_LT(Distance(stage.eye.ToWorld(stage.eye.ToScreen(point)), point), 1e-4f);
  }
}

TEST(Renderer, SkipsCulledDisabledAndDestroyedObjects) {
  Stage stage;
  MeshView& square = stage.AddSquare({}, kRed);
  EXPECT_EQ(stage.Draw(), "r");
  square.GetObject().layer = 4;
  stage.eye.layers = ~(1u << 4);
  EXPECT_EQ(stage.Draw(), "");
  stage.eye.layers = 1u << 4;
  EXPECT_EQ(stage.Draw(), "r");
  square.SetEnabled(false);
  EXPECT_EQ(stage.Draw(), "");
  square.SetEnabled(true);
  stage.world.Destroy(square.GetObject());
  EXPECT_EQ(stage.Draw(), "") << "destroyed before it was drawn";
}

TEST(Renderer, ComposesCamerasByDepth) {
  Stage stage;
  stage.AddSquare({0, 0, 0}, kRed);
  MeshView& far = stage.AddSquare({0, 0, 3}, kBlue);
  far.GetObject().layer = 1;
  Object& second = stage.world.Create("Second");
  second.SetPosition({0, 0, -5});
  Camera& over = second.Add<Camera>();
  over.layers = 2;
  over.clear = Camera::Clear::Nothing;
  over.depth = 1;
  EXPECT_EQ(stage.Draw(), "b") << "the later camera draws over what lies nearer";
  over.depth = -1;
  EXPECT_EQ(stage.Draw(), "r");
}

TEST(Renderer, DrawsRenderTexturesFirst) {
  Stage stage;
  stage.AddSquare({0, 0, -20}, kGreen).GetObject().SetRotation(Quat::Euler(0, 180, 0));  // behind the camera
  Object& mirror = stage.world.Create("Mirror");
  mirror.SetPosition({0, 0, -5});
  mirror.SetRotation(Quat::Euler(0, 180, 0));
  Camera& backwards = mirror.Add<Camera>();
  backwards.clear = Camera::Clear::Color;
  backwards.fieldOfView = 5;
  backwards.picture = std::make_shared<Picture>(16, 8);
  SceneSprite& image = stage.world.Create("Shown").Add<SceneSprite>();
  image.picture = backwards.picture;
  image.pixelsPerUnit = 8;
  EXPECT_EQ(stage.Draw(), "g");
  EXPECT_GT(backwards.picture->Get(8, 4).g, 99) << "its pixels can be read";
}

TEST(Renderer, UpscalesAReducedRenderResolution) {
  for (const int samples : {0, 4}) {
    Stage stage(200, 100);
    stage.renderer.SetQuality({512, samples});
    stage.renderer.SetSceneSize(50, 25);
    stage.AddSquare({2, 0, 0}, kRed);
    stage.Draw();
    EXPECT_EQ(stage.At(0.67f, 0.5f), "r") << samples;
    EXPECT_EQ(stage.At(0.5f, 0.5f), "") << samples;
  }
}

TEST(Renderer, KeepsNoBuffersOfEarlierWindowSizes) {
  Stage stage(200, 100);
  stage.renderer.SetQuality({.shadowSize = 0, .samples = 4});
  stage.AddSquare({}, kRed);
  const auto countAfterResize = [&](int width) {
    stage.display->Resize(width, 100);
    for (int frame = 0; frame < 2; ++frame) {
      stage.Draw();
      stage.display->Show();
    }
    constexpr uint32_t kMaxName = 1000;
    uint32_t count = 0;
    for (uint32_t name = 1; name < kMaxName; ++name) count += glIsRenderbuffer(name);
    return count;
  };
  const uint32_t before = countAfterResize(200);
  EXPECT_GT(before, 0u);
  for (const int width : {210, 220, 230}) EXPECT_EQ(countAfterResize(width), before) << width;
}

TEST(Renderer, CastsShadows) {
  Stage stage;
  Object& lamp = stage.world.Create("Sun");
  lamp.SetRotation(Quat::Look({0, -1, 0.001f}));
  lamp.Add<Light>().kind = Light::Kind::Sun;
  MeshView& ground = stage.AddSquare({0, -1, 0}, {0, 0, 0, 1});
  ground.GetObject().SetRotation(Quat::Euler(90, 0, 0));
  ground.GetObject().SetLocalScale({9, 9, 9});
  ground.materials[0]->color = {0.5f, 0.5f, 0.5f, 1};
  MeshView& roof = stage.AddSquare({0, 3, 0}, {});
  roof.GetObject().SetRotation(Quat::Euler(90, 0, 0));
  stage.eye.GetObject().SetPosition({0, 1, -6});
  stage.eye.GetObject().LookAt({0, -1, 0});
  stage.Draw();
  const auto brightness = [&](float x) { return stage.display->Capture()->Get(static_cast<int>(x * 64), 32).g; };
  const int inShadow = brightness(0.5f);
  const int inSun = brightness(0.9f);
  EXPECT_LT(inShadow * 1.3f, inSun);
  roof.castsShadow = false;
  stage.Draw();
  EXPECT_NEAR(brightness(0.5f), inSun, 12);
}

TEST(Renderer, CastsTwoSidedShadowsInBothCascades) {
  for (const DrawQuality& quality : {kSoftwareQuality, DrawQuality()}) {
    Stage stage;
    stage.renderer.SetQuality(quality);
    Light& sun = stage.world.Create("Sun").Add<Light>();
    sun.GetObject().SetRotation(Quat::Look({0, -1, 0.001f}));
    sun.kind = Light::Kind::Sun;
    sun.shadowReach = 20;
    const auto addPlane = [&](const Vec3& position, float half, float tilt) {
      MeshView& plane = stage.AddSquare(position, {0, 0, 0, 1});
      plane.GetObject().SetRotation(Quat::Euler(tilt, 0, 0));
      plane.GetObject().SetLocalScale(Vec3::kOne * half);
      plane.materials[0]->color = {0.5f, 0.5f, 0.5f, 1};
    };
    const auto brightness = [&](const Vec3& position) {
      const Vec3 pixel = stage.eye.ToScreen(position);
      return stage.display->Capture()->Get(static_cast<int>(pixel.x), static_cast<int>(pixel.y)).g;
    };
    addPlane({0, 0, 500}, 25, 90);
    addPlane({0, 30, 500}, 6, -90);  // a ceiling: the sun sees its back
    stage.Draw();
    // The camera approaches through the far cascade into the near one.
    for (const float distance : {60.0f, 45.0f, 10.0f}) {
      stage.eye.GetObject().SetPosition({0, 25, 500 - distance});
      stage.eye.GetObject().LookAt({0, 0, 500});
      stage.Draw();
      EXPECT_LT(brightness({0, 0, 500}) * 1.3f, brightness({12, 0, 500})) << distance;
    }
  }
}

TEST(Renderer, CullsLongMeshesByTheirBox) {
  Stage stage;
  Object& strip = stage.AddSquare({0, 10, 0}, kRed).GetObject();
  strip.SetLocalScale({50, 1, 1});
  stage.Draw();
  EXPECT_EQ(stage.renderer.LastFrameStats().meshes, 0) << "only its sphere is in view";
  strip.SetRotation(Quat::Euler(0, 0, 90));
  EXPECT_EQ(stage.Draw(), "r");
}

TEST(Renderer, CombinesSmallMeshesOfOneMaterial) {
  Stage stage;
  MeshView& left = stage.AddSquare({-2, 0, 0}, kRed);
  MeshView& right = stage.AddSquare({2, 0, 0}, kGreen);
  right.materials = left.materials;
  for (const bool cpuDepth : {false, true}) {
    stage.renderer.SetQuality({.shadowSize = 0, .samples = 0, .cpuDepth = cpuDepth});
    const int64_t before = GpuContext::Current()->counters.drawCalls;
    EXPECT_EQ(stage.Draw(), "");
    EXPECT_EQ(stage.At(0.2f, 0.5f) + stage.At(0.8f, 0.5f), "rr");
    EXPECT_EQ(GpuContext::Current()->counters.drawCalls - before, 1);
  }
}

TEST(Renderer, CombinesLargerMeshesToKeepDrawCallsFew) {
  Stage stage;
  stage.renderer.SetQuality({.shadowSize = 0});
  const std::vector<Asset<Material>> materials = stage.AddSquare({}, kRed).materials;
  for (int i = 0; i < 300; ++i) {
    MeshView& view = stage.AddSquare({}, kRed);
    view.materials = materials;
    view.mesh->indices.resize(1500);
    view.mesh->submeshes = {{0, 1500}};
  }
  stage.Draw();
  const int64_t before = GpuContext::Current()->counters.drawCalls;
  EXPECT_EQ(stage.Draw(), "r");
  EXPECT_LT(GpuContext::Current()->counters.drawCalls - before, 150);
}

TEST(Renderer, OcclusionCullingDropsTrianglesButNoPixels) {
  Stage stage(203, 150);  // no multiple of a band or a SIMD group
  Random random(1);
  const auto between = [&](float low, float high) { return Lerp(low, high, random.Unit()); };
  for (int i = 0; i < 2000; ++i) {
    // From less than a pixel to beyond the guard band, also through the near plane. Some have holes.
    const bool isHuge = i % 400 == 0;
    MeshView& square = stage.AddSquare({between(-9, 9), between(-6, 6), between(0, 20)},
                                       Color{random.Unit(), random.Unit(), random.Unit(), 1} * 0.1f);
    square.GetObject().SetRotation(Quat::Euler(between(-120, 120), between(-120, 120), between(0, 360)));
    square.GetObject().SetLocalScale({isHuge ? 90 : between(0, 2), between(0, i % 2 ? 2 : 0.1f), 1});
    if (i % 7 == 0) square.materials[0]->cutout = 2;
  }
  const auto draw = [&](bool cpuDepth) {
    stage.renderer.SetQuality({.shadowSize = 0, .samples = 0, .cpuDepth = cpuDepth});
    const int64_t before = GpuContext::Current()->counters.triangles;
    stage.Draw();
    return std::pair(stage.display->Capture()->Pixels(), GpuContext::Current()->counters.triangles - before);
  };
  const auto [plain, allTriangles] = draw(false);
  const auto [culled, visibleTriangles] = draw(true);
  EXPECT_LT(visibleTriangles, allTriangles / 3);
  int differing = 0;
  for (size_t i = 0; i < plain.size(); ++i) differing += plain[i] != culled[i];
  EXPECT_LE(differing, 2) << "only where two squares cross may the order matter";
}

TEST(Renderer, ShowsWhatLiesBetweenPixelCentresWithMsaa) {
  Stage stage;
  constexpr float kPixel = 0.09f;  // m, at that distance
  stage.AddSquare({}, kRed).GetObject().SetLocalScale({kPixel / 5, 1, 1});
  for (const bool cpuDepth : {false, true}) {
    stage.renderer.SetQuality({.shadowSize = 0, .samples = 0, .cpuDepth = cpuDepth});
    EXPECT_EQ(std::ranges::max(RedRow(stage)), 0);
    stage.renderer.SetQuality({.shadowSize = 0, .samples = 4, .cpuDepth = cpuDepth});
    EXPECT_GT(std::ranges::max(RedRow(stage)), 20);
  }
}

TEST(Renderer, CompilesNothingAfterAWarmUp) {
  Stage stage;
  stage.AddSquare({0, 0, -500}, kRed).materials[0]->coat = 1;  // behind the camera
  stage.AddSquare({}, kGreen);
  stage.renderer.WarmUp();
  EXPECT_EQ(stage.Draw(), "g");
  const int64_t programs = GpuContext::Current()->counters.programs;
  stage.eye.GetObject().SetPosition({0, 0, -505});
  EXPECT_THAT(stage.Draw(), testing::StartsWith("r"));
  EXPECT_EQ(GpuContext::Current()->counters.programs, programs);
}

TEST(ShaderPrecompiler, RecordsOnlyWhatItHasFinished) {
  constexpr Display::PixelFormat kFormat{.alpha = 8, .depth = 24, .stencil = 0};
  const Stage stage;  // whose driver is recorded
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("precompiled-" + std::to_string(getpid()));
  const std::filesystem::path record = folder / "record";
  std::filesystem::remove_all(folder);
  { const ShaderPrecompiler abandoned(kFormat, stage.types, record); }
  EXPECT_FALSE(std::filesystem::exists(record));

  const ShaderPrecompiler precompiler(kFormat, stage.types, record);
  constexpr std::chrono::minutes kTimeout(2);
  const auto start = std::chrono::steady_clock::now();
  while (!std::filesystem::exists(record) && std::chrono::steady_clock::now() - start < kTimeout)
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_THAT(ReadFile(record).value_or(""), testing::HasSubstr(GpuContext::Current()->driver));
  std::filesystem::remove_all(folder);
}

TEST(Renderer, IsDeterministic) {
  std::vector<Pixel> first;
  for (int run = 0; run < 2; ++run) {
    Stage stage;
    stage.eye.clear = Camera::Clear::Sky;
    MeshView& square = stage.AddSquare({}, {0, 0, 0, 1});
    square.materials[0]->coat = 1;
    square.materials[0]->color = kRed;
    Particles& smoke = stage.world.Create("Smoke").Add<Particles>();
    smoke.rate = 500;
    for (int i = 0; i < 10; ++i) stage.Draw();
    const std::vector<Pixel> pixels = stage.display->Capture()->Pixels();
    if (run == 0) first = pixels;
    EXPECT_TRUE(first == pixels);
  }
}

TEST(MeshView, BoundsEncloseTheMeshesOfASubtree) {
  const ComponentTypes types = Stage::Types();
  World world(types);
  Object& root = world.Create("Root");
  root.SetPosition({10, 0, 0});
  EXPECT_EQ(MeshBounds(root).Centre(), Vec3{});
  const auto rod = std::make_shared<Mesh>();
  rod->vertices = {{{0, 0, 0}, {}, {}}, {{0, 0, 2}, {}, {}}};
  rod->Changed();
  root.Add<MeshView>().mesh = rod;
  Object& turned = world.Create("Turned", &root);
  turned.SetLocalRotation(Quat::Euler(0, 90, 0));
  turned.Add<MeshView>().mesh = rod;
  EXPECT_LT(Distance(MeshBounds(root).Centre(), Vec3{11, 0, 1}), 0.001f);
}

TEST(Material, IsCopyOnWrite) {
  Stage stage;
  MeshView& left = stage.AddSquare({-2, 0, 0}, kRed);
  MeshView& right = stage.AddSquare({2, 0, 0}, kRed);
  right.materials = left.materials;
  left.materials[0]->SetColor("_EmissionColor", kBlue * 9);
  stage.Draw();
  EXPECT_EQ(stage.At(0.15f, 0.5f) + stage.At(0.85f, 0.5f), "bb");
  right.OwnMaterial(0).SetColor("_EmissionColor", kGreen * 9);
  right.OwnMaterial(0).SetFloat("_Metallic", 0.5f);
  stage.Draw();
  EXPECT_EQ(stage.At(0.15f, 0.5f) + stage.At(0.85f, 0.5f), "bg");
  left.materials[0]->SetKeyword("_EMISSION", false);
  stage.Draw();
  EXPECT_EQ(stage.At(0.15f, 0.5f) + stage.At(0.85f, 0.5f), "g");

  EXPECT_EQ(Material::PropertyId("_BaseColor"), Material::PropertyId("_Color"));
  for (const char* unknown : {"", "_", "_Colour", "color"}) EXPECT_EQ(Material::PropertyId(unknown), 0) << unknown;
  left.materials[0]->SetFloat("_Color", 3);  // wrong type: ignored
  EXPECT_EQ(left.materials[0]->GetFloat("_Color"), 0);
}

/// A GLB file: one triangle (x 1, y 2, z 3; x 4; z 5), on an object named "wheel" under one named "car".
std::string MakeGlb(const std::string& change = "", const std::string& by = "") {
  std::string json = R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0]}],
    "nodes": [{"name": "car", "children": [1], "translation": [1, 0, 0]},
              {"name": "wheel", "mesh": 0, "rotation": [0, 0.38268343, 0, 0.92387953]}],
    "meshes": [{"name": "tyre", "primitives": [{"attributes": {"POSITION": 0}, "indices": 1, "material": 0}]}],
    "materials": [{"name": "rubber", "pbrMetallicRoughness": {"roughnessFactor": 0.75}}],
    "accessors": [{"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
                  {"bufferView": 1, "componentType": 5123, "count": 3, "type": "SCALAR"}],
    "bufferViews": [{"buffer": 0, "byteLength": 36}, {"buffer": 0, "byteOffset": 36, "byteLength": 6}],
    "buffers": [{"byteLength": 44}]})";
  if (!change.empty()) json.replace(json.find(change), change.size(), by);
  json.resize((json.size() + 3) / 4 * 4, ' ');
  const float places[] = {1, 2, 3, 4, 0, 0, 0, 0, 5};
  const uint16_t corners[] = {0, 1, 2, 0};
  std::string glb;
  const auto number = [&](uint32_t value) { glb.append(reinterpret_cast<const char*>(&value), 4); };
  number(0x46546c67);
  number(2);
  number(static_cast<uint32_t>(12 + 8 + json.size() + 8 + 44));
  number(static_cast<uint32_t>(json.size()));
  number(0x4e4f534a);
  glb += json;
  number(44);
  number(0x004e4942);
  glb.append(reinterpret_cast<const char*>(places), sizeof places);
  glb.append(reinterpret_cast<const char*>(corners), sizeof corners);
  return glb;
}

TEST(ModelFile, TurnsToTheGamesAxesAndKeepsNames) {
  Report report;
  const Asset<ModelFile> file = ModelFile::Read(MakeGlb(), report);
  ASSERT_TRUE(file) << testing::PrintToString(report.lines);
  const auto types = Stage::Types();
  Object car;
  Model& model = car.Add<Model>();
  model.file = file;
  model.Loaded();
  model.Loaded();  // once more, as when a template's user sets more
  ASSERT_EQ(car.Children().size(), 1u);
  const Object* wheel = car.Find("car/wheel");
  ASSERT_TRUE(wheel);
  EXPECT_EQ(wheel->Position(), (Vec3{-1, 0, 0}));
  EXPECT_EQ(wheel->Rotation(), Quat::Euler(0, -45, 0));
  const MeshView* view = wheel->Get<MeshView>();
  EXPECT_EQ(view->materials[0], file->FindMaterial("rubber"));
  EXPECT_FLOAT_EQ(view->materials[0]->smoothness, 0.25f);
  EXPECT_EQ(view->mesh->vertices[0].position, (Vec3{-1, 2, 3}));
  EXPECT_EQ(view->mesh->indices, (std::vector<uint32_t>{0, 2, 1}));
  const Vec3 outward = Cross(Vec3{3, -2, -3}, Vec3{-1, -2, 2}) * Vec3{-1, 1, 1};  // as the file's own axes have it
  EXPECT_GT(Dot(view->mesh->vertices[0].normal, outward), 0);
}

TEST(ModelFile, RefusesBrokenFiles) {
  const std::pair<const char*, const char*> kChanges[] = {
      {"\"count\": 3, \"type\": \"VEC3\"", "\"count\": 9, \"type\": \"VEC3\""},  // more than there is
      {"\"byteOffset\": 36", "\"byteOffset\": 4"},                               // corners that aren't there
      {"\"children\": [1]", "\"children\": [0]"},                                // its own child
      {"\"scenes\"", "\"scones\""},
      {"\"POSITION\": 0", "\"POSITION\": 7"},
  };
  for (const auto& [change, by] : kChanges) {
    Report report;
    EXPECT_FALSE(ModelFile::Read(MakeGlb(change, by), report)) << by;
    EXPECT_FALSE(report.Ok()) << by;
  }
  for (const size_t size : {size_t{0}, size_t{11}, size_t{200}, MakeGlb().size() - 4}) {
    Report report;
    EXPECT_FALSE(ModelFile::Read(MakeGlb().substr(0, size), report)) << size;
  }
}

TEST(Scatter, SelectsTheLodByDistance) {
  Stage stage;
  auto model = std::make_shared<ModelFile>();
  for (const auto& [maxDistance, colour] : {std::pair{"10", kRed}, std::pair{"40", kGreen}}) {
    const MeshView& square = stage.AddSquare({0, 0, -50}, colour);
    model->nodes.push_back({maxDistance, -1, {}, square.mesh, square.materials});
  }
  Scatter& scatter = stage.world.Create("Copies").Add<Scatter>();
  scatter.model = model;
  scatter.places = {{{2, 0, 0}, 0, 1}, {{-6, 0, 15}, 0, 4}, {{-20, 9, 45}, 0, 4}, {{0, 0, 60}, 0, 1}};
  EXPECT_EQ(stage.Draw(), "") << "the last LOD ends at 40 m";
  EXPECT_EQ(stage.At(0.85f, 0.5f), "r");
  EXPECT_EQ(stage.At(0.2f, 0.5f), "r") << "large instances keep their fine LOD for longer";
  scatter.places = {{{0, 0, 15}, 0, 1}};
  scatter.Changed();
  EXPECT_EQ(stage.Draw(), "g");
  scatter.GetObject().SetLocalScale({4, 4, 4});
  scatter.places = {{{0, 0, 4}, 0, 1}};
  scatter.Changed();
  EXPECT_EQ(stage.Draw(), "r") << "instances inherit their object's scale";
}

TEST(Scatter, TurnsBillboardsToTheCamera) {
  Stage stage;
  const MeshView& square = stage.AddSquare({0, 0, -50}, kRed);
  Scatter& scatter = stage.world.Create("Copies").Add<Scatter>();
  scatter.model = std::make_shared<ModelFile>();
  scatter.model->nodes.push_back(
      {"40 card", -1, {{}, Quat::Euler(0, 180, 0), Vec3::kOne}, square.mesh, square.materials});
  scatter.places = {{}};
  for (const Vec3& eye : {Vec3{0, 0, -5}, Vec3{5, 0, 0}, Vec3{0, 0, 5}}) {
    stage.eye.GetObject().SetPosition(eye);
    stage.eye.GetObject().LookAt({});
    EXPECT_EQ(stage.Draw(), "r");
  }
}

TEST(Particles, AreSeen) {
  Stage stage;
  Particles& flame = stage.world.Create("Flame").Add<Particles>();
  flame.fire = true;
  flame.startSpeed = {0, 0};
  flame.startSize = {3, 3};
  flame.startColor = flame.endColor = kRed;
  flame.fadeIn = 0;
  flame.Emit(1);
  EXPECT_EQ(stage.Draw(), "r");
}

TEST(Trail, IsSeenWhereItsObjectWent) {
  Stage stage;
  Trail& trail = stage.world.Create("Tyre").Add<Trail>();
  trail.facesCamera = trail.fire = true;
  trail.gradient.colorKeys = {{0, kGreen}};
  trail.GetObject().SetPosition({-1, 0, 0});
  EXPECT_EQ(stage.Draw(), "");
  trail.GetObject().SetPosition({1, 0, 0});
  EXPECT_EQ(stage.Draw(), "g");
}

TEST(Particles, NotifyWhenTheLastOneDies) {
  Stage stage;
  Object& effect = stage.world.Create("Effect");
  Particles& smoke = effect.Add<Particles>();
  Particles& sparks = effect.AddChild("Sparks").Add<Particles>();
  for (Particles* one : {&smoke, &sparks}) {
    one->lifetime = {0.1f, 0.1f};
    one->looping = false;
    one->duration = 0.2f;
  }
  sparks.rate = 0;
  sparks.burst = 500;
  int ended = 0;
  smoke.onStopped = [&] { ++ended; };
  EXPECT_EQ(sparks.Count(), 0) << "made by default settings";
  smoke.Play();
  EXPECT_EQ(sparks.Count(), 200) << "no more than allowed";
  const auto pass = [&](int frames) {
    for (int i = 0; i < frames; ++i) stage.world.Frame(0.02f);
  };
  pass(8);
  EXPECT_EQ(sparks.Count(), 0);
  EXPECT_GT(smoke.Count(), 0);
  EXPECT_EQ(ended, 0);
  pass(20);
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(smoke.IsPlaying());
  smoke.Play();
  smoke.Stop();
  pass(2);
  EXPECT_EQ(ended, 2);
}

TEST(Animator, AnimatesTransformsAndFieldsWhenTriggered) {
  ComponentTypes types = Stage::Types();
  Resources resources("/nowhere");
  Templates templates(types, resources);
  Report report;
  const Asset<Template> read = templates.Parse(R"(
Animator:
  animations:
    - trigger: IsHighLightOn
      seconds: 2
      tracks:
        - {field: position.y, curve: {keys: [{time: 0, value: 1, out: 1}, {time: 2, value: 3, in: 1}]}}
        - {target: Lamp, field: color.g, curve: {keys: [{time: 0, value: 0.5}]}}
/Lamp: {Light: {color: FFFFFF}}
)",
                                               report);
  ASSERT_TRUE(read) << testing::PrintToString(report.lines);
  World world(types);
  world.maxFrameDelta = 10;
  Object& sign = world.Copy(read->Root());
  Animator& animator = *sign.Get<Animator>();
  world.Frame(1);
  EXPECT_EQ(sign.LocalPosition().y, 0);
  animator.SetTrigger("IsHighLightOn");
  world.Frame(1);
  EXPECT_FLOAT_EQ(sign.LocalPosition().y, 2);
  EXPECT_FLOAT_EQ(sign.Find("Lamp")->Get<Light>()->color.g, 0.5f);
  EXPECT_TRUE(animator.IsPlaying("IsHighLightOn"));
  world.Frame(5);
  EXPECT_FLOAT_EQ(sign.LocalPosition().y, 3);
  EXPECT_FALSE(animator.IsPlaying("IsHighLightOn"));
}

}  // namespace
}  // namespace engine
