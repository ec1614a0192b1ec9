#include "engine/host/Host.hpp"

#include <SDL.h>

#include <algorithm>
#include <cstdio>
#include <future>
#include <thread>

#include "engine/audio/Sound.hpp"
#include "engine/audio/Wav.hpp"
#include "engine/core/Log.hpp"
#include "engine/host/FailureScreen.hpp"
#include "engine/host/FramePacer.hpp"
#include "engine/host/Steps.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "engine/ui/paint/SvgDrawing.hpp"

namespace engine {

constexpr int64_t kSecondsPerDay = 86400;

void Host::AddTypes(ComponentTypes& types) {
  Physics::AddTypes(types);
  Renderer::RegisterComponents(types);
  Ui::RegisterComponents(types);
  Sound::AddTypes(types);
}

static Mixer::Output OutputFor(const HostOptions& options) {
  if (!options.record.empty()) return Mixer::Output::Recording;
  return options.headless ? Mixer::Output::None : Mixer::Output::Speakers;
}

static constexpr const char* kFullScreenKey = "FullScreen";  // in the store, while the player wants it

static void ShowIcon(const HostOptions& options, Display& display) {
  constexpr int kSize = 128;
  const std::optional<std::string> text = ReadFile(PackagedFolder() / options.icon);
  if (options.icon.empty() || !text) return;
  Report report{options.icon, {}};
  display.SetIcon(SvgDrawing::Read(*text, report).Render(kSize, kSize, 0), kSize);
}

static std::unique_ptr<Display> OpenDisplay(const HostOptions& options, const KeyValueStore& store) {
  if (options.headless) return Display::Headless(options.width, options.height);
  // Checked here, since SDL and EGL would print confusing errors of their own.
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
    throw std::runtime_error("there is no display. For a picture without one, add: --headless --capture FILE.png");
  auto display = Display::OpenWindow("Tessavin", options.width, options.height, store.Get(kFullScreenKey).has_value());
  ShowIcon(options, *display);
  return display;
}

/// Names the packaged settings of OpenAL, unless the player has named others.
static void NameSoundSettings() {
  setenv("ALSOFT_CONF", (PackagedFolder() / "OpenAL.conf").c_str(), false);
}

/// Opening a display takes longer than decoding the pictures that it will show first.
static std::unique_ptr<Display> OpenDisplayAndPictures(const HostOptions& options, const KeyValueStore& store,
                                                       Resources& resources) {
  NameSoundSettings();  // before other threads start, which may read the environment meanwhile
  Ui::RegisterLoaders(resources);
  std::vector<std::future<Asset<Sprite>>> loading;
  for (const std::string& path : options.firstPictures) loading.push_back(resources.LoadAsync<Sprite>(path));
  std::unique_ptr<Display> display = OpenDisplay(options, store);
  for (auto& sprite : loading)
    if (const Asset<Sprite> loaded = sprite.get(); loaded && loaded->GetPicture())
      loaded->GetPicture()->PrepareTexture(display->Width(), display->Height());
  return display;
}

Host::Host(const HostOptions& options, const ComponentTypes& types)
    : options_(options),
      types_(types),
      resources_(PackagedFolder()),
      store_(options.data / "values"),
      display_(OpenDisplayAndPictures(options, store_, resources_)),
      templates_(types, resources_),
      http_(queue_),
      world_(std::make_unique<World>(types)) {
  if (options.headless) {
    // Scripts start at noon UTC, so that no run crosses midnight by accident.
    const int64_t noon = clock_.UtcSeconds() / kSecondsPerDay * kSecondsPerDay + kSecondsPerDay / 2;
    clock_.SetManual(options.script.empty() ? clock_.UtcMilliseconds() : noon * 1000);
  }
  if (options.seed) {
    Random seeds(*options.seed);
    world_->random = Random(seeds.Next());
    world_->raceRandom = Random(seeds.Next());
  }
  Physics::RegisterLoaders(resources_);
  Renderer::RegisterLoaders(resources_);
  Sound::RegisterLoaders(resources_);

  world_->Provide(*this);
  world_->Provide(*display_);
  world_->Provide(screen_);
  world_->Provide(clock_);
  world_->Provide(queue_);
  world_->Provide(resources_);
  world_->Provide(templates_);
  world_->Provide(store_);
  world_->Provide(http_);

  Input& input = world_->AddSystem<Input>(*world_);
  const std::string rules = "Assets/Physics";
  world_->AddSystem<Physics>(*world_,
                             resources_.Has<PhysicsRules>(rules) ? resources_.Load<PhysicsRules>(rules) : nullptr);
  world_->AddSystem<Tweens>(*world_);
  world_->AddSystem<FramePacer>(*world_, *display_);
  world_->AddSystem<Renderer>(*display_);
  Ui& ui = world_->AddSystem<Ui>(*world_, display_.get());
  if (!options.headless) ui.PrepareRenderer();
  world_->AddSystem<Sound>(*world_, OutputFor(options));
  if (!options.headless) device_ = std::make_unique<DeviceInput>(input, display_->Window());
  if (!options.headless && GpuContext::Current()->isSoftware)
    world_->Provide(precompiler_.emplace(display_->GetPixelFormat(), types, options.data / "precompiled_shaders"));
  UpdateScreen();
  AddSteps();
}

Host::~Host() {
  world_->NotifyQuit();
}

void Host::Quit(int code) {
  exitCode_ = exitCode_.value_or(code);
}

void Host::Fail(const std::string& text) {
  LogError(text);
  if (failure_.empty()) failure_ = text;
  exitCode_ = 1;
}

void Host::Capture(const std::filesystem::path& file, int quietFrames) {
  capture_ = file;
  quietFrames_ = std::max(quietFrames, 1);
  framesUntilCapture_ = quietFrames_;
}

void Host::UpdateScreen() {
  screen_ = Screen::Whole(static_cast<float>(display_->Width()), static_cast<float>(display_->Height()));
  if (!options_.safeArea) return;
  const Rect& area = *options_.safeArea;  // the window may have become smaller
  const float right = std::min(area.Right(), screen_.size.x);
  const float top = std::min(area.Top(), screen_.size.y);
  if (area.x < right && area.y < top) screen_.safeArea = {area.x, area.y, right - area.x, top - area.y};
}

bool Host::IsUnattended() const {
  return options_.headless && (isRunningSteps_ || !options_.script.empty() || !options_.capture.empty());
}

bool Host::IsWaitingForIo() const {
  const auto [begun, ended] = resources_.LoadCounts();
  return begun != ended || world_->IsReadingScene() || http_.Waiting() > 0 ||
         std::ranges::any_of(awaited, [](const auto& isPending) { return isPending(); });
}

float Host::NextDeltaTime() {
  using namespace std::chrono;
  constexpr duration<float> kFixedStep(1 / 60.0f);
  const bool fastForward = IsUnattended() && !IsWaitingForIo();
  const FramePacer& pacer = world_->Get<FramePacer>();
  const duration<float> interval = std::max(kFixedStep, pacer.RestingInterval());
  const auto nextFrame = lastFrame_ + duration_cast<nanoseconds>(interval);
  // A screenshot waits for a number of frames, which would pass too quickly in a window without vertical sync.
  if (options_.headless ? !fastForward : !capture_.empty()) std::this_thread::sleep_until(nextFrame);
  if (device_ && pacer.HasSkipped()) {  // no buffer swap has waited; any event ends the wait at once
    const auto remaining = ceil<milliseconds>(nextFrame - steady_clock::now()).count();
    if (remaining > 0) SDL_WaitEventTimeout(nullptr, static_cast<int>(remaining));
  }
  const auto now = steady_clock::now();
  const duration<float> passed = now - std::exchange(lastFrame_, now);
  return options_.headless ? interval.count() : passed.count();
}

int Host::Run() {
  if (!options_.script.empty()) LoadScript();
  try {
    while (!exitCode_) Frame();
  } catch (const std::exception& error) {
    Fail(error.what());
  }
  if (!options_.record.empty()) {
    const std::string wav = ToWav(world_->Get<Sound>().GetMixer().TakeRecording(), 2, Mixer::kRecordingRate);
    if (!WriteFile(options_.record, wav)) Fail("the recording " + options_.record.string() + " can't be written");
  }
  if (!failure_.empty() && options_.script.empty()) ShowFailure();
  return *exitCode_;
}

std::string Host::RunSteps(const std::string& steps) {
  Report report{"steps", {}};
  script_.Load(steps, report);
  if (!report.Ok()) return report.lines.front();
  script_.progress.next = 0;
  isRunningSteps_ = true;
  std::string error;
  try {
    while (!script_.IsOver() && !exitCode_) Frame();
    error = failure_;
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  isRunningSteps_ = false;
  return error;
}

void Host::AddSteps() {
  using Context = Script::Context;
  script_.Add({"wait", "SECONDS", "lets game time pass", 1, [](Context& context) {
                 context.timeout = Script::kNoTimeout;
                 return context.elapsed >= context.Number(0);
               }});
  AddCheckSteps(script_, *world_);
  AddInputSteps(script_, *world_);
  script_.Add({"skip days", "DAYS", "advances the clock of the game and its own server; headless only", 1,
               [this](Context& context) {
                 if (!clock_.IsManual()) throw std::runtime_error("this needs --headless");
                 clock_.Advance(kSecondsPerDay * static_cast<double>(context.Number(0)));
                 return true;
               }});
  script_.Add({"resize", "WIDTH HEIGHT", "changes the window's size", 2, [this](Context& context) {
                 display_->Resize(std::max(1, static_cast<int>(context.Number(0))),
                                  std::max(1, static_cast<int>(context.Number(1))));
                 return true;
               }});
  script_.Add({"background", "SECONDS", "the window loses the focus for that long", 1, [this](Context& context) {
                 context.timeout = Script::kNoTimeout;
                 if (context.frame == 0) {
                   world_->Get<Input>().ReleaseAll();
                   world_->NotifyFocus(false);
                 }
                 if (context.elapsed < context.Number(0)) return false;
                 world_->NotifyFocus(true);
                 return true;
               }});
  script_.Add({"capture", "FILE.png", "saves a screenshot once nothing is loading", 1, [this](Context& context) {
                 if (context.frame == 0) Capture(context.Text());
                 context.actual = "something is still loading";
                 return capture_.empty();
               }});
  script_.Add({"help", "", "prints this list", 0, [this](Context&) {
                 std::fputs(script_.Help().c_str(), stdout);
                 return true;
               }});
  script_.Add({"quit", "", "ends the run here", 0, [this](Context& context) {
                 context.timeout = Script::kNoTimeout;
                 Finish();
                 return false;
               }});
}

void Host::LoadScript() {
  Report report{options_.script.string(), {}};
  if (const auto text = ReadFile(options_.script))
    script_.Load(*text, report);
  else
    report.Add(0, "there is no such file");
  for (const std::string& line : report.lines) Fail(line);
}

void Host::Frame() {
  const float deltaTime = NextDeltaTime();
  clock_.Advance(static_cast<double>(deltaTime));
  FramePacer& pacer = world_->Get<FramePacer>();
  const bool isScripted = isRunningSteps_ || !options_.script.empty() || !options_.capture.empty();
  if (device_) {
    const DeviceInput::WindowEvents events = device_->Poll();
    if (events.quit) Quit();
    if (events.togglesFullScreen) ToggleFullScreen();
    if (events.needsRedraw) pacer.Invalidate();
    if (events.focused) world_->NotifyFocus(*events.focused);
    if (events.focused && !isScripted) pacer.SetFocused(*events.focused);
  }
  script_.Advance(deltaTime);
  if (script_.IsOver() && !isRunningSteps_ && (!options_.capture.empty() || IsUnattended())) Finish();
  // Software rendering would dominate the run. A screenshot needs two frames: the first fills the render textures.
  display_->drawingEnabled = !IsUnattended() || (!capture_.empty() && framesUntilCapture_ <= 2);
  if (!isScripted && capture_.empty()) pacer.AllowSkipping();
  UpdateScreen();
  queue_.Run();
  world_->Frame(deltaTime);
  UpdateCapture();
  if (pacer.HasSkipped())
    display_->Skip();
  else
    display_->Show();
}

void Host::ToggleFullScreen() {
  const bool isOn = !display_->IsFullScreen();
  display_->SetFullScreen(isOn);
  if (isOn)
    store_.Set(kFullScreenKey, "on");
  else
    store_.Remove(kFullScreenKey);
}

void Host::Finish() {
  if (std::exchange(isFinishing_, true)) return;
  constexpr int kOpeningFrames = 60;  // outlasts a screen's opening animation and the pause before a scene
  if (options_.capture.empty())
    Quit();
  else
    Capture(options_.capture, kOpeningFrames);
}

void Host::UpdateCapture() {
  if (capture_.empty()) return;
  framesUntilCapture_ = IsWaitingForIo() ? quietFrames_ : framesUntilCapture_ - 1;
  if (framesUntilCapture_ > 0) return;
  const std::filesystem::path file = std::exchange(capture_, {});
  if (!WriteFile(file, display_->Capture()->ToPng())) Fail("the screenshot " + file.string() + " can't be written");
  if (isFinishing_) Quit();
}

void Host::ShowFailure() {
  if (!device_ && options_.capture.empty()) return;
  FailureScreen failure(types_, *display_, screen_, templates_, failure_, resources_.Errors());
  if (!options_.capture.empty()) {
    if (failure.Draw()) WriteFile(options_.capture, display_->Capture()->ToPng());
    return;
  }
  Input& input = world_->Get<Input>();
  display_->frameRate = 20;
  while (failure.Draw()) {
    display_->Show();
    const bool isClosed = device_->Poll().quit;
    input.BeginFrame();
    if (isClosed || input.WentDown(Key::Escape) || input.WentDown(Key::Return)) return;
    UpdateScreen();
  }
  // Not even a font loads. The native message box is the last resort, since many desktops have none.
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tessavin", failure.Message().c_str(), display_->Window());
}

}  // namespace engine
