#include "engine/render/Display.hpp"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>
// needs the types of the core header
#include <GLES2/gl2ext.h>
#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <optional>
#include <stdexcept>
#include <thread>
#include <vector>

#include "engine/render/RefreshSync.hpp"
#include "engine/render/gpu/GpuContext.hpp"

#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace engine {

namespace {

double Now() {
  return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// A surfaceless EGL context, which needs no window system and no GPU. It renders into a framebuffer object, or with a
/// pixel format into a pixel buffer, which drivers treat like a window.
class HeadlessDisplay : public Display {
 public:
  HeadlessDisplay(int width, int height, const std::optional<PixelFormat>& format) {
    const auto getDisplay =
        reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(eglGetProcAddress("eglGetPlatformDisplayEXT"));
    if (getDisplay) display_ = getDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (display_ == EGL_NO_DISPLAY) display_ = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    Check(eglInitialize(display_, nullptr, nullptr), "eglInitialize");
    eglBindAPI(EGL_OPENGL_ES_API);
    const EGLConfig config = format ? ConfigFor(*format) : AnyConfig();
    const EGLint version[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    context_ = eglCreateContext(display_, config, EGL_NO_CONTEXT, version);
    if (format) {
      const EGLint size[] = {EGL_WIDTH, width, EGL_HEIGHT, height, EGL_NONE};
      surface_ = eglCreatePbufferSurface(display_, config, size);
      Check(surface_ != EGL_NO_SURFACE, "eglCreatePbufferSurface");
    }
    Check(eglMakeCurrent(display_, surface_, surface_, context_), "eglMakeCurrent");
    InitContext();
    screen_ = format ? RenderTarget::Window(width, height) : RenderTarget(width, height, {.depth = true});
  }
  // The EGLDisplay is shared by the whole process, so it isn't terminated here.
  ~HeadlessDisplay() override {
    eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(display_, context_);
    if (surface_ != EGL_NO_SURFACE) eglDestroySurface(display_, surface_);
  }
  void Resize(int width, int height) override { screen_ = RenderTarget(width, height, {.depth = true}); }
  void SetClipboard(const std::string& text) override { clipboard_ = text; }
  std::string Clipboard() const override { return clipboard_; }

 private:
  static void Check(bool ok, const char* call) {
    if (!ok) throw std::runtime_error(std::string(call) + " failed with EGL error " + std::to_string(eglGetError()));
  }
  EGLConfig AnyConfig() const {
    const EGLint attributes[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint count = 0;
    Check(eglChooseConfig(display_, attributes, &config, 1, &count) && count, "eglChooseConfig");
    return config;
  }
  EGLConfig ConfigFor(const PixelFormat& format) const {
    EGLint count = 0;
    eglGetConfigs(display_, nullptr, 0, &count);
    std::vector<EGLConfig> configs(static_cast<size_t>(count));
    eglGetConfigs(display_, configs.data(), count, &count);
    const auto has = [this](EGLConfig config, EGLint attribute, EGLint wanted) {
      EGLint value = 0;
      return eglGetConfigAttrib(display_, config, attribute, &value) && value == wanted;
    };
    const auto found = std::ranges::find_if(configs, [&](EGLConfig config) {
      return has(config, EGL_RED_SIZE, 8) && has(config, EGL_ALPHA_SIZE, format.alpha) &&
             has(config, EGL_DEPTH_SIZE, format.depth) && has(config, EGL_STENCIL_SIZE, format.stencil) &&
             has(config, EGL_SAMPLES, 0);
    });
    if (found == configs.end()) throw std::runtime_error("there is no offscreen surface like the window");
    return *found;
  }
  EGLDisplay display_ = EGL_NO_DISPLAY;
  EGLContext context_ = EGL_NO_CONTEXT;
  EGLSurface surface_ = EGL_NO_SURFACE;
  std::string clipboard_;
};

class WindowDisplay : public Display {
 public:
  WindowDisplay(const std::string& title, int width, int height, bool fullScreen) {
    // On X11, SDL prefers GLX to EGL. Keep that: only there does llvmpipe present through shared memory.
    Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
    // Without a display server, SDL silently falls back to a driver with invisible windows.
    const std::string driver = SDL_GetCurrentVideoDriver();
    if (driver == "offscreen" || driver == "dummy") throw std::runtime_error("there is no display to open a window on");
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE;
    if (fullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    FitDesktop(width, height);
    window_ = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
    Check(window_);
    context_ = SDL_GL_CreateContext(window_);
    if (!context_)
      throw std::runtime_error(std::string("the graphics card or its driver doesn't support OpenGL ES 3 (") +
                               SDL_GetError() + "). To draw without the card, set LIBGL_ALWAYS_SOFTWARE=1.");
    InitContext();
    UpdateScreenSize();
    SDL_AddEventWatch(OnInputEvent, this);
  }
  ~WindowDisplay() override {
    SDL_DelEventWatch(OnInputEvent, this);
    SDL_GL_DeleteContext(context_);
    SDL_DestroyWindow(window_);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  void Resize(int width, int height) override {
    SDL_SetWindowSize(window_, width, height);
    UpdateScreenSize();
  }
  void SetVerticalSync(bool on) override { verticalSync_ = on; }
  void SetFullScreen(bool on) override { SDL_SetWindowFullscreen(window_, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0); }
  bool IsFullScreen() const override { return SDL_GetWindowFlags(window_) & SDL_WINDOW_FULLSCREEN; }
  void SetIcon(std::vector<uint8_t> pixels, int size) override {
    constexpr int kBytesPerPixel = 4;
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), size, size, 8 * kBytesPerPixel,
                                                              size * kBytesPerPixel, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window_, surface);  // copies it
    SDL_FreeSurface(surface);
  }
  void SetSleepTimeout(float seconds) override { sleepTimeout_ = seconds; }
  void SetClipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }
  std::string Clipboard() const override {
    const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
  }
  void Skip() override { refreshSync_.FrameSkipped(); }
  SDL_Window* Window() const override { return window_; }

 protected:
  void Present() override {
    SleepUntil(refreshSync_.FrameDrawn({frameRate, RefreshRate(), verticalSync_}, Now()));
    SDL_GL_SwapWindow(window_);
    UpdateScreenSize();
    HideIdlePointer();
    UpdateScreenSaver();
    SleepUntil(refreshSync_.FrameShown(Now()));
  }

 private:
  static void Check(bool ok) {
    if (!ok) throw std::runtime_error(SDL_GetError());
  }
  /// Shrinks a window that doesn't fit on the desktop with its title bar: its lower edge would be out of sight.
  static void FitDesktop(int& width, int& height) {
    constexpr int kTitleBar = 40;
    SDL_Rect desktop;
    if (SDL_GetDisplayUsableBounds(0, &desktop) != 0) return;
    const int room = desktop.h - 2 * kTitleBar;  // below it too, since the title bar moves the centred window down
    const double scale = std::min(desktop.w / static_cast<double>(width), room / static_cast<double>(height));
    if (scale >= 1) return;
    width = static_cast<int>(width * scale);
    height = static_cast<int>(height * scale);
  }
  static int SetSwapInterval(int interval) {
    SDL_GL_SetSwapInterval(interval);
    return SDL_GL_GetSwapInterval();  // it may be shorter, without an error
  }
  static void SleepUntil(double time) {
    const double remaining = time - Now();
    if (remaining > 0) std::this_thread::sleep_for(std::chrono::duration<double>(remaining));
  }
  int RefreshRate() const {
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window_), &mode);
    return mode.refresh_rate;
  }
  static int OnInputEvent(void* self, SDL_Event* event) {
    auto& display = *static_cast<WindowDisplay*>(self);
    if (event->type >= SDL_KEYDOWN && event->type < SDL_CLIPBOARDUPDATE) display.lastInput_ = Now();
    if (event->type >= SDL_MOUSEMOTION && event->type <= SDL_MOUSEWHEEL) display.lastPointerUse_ = Now();
    return 1;
  }
  void HideIdlePointer() const {
    const bool isShown = pointerTimeout <= 0 || Now() - lastPointerUse_ < static_cast<double>(pointerTimeout);
    if (isShown != (SDL_ShowCursor(SDL_QUERY) == SDL_ENABLE)) SDL_ShowCursor(isShown ? SDL_ENABLE : SDL_DISABLE);
  }
  void UpdateScreenSaver() const {
    const bool keepAwake = sleepTimeout_ > 0 && Now() - lastInput_ < sleepTimeout_;
    if (keepAwake == (SDL_IsScreenSaverEnabled() == SDL_FALSE)) return;
    if (keepAwake)
      SDL_DisableScreenSaver();
    else
      SDL_EnableScreenSaver();
  }
  void UpdateScreenSize() {
    int width = 0;
    int height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    screen_ = RenderTarget::Window(width, height);
  }
  SDL_Window* window_ = nullptr;
  SDL_GLContext context_ = nullptr;
  RefreshSync refreshSync_{SetSwapInterval};
  bool verticalSync_ = true;
  float sleepTimeout_ = 0;
  double lastInput_ = Now();
  double lastPointerUse_ = Now();
};

}  // namespace

