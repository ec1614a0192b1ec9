#pragma once

/// Shader code that all passes over the scene share. Light is linear inside a shader; what leaves it is ready for the
/// screen, so that no second pass over the picture is needed.
namespace engine::shaders {

inline constexpr const char* kCommon = R"(
layout(std140) uniform Frame {
  mat4 viewProjection;
  mat4 toShadowMap;
  vec4 eye;          // position; seconds
  vec4 toSun;        // direction; how dark shadows are
  vec4 sunLight;     // colour; size of a texel of the shadow map
  vec4 haze;         // colour far away; 1 / distance where half is hidden
  vec4 hazeToSun;    // what is added towards the sun; height over which the haze thins out
  vec4 wideScale;    // from the sharp layer of the shadow map to the wide one; 1 / reach of that
  vec4 wideShift;
  vec4 skyLight[9];  // light from all around, by direction
};

// The gamma of files to light, and light to the screen: a film's curve, which includes the screen's gamma.
vec3 decode(vec3 c) { return c * (c * (c * 0.305306 + 0.682171) + 0.012523); }
vec3 encode(vec3 light) {
  vec3 x = max(light - 0.004, 0.0);
  return (x * (6.2 * x + 0.5)) / (x * (6.2 * x + 1.7) + 0.06);
}

vec3 lightFrom(vec3 n) {
  return max(skyLight[0].rgb + skyLight[1].rgb * n.x + skyLight[2].rgb * n.y + skyLight[3].rgb * n.z
           + skyLight[4].rgb * (n.x * n.y) + skyLight[5].rgb * (n.y * n.z) + skyLight[6].rgb * (n.x * n.z)
           + skyLight[7].rgb * (n.z * n.z) + skyLight[8].rgb * (n.x * n.x - n.y * n.y), vec3(0));
}

vec3 hazeTowards(vec3 ray) {
  float toward = max(dot(ray, toSun.xyz), 0.0);
  toward *= toward;
  return haze.rgb + hazeToSun.rgb * (toward * toward);
}

// How much of a point the haze before it hides.
float hazeBefore(vec3 fromEye) {
  float middle = eye.y + fromEye.y * 0.5;
  float thick = length(fromEye) * haze.w * exp2(-max(middle, 0.0) * hazeToSun.w);
  return 1.0 - exp2(-thick * sqrt(thick));
}
)";

/// How much of the sun reaches a point; `inShadow` comes from `shadowPlace`.
inline constexpr const char* kShadow = R"(
uniform sampler2DArrayShadow shadowMap;
// Blends four texels: of the sharp layer up to `edge` from its middle, of the wide one beyond.
float lookUp(vec3 p, vec2 aside, float edge) {
  vec3 wide = p * wideScale.xyz + wideShift.xyz;
  bool isNear = max(abs(p.x - 0.5), abs(p.y - 0.5)) < edge;
  return texture(shadowMap, isNear ? vec4(p.xy + aside, 0, p.z) : vec4(wide.xy + aside * 0.5, 1, wide.z));
}
float sunlit(vec4 inShadow) {
  vec3 p = inShadow.xyz;
#if defined(SOFT)
  // One after the other they go over to the wide layer, which hides the seam.
  vec2 d = sunLight.w * vec2(1.2, 0.5);
  float lit = 0.25 * (lookUp(p, d, 0.495) + lookUp(p, -d, 0.47)
                    + lookUp(p, vec2(-d.y, d.x), 0.445) + lookUp(p, vec2(d.y, -d.x), 0.42));
#elif defined(SHARP)
  float lit = lookUp(p, vec2(0), 0.495);
#else
  float lit = texture(shadowMap, vec4(p.xy, 1, p.z));
#endif
  return 1.0 - inShadow.w * (1.0 - lit);
}
)";

/// Place in the shadow map, and how dark its shadow may be: they fade out far away, and where the map ends.
inline constexpr const char* kShadowPlace = R"(
vec4 shadowPlace(vec3 world, vec3 n) {
  vec3 p = (toShadowMap * vec4(world + n * 0.04, 1)).xyz, wide = p * wideScale.xyz + wideShift.xyz;
  float edge = 1.0 - 2.0 * max(abs(wide.x - 0.5), abs(wide.y - 0.5)), far = 1.0 - distance(world, eye.xyz) * wideScale.w;
  float dark = toSun.w * clamp(min(edge * 8.0, far * 3.0), 0.0, 1.0);
#ifdef SHARP
  return vec4(p, dark);
#else
  return vec4(wide, dark);
#endif
}
)";

}  // namespace engine::shaders
