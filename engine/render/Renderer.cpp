#include "engine/render/Renderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/render/Animator.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/PostEffects.hpp"
#include "engine/render/Scatter.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/render/Trail.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Sky.hpp"

namespace engine {

namespace {

/// Mirrors the std140 uniform block "Frame" in shaders/Common.hpp. Color stands in for vec4.
struct FrameUniforms {
  Matrix eyeToClip;
  Matrix toShadowMap;
  Color eye;
  Color toSun;
  Color sunColor;
  Color fog;
  Color fogToSun;
  Color farScale;
  Color farOffset;
  std::array<Color, 9> irradiance;
};

// The sun of a scene that has no sun light.
constexpr Vec3 kDefaultToSun{0.62f, 0.60f, -0.30f};
constexpr Vec3 kDefaultSunColor{3.1f, 2.65f, 2.05f};
constexpr float kDefaultShadowStrength = 0.9f;
constexpr float kDefaultShadowDistance = 60;

constexpr size_t kMaxTextureBatches = 45;   ///< for a render texture; see DrawList::maxBatches
constexpr double kShaderTimePeriod = 1000;  ///< s; wrapping keeps float precision

Color Vec4(const Vec3& v, float w) {
  return {v.x, v.y, v.z, w};
}

Pixel Unpremultiplied(const Pixel& pixel) {
  if (pixel.a == 0) return {0, 0, 0, 0};
  const auto divided = [&](int channel) { return static_cast<uint8_t>(std::min(255, channel * 255 / pixel.a)); };
  return {divided(pixel.r), divided(pixel.g), divided(pixel.b), pixel.a};
}

template <class T>
void Unregister(std::vector<T*>& list, T* item) {
  list.erase(std::find(list.begin(), list.end(), item));
}

}  // namespace

// ---- registration ----

void Drawable::Enable() {
  Renderer* renderer = GetWorld().FindService<Renderer>();
  if (!renderer || index_) return;
  renderer->drawables_.push_back(this);
  index_ = renderer->drawables_.size();
}

void Drawable::Disable() {
  if (!index_) return;
  std::vector<Drawable*>& all = GetWorld().Get<Renderer>().drawables_;
  all[index_ - 1] = all.back();
  all[index_ - 1]->index_ = index_;
  all.pop_back();
  index_ = 0;
}

void Camera::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->cameras_.push_back(this);
}
void Camera::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Unregister(renderer->cameras_, this);
}
void Light::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->lights_.push_back(this);
}
void Light::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Unregister(renderer->lights_, this);
}
void Sky::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->skies_.push_back(this);
}
void Sky::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Unregister(renderer->skies_, this);
}

void Renderer::RegisterComponents(ComponentTypes& types) {
  types.Add<Animator, Camera, PostEffects, Light, Sky, MeshView, Model, Scatter, Particles, Trail, SceneSprite>();
}

void Renderer::RegisterLoaders(Resources& resources) {
  Picture::RegisterLoaders(resources);
  Material::RegisterLoaders(resources);
  ModelFile::RegisterLoaders(resources);
}

// ---- settings ----

Renderer::Renderer(Display& display) : display_(display) {
  if (GpuContext::Current()->isSoftware) quality_ = kSoftwareQuality;
}

void Renderer::SetSceneSize(int width, int height) {
  sceneWidth_ = width;
  sceneHeight_ = height;
}

void Renderer::SetQuality(const DrawQuality& quality) {
  quality_ = quality;
  shadows_ = {};
  sceneTargets_.clear();
}

Camera* Renderer::MainCamera() const {
  Camera* main = nullptr;
  for (Camera* camera : cameras_) {
    if (!camera->GetSlot()) continue;
    if (camera->GetObject().tag == std::string_view("MainCamera")) return camera;
    if (!camera->picture && (!main || camera->depth >= main->depth)) main = camera;
  }
  return main;
}

// ---- cameras ----

const RenderTarget& Renderer::SceneTargetFor(const RenderTarget& target, bool hasEffects) {
  const bool isScaled = &target == &display_.Screen() && sceneWidth_ > 0 && sceneHeight_ > 0;
  const int width = isScaled ? sceneWidth_ : target.Width();
  const int height = isScaled ? sceneHeight_ : target.Height();
  const bool isSameSize = width == target.Width() && height == target.Height();
  if (isSameSize && target.HasDepth() && quality_.samples == 0 && !hasEffects) return target;  // saves a copy
  SceneTarget& sceneTarget = sceneTargets_[{width, height}];
  sceneTarget.isUsed = true;
  if (!sceneTarget.target) {
    RenderTarget::Options options;
    options.depth = true;
    options.samples = quality_.samples;
    sceneTarget.target = RenderTarget(width, height, options);
  }
  return sceneTarget.target;
}

