#pragma once

/// The procedural sky is baked whenever it changes. Cameras draw its cubemap as the skybox, and glossy surfaces reflect
/// its sphere map, rougher ones from blurrier mipmaps. To fit HDR into 8 bits, texels store sqrt(radiance / 4).
namespace engine::shaders {

inline constexpr const char* kFullScreenVertex = R"(
out vec2 ndc;
void main() {
  ndc = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
  gl_Position = vec4(ndc, 1, 1);
}
)";

/// The direction of a texel of a cubemap face, or with face 6 of the sphere map.
inline constexpr const char* kTexelDirection = R"(
uniform int face;
in vec2 ndc;
out vec4 fragColor;
vec3 direction() {
  vec2 c = ndc;
  float inside = max(1.0 - dot(c, c), 0.0);
  if (face == 6) return vec3(c * (2.0 * sqrt(inside)), 2.0 * inside - 1.0).xzy;
  vec3 faces[6] = vec3[6](vec3(1, -c.y, -c.x), vec3(-1, -c.y, c.x), vec3(c.x, 1, c.y),
                          vec3(c.x, -1, -c.y), vec3(c.x, -c.y, 1), vec3(-c.x, -c.y, -1));
  return normalize(faces[face]);
}
)";

inline constexpr const char* kSkyBake = R"(
uniform sampler2D noise;  // coarse (r) and fine (g) value noise
uniform vec4 zenith;
uniform vec4 ground;
uniform vec4 hills;
uniform vec4 clouds;  // coverage, opacity, height of the hills
uniform vec4 panelDirection[8];  // direction; half width
uniform vec4 panelColor[8];    // colour; half height
uniform int panelCount;
uniform float forReflections;  // 1 adds nearby trees and ground, which the skybox must not show

float cloudNoise(vec2 texCoord) {
  vec4 a = texture(noise, texCoord);
  vec4 b = texture(noise, texCoord * 3.7 + 0.37);
  return a.r * 0.5 + a.g * 0.25 + b.r * 0.16 + b.g * 0.09;
}

float ridge(float azimuth, float height, float seed) {
  vec4 a = texture(noise, vec2(azimuth * 0.318, seed));
  vec4 b = texture(noise, vec2(azimuth * 1.59, seed + 0.3));
  return height * (a.r * 0.8 + b.r * 0.25 + b.g * 0.08 - 0.28);
}

