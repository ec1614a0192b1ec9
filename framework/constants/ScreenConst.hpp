#pragma once
#include <string>

#include "engine/math/Vec.hpp"

namespace framework {

/// The reference resolution of screens and cameras.
struct ScreenConst {
  static constexpr float PixelsPerUnit = 100;
  static constexpr float StandardWidth = 1920;
  static constexpr float StandardHeight = 1080;
  static constexpr float StandardAspectRatio = StandardHeight / StandardWidth;
  static constexpr float OrthographicSize_1280H = StandardHeight * 0.5f / PixelsPerUnit;
  /// The inset of panels on wide screens, in canvas units; set from the safe area at start-up.
  static inline int FullScreenEdgeOffset = 80;

  // The game doesn't use these yet.
  static constexpr engine::Vec2 StandardResolution{StandardWidth, StandardHeight};
  static constexpr float MatchWidth = 0;   ///< a canvas scales with the width of the screen
  static constexpr float MatchHeight = 1;  ///< a canvas scales with its height
  static engine::Vec2 CurrResolution();    ///< pixels
  static float CurrAspectRatio() { return CurrResolution().y / CurrResolution().x; }
  static std::string GetCurrResolutionInfo();  ///< "1920x1080"
};

struct CameraConst {
  static constexpr int MainDepth = -10;
  static constexpr float CameraZPos = -10;
  static constexpr float CameraPosValue = 0;
  static constexpr engine::Vec3 MainCameraPos{CameraPosValue, CameraPosValue, CameraZPos};

  // The game doesn't use these yet.
  static constexpr int UICameraDepth = 10;
  static constexpr float UICameraPosValue = 10000;
  static constexpr engine::Vec3 UICameraPos{UICameraPosValue, UICameraPosValue, CameraZPos};
};

}  // namespace framework
