#pragma once
#include "engine/objects/World.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Display.hpp"
#include "engine/render/Drawable.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/Painter.hpp"
#include "engine/render/ShadowMap.hpp"
#include "engine/render/SkyMap.hpp"

namespace engine {

/// How much the pictures may cost; as it stands, little for a graphics card.
struct DrawQuality {
  int shadowSize = 2048;    ///< pixels along the shadow map; 0: no shadows
  int samples = 4;          ///< for each pixel, to smooth edges; 0: one
  bool softShadows = true;  ///< four lookups for each pixel instead of one
};
/// What a renderer begins with where the processor has to draw.
constexpr DrawQuality kSoftwareQuality{1024, 0, false};

/// Shows a world's scene on a display, once a frame. What draws on top of it (the interface) is a later system.
class Renderer : public System {
 public:
  explicit Renderer(Display& display);

  /// Teaches what this part has: components that draw, pictures, models, materials.
  static void RegisterComponents(ComponentTypes& types);
  static void RegisterLoaders(Resources& resources);

  void Draw() override;

  Display& GetDisplay() const { return display_; }
  /// The size of the scene's own picture, which is then stretched over the screen; the rest stays sharp.
  void SetSceneSize(int width, int height);
  void SetQuality(const DrawQuality& quality);
  /// The camera whose object has the tag "MainCamera", else the one that draws last on the screen.
  Camera* MainCamera() const;

  struct Figures {
    int meshes = 0, triangles = 0;
  };
  const Figures& LastFrameStats() const { return figures_; }

 private:
  friend class Camera;
  friend class Drawable;
  friend class Light;
  friend class Sky;

  void DrawCameras(std::span<Camera* const> cameras, const Target& target);
  void DrawScene(const Camera& camera, float aspect);
  void Collect(DrawList& list);
  void PrepareLight();
  void DrawShadows(const Object& eye);
  void WriteFrame(const Matrix& viewProjection, const Vec3& eye, double seconds);
  const Target& CanvasOf(int width, int height);

  Display& display_;
  DrawQuality quality_;
  int sceneWidth_ = 0, sceneHeight_ = 0;            ///< 0: as the screen
  std::map<std::pair<int, int>, Target> canvases_;  ///< with depths, by size; scenes are drawn there first
  ShadowMap shadows_;
  Painter painter_;
  SkyMap skyMap_;
  Program skyShow_;
  Buffer frame_;

  std::vector<Drawable*> drawables_;
  std::vector<Camera*> cameras_;
  std::vector<Light*> lights_;
  std::vector<Sky*> skies_;

  std::unique_ptr<Sky> paintedSky_;
  Vec3 toSun_, sunLight_, paintedSun_;
  float shadowStrength_ = 0, shadowReach_ = 0;
  Figures figures_;
};

}  // namespace engine