void main() {
  vec3 d = direction();
  float up = max(d.y, 0.0);
  float sunDot = max(dot(d, toSun.xyz), 0.0);
  float t2 = sunDot * sunDot;
  float t4 = t2 * t2;
  float t8 = t4 * t4;
  vec3 horizon = fog.rgb + fogToSun.rgb * t4;
  vec3 light = mix(horizon, zenith.rgb, 1.0 - exp2(-up * 5.5));
  light += sunColor.rgb * (t8 * t8 * t8 * t8 * 0.10 + pow(sunDot, 400.0) * 0.35);

  // Clouds: noise projected on a plane, shaded by its slope towards the sun.
  vec2 texCoord = d.xz / (up + 0.16) * 0.11;
  float cover = cloudNoise(texCoord);
  float density = smoothstep(0.62 - clouds.x * 0.40, 0.80 - clouds.x * 0.30, cover) * smoothstep(0.015, 0.16, up);
  float shade = cloudNoise(texCoord + toSun.xz * 0.02) - cover;
  vec3 cloudColor = sunColor.rgb * (0.50 - shade * 2.4 - 0.14 * smoothstep(0.6, 0.8, cover) + t8 * 0.3) + zenith.rgb * 0.55 + horizon * 0.25;
  light = mix(light, mix(cloudColor, horizon, 0.45 * exp2(-up * 9.0)), density * clouds.y);

  // Three ranges of hills with aerial perspective; the nearest is forested.
  float azimuth = atan(d.x, d.z);
  float hasHills = float(clouds.z > 0.0);
  vec3 hillLight = hills.rgb * (sunColor.rgb * 0.35 + zenith.rgb * 0.6);
  for (int i = 0; i < 3; ++i) {
    float nearness = float(i) * 0.5;
    float roughness = nearness * nearness * 0.012;
    float top = ridge(azimuth + nearness, clouds.z * (1.0 - 0.4 * nearness), 0.13 + nearness)
              + roughness * (texture(noise, vec2(azimuth * 9.55, 0.4)).g + texture(noise, vec2(azimuth * 38.2, 0.7)).g);
    light = mix(light, mix(hillLight, horizon, 0.80 - 0.62 * nearness), smoothstep(-0.002, 0.002, top - d.y) * hasHills);
  }
  // A soft, gently rolling tree line: curved paint compresses the reflection, and a crisp one would look ragged.
  float trees = forReflections * (0.02 + 0.07 * textureLod(noise, vec2(azimuth * 0.3183, 0.9), 3.0).r);
  float blur = 0.004 + 0.035 * forReflections;
  light = mix(light, hillLight * 0.6, smoothstep(-blur, blur, trees - d.y) * hasHills);
  // The ground, which fades into the horizon.
  vec3 land = ground.rgb * (sunColor.rgb * max(toSun.y, 0.0) + zenith.rgb * 0.5);
  vec3 rim = mix(horizon, mix(hillLight, horizon, 0.18), hasHills);
  light = mix(light, mix(rim, land, max(forReflections * hasHills, smoothstep(0.0, 0.2, -d.y))), smoothstep(-0.002, 0.002, -d.y));

  for (int i = 0; i < panelCount; ++i) {
    vec3 axis = panelDirection[i].xyz;
    vec3 right = normalize(cross(abs(axis.y) > 0.99 ? vec3(0, 0, 1) : vec3(0, 1, 0), axis));
    float front = dot(d, axis);
    vec2 outside = abs(vec2(dot(d, right), dot(d, cross(axis, right))) / max(front, 0.001)) - vec2(panelDirection[i].w, panelColor[i].w);
    light += panelColor[i].rgb * (front > 0.0 ? smoothstep(-0.03, 0.03, -max(outside.x, outside.y)) : 0.0);
  }
  fragColor = vec4(sqrt(light * 0.25), 1);
}
)";

/// Blurs one mip level into the next, with 24 samples on a golden-angle spiral.
inline constexpr const char* kSkyPrefilter = R"(
uniform sampler2D sky;
uniform float level;
uniform float spread;
void main() {
  vec3 d = direction();
  vec3 right = normalize(cross(abs(d.y) > 0.9 ? vec3(1, 0, 0) : vec3(0, 1, 0), d));
  vec3 up = cross(d, right);
  vec3 sum = vec3(0);
  for (int i = 0; i < 24; ++i) {
    float angle = float(i) * 2.39996;
    float radius = sqrt((float(i) + 0.5) / 24.0) * spread;
    vec3 c = textureLod(sky, toSphereMap(normalize(d + (right * cos(angle) + up * sin(angle)) * radius)), level).rgb;
    sum += c * c;
  }
  fragColor = vec4(sqrt(sum / 24.0), 1);
}
)";

/// The skybox: a full-screen triangle at the far plane.
inline constexpr const char* kSkyboxVertex = R"(
uniform mat4 clipToWorld;
out vec3 ray;
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 1, 1);
  vec4 farPoint = clipToWorld * gl_Position;
  ray = farPoint.xyz / farPoint.w - eye.xyz;
}
)";
inline constexpr const char* kSkyboxFragment = R"(
uniform samplerCube sky;
in vec3 ray;
out vec4 fragColor;
void main() {
  vec3 c = texture(sky, ray).rgb;
  float disc = smoothstep(0.99985, 0.99994, dot(normalize(ray), toSun.xyz));
  fragColor = vec4(toneMap(c * c * 4.0 + sunColor.rgb * (disc * 8.0)), 1);
}
)";

}  // namespace engine::shaders
