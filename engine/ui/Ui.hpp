#pragma once
#include <functional>
#include <future>
#include <map>
#include <memory>

#include "engine/objects/World.hpp"
#include "engine/ui/CanvasPainter.hpp"

namespace engine {

class Display;
class EventDispatcher;
class UiRenderer;

/// The retained-mode UI of a world: dispatches input, lays out the canvases and draws them over the scene. Add it after
/// the input and renderer systems.
class Ui : public System {
 public:
  /// Without a display, everything but drawing works. Add it before the first canvas.
  explicit Ui(World& world, Display* display = nullptr);
  ~Ui() override;

  static void RegisterComponents(ComponentTypes& types);
  static void RegisterLoaders(Resources& resources);

  void PrepareRenderer();  ///< before the first frame, which would otherwise wait for shaders
  void BeginFrame() override;
  void Layout() override;
  void UpdateLayout();  ///< now; frames that aren't drawn do without it until input comes or somebody asks
  void PrepareDraw() override;
  void Draw() override;
  void Trim();  ///< empties the sprite atlas and drops what was preloaded; call it between frames
  /// Decodes and scales a sprite that will fill the screen on other threads, and uploads it with a later frame. So the
  /// screen that will show it opens without delay.
  void Preload(const std::string& sprite);
  bool IsPreloading() const;  ///< something preloaded would still delay the frame that shows it

  /// Tessellates all canvases, back to front.
  const UiPainter& Paint();

  std::vector<Canvas*> Canvases() const;  ///< back to front
  EventDispatcher* Dispatcher() const;    ///< the active one
  /// Canvases and dispatchers register themselves when enabled.
  void Add(Canvas& canvas);
  void Add(EventDispatcher& dispatcher);

  /// Appends the scene objects under a screen point, nearest first. They rank behind all canvases.
  std::function<void(Vec2 screenPoint, std::vector<Object*>& hits)> sceneRaycast;

 private:
  struct Preloaded {
    std::future<Asset<Sprite>> loading;
    Asset<Sprite> sprite;
  };

  void UploadPreloaded();

  World& world_;
  std::vector<Ref<Canvas>> canvases_;
  std::vector<Ref<EventDispatcher>> dispatchers_;
  Display* const display_;
  bool isLayoutStale_ = false;
  UiPainter painter_;
  std::map<std::string, Preloaded> preloaded_;  ///< by the sprite's path
  Atlas glyphs_{1};
  Atlas sprites_{4};
  std::unique_ptr<UiRenderer> renderer_;
};

}  // namespace engine
