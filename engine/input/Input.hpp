#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "engine/input/InputEvent.hpp"
#include "engine/math/Rect.hpp"
#include "engine/objects/World.hpp"

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };

/// A finger on the screen. Each phase lasts at least one frame, however short the touch is.
struct Touch {
  int pointer = 0;  ///< see InputEvent::pointer
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;      ///< pixels from the lower left corner
  Vec2 moved;         ///< position delta since the previous frame
  float seconds = 0;  ///< unscaled time since its last event
};

/// The per-frame state of keyboard, mouse, touches and gamepads. Devices, scripts and tests all feed the same event
/// queue, which is applied at the start of the next frame.
class Input : public System {
 public:
  explicit Input(const World& world) : world_(world) {}

  void Feed(InputEvent event) { queued_.push_back(std::move(event)); }
  void FeedKey(Key key, float value);
  void FeedPointer(InputEvent::Kind kind, Vec2 position, int pointer = InputEvent::kMouse);
  void FeedText(std::string text);
  void ReleaseAll();  ///< for when the window loses the focus
  void BeginFrame() override;

  /// This frame's events, in order.
  const std::vector<InputEvent>& Events() const { return events_; }

  float Value(Key key) const { return keys_[Index(key)].value; }  ///< 0 to 1
  bool IsHeld(Key key) const { return Value(key) > 0; }
  bool WentDown(Key key) const { return keys_[Index(key)].wentDown; }  ///< even if released in the same frame
  bool WentUp(Key key) const { return keys_[Index(key)].wentUp; }

  /// Virtual axes, -1 to 1, by the names that settings use: "Horizontal", "Vertical", "Jump", "Mouse ScrollWheel" (0.1
  /// per notch), and the gamepad's: "Xbox_TriggerLeft", "PS4_A". Unknown names read 0.
  float Axis(std::string_view name) const;
  bool WentDown(std::string_view name) const;
  bool WentUp(std::string_view name) const;

  const std::vector<Touch>& Touches() const { return touches_; }
  Vec2 MousePosition() const { return mouse_; }  ///< the first finger emulates the mouse

  static constexpr Vec3 kUpright{0, -1, 0};
  Vec3 acceleration = kUpright;  ///< the accelerometer, in g; only scripts and tests set it
  bool HasAccelerometer() const { return acceleration != kUpright; }  ///< without one the reading never changes
  bool hasTouchScreen = false;    ///< known from the start, or from the first touch on
  std::optional<Rect> textField;  ///< the focused input field; a phone then shows its soft keyboard

 private:
  struct State {
    float value = 0;
    bool wentDown = false;
    bool wentUp = false;
  };
  static size_t Index(Key key) { return static_cast<size_t>(key); }
  void Set(Key key, float value);
  void Apply(const InputEvent& event);
  void ApplyTouch(const InputEvent& event);

  const World& world_;
  std::array<State, NamesOf(Key{}).size()> keys_;
  std::vector<InputEvent> queued_;
  std::vector<InputEvent> events_;
  std::vector<InputEvent> deferred_;  ///< ends of touches that began in this frame; applied in the next
  std::vector<Touch> touches_;
  Vec2 mouse_;
  float wheel_ = 0;
};

}  // namespace engine
