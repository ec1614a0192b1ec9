#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Picture.hpp"
#include "engine/render/gpu/RenderTarget.hpp"

struct SDL_Window;

namespace engine {

class GpuContext;

/// The OpenGL ES 3 context and its output: an SDL window or an offscreen EGL framebuffer. All GPU work needs one and
/// must run on the thread that created it. Creation throws if no context is available.
class Display {
 public:
  /// Bits per pixel. Drivers compile shaders for it.
  struct PixelFormat {
    int alpha;
    int depth;
    int stencil;
  };
  static std::unique_ptr<Display> OpenWindow(const std::string& title, int width, int height, bool fullScreen = false);
  static std::unique_ptr<Display> Headless(int width, int height);  ///< needs no window system
  /// Like the headless one, but with the pixel format of a window.
  static std::unique_ptr<Display> Offscreen(int width, int height, const PixelFormat& format);
  virtual ~Display();
  Display(const Display&) = delete;

  int Width() const { return screen_.Width(); }  ///< pixels
  int Height() const { return screen_.Height(); }
  const RenderTarget& Screen() const { return screen_; }
  virtual void Resize(int width, int height) = 0;

  /// Presents the frame, waits until the next is due and tracks window resizes.
  void Show();
  virtual void Skip() {}           ///< call instead of Show for a frame that wasn't drawn
  Asset<Picture> Capture() const;  ///< screenshot of the frame since the last Show
  void Finish() const;             ///< blocks until the GPU is idle, for benchmarks
  PixelFormat GetPixelFormat() const;

  virtual void SetVerticalSync(bool /*on*/) {}
  virtual void SetFullScreen(bool /*on*/) {}
  virtual bool IsFullScreen() const { return false; }
  /// RGBA pixels of a square, the top row first.
  virtual void SetIcon(std::vector<uint8_t> /*pixels*/, int /*size*/) {}
  /// Idle seconds after which the device may dim the screen; 0 keeps the system's setting.
  virtual void SetSleepTimeout(float /*seconds*/) {}
  /// A headless display has a clipboard of its own.
  virtual void SetClipboard(const std::string& text) = 0;
  virtual std::string Clipboard() const = 0;
  bool drawingEnabled = true;  ///< false skips rendering, for frames that nobody will see
  /// Frames per second, or slightly more to suit the screen (RefreshSync); 0: no cap. Ignored when headless.
  int frameRate = 0;
  float pointerTimeout = 0;  ///< seconds without a mouse move after which the pointer hides; 0: never

  virtual SDL_Window* Window() const { return nullptr; }  ///< the source of input events

 protected:
  Display();
  void InitContext();  ///< call once the GL context is current
  virtual void Present() {}
  RenderTarget screen_;

 private:
  std::shared_ptr<GpuContext> context_;
};

}  // namespace engine
