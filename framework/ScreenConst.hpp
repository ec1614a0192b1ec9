#pragma once

namespace framework {

/// Measures that screens and cameras are made for.
struct ScreenConst {
  static constexpr float PixelsPerUnit = 100;
  static constexpr float StandardWidth = 1920, StandardHeight = 1080;
  static constexpr float StandardAspectRatio = StandardHeight / StandardWidth;
  static constexpr float OrthographicSize_1280H = StandardHeight * 0.5f / PixelsPerUnit;
  /// Canvas units that panels keep from the edges of wide screens; set from the screen's safe area at start-up.
  static inline int FullScreenEdgeOffset = 80;
};

}  // namespace framework
