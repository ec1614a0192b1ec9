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
  void Translate(const SDL_Event& event);
  void TranslateMouse(const SDL_Event& event);
  void TranslateFinger(const SDL_Event& event);
  void FeedAxis(Key negative, Key positive, int value);
  Vec2 ToPixels(float x, float y) const;  ///< from normalized window coordinates (origin at the upper left)
  int PointerOf(int64_t finger);
  void UpdateTextInput();

  Input& input_;
  SDL_Window* window_;
  std::map<int, _SDL_GameController*> pads_;
  std::vector<int64_t> fingers_;  ///< SDL's finger IDs by pointer number; kNoFinger marks a free slot
  std::optional<Rect> textField_;
};

}  // namespace engine