/// A software rasterizer compiles its shaders anew for each pixel format. So opaque render textures, such as mirrors,
/// are drawn in a corner of the window, which the screen's cameras overwrite later, and copied from there.
bool Renderer::IsDrawnInWindow(const Camera& camera, const RenderTarget& target) {
  const RenderTarget& screen = display_.Screen();
  const bool fits = target.Width() <= screen.Width() && target.Height() <= screen.Height();
  return display_.Window() && quality_.cpuDepth && camera.picture && camera.clear == Camera::Clear::Sky && fits &&
         &SceneTargetFor(screen, false) == &screen;
}

void Renderer::BeginDrawing(const Camera* shadowCamera) {
  stats_ = {};
  glFrontFace(GL_CW);
  glEnable(GL_CULL_FACE);
  glDisable(GL_SCISSOR_TEST);
  UpdateLighting();
  if (shadowCamera) DrawShadows(shadowCamera->GetObject());
}

void Renderer::EndDrawing() {
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  display_.Screen().Bind();
}

void Renderer::Draw() {
  if (!display_.drawingEnabled) return;
  // Free those that the last frame didn't use, such as a window's earlier size: each takes up to 300 MB.
  std::erase_if(sceneTargets_, [](const auto& entry) { return !entry.second.isUsed; });
  for (auto& [size, sceneTarget] : sceneTargets_) sceneTarget.isUsed = false;
  const auto showsOnlyBlack = [](const Camera* camera) {
    return camera->clear == Camera::Clear::Color && camera->color == Color{0, 0, 0, 1} && !camera->picture;
  };
  if (IsSceneEmpty() && std::ranges::all_of(cameras_, showsOnlyBlack)) {  // a menu needs no sky and no shadows
    EndDrawing();
    glDisable(GL_SCISSOR_TEST);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    return;
  }
  BeginDrawing(MainCamera());

  std::vector<Camera*> all;
  for (Camera* camera : cameras_)
    if (camera->GetSlot()) all.push_back(camera);  // skip those destroyed this frame
  // Render textures come first, because the screen's cameras may sample them.
  const auto isOnScreen = [](const Camera* camera) { return !camera->picture; };
  std::stable_sort(all.begin(), all.end(), [](const Camera* a, const Camera* b) { return a->depth < b->depth; });
  const auto screen = std::stable_partition(all.begin(), all.end(), [&](auto* camera) { return !isOnScreen(camera); });
  for (auto camera = all.begin(); camera != screen;) {
    const Asset<Picture> picture = (*camera)->picture;
    const auto next = std::stable_partition(camera, screen, [&](auto* other) { return other->picture == picture; });
    DrawCameras({camera, next}, picture->GetTarget());
    camera = next;
  }
  DrawCameras({screen, all.end()}, display_.Screen());
  if (std::exchange(needsWarmUp_, false)) glReleaseShaderCompiler();  // nothing more will be compiled
  EndDrawing();
}

Asset<Picture> Renderer::Snapshot(Camera& camera, int width, int height) {
  const auto picture = std::make_shared<Picture>(width, height);
  BeginDrawing(&camera);
  DrawCameras(std::array{&camera}, picture->GetTarget());
  for (Pixel& pixel : picture->MutablePixels()) pixel = Unpremultiplied(pixel);
  EndDrawing();
  return picture;
}

