#include "engine/render/Renderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>

#include "engine/render/Animator.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/GroundShade.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Model.hpp"
#include "engine/render/Particles.hpp"
#include "engine/render/Scatter.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/render/Trail.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Sky.hpp"

namespace engine {

namespace {

/// The block "Frame" of the shaders.
struct FrameBlock {
  Matrix viewProjection, toShadowMap;
  Color eye, toSun, sunLight, haze, hazeToSun, wideScale, wideShift;
  std::array<Color, 9> skyLight;
};

constexpr Vec3 kFineDay{0.62f, 0.60f, -0.30f};  ///< towards the sun where no light says otherwise

Color Join(const Vec3& v, float last) {
  return {v.x, v.y, v.z, last};
}

template <class T>
void Leave(std::vector<T*>& list, T* one) {
  list.erase(std::find(list.begin(), list.end(), one));
}

}  // namespace

// ---- who takes part ----

void Drawable::Enable() {
  Renderer* renderer = GetWorld().FindService<Renderer>();
  if (!renderer || place_) return;
  renderer->drawables_.push_back(this);
  place_ = renderer->drawables_.size();
}

void Drawable::Disable() {
  if (!place_) return;
  std::vector<Drawable*>& all = GetWorld().Get<Renderer>().drawables_;
  all[place_ - 1] = all.back();
  all[place_ - 1]->place_ = place_;
  all.pop_back();
  place_ = 0;
}

void Camera::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->cameras_.push_back(this);
}
void Camera::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Leave(renderer->cameras_, this);
}
void Light::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->lights_.push_back(this);
}
void Light::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Leave(renderer->lights_, this);
}
void Sky::Enable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) renderer->skies_.push_back(this);
}
void Sky::Disable() {
  if (Renderer* renderer = GetWorld().FindService<Renderer>()) Leave(renderer->skies_, this);
}

void Renderer::RegisterComponents(ComponentTypes& types) {
  types.Add<Animator, Camera, Light, Sky, MeshView, Model, Scatter, GroundShade, Particles, Trail, SceneSprite>();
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
  canvases_.clear();
}

Camera* Renderer::MainCamera() const {
  Camera* main = nullptr;
  for (Camera* camera : cameras_) {
    if (!camera->GetSlot()) continue;
    if (camera->GetObject().tag == "MainCamera") return camera;
    if (!camera->picture && (!main || camera->depth >= main->depth)) main = camera;
  }
  return main;
}

// ---- the picture ----

const Target& Renderer::CanvasOf(int width, int height) {
  const auto size = std::pair(width, height);
  if (canvases_.size() > 6 && !canvases_.contains(size)) canvases_.clear();  // the window has changed its size often
  Target& canvas = canvases_[size];
  if (!canvas) {
    Target::Options options;
    options.depth = true;
    options.samples = quality_.samples;
    canvas = Target(width, height, options);
  }
  return canvas;
}

void Renderer::Draw() {
  if (!display_.drawingEnabled) return;
  figures_ = {};
  glFrontFace(GL_CW);
  glEnable(GL_CULL_FACE);
  glDisable(GL_SCISSOR_TEST);
  PrepareLight();
  if (const Camera* main = MainCamera()) DrawShadows(main->GetObject());

  std::vector<Camera*> all;
  for (Camera* camera : cameras_)
    if (camera->GetSlot()) all.push_back(camera);  // not those destroyed in this frame
  // Pictures first, as the scene on the screen may show them.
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
  glDisable(GL_CULL_FACE);
  glDisable(GL_DEPTH_TEST);
  display_.Screen().Bind();
}

void Renderer::DrawCameras(std::span<Camera* const> cameras, const Target& target) {
  const bool onScreen = &target == &display_.Screen();
  const int width = onScreen && sceneWidth_ ? sceneWidth_ : target.Width();
  const int height = onScreen && sceneHeight_ ? sceneHeight_ : target.Height();
  if (width < 1 || height < 1) return;
  const Target& canvas = CanvasOf(width, height);
  canvas.Bind();
  // What lies under a camera that covers everything needs no drawing.
  size_t first = cameras.size();
  while (first > 0 && cameras[--first]->clear == Camera::Clear::Nothing) {
  }
  if (cameras.empty() || cameras[first]->clear == Camera::Clear::Nothing) {
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
  }
  const float aspect = static_cast<float>(target.Width()) / static_cast<float>(target.Height());
  for (const Camera* camera : cameras.subspan(first)) DrawScene(*camera, aspect);
  canvas.CopyTo(target);
}

