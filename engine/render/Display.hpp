#pragma once
#include <memory>
#include <string>

#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Target.hpp"

struct SDL_Window;

namespace engine {

class GpuContext;

/// Where the finished picture goes: a window, or memory only. Everything that touches the graphics card needs one, and
/// happens on the thread that made it. Throws when the machine can't draw.
class Display {
 public:
  static std::unique_ptr<Display> OpenWindow(const std::string& title, int width, int height, bool fullScreen = false);
  static std::unique_ptr<Display> Headless(int width, int height);  ///< needs no window system
  virtual ~Display();
  Display(const Display&) = delete;

  int Width() const { return screen_.Width(); }  ///< pixels
  int Height() const { return screen_.Height(); }
  const Target& Screen() const { return screen_; }
  virtual void Resize(int width, int height) = 0;

  /// Shows what was drawn, and waits as the frame rate asks. Follows a change of the window's size.
  void Show();
  Asset<Picture> Capture() const;  ///< what was drawn since the last Show
  void Finish() const;             ///< waits until all is drawn, for those who measure

  virtual void SetVerticalSync(bool /*on*/) {}
  /// Seconds without input after which the device may darken the screen; 0 leaves it to the device.
  virtual void SetSleepTimeout(float /*seconds*/) {}
  bool drawingEnabled = true;  ///< off while nobody will see the picture: then nothing needs to be drawn
  int frameRate = 0;           ///< most frames a second; 0: no limit. Without a window there is never one.

  virtual SDL_Window* Window() const { return nullptr; }  ///< whose events are the player's input

 protected:
  Display();
  void Begin();  ///< once the context stands
  virtual void Present() {}
  Target screen_;

 private:
  std::shared_ptr<GpuContext> context_;
  double due_ = 0;  ///< when the next picture may be shown
};

}  // namespace engine
