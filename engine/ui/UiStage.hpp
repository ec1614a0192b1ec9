/*
 * Builds a small world around one canvas, so that elements can be instantiated from template text,
 * fed with pointer and key events, and stepped frame by frame. The input helpers first feed the
 * Input system and then run a world frame, so their effect can be checked as soon as they return.
 */
#pragma once
#include "engine/core/Log.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

namespace engine {

/// A UI fixture for tests, benchmarks and the workshop: a world with one canvas, any screen size and simulated input.
class UiStage {
 public:
  explicit UiStage(const Screen& shown = Screen(), const std::filesystem::path& packaged = "/nowhere",
                   Display* display = nullptr, void (*registerTypes)(ComponentTypes&) = Ui::RegisterComponents)
      : screen(shown), types(registerTypes), resources(packaged), templates(types, resources), world(types) {
    Renderer::RegisterLoaders(resources);
    Ui::RegisterLoaders(resources);
    world.Provide(screen);
    world.Provide(resources);
    world.Provide(templates);
    world.AddSystem<Input>(world);
    world.AddSystem<Tweens>(world);
    // Without a display there is no Renderer at all, and the Ui system gets a null display.
    if (display) world.AddSystem<Renderer>(*display);
    world.AddSystem<Ui>(world, display);
    Object& canvas = world.Create("Canvas");
    canvas.Add<Element>();
    canvas.Add<Canvas>();
    canvas.Add<EventDispatcher>();
    // Needs the Canvas component added above. It reads the screen's size just once, so a test that
    // changes `screen.size` has to call Fit again.
    Fit();
  }

  /// Picks the canvas's reference size for the screen's aspect ratio.
  void Fit() { Top().Get<Canvas>()->Use(CanvasScale::For(screen.size)); }
  Object& Top() { return *world.Find("Canvas"); }

  /// Instantiates template YAML on the canvas.
  Object& Show(std::string_view text) {
    Report report{"test.yaml", {}};
    const Asset<Template> shown = templates.Parse(text, report);
    // Logged before the assertion, so that a template that fails to parse leaves its reasons in
    // the log.
    for (const std::string& line : report.lines) LogError(line);
    ENGINE_ASSERT(shown != nullptr);
    return world.Copy(shown->Root(), &Top());
  }

  void Frame() { world.Frame(0.02f); }
  void Point(InputEvent::Kind kind, Vec2 position, int pointer = InputEvent::kMouse) {
    world.Get<Input>().FeedPointer(kind, position, pointer);
    Frame();
  }
  void Press(Vec2 position, int pointer = InputEvent::kMouse) { Point(InputEvent::PointerDown, position, pointer); }
  void Release(Vec2 position, int pointer = InputEvent::kMouse) { Point(InputEvent::PointerUp, position, pointer); }
  // Takes two frames, one for the press and one for the release.
  void Click(Vec2 position) {
    Press(position);
    Release(position);
  }
  // Both changes of the key fall into one frame, unlike a click.
  void Type(Key key) {
    world.Get<Input>().FeedKey(key, 1);
    world.Get<Input>().FeedKey(key, 0);
    Frame();
  }

  // The order of these members matters: the templates take the types and resources, and the world
  // takes the types, so each is constructed after what it uses and destroyed before it.
  Screen screen;
  struct Types : ComponentTypes {
    explicit Types(void (*registerTypes)(ComponentTypes&)) {
      registerTypes(*this);
    }  // must happen before the world is created
  } types;
  Resources resources;
  Templates templates;
  World world;
};

}  // namespace engine
