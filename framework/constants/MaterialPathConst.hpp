#pragma once

// The game doesn't use these yet.
namespace framework {

/// Paths of shared materials. Blur and greyscale need none: they are properties of Image.
struct MaterialPathConst {
#define MAP(Name) static constexpr const char* Name = "Materials/RaceMiniMap/" #Name
  MAP(RaceMiniMapMaterial);
  MAP(RaceMiniMapMaterial_Bridge);
  MAP(RaceMiniMapIndicatorMaterial_Self);
  MAP(RaceMiniMapIndicatorMaterial_AI);
  MAP(RaceMiniMapIndicatorMaterial_AI_Inside);
  MAP(RaceMiniMapFinishLineIndicatorMaterial);
#undef MAP
  static constexpr const char* DrawCircleMaterial = "Materials/GuideMask/DrawCircleMaterial";
  static constexpr const char* GuideMaskMaterial = "Materials/GuideMask/GuideMaskMaterial";
};

/// Names of material properties.
struct ShaderConst {
  static constexpr const char* PropertyBaseColor = "_BaseColor";
  static constexpr const char* PropertyMetallic = "_Metallic";
  static constexpr const char* PropertySmoothness = "_Smoothness";
  static constexpr const char* PropertyTillingOffset = "_Offset";
};

}  // namespace framework
