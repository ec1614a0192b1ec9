#pragma once
#include "engine/objects/World.hpp"
#include "engine/render/BatchRenderer.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Display.hpp"
#include "engine/render/Drawable.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/ShadowMap.hpp"
#include "engine/render/SkyMap.hpp"

namespace engine {

/// Graphics quality settings. The defaults suit any hardware GPU.
struct DrawQuality {
  int shadowSize = 2048;    ///< shadow map resolution; 0: no shadows
  int samples = 4;          ///< MSAA samples; 0: off
  bool softShadows = true;  ///< PCF with four taps instead of one
  bool cpuDepth = false;    ///< the DepthRasterizer draws shadows and culls hidden triangles; not with MSAA
};
/// The default for software rasterizers.
constexpr DrawQuality kSoftwareQuality{1024, 0, false, true};

/// Renders a world's scene once per frame: shadow cascades, then render textures, then the screen's cameras. The UI is
/// a later system that draws on top.
class Renderer : public System {
 public:
  explicit Renderer(Display& display);

  static void RegisterComponents(ComponentTypes& types);
  static void RegisterLoaders(Resources& resources);

  void Draw() override;
  /// Makes the next drawn frame prepare the whole scene, visible or not: it compiles shaders, uploads meshes and
  /// textures and builds shadow LODs. Call it behind a loading screen, so that none of it interrupts play. Shaders that
  /// only earlier scenes needed are freed.
  void WarmUp() { needsWarmUp_ = true; }
  /// Renders one camera now, whatever its own target is. The result has straight alpha.
  Asset<Picture> Snapshot(Camera& camera, int width, int height);

  Display& GetDisplay() const { return display_; }
  /// Sets the render resolution of the 3D scene, which is then upscaled. The UI stays at native resolution.
  void SetSceneSize(int width, int height);
  void SetQuality(const DrawQuality& quality);
  /// The camera tagged "MainCamera", otherwise the last one that draws to the screen.
  Camera* MainCamera() const;
  bool IsSceneEmpty() const { return drawables_.empty(); }

  struct FrameStats {
    int meshes = 0;
    int triangles = 0;
  };
  const FrameStats& LastFrameStats() const { return stats_; }

 private:
  friend class Camera;
  friend class Drawable;
  friend class Light;
  friend class SceneSignature;
  friend class Sky;

  struct SceneTarget {
    RenderTarget target;
    bool isUsed = false;  ///< in the current frame
  };

  void BeginDrawing(const Camera* shadowCamera);
  void EndDrawing();
  void DrawCameras(std::span<Camera* const> cameras, const RenderTarget& target);
  void DrawScene(const Camera& camera, float aspect, const RenderTarget& target, bool hasEffects);
  DrawList NewList(const Camera& camera, const Matrix& viewProjection) const;
  void WarmUp(const Camera& camera);
  void Collect(DrawList& list);
  void UpdateLighting();
  void DrawShadows(const Object& eye);
  void WriteFrameUniforms(const Matrix& eyeToClip, const Vec3& eye, double seconds);
  const RenderTarget& SceneTargetFor(const RenderTarget& target, bool hasEffects);
  bool IsDrawnInWindow(const Camera& camera, const RenderTarget& target);

  Display& display_;
  DrawQuality quality_;
  int sceneWidth_ = 0;  ///< 0: native resolution
  int sceneHeight_ = 0;
  std::map<std::pair<int, int>, SceneTarget> sceneTargets_;  ///< intermediate colour and depth buffers, by size
  ShadowMap shadows_;
  BatchRenderer batchRenderer_;
  DepthRasterizer depthRasterizer_;
  SkyMap skyMap_;
  Program skyboxProgram_;
  Buffer frameUniforms_;

  std::vector<Drawable*> drawables_;
  std::vector<Camera*> cameras_;
  std::vector<Light*> lights_;
  std::vector<Sky*> skies_;

  std::unique_ptr<Sky> bakedSky_;
  Vec3 toSun_;
  Vec3 sunColor_;
  Vec3 bakedToSun_;
  Vec3 bakedSunColor_;
  float shadowStrength_ = 0;
  float shadowDistance_ = 0;
  bool needsWarmUp_ = false;
  FrameStats stats_;
};

}  // namespace engine
