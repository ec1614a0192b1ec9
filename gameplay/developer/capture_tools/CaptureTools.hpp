#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/render/Camera.hpp"
#include "framework/Singleton.hpp"

/// Components that save what a camera sees as PNG files of the screen's size. No scene of the game contains them;
/// `./lab capture` runs them.
namespace gameplay {

/// A service of the world that says where captures go. Without one they go below the data folder.
struct CaptureFolder {
  std::filesystem::path path;
};

/// Captures once, on waking: Map/Map_SCENE.png.
class CaptureMapToPng : public engine::Component {
 public:
  FIELDS(CaptureMapToPng)
  FIELD(engine::Ref<engine::Camera>, cam);
  FIELD(std::string, sceneName);  ///< empty: the game's current scene
  void Wake() override;
};

/// On the space key: PosterImage/Poster_COUNT_TIME.png.
class CapturePosterTopng : public engine::Component {
 public:
  FIELDS(CapturePosterTopng)
  FIELD(engine::Ref<engine::Camera>, cam);
  FIELD(int, count);
  void Frame() override;
};

/// On the space key: PosterImage/Poster_COUNT.png.
class CaptureRendererTextureToPng : public engine::Component {
 public:
  FIELDS(CaptureRendererTextureToPng)
  FIELD(engine::Ref<engine::Camera>, cam);
  FIELD(int, count);
  void Frame() override;
};

/// On the space key, from the main camera of any scene: Copyright/Halvenmoor_TIME.png.
class CaptureScreenForCopyright : public engine::Component {
 public:
  FIELDS(CaptureScreenForCopyright)
  void Wake() override;
  void Frame() override;
};

/// On the space key, shows each object alone: Captures/NAME.png. The last one stays active.
class CaptureScreenToJpeg : public engine::Component {
 public:
  FIELDS(CaptureScreenToJpeg)
  FIELD(engine::Ref<engine::Camera>, cam);
  FIELD(std::vector<engine::Ref<engine::Object>>, allItems);
  void Frame() override;
  bool IsCapturing() const { return static_cast<bool>(capturing_); }

 private:
  engine::Task CaptureAll();

  engine::Running capturing_;
};

class CapturePaintingToPng : public engine::Component {
 public:
  FIELDS(CapturePaintingToPng)
  static void Capture(engine::Camera& camera, const std::string& fileName);  ///< PaintingColor/FILENAME
};

class CaptureVehicleToPng : public engine::Component {
 public:
  FIELDS(CaptureVehicleToPng)
  /// VehicleIcon/FOLDER/NAME.png. Gives the camera a transparent background.
  static void Capture(engine::Camera& camera, const std::string& folderName, const std::string& name);
};

/// Has no work yet; `./lab cars` renders the cars' thumbnails.
class CaptureVehicleManager : public framework::ComponentSingleton<CaptureVehicleManager> {
 public:
  FIELDS(CaptureVehicleManager)
  void StartCapture() {}
};

}  // namespace gameplay
