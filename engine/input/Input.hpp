#pragma once
#include <optional>
#include <string_view>
#include <vector>

#include "engine/input/InputEvent.hpp"
#include "engine/math/Rect.hpp"
#include "engine/objects/World.hpp"

namespace engine {

enum class TouchPhase : uint8_t { Began, Moved, Stationary, Ended, Canceled };

/// A finger on the screen. Each phase shows for at least one frame, however short the touch is.
struct Touch {
  int pointer = 0;  ///< as in the events
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;      ///< pixels from the lower left corner
  Vec2 moved;         ///< since the frame before
  float seconds = 0;  ///< real time since its last change
};

/// What the player does with keys, mouse, fingers and gamepads. Whoever feeds it, the device, a script or a test, takes
/// the same road: events wait until the next frame begins and stand for that frame.
class Input : public System {
 public:
  explicit Input(const World& world) : world_(world) {}

  void Feed(InputEvent event) { waiting_.push_back(std::move(event)); }
  void FeedKey(Key key, float value);
  void FeedPointer(InputEvent::Kind kind, Vec2 position, int pointer = InputEvent::kMouse);
  void FeedText(std::string text);
  void ReleaseAll();  ///< what is held; for a program that lost the player's attention
  void BeginFrame() override;

  /// What happened since the frame before, in order.
  const std::vector<InputEvent>& Events() const { return events_; }

  float Value(Key key) const { return keys_[Index(key)].value; }  ///< 0 to 1
  bool IsHeld(Key key) const { return Value(key) > 0; }
  bool WentDown(Key key) const { return keys_[Index(key)].wentDown; }  ///< also when it is up again by now
  bool WentUp(Key key) const { return keys_[Index(key)].wentUp; }

  /// Controls by names that settings may hold, -1 to 1: "Horizontal", "Vertical", "Jump", "Mouse ScrollWheel" (0.1 a
  /// notch), and those of a gamepad: "Xbox_TriggerLeft", "PS4_A". Unknown names read 0.
  float Axis(std::string_view name) const;
  bool WentDown(std::string_view name) const;
  bool WentUp(std::string_view name) const;

  const std::vector<Touch>& Touches() const { return touches_; }
  Vec2 MousePosition() const { return mouse_; }  ///< where there is no mouse, the first finger stands for it

  Vec3 acceleration{0, -1, 0};    ///< of the device, in units of gravity; none but the caller sets it yet
  std::optional<Rect> textField;  ///< set while the player types into one; a phone then shows its keyboard

 private:
  struct State {
    float value = 0;
    bool wentDown = false, wentUp = false;
  };
  static size_t Index(Key key) { return static_cast<size_t>(key); }
  void Set(Key key, float value);
  void Follow(const InputEvent& event);
  void FollowTouch(const InputEvent& event);

  const World& world_;
  std::array<State, NamesOf(Key{}).size()> keys_;
  std::vector<InputEvent> waiting_, events_;
  std::vector<InputEvent> late_;  ///< ends of touches that began in this frame
  std::vector<Touch> touches_;
  Vec2 mouse_;
  float wheel_ = 0;
};

}  // namespace engine
