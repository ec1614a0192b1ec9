// Script steps that inject input events. An event takes effect in the next frame, so each step ends one frame after its
// last event, and the following step sees the result.
#include <algorithm>
#include <cmath>

#include "engine/host/Steps.hpp"
#include "engine/host/UiQuery.hpp"
#include "engine/input/Input.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/elements/Screen.hpp"

namespace engine {
namespace {

using Context = Script::Context;

// ---- pointers ----

/// Pointers that go down together, move in straight lines and go up together.
struct Gesture {
  // One pointer's straight path in screen positions. Equal ends mean that it stays where it goes
  // down.
  struct Stroke {
    int pointer;
    Vec2 from;
    Vec2 to;
  };
  // Every phase takes at least one frame. Done exists so that the gesture ends a frame after Up,
  // when the release has taken effect.
  enum class Phase { Down, Move, Up, Done };

  std::vector<Stroke> strokes;
  float duration = 0;  ///< s
  double startTime = 0;
  Phase phase = Phase::Down;

  // Fingers are numbered from 1 in the order in which they are added.
  void AddFinger(Vec2 from, Vec2 to) { strokes.push_back({static_cast<int>(strokes.size()) + 1, from, to}); }

  /// Feeds one frame's events; true when all have taken effect.
  bool Advance(Input& input, double time) {
    const auto feed = [&](InputEvent::Kind kind, float fraction) {
      for (const auto& [pointer, from, to] : strokes) input.FeedPointer(kind, from + (to - from) * fraction, pointer);
    };
    const auto isStationary = [](const Stroke& stroke) { return stroke.from == stroke.to; };
    switch (phase) {
      case Phase::Down:
        feed(InputEvent::PointerDown, 0);
        startTime = time;
        // A click has nothing to wait for and skips Move: down, up and done take three calls. A
        // drag with a duration of 0 still passes through Move, which takes it to its end in one
        // event.
        phase = duration == 0 && std::ranges::all_of(strokes, isStationary) ? Phase::Up : Phase::Move;
        return false;
      case Phase::Move: {
        // The time counts from the frame of the press, as planning may have taken a while. With a
        // duration of 0.2 s, a call 0.05 s after the press gives 0.25.
        const float fraction = duration > 0 ? Clamp01(static_cast<float>(time - startTime) / duration) : 1;
        // Fingers that all stand still send no moves, but they stay down until the time is up.
        if (!std::ranges::all_of(strokes, isStationary)) feed(InputEvent::PointerMove, fraction);
        // Clamping makes the last fraction exactly 1, so the end point has been fed before the
        // pointers go up.
        if (fraction == 1) phase = Phase::Up;
        return false;
      }
      case Phase::Up:
        feed(InputEvent::PointerUp, 1);
        phase = Phase::Done;
        return false;
      case Phase::Done: return true;
    }
    return true;
  }
};

/// Returns no gesture while its target can't be reached.
using GesturePlanner = std::optional<Gesture> (*)(const World&, Context&);

// Asks the planner again in each frame until it returns a gesture, then keeps that gesture in the
// step's state and advances it. The timeout only covers the search for the target: once the
// pointers go down, the gesture may last as long as its duration says.
bool PerformGesture(GesturePlanner plan, const World& world, Context& context) {
  if (!context.state.has_value()) {
    const std::optional<Gesture> gesture = plan(world, context);
    if (!gesture) return false;
    context.state = *gesture;
    context.timeout = Script::kNoTimeout;
  }
  return std::any_cast<Gesture&>(context.state).Advance(world.Get<Input>(), context.elapsed);
}

// On failure, `actual` takes the reason, for the message that a timeout reports.
std::optional<Gesture> ClickOn(const World& world, const std::string& path, std::string& actual) {
  const std::optional<Vec2> centre = UiQuery::ReachableCentre(world, path, actual);
  if (!centre) return std::nullopt;
  return Gesture{.strokes = {{InputEvent::kMouse, *centre, *centre}}};
}

std::optional<Gesture> PlanPress(const World& world, Context& context) {
  return ClickOn(world, context.Text(), context.actual);
}

std::optional<Gesture> PlanTouch(const World& world, Context& context) {
  world.Get<Input>().hasTouchScreen = true;  // what it touches may only exist there
  Gesture gesture;
  gesture.duration = Script::Number(context.args.back());
  // The last argument is the duration, so the loop stops before it. If one element can't be
  // reached, no finger goes down at all, and the whole plan is tried again in the next frame.
  for (size_t i = 0; i + 1 < context.args.size(); ++i) {
    const std::optional<Vec2> centre = UiQuery::ReachableCentre(world, context.args[i], context.actual);
    if (!centre) return std::nullopt;
    gesture.AddFinger(*centre, *centre);
  }
  return gesture;
}

/// The screen position that two arguments give as fractions of the screen.
Vec2 PointAtArg(const World& world, const Context& context, size_t index) {
  world.Get<Ui>().UpdateLayout();  // so that the pointer hits what was created since the last frame
  const Vec2 size = world.Get<Screen>().size;
  // On a screen of 1920 by 1080, the arguments 0.5 0.25 give the point (960, 270).
  return {size.x * context.Number(index), size.y * context.Number(index + 1)};
}

std::optional<Gesture> PlanDrag(const World& world, Context& context) {
  constexpr size_t kArgsPerFinger = 4;
  // Four numbers for each finger and one duration: 5 arguments make one finger, 9 make two, and 8
  // are refused.
  if (context.args.size() % kArgsPerFinger != 1) throw std::runtime_error("each finger needs four numbers");
  Gesture gesture;
  gesture.duration = Script::Number(context.args.back());
  for (size_t i = 0; i + 1 < context.args.size(); i += kArgsPerFinger)
    gesture.AddFinger(PointAtArg(world, context, i), PointAtArg(world, context, i + 2));
  return gesture;
}

std::optional<Gesture> PlanSlide(const World& world, Context& context) {
  constexpr float kSlideTime = 0.2f;
  const Slider* slider = UiQuery::Find<Slider>(world, context.args[0], context.actual);
  if (!slider) return std::nullopt;
  // Fractions are measured along the handle's parent; a slider without a handle serves as its own
  // rail.
  const Object& rail = slider->handle ? *slider->handle->Parent() : slider->GetObject();
  const auto pointAt = [&](float fraction) {
    return UiQuery::ScreenPoint(rail, slider->vertical ? Vec2{0.5f, fraction} : Vec2{fraction, 0.5f});
  };
  const float target = context.Number(1);
  // The start lies in the other half, so the finger travels at least a quarter of the rail: a
  // target of 0.3 starts at 0.75, and one of 0.5 starts at 0.25.
  const Vec2 start = pointAt(target < 0.5f ? 0.75f : 0.25f);  // far enough away to exceed the drag threshold
  // Checks the point where the finger goes down, which isn't the slider's centre.
  if (!UiQuery::IsReachable(world, slider->GetObject(), start, context.actual)) return std::nullopt;
  Gesture gesture;
  gesture.duration = kSlideTime;
  gesture.AddFinger(start, pointAt(target));
  return gesture;
}

/// Presses whichever of the elements can be reached, until none has been for a second.
bool Dismiss(const World& world, Context& context) {
  constexpr double kQuietTime = 1;
  constexpr int kMaxPresses = 50;
  struct Dismissal {
    std::optional<Gesture> click;
    double lastPressTime = 0;
    int presses = 0;
  };
  if (!context.state.has_value()) context.state = Dismissal();
  // The step ends by its own quiet time, so it needs no timeout.
  context.timeout = Script::kNoTimeout;
  auto& [click, lastPressTime, presses] = std::any_cast<Dismissal&>(context.state);
  // The first reachable path in the order of the arguments wins. While a click is under way, no
  // other is planned.
  for (const std::string& path : context.args)
    if (!click) click = ClickOn(world, path, context.actual);
  // If nothing ever appears, the step ends after 1 s, because `lastPressTime` starts at 0. After a
  // press that was done at 2.4 s, it ends at 3.4 s at the earliest.
  if (!click) return context.elapsed - lastPressTime >= kQuietTime;
  if (!click->Advance(world.Get<Input>(), context.elapsed)) return false;
  click.reset();
  lastPressTime = context.elapsed;
  // An element that stays reachable after each press would otherwise keep the script here for
  // ever.
  if (++presses == kMaxPresses) throw std::runtime_error("pressing doesn't dismiss it");
  return false;
}

void TurnWheel(Input& input, Vec2 position, float notches) {
  // The wheel event carries the notches where others carry a position, so the pointer has to be
  // moved there first.
  input.FeedPointer(InputEvent::PointerMove, position);
  input.FeedPointer(InputEvent::Wheel, {0, notches});
}

bool ScrollAt(const World& world, Context& context) {
  // The wheel turns in frame 0; the step ends in the next one, when the list has seen it.
  if (context.frame > 0) return true;
  const std::string& direction = context.args[2];
  if (direction != "up" && direction != "down") throw std::runtime_error("the direction is up or down");
  const float notches = context.Number(3);
  TurnWheel(world.Get<Input>(), PointAtArg(world, context, 0), direction == "up" ? notches : -notches);
  return false;
}

// Turns the wheel by one notch per frame and looks again, until the element's centre can be
// reached. An element that can be reached from the start isn't scrolled at all.
bool ScrollTo(const World& world, Context& context) {
  const Element* element = UiQuery::Find<Element>(world, context.Text(), context.actual);
  if (!element) return false;
  const Object& target = element->GetObject();
  const Vec2 position = UiQuery::ScreenPoint(target);
  if (UiQuery::IsReachable(world, target, position, context.actual)) return true;
  const ScrollView* view = target.Find<ScrollView>(Search::Parents);
  // With no list around it, the element may still become reachable by other means, so the step
  // keeps waiting.
  if (!view) return false;
  const Vec2 centre = UiQuery::ScreenPoint(view->GetObject());
  // Screen positions count from the lower left, so what comes later in a vertical list has the
  // smaller y. For a view centred at y = 540, a target at 100 lies ahead and the wheel turns down.
  const bool isAhead = view->vertical ? position.y < centre.y : position.x > centre.x;
  TurnWheel(world.Get<Input>(), centre, isAhead ? -1.0f : 1.0f);
  return false;
}

// ---- keys, text and sensors ----

/// "LeftStickLeft=0.4" is a key and its analog value.
std::pair<Key, float> ParseKey(const std::string& word) {
  // The position of a name in this list is cast to the key's value, so both have to be in the same
  // order, starting from 0.
  constexpr auto names = NamesOf(Key{});
  const size_t equals = word.find('=');
  const std::string name = word.substr(0, equals);
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) throw std::runtime_error("there is no key '" + name + "'");
  // A key without a value is fully pressed. Values are clamped to 0 to 1, so a stick's direction
  // comes from the key's name and not from a sign.
  const float value = equals == std::string::npos ? 1 : Clamp01(Script::Number(word.substr(equals + 1)));
  return {static_cast<Key>(found - names.begin()), value};
}

// Feeds the keys in frame 0, releases them together once the time is up, and ends one frame later.
// The state is only a mark that the release has been fed.
bool HoldKeys(const World& world, Context& context) {
  const bool wasReleased = context.state.has_value();
  if (wasReleased) return true;
  context.timeout = Script::kNoTimeout;
  // Frame 0 never releases, so a hold of 0 s still keeps the keys down for one frame.
  const bool release = context.elapsed >= Script::Number(context.args.back()) && context.frame > 0;
  if (context.frame > 0 && !release) return false;
  for (size_t i = 0; i + 1 < context.args.size(); ++i) {
    const auto [key, value] = ParseKey(context.args[i]);
    world.Get<Input>().FeedKey(key, release ? 0 : value);
  }
  if (release) context.state = true;
  return false;
}

/// One frame down and one frame up for each key.
bool TapKeys(const World& world, Context& context) {
  // Frames 0 and 1 belong to the first key, 2 and 3 to the second; with two keys the step ends in
  // frame 4. Even frames press and odd ones release.
  const auto index = static_cast<size_t>(context.frame / 2);
  if (index == context.args.size()) return true;
  context.timeout = Script::kNoTimeout;
  const auto [key, value] = ParseKey(context.args[index]);
  world.Get<Input>().FeedKey(key, context.frame % 2 == 0 ? value : 0);
  return false;
}

bool TypeText(const World& world, Context& context) {
  const bool wasTyped = context.state.has_value();
  if (wasTyped) return true;
  Input& input = world.Get<Input>();
  // Set before the check, so that a timeout can say what was missing.
  context.actual = "no focused input field";
  if (!input.textField) return false;
  input.FeedText(context.Text());
  // Marks the text as fed; otherwise it would be typed again in every frame.
  context.state = true;
  context.timeout = Script::kNoTimeout;
  return false;
}

bool TiltDevice(const World& world, Context& context) {
  const std::string& side = context.args[0];
  if (side != "left" && side != "right") throw std::runtime_error("the side is left or right");
  const float roll = context.Number(1) * kDegrees * (side == "left" ? -1.0f : 1.0f);
  const float pitch = context.args.size() > 2 ? context.Number(2) * kDegrees : 0;
  // The direction of gravity for a device held like this. Without roll or pitch it is (0, -1, 0),
  // a pitch of 90 gives (0, 0, -1), and 30 to the left gives an x of -0.5.
  world.Get<Input>().acceleration = {std::sin(roll) * std::cos(pitch), -std::cos(roll) * std::cos(pitch),
                                     -std::sin(pitch)};
  return true;
}

}  // namespace

