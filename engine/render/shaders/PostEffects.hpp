#pragma once
#include <cstddef>

/// Full-screen passes that read the scene's colour and depth.
namespace engine::shaders {

constexpr size_t kMaxSharpBoxes = 5;  ///< the length of clipToBox below

/// What the passes share. Nearness fits distances into 8 bits, with 25 steps to a doubling; it is 0 from 64 m on.
inline constexpr const char* kPostCommon = R"(
uniform highp sampler2D depth;
uniform vec2 clipPlanes;
in vec2 ndc;
out vec4 fragColor;

float linearDepth(float z) { return clipPlanes.x * clipPlanes.y / (clipPlanes.y - z * (clipPlanes.y - clipPlanes.x)); }
float nearness(float distance) { return max(0.6 - 0.1 * log2(distance), 0.0); }
)";

/// SSAO from pairs of opposite samples, which needs no normals: on any plane the mean of the pair's depth-buffer values
/// equals the centre's, so only creases darken. It is drawn at half resolution. The 16 pixels of a block sample in 16
/// directions and are averaged later, or silhouettes would show as hard copies. Alpha is the nearness.
inline constexpr const char* kOcclusionFragment = R"(
uniform int samplePairs;
uniform vec2 uvPerMetre;  // at a distance of 1 m

const float kRadius = 0.55;      // m
const float kMaxUvRadius = 0.04;
const float kMaxDistance = 70.0; // m
const float kStrength = 1.1;
const float kBias = 0.03;
const float kGoldenAngle = 2.39996;

void main() {
  vec2 texels = vec2(textureSize(depth, 0));
  vec2 uv = (floor(gl_FragCoord.xy) * 2.0 + 0.5) / texels;
  float centre = linearDepth(texture(depth, uv).r);
  fragColor = vec4(0, 0, 0, nearness(centre));
  if (centre > kMaxDistance) return;
  float radius = min(kRadius, kMaxUvRadius * centre / uvPerMetre.y);
  ivec2 inBlock = ivec2(gl_FragCoord.xy) & 3;
  float turn = float((inBlock.x * 4 + inBlock.y * 7) & 15) / 16.0;
  float sum = 0.0;
  for (int i = 0; i < samplePairs; ++i) {
    float angle = (float(i) + turn) * kGoldenAngle;
    float reach = radius * (float(i) + 0.25 + turn) / float(samplePairs);
    vec2 offset = round(vec2(cos(angle), sin(angle)) * reach * uvPerMetre / centre * texels) / texels;
    if (any(greaterThan(abs(uv - 0.5) + abs(offset), vec2(0.5)))) continue;
    float between = linearDepth(0.5 * (texture(depth, uv + offset).r + texture(depth, uv - offset).r));
    float hollow = (centre - between) / radius;
    // A much nearer sample is another object, not a crease.
    sum += clamp(2.0 * (hollow - kBias), 0.0, 1.0) * clamp(2.0 - 2.0 * hollow, 0.0, 1.0);
  }
  fragColor.r = min(kStrength * sum / float(samplePairs), 0.6) * (1.0 - centre / kMaxDistance);
}
)";

/// Darkens the colour by the mean occlusion of a block's pixels, as far as they are at the same distance. Alpha is the
/// mask for motion blur: 0 on what stays sharp.
inline constexpr const char* kOccludedFragment = R"(
uniform sampler2D color;
uniform sampler2D occlusion;
uniform bool hasOcclusion;
uniform bool hasBlur;
uniform int boxCount;
uniform mat4 clipToBox[5];

float meanOcclusion(float z) {
  vec2 position = gl_FragCoord.xy * 0.5;
  float here = nearness(linearDepth(z));
  vec2 sum = vec2(0);
  for (int i = 0; i < 4; ++i) {  // each sample lies on a corner, so it is the mean of four pixels
    vec2 corner = round(position) + vec2(i & 1, i >> 1) * 2.0 - 1.0;
    vec4 block = texture(occlusion, corner / vec2(textureSize(occlusion, 0)));
    sum += vec2(block.r, 1) * clamp(1.6 - 30.0 * abs(block.a - here), 0.01, 1.0);
  }
  float mean = sum.x / sum.y;
  // The corners are two pixels apart. The derivatives, which are differences to the neighbours, interpolate them.
  return mean + dot(vec2(dFdx(mean), dFdy(mean)), position - round(position));
}

void main() {
  vec2 uv = ndc * 0.5 + 0.5;
  float z = texture(depth, uv).r;
  fragColor = texture(color, uv);
  if (hasOcclusion) fragColor.rgb *= 1.0 - meanOcclusion(z) * fragColor.a;
  fragColor.a = step(0.9, fragColor.a);  // or the soft edges of sharp quads would smear
  for (int i = 0; hasBlur && i < boxCount; ++i) {
    vec4 p = clipToBox[i] * vec4(vec3(uv, z) * 2.0 - 1.0, 1);
    if (all(lessThan(abs(p.xyz), vec3(abs(p.w))))) fragColor.a = 0.0;
  }
  if (!hasBlur) fragColor.a = 1.0;  // the window's, which may be see-through
}
)";

/// Averages along the path that the pixel took on the screen. Samples with alpha 0 neither blur nor smear onto others.
inline constexpr const char* kMotionBlurFragment = R"(
uniform sampler2D color;
uniform int samples;
uniform mat4 reprojection;  // from this frame's clip space to the previous one's
uniform float exposure;     // shutter time / frame time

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
