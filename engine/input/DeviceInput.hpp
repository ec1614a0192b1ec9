#pragma once
#include <map>

#include "engine/input/Input.hpp"

struct SDL_Window;
struct _SDL_GameController;
union SDL_Event;

namespace engine {

/// The SDL backend of `Input`: translates keyboard, mouse, touch and gamepad events.
class DeviceInput {
 public:
  /// Without a window, only gamepads are read.
  DeviceInput(Input& input, SDL_Window* window);
  ~DeviceInput();

  struct WindowEvents {
    bool quit = false;               ///< the player closed the window
    bool togglesFullScreen = false;  ///< F11 or Alt and Return
    bool needsRedraw = false;        ///< it was uncovered, resized or changed in another way
    std::optional<bool> focused;     ///< set when the window gained or lost the focus
  };
  WindowEvents Poll();  ///< call before each frame

 private:
  /// A button, or an axis with a key for each direction.
  struct PadControl {
    Key negative;
    Key positive;
    auto operator<=>(const PadControl&) const = default;
  };
  struct Pad {
    _SDL_GameController* device = nullptr;
    std::map<PadControl, float> values;  ///< -1 to 1
  };

  void Translate(const SDL_Event& event);
  void TranslateMouse(const SDL_Event& event);
  void TranslateFinger(const SDL_Event& event);
  void FeedPad(int id, PadControl control, float value);
  void FeedStrongest(PadControl control);  ///< so that an idle pad doesn't release what another one holds
  Vec2 ToPixels(float x, float y) const;   ///< from normalized window coordinates (origin at the upper left)
  int PointerOf(int64_t finger);
  void UpdateTextInput();

  Input& input_;
  SDL_Window* window_;
  std::map<int, Pad> pads_;       ///< by SDL's instance ID
  std::vector<int64_t> fingers_;  ///< SDL's finger IDs by pointer number; kNoFinger marks a free slot
  std::optional<Rect> textField_;
};

}  // namespace engine