void Renderer::DrawCameras(std::span<Camera* const> cameras, const RenderTarget& target) {
  if (target.Width() < 1 || target.Height() < 1) return;
  PostEffects* effects = cameras.empty() ? nullptr : cameras.back()->GetObject().Get<PostEffects>();
  if (effects && !effects->HasAny()) effects = nullptr;
  const RenderTarget corner = RenderTarget::Window(target.Width(), target.Height());
  const bool usesCorner = !effects && !cameras.empty() && IsDrawnInWindow(*cameras.front(), target);
  const RenderTarget& sceneTarget = usesCorner ? corner : SceneTargetFor(target, effects != nullptr);
  sceneTarget.Bind();
  if (needsWarmUp_)
    for (const Camera* camera : cameras) WarmUp(*camera);
  // Skip the cameras before the last one that clears.
  size_t first = cameras.size();
  while (first > 0 && cameras[--first]->clear == Camera::Clear::Nothing) {
  }
  if (cameras.empty() || cameras[first]->clear == Camera::Clear::Nothing) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  const float aspect = static_cast<float>(target.Width()) / static_cast<float>(target.Height());
  for (const Camera* camera : cameras.subspan(first)) DrawScene(*camera, aspect, sceneTarget, effects != nullptr);
  const RenderTarget& image = effects ? effects->Apply(*cameras.back(), aspect, sceneTarget) : sceneTarget;
  if (&image != &target) image.CopyTo(target);
}

void Renderer::DrawScene(const Camera& camera, float aspect, const RenderTarget& target, bool hasEffects) {
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glClearColor(camera.color.r * camera.color.a, camera.color.g * camera.color.a, camera.color.b * camera.color.a,
               camera.color.a);
  glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Clear::Color ? GL_COLOR_BUFFER_BIT : 0u));

  const Matrix viewProjection = camera.ViewProjection(aspect);
  const Vec3 eye = camera.GetObject().Position();
  DrawList list = NewList(camera, viewProjection);
  list.masksSharpItems = hasEffects;
  WriteFrameUniforms(list.EyeToClip(), eye, camera.GetWorld().Time());
  for (const Light* light : lights_)
    if (light->GetSlot() && light->kind != Light::Kind::Sun && light->intensity > 0 &&
        list.lights.size() < DrawList::kMaxLights && list.IsVisible(light->GetObject().Position(), light->range))
      list.lights.push_back(light);
  // Each draw call takes only the first few lights in range, so put the nearest first.
  std::sort(list.lights.begin(), list.lights.end(), [&](const Light* a, const Light* b) {
    return (a->GetObject().Position() - eye).SquaredLength() < (b->GetObject().Position() - eye).SquaredLength();
  });
  Collect(list);

  skyMap_.Bind(shaders::kSkyUnit);
  if (shadows_) shadows_.Bind(shaders::kShadowUnit);
  // The rasterizer knows the centres of pixels only. With MSAA it would drop what shows beside them.
  if (quality_.cpuDepth && quality_.samples == 0)
    batchRenderer_.DrawVisible(list, depthRasterizer_, target.Width(), target.Height());
  else
    batchRenderer_.DrawOpaque(list);
  if (camera.clear == Camera::Clear::Sky) {
    if (!skyboxProgram_)
      skyboxProgram_ = Program(std::string(shaders::kCommon) + shaders::kSkyboxVertex,
                               std::string(shaders::kCommon) + shaders::kSkyboxFragment, {{"sky", shaders::kSkyUnit}});
    skyboxProgram_.Use();
    skyboxProgram_.Set("clipToWorld", viewProjection.Inverse());
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    GpuContext::Current()->CountDraw(1);
    glEnable(GL_CULL_FACE);
    glDepthMask(GL_TRUE);
  }
  batchRenderer_.DrawTransparent(list);
  for (const DrawList::MeshItem& item : list.opaque) stats_.triangles += static_cast<int>(item.submesh.count / 3);
  stats_.meshes += static_cast<int>(list.opaque.size() + list.transparent.size());
}

DrawList Renderer::NewList(const Camera& camera, const Matrix& viewProjection) const {
  DrawList list(viewProjection, camera.GetObject(), camera.layers, false);
  list.nearShadowDistance = shadows_ && shadowStrength_ > 0 ? shadowDistance_ : 0;
  list.farShadowDistance = list.nearShadowDistance * ShadowMap::kFarRatio;
  list.softShadows = quality_.softShadows;
  list.fewestBatches = !quality_.cpuDepth;
  if (camera.picture) list.maxBatches = kMaxTextureBatches;
  return list;
}

