#pragma once

/// GLSL shared by all scene passes. Lighting is computed in linear space, and each shader tone-maps its own output, so
/// post-processing is optional.
namespace engine::shaders {

enum TextureUnit : int { kSkyUnit = 1, kShadowUnit, kColorUnit, kMetallicUnit, kEmissionUnit };

inline constexpr const char* kCommon = R"(
layout(std140) uniform Frame {
  mat4 eyeToClip;    // from positions relative to the eye
  mat4 toShadowMap;
  vec4 eye;          // position; time in seconds
  vec4 toSun;        // direction; shadow strength
  vec4 sunColor;     // colour; texel size of the shadow map
  vec4 fog;         // colour; 1 / distance at which fog hides half
  vec4 fogToSun;    // in-scattering towards the sun; 1 / height at which density halves
  vec4 farScale;    // near to far cascade coordinates; 1 / range of the far cascade
  vec4 farOffset;
  vec4 irradiance[9];  // spherical harmonics
};

// A polynomial approximation of sRGB decoding, and the Hejl-Burgess-Dawson filmic curve, which includes gamma.
vec3 srgbToLinear(vec3 c) { return c * (c * (c * 0.305306 + 0.682171) + 0.012523); }
vec3 toneMap(vec3 linear) {
  vec3 x = max(linear - 0.004, 0.0);
  return (x * (6.2 * x + 0.5)) / (x * (6.2 * x + 1.7) + 0.06);
}

vec3 ambientLight(vec3 n) {
  return max(irradiance[0].rgb + irradiance[1].rgb * n.x + irradiance[2].rgb * n.y + irradiance[3].rgb * n.z
           + irradiance[4].rgb * (n.x * n.y) + irradiance[5].rgb * (n.y * n.z) + irradiance[6].rgb * (n.x * n.z)
           + irradiance[7].rgb * (n.z * n.z) + irradiance[8].rgb * (n.x * n.x - n.y * n.y), vec3(0));
}

// Lambert's azimuthal equal-area projection, with the zenith in the middle. A software rasterizer samples such a map
// several times as fast as a cubemap, and its only seam is straight down.
vec2 toSphereMap(vec3 direction) { return direction.xz * inversesqrt(8.001 + 8.0 * direction.y) + 0.5; }

vec3 fogColor(vec3 ray) {
  float sunDot = max(dot(ray, toSun.xyz), 0.0);
  sunDot *= sunDot;
  return fog.rgb + fogToSun.rgb * (sunDot * sunDot);
}

// Exponential height fog, with the density taken at the middle of the view ray.
float fogAmount(vec3 fromEye) {
  float midHeight = eye.y + fromEye.y * 0.5;
  float opticalDepth = length(fromEye) * fog.w * exp2(-max(midHeight, 0.0) * fogToSun.w);
  return 1.0 - exp2(-opticalDepth * sqrt(opticalDepth));
}
)";

/// The fraction of sunlight that reaches a point; `shadowCoord` comes from `toShadowCoord`.
inline constexpr const char* kShadow = R"(
uniform sampler2DArrayShadow shadowMap;
// One hardware-filtered tap: in the near cascade up to `edge` from its centre, in the far one beyond.
float shadowTap(vec3 p, vec2 offset, float edge) {
  vec3 farCoord = p * farScale.xyz + farOffset.xyz;
  bool isNear = max(abs(p.x - 0.5), abs(p.y - 0.5)) < edge;
  return texture(shadowMap, isNear ? vec4(p.xy + offset, 0, p.z) : vec4(farCoord.xy + offset * 0.5, 1, farCoord.z));
}
float sunVisibility(vec4 shadowCoord) {
  vec3 p = shadowCoord.xyz;
#if defined(PCF)
  // Percentage-closer filtering. Each tap switches cascade at a different distance, which hides the seam.
  vec2 d = sunColor.w * vec2(1.2, 0.5);
  float lit = 0.25 * (shadowTap(p, d, 0.495) + shadowTap(p, -d, 0.47)
                    + shadowTap(p, vec2(-d.y, d.x), 0.445) + shadowTap(p, vec2(d.y, -d.x), 0.42));
#elif defined(NEAR_CASCADE)
  // Two taps are the fewest that hide the texel staircase.
  vec2 d = sunColor.w * vec2(0.55, 0.45);
  float lit = 0.5 * (shadowTap(p, d, 0.495) + shadowTap(p, -d, 0.47));
#else
  float lit = texture(shadowMap, vec4(p.xy, 1, p.z));
#endif
  return 1.0 - shadowCoord.w * (1.0 - lit);
}
)";

/// Shadow map coordinates (xyz) and shadow strength (w), which fades with distance and at the edge of the map.
inline constexpr const char* kShadowCoord = R"(
vec4 toShadowCoord(vec3 world, vec3 n) {
  vec3 p = (toShadowMap * vec4(world + n * 0.04, 1)).xyz;
  vec3 farCoord = p * farScale.xyz + farOffset.xyz;
  float edge = 1.0 - 2.0 * max(abs(farCoord.x - 0.5), abs(farCoord.y - 0.5));
  float distanceFade = 1.0 - distance(world, eye.xyz) * farScale.w;
  float strength = toSun.w * clamp(min(edge * 8.0, distanceFade * 3.0), 0.0, 1.0);
#ifdef NEAR_CASCADE
  return vec4(p, strength);
#else
  return vec4(farCoord, strength);
#endif
}
)";

}  // namespace engine::shaders
