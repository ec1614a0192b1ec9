#pragma once
#include <functional>
#include <memory>

#include "engine/objects/World.hpp"
#include "engine/ui/CanvasPainter.hpp"

namespace engine {

class Display;
class EventDispatcher;
class UiRenderer;

/// The interface of one world: lays out its canvases, shows them on top of the scene, and lets them react. Comes after
/// the systems for input and for drawing.
class Ui : public System {
 public:
  /// Without a display it draws nothing, and all else works. Add it before the first canvas.
  explicit Ui(World& world, Display* display = nullptr);
  ~Ui() override;

  /// Teaches what this part has: its components; fonts and sprites.
  static void RegisterComponents(ComponentTypes& types);
  static void RegisterLoaders(Resources& resources);

  void BeginFrame() override;
  void Layout() override;
  void Draw() override;

  /// All canvases as triangles, the hindmost first.
  const UiPainter& Paint();

  std::vector<Canvas*> Canvases() const;  ///< the hindmost first
  EventDispatcher* Dispatcher() const;    ///< the one that acts now
  /// Canvases and dispatchers report themselves when they are switched on.
  void Add(Canvas& canvas);
  void Add(EventDispatcher& dispatcher);

  /// Finds what can be hit behind all canvases: objects of the scene. Appends them, the nearest first.
  std::function<void(Vec2 screenPoint, std::vector<Object*>& hits)> sceneRaycast;

 private:
  World& world_;
  std::vector<Ref<Canvas>> canvases_;
  std::vector<Ref<EventDispatcher>> dispatchers_;
  Display* const display_;
  UiPainter painter_;
  Atlas letters_{1}, sprites_{4};
  std::unique_ptr<UiRenderer> renderer_;
};

}  // namespace engine
