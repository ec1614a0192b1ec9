#include "engine/render/ShaderPrecompiler.hpp"

#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <vector>

#include "engine/core/Log.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Quad.hpp"
#include "engine/render/shaders/Surface.hpp"
#include "engine/storage/Files.hpp"

namespace engine {

namespace {

/// Drivers specialize shaders for texture sizes that are powers of two.
constexpr int kPowerOfTwo = 4;
constexpr int kOddSize = 3;

struct TextureLayout {
  int width = 0;  ///< 0: there is no texture
  int height = 0;
  bool tiled = false;
};
constexpr TextureLayout kSquare{kPowerOfTwo, kPowerOfTwo};
constexpr TextureLayout kTiled{kPowerOfTwo, kPowerOfTwo, true};
constexpr TextureLayout kHighTiled{kPowerOfTwo, kOddSize, true};
constexpr TextureLayout kWideTiled{kOddSize, kPowerOfTwo, true};
constexpr TextureLayout kWide{kOddSize, kPowerOfTwo};
constexpr TextureLayout kOdd{kOddSize, kOddSize};

/// What selects a shader variant in a Material.
struct Surface {
  TextureLayout baseColorMap = {};
  TextureLayout metallicRoughnessMap = {};
  TextureLayout emissionMap = {};
  float smoothness = 0;
  float coat = 0;
  float cutout = 0;
  float ripples = 0;
  bool transparent = false;
  bool receiveShadows = true;
};

/// The surfaces of the game's tracks and cars. One that is missing here is compiled behind the loading screen.
constexpr Surface kSurfaces[] = {
    {},
    {.smoothness = 1},
    {.coat = 1},
    {.smoothness = 1, .transparent = true},
    {.baseColorMap = kSquare},
    {.baseColorMap = kTiled},
    {.baseColorMap = kWideTiled},
    {.baseColorMap = kHighTiled},
    {.baseColorMap = kTiled, .metallicRoughnessMap = kTiled},
    {.baseColorMap = kTiled, .smoothness = 1, .ripples = 1},
    {.baseColorMap = kSquare, .emissionMap = kSquare},
    // Foliage.
    {.baseColorMap = kSquare, .cutout = 0.5f},
    {.baseColorMap = kTiled, .cutout = 0.5f},
    {.baseColorMap = kWide, .cutout = 0.5f},
    {.baseColorMap = kHighTiled, .cutout = 0.5f, .receiveShadows = false},
    {.baseColorMap = kOdd, .cutout = 0.5f, .receiveShadows = false},
};

Asset<Picture> MakeTexture(const TextureLayout& layout) {
  if (layout.width == 0) return nullptr;
  auto picture = std::make_shared<Picture>(layout.width, layout.height);
  picture->repeat = layout.tiled;
  return picture;
}

Asset<Material> MakeMaterial(const Surface& surface) {
  auto material = std::make_shared<Material>();
  material->baseColorMap = MakeTexture(surface.baseColorMap);
  material->metallicRoughnessMap = MakeTexture(surface.metallicRoughnessMap);
  material->emissionMap = MakeTexture(surface.emissionMap);
  material->smoothness = surface.smoothness;
  material->coat = surface.coat;
  material->cutout = surface.cutout;
  material->ripples = surface.ripples;
  material->transparent = surface.transparent;
  material->receiveShadows = surface.receiveShadows;
  return material;
}

Asset<Mesh> MakeTriangle() {
  auto mesh = std::make_shared<Mesh>();
  mesh->vertices.resize(3);
  mesh->indices = {0, 1, 2};
  mesh->submeshes = {{0, 3}};
  mesh->Changed();
  return mesh;
}

/// Draws the samples that no other thread has claimed, by day and then by night.
void DrawSamples(const std::stop_token& stop, Display& display, const ComponentTypes& types,
                 std::atomic<size_t>& unclaimed) {
  World world(types);
  Renderer& renderer = world.AddSystem<Renderer>(display);
  world.Create("Camera").Add<Camera>();
  Light& sun = world.Create("Sun").Add<Light>();
  sun.kind = Light::Kind::Sun;
  MeshView& sample = world.Create("Sample").Add<MeshView>();
  sample.mesh = MakeTriangle();
  constexpr size_t kCount = std::size(kSurfaces);
  for (size_t i = unclaimed++; i < 2 * kCount && !stop.stop_requested(); i = unclaimed++) {
    const bool isNight = i >= kCount;
    sun.shadow = isNight ? 0 : 1;
    sample.materials = {MakeMaterial(kSurfaces[i % kCount])};
    renderer.WarmUp();
    world.Frame(0);
  }
}

/// Returns whether all samples were drawn.
bool Precompile(const std::stop_token& stop, const Display::PixelFormat& format, const ComponentTypes& types) {
  constexpr unsigned kMaxThreads = 2;  // each takes memory for the compiler, and compiles the sky for itself
  std::atomic<size_t> unclaimed = 0;
  std::atomic<bool> hasFailed = false;
  const auto work = [&] {
    try {
      constexpr int kSize = 64;  // pixels
      DrawSamples(stop, *Display::Offscreen(kSize, kSize, format), types, unclaimed);
    } catch (const std::exception& error) {
      LogWarning(std::string("Shaders aren't precompiled: ") + error.what());
      hasFailed = true;
    }
  };
  std::vector<std::jthread> threads;
  for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency() / 2, 1u, kMaxThreads); ++i)
    threads.emplace_back(work);
  threads.clear();  // joins them
  return !hasFailed && !stop.stop_requested();
}

/// Of the calling thread and those that it starts. Not the idle class: a thread of that may be stopped for long while
/// it holds the memory allocator's lock.
void LowerPriority() {
  constexpr int kNiceness = 10;
  setpriority(PRIO_PROCESS, 0, kNiceness);
}

/// The game's first picture must not wait for the compiler's memory and cores.
void AwaitFirstPicture(const std::stop_token& stop) {
  constexpr std::chrono::milliseconds kUsualTime(1000);
  std::mutex mutex;
  std::unique_lock lock(mutex);
  std::condition_variable_any().wait_for(lock, stop, kUsualTime, [] { return false; });
}

/// Changes with the driver and with the shaders.
std::string DescribeShaders() {
  const std::string sources = std::string(shaders::kCommon) + shaders::kShadow + shaders::kShadowCoord +
                              shaders::kSurfaceVertex + shaders::kSurfaceFragment + shaders::kQuadVertex +
                              shaders::kQuadFragment;
  return GpuContext::Current()->driver + "; " + std::to_string(std::hash<std::string>()(sources));
}

}  // namespace

ShaderPrecompiler::ShaderPrecompiler(const Display::PixelFormat& format, const ComponentTypes& types,
                                     const std::filesystem::path& record) {
  const std::string description = DescribeShaders();
  if (ReadFile(record) == description) return;
  thread_ = std::jthread([=, &types](const std::stop_token& stop) {
    LowerPriority();
    AwaitFirstPicture(stop);
    if (Precompile(stop, format, types)) WriteFile(record, description);
  });
}

}  // namespace engine
