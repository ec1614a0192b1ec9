#pragma once
#include <string>

#include "engine/math/Vec.hpp"

namespace framework {

/// Measures that screens and cameras are made for.
struct ScreenConst {
  static constexpr float PixelsPerUnit = 100;
  static constexpr float StandardWidth = 1920, StandardHeight = 1080;
  static constexpr engine::Vec2 StandardResolution{StandardWidth, StandardHeight};
  static constexpr float MatchWidth = 0, MatchHeight = 1;  ///< of a canvas
  static constexpr float StandardAspectRatio = StandardHeight / StandardWidth;
  static constexpr float OrthographicSize_1280H = StandardHeight * 0.5f / PixelsPerUnit;
  /// Canvas units that panels keep from the edges of wide screens; set from the screen's safe area at start-up.
  static inline int FullScreenEdgeOffset = 80;

  static engine::Vec2 CurrResolution();  ///< pixels
  static float CurrAspectRatio() { return CurrResolution().y / CurrResolution().x; }
  static std::string GetCurrResolutionInfo();  ///< "1920x1080"
};

struct CameraConst {
  static constexpr int MainDepth = -10, UICameraDepth = 10;
  static constexpr float CameraZPos = -10, CameraPosValue = 0, UICameraPosValue = 10000;
  static constexpr engine::Vec3 MainCameraPos{CameraPosValue, CameraPosValue, CameraZPos};
  static constexpr engine::Vec3 UICameraPos{UICameraPosValue, UICameraPosValue, CameraZPos};
};

}  // namespace framework
