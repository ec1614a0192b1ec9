#pragma once
#include <cstddef>

/// Full-screen passes that read the scene's colour and depth.
namespace engine::shaders {

constexpr size_t kMaxSharpBoxes = 5;  ///< the length of clipToBox below

/// SSAO from pairs of opposite samples, which needs no normals: on any plane the mean of the pair's depth-buffer values
/// equals the centre's, so only creases darken. Alpha becomes the mask for motion blur.
inline constexpr const char* kOcclusionFragment = R"(
uniform sampler2D color;
uniform highp sampler2D depth;
uniform int samplePairs;
uniform vec2 clipPlanes;
uniform vec2 uvPerMetre;  // at a distance of 1 m
uniform int boxCount;
uniform mat4 clipToBox[5];
in vec2 ndc;
out vec4 fragColor;

const float kRadius = 0.55;      // m
const float kMaxUvRadius = 0.04;
const float kMaxDistance = 70.0; // m
const float kStrength = 1.1;
const float kBias = 0.03;
const float kGoldenAngle = 2.39996;

float linearDepth(float z) { return clipPlanes.x * clipPlanes.y / (clipPlanes.y - z * (clipPlanes.y - clipPlanes.x)); }

float occlusion(vec2 uv, float z) {
  float centre = linearDepth(z);
  if (samplePairs == 0 || centre > kMaxDistance) return 0.0;
  float radius = min(kRadius, kMaxUvRadius * centre / uvPerMetre.y);
  vec2 texels = vec2(textureSize(depth, 0));
  float sum = 0.0;
  for (int i = 0; i < samplePairs; ++i) {
    float angle = float(i) * kGoldenAngle;
    float reach = radius * (float(i) + 1.0) / float(samplePairs);
    vec2 offset = round(vec2(cos(angle), sin(angle)) * reach * uvPerMetre / centre * texels) / texels;
    if (any(greaterThan(abs(uv - 0.5) + abs(offset), vec2(0.5)))) continue;
    float between = linearDepth(0.5 * (texture(depth, uv + offset).r + texture(depth, uv - offset).r));
    float hollow = (centre - between) / radius;
    // A much nearer sample is another object, not a crease.
    sum += clamp(2.0 * (hollow - kBias), 0.0, 1.0) * clamp(2.0 - 2.0 * hollow, 0.0, 1.0);
  }
  return min(kStrength * sum / float(samplePairs), 0.6) * (1.0 - centre / kMaxDistance);
}

void main() {
  vec2 uv = ndc * 0.5 + 0.5;
  float z = texture(depth, uv).r;
  float blurs = 1.0;
  for (int i = 0; i < boxCount; ++i) {
    vec4 p = clipToBox[i] * vec4(vec3(uv, z) * 2.0 - 1.0, 1);
    if (all(lessThan(abs(p.xyz), vec3(abs(p.w))))) blurs = 0.0;
  }
  fragColor = vec4(texture(color, uv).rgb * (1.0 - occlusion(uv, z)), blurs);
}
)";

/// Averages along the path that the pixel took on the screen. Samples with alpha 0 neither blur nor smear onto others.
inline constexpr const char* kMotionBlurFragment = R"(
uniform sampler2D color;
uniform highp sampler2D depth;
uniform int samples;
uniform mat4 reprojection;  // from this frame's clip space to the previous one's
uniform float exposure;     // shutter time / frame time
in vec2 ndc;
out vec4 fragColor;

const float kMaxUvLength = 0.03;

void main() {
  vec2 uv = ndc * 0.5 + 0.5;
  vec4 centre = texture(color, uv);
  vec4 before = reprojection * vec4(vec3(uv, texture(depth, uv).r) * 2.0 - 1.0, 1);
  vec2 motion = (uv - (before.xy / before.w * 0.5 + 0.5)) * exposure * centre.a;
  motion *= kMaxUvLength / max(length(motion), kMaxUvLength);
  vec4 sum = vec4(centre.rgb, 1);
  for (int i = 0; i < samples; ++i) {
    vec4 tap = texture(color, uv + motion * ((float(i) + 0.5) / float(samples) - 0.5));
    sum += vec4(tap.rgb, 1) * tap.a;
  }
  fragColor = vec4(sum.rgb / sum.a, 1);
}
)";

}  // namespace engine::shaders
