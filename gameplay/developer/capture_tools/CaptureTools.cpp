/*
 * Writes camera views to PNG files, triggered by waking, by the space key or by a direct call.
 * Every path ends in SaveCapture, which renders at the display's size and chooses the output
 * folder. The components differ in their camera, file name and trigger; CaptureScreenToJpeg also
 * steps through a list of objects over several frames.
 */
#include "gameplay/developer/capture_tools/CaptureTools.hpp"

#include "engine/core/Log.hpp"
#include "engine/input/Input.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace gameplay {

namespace {

void SaveCapture(engine::Camera* camera, const std::filesystem::path& folder, const std::string& fileName) {
  // A missing camera is logged and skipped, so callers may pass an unset reference.
  if (!camera) return engine::LogError("no camera to capture " + fileName + " with");
  engine::World& world = camera->GetWorld();
  engine::Renderer& renderer = world.Get<engine::Renderer>();
  const engine::Display& display = renderer.GetDisplay();
  const CaptureFolder* output = world.FindService<CaptureFolder>();
  // CaptureFolder is looked up at each capture, so it can be provided or changed while the game
  // runs.
  const std::filesystem::path file = (output ? output->path : framework::AppConst::DataFolder) / folder / fileName;
  if (engine::WriteFile(file, renderer.Snapshot(*camera, display.Width(), display.Height())->ToPng()))
    engine::LogInfo("已拍照:" + fileName);
}

bool IsShutterPressed(const engine::World& world) {
  return world.Get<engine::Input>().WentDown(engine::Key::Space);
}

std::string NowText() {
  return std::to_string(framework::TimeUtils::GetNowTimestamp());
}

// Gives an empty string when no scene is loaded, which makes the map file "Map_.png".
std::string CurrentSceneName() {
  const records::SceneConfig* scene = framework::AppSceneManager::Instance().CurrentSceneConfig();
  return scene ? std::string(records::NameOf(static_cast<records::SceneID>(scene->id()))) : "";
}

}  // namespace

void CaptureMapToPng::Wake() {
  SaveCapture(cam.Get(), "Map", "Map_" + (sceneName.empty() ? CurrentSceneName() : sceneName) + ".png");
}

void CapturePosterTopng::Frame() {
  if (!IsShutterPressed(GetWorld())) return;
  SaveCapture(cam.Get(), "PosterImage", "Poster_" + std::to_string(count) + "_" + NowText() + ".png");
  // Counts shutter presses, not files: the number also rises when the capture failed.
  ++count;
}

void CaptureRendererTextureToPng::Frame() {
  if (!IsShutterPressed(GetWorld())) return;
  SaveCapture(cam.Get(), "PosterImage", "Poster_" + std::to_string(count) + ".png");
  ++count;
}

void CaptureScreenForCopyright::Wake() {
  // Staying alive across scene changes lets one instance serve them all; Frame asks for the main
  // camera anew at each press.
  GetObject().survivesScenes = true;
}

void CaptureScreenForCopyright::Frame() {
  if (!IsShutterPressed(GetWorld())) return;
  SaveCapture(GetWorld().Get<engine::Renderer>().MainCamera(), "Copyright", "Halvenmoor_" + NowText() + ".png");
}

void CaptureScreenToJpeg::Frame() {
  // Presses during a run are ignored, since a second run would switch objects on and off under the
  // first.
  if (IsShutterPressed(GetWorld()) && !IsCapturing()) capturing_ = Run(CaptureAll());
}

engine::Task CaptureScreenToJpeg::CaptureAll() {
  constexpr int kSettlingFrames = 3;
  for (size_t i = 0; i < allItems.size(); ++i) {
    const engine::Ref<engine::Object> shown = allItems[i];
    // Empty entries are skipped. If the current entry is itself empty, every object is hidden and
    // no file is written for it.
    for (const engine::Ref<engine::Object>& item : allItems)
      if (item) item->SetActive(item.Get() == shown.Get());
    // Three full frames pass after the switch, so the picture is taken once the newly shown object
    // has been drawn.
    for (int frame = 0; frame < kSettlingFrames; ++frame) {
      co_await engine::EndOfFrame();
    }
    // Checked after the wait, because the object may have been destroyed in those frames.
    if (shown) SaveCapture(cam.Get(), "Captures", shown->name + ".png");
  }
}

void CapturePaintingToPng::Capture(engine::Camera& camera, const std::string& fileName) {
  SaveCapture(&camera, "PaintingColor", fileName);
}

void CaptureVehicleToPng::Capture(engine::Camera& camera, const std::string& folderName, const std::string& name) {
  // Clearing to a colour with zero alpha keeps the area around the vehicle transparent. The camera
  // keeps these settings after the call.
  camera.clear = engine::Camera::Clear::Color;
  camera.color = {0, 0, 0, 0};
  SaveCapture(&camera, std::filesystem::path("VehicleIcon") / folderName, name + ".png");
}

}  // namespace gameplay