// The steps keep references to the world and, for `paste`, to the script, so both have to outlive
// them. The number in each entry is the least count of arguments: `tilt` asks for 2 and reads a
// third if there is one.
void AddInputSteps(Script& script, const World& world) {
  const auto bind = [&world](auto step) { return std::bind_front(step, std::cref(world)); };
  const auto gesture = [&world](GesturePlanner plan) {
    return std::bind_front(PerformGesture, plan, std::cref(world));
  };
  script.Add({"press", "PATH", "clicks an element as soon as a pointer can reach it", 1, gesture(PlanPress)});
  script.Add({"dismiss", "PATH...", "presses these whenever they appear, until none has for 1 s", 1, bind(Dismiss)});
  script.Add({"touch", "PATH... SECONDS", "holds one finger on each element", 2, gesture(PlanTouch)});
  script.Add({"slide", "PATH FRACTION", "drags a slider to that fraction of its range", 2, gesture(PlanSlide)});
  script.Add({"drag", "(X Y X Y)... SECONDS", "one finger per start and end, in screen fractions from the lower left",
              5, gesture(PlanDrag)});
  script.Add({"scroll", "X Y up|down NOTCHES", "turns the mouse wheel at that point", 4, bind(ScrollAt)});
  script.Add({"scroll to", "PATH", "scrolls its list until the element can be reached", 1, bind(ScrollTo)});
  script.Add({"hold", "KEY... SECONDS", "keys, pad buttons or sticks, all at once; analog: LeftStickLeft=0.4", 2,
              bind(HoldKeys)});
  script.Add({"tap", "KEY...", "presses and releases them one after the other", 1, bind(TapKeys)});
  script.Add({"type", "TEXT", "into the focused input field", 1, bind(TypeText)});
  script.Add({"paste", "", "types $copied", 0, [&](Context& context) {
                // Read when the step runs, so it types what earlier steps have copied.
                context.args = {script.progress.clipboard};
                return TypeText(world, context);
              }});
  script.Add({"tilt", "left|right ROLL [PITCH]", "holds the device so, in degrees; pitch 90 is flat, screen up", 2,
              bind(TiltDevice)});
}

}  // namespace engine
