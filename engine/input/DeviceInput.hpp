#pragma once
#include <map>

#include "engine/input/Input.hpp"

struct SDL_Window;
struct _SDL_GameController;
union SDL_Event;

namespace engine {

/// Hands what the player does in a window, and with gamepads, to the game's input.
class DeviceInput {
 public:
  /// Without a window only gamepads count.
  DeviceInput(Input& input, SDL_Window* window);
  ~DeviceInput();

  struct News {
    bool quit = false;            ///< the player closed the window
    std::optional<bool> focused;  ///< the program came to the front or left it
  };
  News Poll();  ///< once a frame, before it

 private:
  void Take(const SDL_Event& event);
  void TakeStick(Key negative, Key positive, int value);
  Vec2 ToPixels(float x, float y) const;  ///< from shares of the window, counted from its upper left corner
  int PointerOf(int64_t finger);
  void FollowTextField();

  Input& input_;
  SDL_Window* window_;
  std::map<int, _SDL_GameController*> pads_;
  std::vector<int64_t> fingers_;  ///< those on the screen, in the order of their pointers; kNoFinger where one left
  std::optional<Rect> textField_;
};

}  // namespace engine