void Renderer::DrawScene(const Camera& camera, float aspect) {
  glEnable(GL_DEPTH_TEST);
  glDepthFunc(GL_LEQUAL);
  glDepthMask(GL_TRUE);
  glClearColor(camera.color.r * camera.color.a, camera.color.g * camera.color.a, camera.color.b * camera.color.a,
               camera.color.a);
  glClear(GL_DEPTH_BUFFER_BIT | (camera.clear == Camera::Clear::Color ? GL_COLOR_BUFFER_BIT : 0u));

  const Matrix viewProjection = camera.ViewProjection(aspect);
  const Vec3 eye = camera.GetObject().Position();
  WriteFrame(viewProjection, eye, camera.GetWorld().Time());
  DrawList list(viewProjection, camera.GetObject(), camera.layers, false);
  list.sharpShadows = shadows_ && shadowStrength_ > 0 ? shadowReach_ : 0;
  list.softShadows = quality_.softShadows;
  list.wideShadows = list.sharpShadows * ShadowMap::kWide;
  for (const Light* light : lights_)
    if (light->GetSlot() && light->kind != Light::Kind::Sun && light->intensity > 0 && list.lamps.size() < 32 &&
        list.IsVisible(light->GetObject().Position(), light->range))
      list.lamps.push_back(light);
  // A surface takes four: the nearest.
  std::sort(list.lamps.begin(), list.lamps.end(), [&](const Light* a, const Light* b) {
    return (a->GetObject().Position() - eye).SquaredLength() < (b->GetObject().Position() - eye).SquaredLength();
  });
  Collect(list);

  skyMap_.Bind(1);
  if (shadows_) shadows_.Bind(2);
  painter_.DrawSolid(list);
  if (camera.clear == Camera::Clear::Sky) {
    if (!skyShow_)
      skyShow_ = Program(std::string(shaders::kCommon) + shaders::kSkyShowVertex,
                         std::string(shaders::kCommon) + shaders::kSkyShowFragment, {{"sky", 1}});
    skyShow_.Use();
    skyShow_.Set("toWorld", viewProjection.Inverse());
    glDepthMask(GL_FALSE);
    glDisable(GL_CULL_FACE);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    glEnable(GL_CULL_FACE);
    glDepthMask(GL_TRUE);
  }
  painter_.DrawClear(list);
  for (const DrawList::MeshItem& item : list.solid) figures_.triangles += static_cast<int>(item.part.count / 3);
  figures_.meshes += static_cast<int>(list.solid.size() + list.clear.size());
}

void Renderer::Collect(DrawList& list) {
  for (Drawable* drawable : drawables_) {
    if (!drawable->GetSlot() || !list.SeesLayer(drawable->GetObject().layer)) continue;
    drawable->GetWorld().Guard(drawable->GetObject(), "Draw", [&] { drawable->Draw(list); });
  }
  list.Sort();
}

// ---- light ----

void Renderer::PrepareLight() {
  const Light* sun = nullptr;
  for (const Light* light : lights_)
    if (light->GetSlot() && light->kind == Light::Kind::Sun) sun = light;
  static const Sky kDefaultSky;
  const Sky* sky = &kDefaultSky;
  for (const Sky* one : skies_)
    if (one->GetSlot()) sky = one;

  toSun_ = sun ? -sun->GetObject().Forward() : kFineDay.Normalized();
  sunLight_ = sun ? SrgbToLinear(sun->color) * sun->intensity : Vec3{3.1f, 2.65f, 2.05f};
  shadowStrength_ = sun ? sun->shadow : 0.9f;
  shadowReach_ = sun ? sun->shadowReach : 60;
  if (quality_.shadowSize == 0 || sunLight_ == Vec3{}) shadowStrength_ = 0;

  const Vec3 sunNow = toSun_ + sunLight_;
  if (paintedSky_ && (sunNow - paintedSun_).SquaredLength() < 1e-4f && FieldsOf<Sky>().Equal(paintedSky_.get(), sky))
    return;
  paintedSky_ = std::make_unique<Sky>();
  FieldsOf<Sky>().Copy(paintedSky_.get(), sky);
  paintedSun_ = sunNow;
  WriteFrame({}, {}, 0);
  skyMap_.Paint(*sky);
}

void Renderer::WriteFrame(const Matrix& viewProjection, const Vec3& eye, double seconds) {
  const Sky& sky = *paintedSky_;
  FrameBlock frame;
  frame.viewProjection = viewProjection;
  frame.toShadowMap = shadows_.ToSharp();
  frame.wideScale = Join(shadows_.WideScale(), 1 / (shadowReach_ * ShadowMap::kWide));
  frame.wideShift = Join(shadows_.WideShift(), 0);
  frame.eye = Join(eye, static_cast<float>(std::fmod(seconds, 1000)));
  frame.toSun = Join(toSun_, shadowStrength_);
  frame.sunLight = Join(sunLight_, 1 / static_cast<float>(std::max(1, quality_.shadowSize)));
  frame.haze = Join(SrgbToLinear(sky.horizon) * sky.brightness, 1 / std::max(1.0f, sky.hazeDistance));
  frame.hazeToSun = Join(SrgbToLinear(sky.towardsSun) * sky.brightness, 1 / std::max(1.0f, sky.hazeHeight));
  for (size_t i = 0; i < 9; ++i) frame.skyLight[i] = Join(skyMap_.Light()[i], 0);
  frame_.WriteFrame(&frame, sizeof frame);
}

void Renderer::DrawShadows(const Object& eye) {
  if (shadowStrength_ <= 0) return;
  shadows_.Update(eye, toSun_, quality_.shadowSize, shadowReach_, [this](DrawList& list, const Matrix& toMap) {
    Collect(list);
    painter_.DrawDepths(list, toMap);
  });
}

}  // namespace engine
