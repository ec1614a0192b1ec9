#include "engine/host/Host.hpp"

#include <SDL.h>

#include <algorithm>
#include <thread>

#include "engine/audio/Sound.hpp"
#include "engine/audio/Wav.hpp"
#include "engine/core/Log.hpp"
#include "engine/host/FailureScreen.hpp"
#include "engine/physics/Physics.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/Ui.hpp"

namespace engine {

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

static std::unique_ptr<Display> OpenDisplay(const HostOptions& options) {
  if (options.headless) return Display::Headless(options.width, options.height);
  // Asked first, since the libraries would add lines of their own.
  if (!std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
    throw std::runtime_error("there is no display; use --headless");
  return Display::OpenWindow("Tessavin", options.width, options.height);
}

Host::Host(const HostOptions& options, const ComponentTypes& types)
    : options_(options),
      types_(types),
      display_(OpenDisplay(options)),
      resources_(PackagedFolder()),
      templates_(types, resources_),
      store_(options.data / "values"),
      http_(queue_),
      world_(std::make_unique<World>(types)) {
  if (options.headless) clock_.SetManual(clock_.UtcMilliseconds());
  Physics::RegisterLoaders(resources_);
  Renderer::RegisterLoaders(resources_);
  Ui::RegisterLoaders(resources_);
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
  world_->AddSystem<Renderer>(*display_);
  world_->AddSystem<Ui>(*world_, display_.get());
  world_->AddSystem<Sound>(*world_, OutputFor(options));
  if (!options.headless) device_ = std::make_unique<DeviceInput>(input, display_->Window());
  FollowScreen();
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
  captureIn_ = quietFrames_ = std::max(quietFrames, 1);
}

void Host::FollowScreen() {
  screen_ = Screen::Whole(static_cast<float>(display_->Width()), static_cast<float>(display_->Height()));
  if (!options_.safeArea) return;
  const Rect& area = *options_.safeArea;  // the window may have become smaller
  const float right = std::min(area.Right(), screen_.size.x), top = std::min(area.Top(), screen_.size.y);
  if (area.x < right && area.y < top) screen_.safeArea = {area.x, area.y, right - area.x, top - area.y};
}

bool Host::IsUnattended() const {
  return options_.headless && (!options_.script.empty() || !options_.capture.empty());
}

bool Host::IsAwaiting() const {
  const auto [begun, ended] = resources_.LoadCounts();
  return begun != ended || world_->IsReadingScene() || http_.Waiting() > 0 ||
         std::ranges::any_of(awaited, [](const auto& says) { return says(); });
}

float Host::NextFrameLength() {
  using namespace std::chrono;
  constexpr duration<float> kByHand(1 / 60.0f);
  const bool hurries = IsUnattended() && !IsAwaiting();
  if (options_.headless && !hurries) std::this_thread::sleep_until(lastFrame_ + duration_cast<nanoseconds>(kByHand));
  const auto now = steady_clock::now();
  const duration<float> passed = now - std::exchange(lastFrame_, now);
  return options_.headless ? kByHand.count() : passed.count();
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

void Host::LoadScript() {
  Report report{options_.script.string(), {}};
  if (const auto text = ReadFile(options_.script))
    script_.Load(*text, report);
  else
    report.Add(0, "there is no such file");
  for (const std::string& line : report.lines) Fail(line);
}

void Host::Frame() {
  const float seconds = NextFrameLength();
  clock_.Advance(static_cast<double>(seconds));
  if (device_) {
    const DeviceInput::News news = device_->Poll();
    if (news.quit) Quit();
    if (news.focused) world_->NotifyFocus(*news.focused);
  }
  script_.Advance(seconds);
  if (script_.IsOver() && (!options_.capture.empty() || IsUnattended())) End();
  // Drawing in software is most of a frame. The one before a picture fills what cameras show in other pictures.
  display_->drawingEnabled = !IsUnattended() || (!capture_.empty() && captureIn_ <= 2);
  FollowScreen();
  queue_.Run();
  world_->Frame(seconds);
  FollowCapture();
  display_->Show();
}

void Host::End() {
  if (std::exchange(isEnding_, true)) return;
  constexpr int kOpeningFrames = 60;  // outlasts the motions with which a screen opens, and the pause before a scene
  if (options_.capture.empty())
    Quit();
  else
    Capture(options_.capture, kOpeningFrames);
}

void Host::FollowCapture() {
  if (capture_.empty()) return;
  captureIn_ = IsAwaiting() ? quietFrames_ : captureIn_ - 1;
  if (captureIn_ > 0) return;
  const std::filesystem::path file = std::exchange(capture_, {});
  if (!WriteFile(file, display_->Capture()->ToPng())) Fail("the picture " + file.string() + " can't be written");
  if (isEnding_) Quit();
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
    FollowScreen();
  }
  // Not even a font can be read. The system's box comes last, since many desktops have none.
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, "Tessavin", failure.Words().c_str(), display_->Window());
}

}  // namespace engine