void Renderer::WarmUp(const Camera& camera) {
  const Matrix viewProjection = camera.ViewProjection(1);
  DrawList casters(viewProjection, camera.GetObject(), camera.layers, true);
  casters.isWarmUp = true;
  if (shadowStrength_ > 0) Collect(casters);  // builds the shadow LODs, which are uploaded with their meshes
  if (!quality_.cpuDepth)
    for (const DrawList::MeshItem& item : casters.opaque) item.mesh->GetGeometry();

  DrawList list = NewList(camera, viewProjection);
  list.isWarmUp = true;
  Collect(list);
  // The state of DrawScene, which drivers compile into their shaders.
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  WriteFrameUniforms(list.EyeToClip(), list.Eye(), 0);
  skyMap_.Bind(shaders::kSkyUnit);
  if (shadows_) shadows_.Bind(shaders::kShadowUnit);
  batchRenderer_.WarmUp(list, &camera == MainCamera());
}

void Renderer::Collect(DrawList& list) {
  for (Drawable* drawable : drawables_) {
    if (!drawable->GetSlot() || !list.IncludesLayer(drawable->GetObject().layer)) continue;
    drawable->GetWorld().Guard(drawable->GetObject(), "Draw", [&] { drawable->Draw(list); });
  }
  list.Sort();
}

// ---- lighting ----

void Renderer::UpdateLighting() {
  const Light* sun = nullptr;
  for (const Light* light : lights_)
    if (light->GetSlot() && light->kind == Light::Kind::Sun) sun = light;
  static const Sky kDefaultSky;
  const Sky* sky = &kDefaultSky;
  for (const Sky* item : skies_)
    if (item->GetSlot()) sky = item;

  toSun_ = sun ? -sun->GetObject().Forward() : kDefaultToSun.Normalized();
  sunColor_ = sun ? SrgbToLinear(sun->color) * sun->intensity : kDefaultSunColor;
  shadowStrength_ = sun ? sun->shadow : kDefaultShadowStrength;
  shadowDistance_ = sun ? sun->shadowReach : kDefaultShadowDistance;
  if (quality_.shadowSize == 0 || sunColor_ == Vec3{}) shadowStrength_ = 0;

  // Bake the sky again only if it or the sun has changed.
  constexpr float kSameSun = 1e-4f;  // squared difference of direction or colour that nobody sees
  const bool isSameSun =
      (toSun_ - bakedToSun_).SquaredLength() < kSameSun && (sunColor_ - bakedSunColor_).SquaredLength() < kSameSun;
  if (bakedSky_ && isSameSun && FieldsOf<Sky>().Equal(bakedSky_.get(), sky)) return;
  bakedSky_ = std::make_unique<Sky>();
  FieldsOf<Sky>().Copy(bakedSky_.get(), sky);
  bakedToSun_ = toSun_;
  bakedSunColor_ = sunColor_;
  WriteFrameUniforms({}, {}, 0);
  skyMap_.Bake(*sky);
}

void Renderer::WriteFrameUniforms(const Matrix& eyeToClip, const Vec3& eye, double seconds) {
  const Sky& sky = *bakedSky_;
  FrameUniforms frame;
  frame.eyeToClip = eyeToClip;
  frame.toShadowMap = shadows_.WorldToNearCascade();
  frame.farScale = Vec4(shadows_.FarScale(), 1 / (shadowDistance_ * ShadowMap::kFarRatio));
  frame.farOffset = Vec4(shadows_.FarOffset(), 0);
  frame.eye = Vec4(eye, static_cast<float>(std::fmod(seconds, kShaderTimePeriod)));
  frame.toSun = Vec4(toSun_, shadowStrength_);
  frame.sunColor = Vec4(sunColor_, 1 / static_cast<float>(std::max(1, quality_.shadowSize)));
  frame.fog = Vec4(SrgbToLinear(sky.horizon) * sky.brightness, 1 / std::max(1.0f, sky.hazeDistance));
  frame.fogToSun = Vec4(SrgbToLinear(sky.towardsSun) * sky.brightness, 1 / std::max(1.0f, sky.hazeHeight));
  for (size_t i = 0; i < 9; ++i) frame.irradiance[i] = Vec4(skyMap_.Irradiance()[i], 0);
  frameUniforms_.WriteFrameUniforms(&frame, sizeof frame);
}

void Renderer::DrawShadows(const Object& eye) {
  if (shadowStrength_ <= 0) return;
  const ShadowMap::Casters casters{[this](DrawList& list) { Collect(list); }, batchRenderer_,
                                   quality_.cpuDepth ? &depthRasterizer_ : nullptr};
  shadows_.Update(eye, toSun_, quality_.shadowSize, shadowDistance_, casters);
}

}  // namespace engine