std::unique_ptr<Display> Display::OpenWindow(const std::string& title, int width, int height, bool fullScreen) {
  return std::make_unique<WindowDisplay>(title, width, height, fullScreen);
}

std::unique_ptr<Display> Display::Headless(int width, int height) {
  return std::make_unique<HeadlessDisplay>(width, height, std::nullopt);
}

std::unique_ptr<Display> Display::Offscreen(int width, int height, const PixelFormat& format) {
  return std::make_unique<HeadlessDisplay>(width, height, format);
}

Display::Display() {
#ifdef __GLIBC__
  // Mesa's software renderer allocates and frees tens of megabytes in every frame. Keep them, or the C library gives
  // them back to the kernel each time, which can take longer than the drawing.
  mallopt(M_MMAP_THRESHOLD, 4'000'000);  // only pictures and textures are that large, and they would leave gaps
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  mallopt(M_TOP_PAD, 1 << 20);
  mallopt(M_ARENA_MAX, 1);  // what is kept must then serve all threads, or each loading thread keeps its own peak
#endif
}

Display::~Display() {
  if (GpuContext::Current() == context_) GpuContext::Current() = nullptr;
}

void Display::InitContext() {
  GpuContext::Current() = context_ = std::make_shared<GpuContext>();
  const auto text = [](uint32_t name) { return reinterpret_cast<const char*>(glGetString(name)); };
  const auto has = [&](uint32_t name, const char* word) { return strcasestr(text(name), word) != nullptr; };
  context_->driver = std::string(text(GL_RENDERER)) + ", " + text(GL_VERSION);
  context_->isSoftware = has(GL_RENDERER, "llvmpipe") || has(GL_RENDERER, "softpipe");
  // Some systems give any window an sRGB framebuffer, which would encode our colours once more.
  if (has(GL_EXTENSIONS, "GL_EXT_sRGB_write_control")) glDisable(GL_FRAMEBUFFER_SRGB_EXT);
  // Mesa's software renderer advertises the extension too, but can take minutes per frame with it.
  context_->hasAnisotropicFiltering = !context_->isSoftware && has(GL_EXTENSIONS, "GL_EXT_texture_filter_anisotropic");
}

void Display::Show() {
  Present();
  context_->DeleteReleased();
}

void Display::Finish() const {
  glFinish();
}

Display::PixelFormat Display::GetPixelFormat() const {
  PixelFormat format{};
  glBindFramebuffer(GL_FRAMEBUFFER, 0);
  glGetIntegerv(GL_ALPHA_BITS, &format.alpha);
  glGetIntegerv(GL_DEPTH_BITS, &format.depth);
  glGetIntegerv(GL_STENCIL_BITS, &format.stencil);
  return format;
}

Asset<Picture> Display::Capture() const {
  auto picture = std::make_shared<Picture>(Width(), Height());
  std::vector<Pixel>& pixels = picture->MutablePixels();
  screen_.Read(pixels.data());
  for (Pixel& pixel : pixels) pixel.a = 255;
  return picture;
}

}  // namespace engine
