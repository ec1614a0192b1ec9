#pragma once
#include <future>
#include <map>
#include <memory>

#include "engine/objects/World.hpp"
#include "engine/ui/elements/CanvasPainter.hpp"
#include "engine/ui/elements/Canvases.hpp"
#include "engine/ui/events/Dispatchers.hpp"

namespace engine {

class Display;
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

  EventDispatcher* Dispatcher() const { return dispatchers_.Active(); }

 private:
  struct Preloaded {
    std::future<Asset<Sprite>> loading;
    Asset<Sprite> sprite;
  };

  void UploadPreloaded();

  World& world_;
  Canvases canvases_;
  Dispatchers dispatchers_;
  Display* const display_;
  bool isLayoutStale_ = false;
  UiPainter painter_;
  std::map<std::string, Preloaded> preloaded_;  ///< by the sprite's path
  Atlas glyphs_{1};
  Atlas sprites_{4};
  std::unique_ptr<UiRenderer> renderer_;
};

}  // namespace engine
