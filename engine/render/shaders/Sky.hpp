#pragma once

/// The sky is painted once, into a cube around the scene, whenever it changes. Cameras show that, and smooth surfaces
/// mirror it: rougher ones its smaller versions. It holds the root of a quarter of the light.
namespace engine::shaders {

inline constexpr const char* kFullScreen = R"(
out vec2 across;
void main() {
  across = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
  gl_Position = vec4(across, 1, 1);
}
)";

/// The direction behind a pixel of one face.
inline constexpr const char* kFace = R"(
uniform int face;
in vec2 across;
out vec4 result;
vec3 direction() {
  vec2 c = across;
  return normalize(face == 0 ? vec3(1, -c.y, -c.x) : face == 1 ? vec3(-1, -c.y, c.x) : face == 2 ? vec3(c.x, 1, c.y)
                 : face == 3 ? vec3(c.x, -1, -c.y) : face == 4 ? vec3(c.x, -c.y, 1) : vec3(-c.x, -c.y, -1));
}
)";

inline constexpr const char* kSkyPaint = R"(
uniform sampler2D noise;  // four layers of soft noise
uniform vec4 zenith, ground, clouds, hills;  // clouds: how much, how thick, height of the hills
uniform vec4 boxAt[8], boxLight[8];          // lamps of a hall: direction, half width; colour, half height
uniform int boxes;
uniform float surroundings;  // 1: with what stands near the cars; for mirrors, not for the view

float billows(vec2 at) {
  vec4 a = texture(noise, at), b = texture(noise, at * 3.7 + 0.37);
  return a.r * 0.5 + a.g * 0.25 + b.r * 0.16 + b.g * 0.09;
}

float ridge(float around, float height, float seed) {
  vec4 a = texture(noise, vec2(around * 0.318, seed)), b = texture(noise, vec2(around * 1.59, seed + 0.3));
  return height * (a.r * 0.8 + b.r * 0.25 + b.g * 0.08 - 0.28);
}

void main() {
  vec3 d = direction();
  float up = max(d.y, 0.0), toward = max(dot(d, toSun.xyz), 0.0);
  float t2 = toward * toward, t4 = t2 * t2, t8 = t4 * t4;
  vec3 far = haze.rgb + hazeToSun.rgb * t4;
  vec3 light = mix(far, zenith.rgb, 1.0 - exp2(-up * 5.5));
  light += sunLight.rgb * (t8 * t8 * t8 * t8 * 0.10 + pow(toward, 400.0) * 0.35);

  // Clouds: a flat layer, lit from the sun's side.
  vec2 at = d.xz / (up + 0.16) * 0.11;
  float cover = billows(at);
  float thick = smoothstep(0.62 - clouds.x * 0.40, 0.80 - clouds.x * 0.30, cover) * smoothstep(0.015, 0.16, up);
  float shade = billows(at + toSun.xz * 0.02) - cover;
  vec3 white = sunLight.rgb * (0.50 - shade * 2.4 - 0.14 * smoothstep(0.6, 0.8, cover) + t8 * 0.3) + zenith.rgb * 0.55 + far * 0.25;
  light = mix(light, mix(white, far, 0.45 * exp2(-up * 9.0)), thick * clouds.y);

  // Hills: the farther range paler. The nearest is a forest.
  float around = atan(d.x, d.z);
  float country = float(clouds.z > 0.0);
  vec3 hillLight = hills.rgb * (sunLight.rgb * 0.35 + zenith.rgb * 0.6);
  for (int i = 0; i < 3; ++i) {
    float near = float(i) * 0.5, rough = near * near * 0.012;
    float top = ridge(around + near, clouds.z * (1.0 - 0.4 * near), 0.13 + near)
              + rough * (texture(noise, vec2(around * 9.55, 0.4)).g + texture(noise, vec2(around * 38.2, 0.7)).g);
    light = mix(light, mix(hillLight, far, 0.80 - 0.62 * near), smoothstep(top + 0.002, top - 0.002, d.y) * country);
  }
  vec4 bark = texture(noise, vec2(around * 2.23, 0.9)), twigs = texture(noise, vec2(around * 12.7, d.y * 2.0));
  float trees = surroundings * (0.03 + 0.26 * max(bark.g + twigs.g * 0.35 - 0.62, 0.0));
  light = mix(light, hillLight * (0.35 + 0.5 * twigs.g), smoothstep(trees + 0.004, trees - 0.004, d.y) * country);
  // The land below, as lit ground that fades into the distance.
  vec3 land = ground.rgb * (sunLight.rgb * max(toSun.y, 0.0) + zenith.rgb * 0.5);
  vec3 rim = mix(far, mix(hillLight, far, 0.18), country);
  light = mix(light, mix(rim, land, max(surroundings * country, smoothstep(0.0, 0.2, -d.y))), smoothstep(0.002, -0.002, d.y));

  for (int i = 0; i < boxes; ++i) {
    vec3 aim = boxAt[i].xyz, right = normalize(cross(abs(aim.y) > 0.99 ? vec3(0, 0, 1) : vec3(0, 1, 0), aim));
    float front = dot(d, aim);
    vec2 off = abs(vec2(dot(d, right), dot(d, cross(aim, right))) / max(front, 0.001)) - vec2(boxAt[i].w, boxLight[i].w);
    light += boxLight[i].rgb * (front > 0.0 ? smoothstep(0.03, -0.03, max(off.x, off.y)) : 0.0);
  }
  result = vec4(sqrt(light * 0.25), 1);
}
)";

/// One smaller, softer version from the one before.
inline constexpr const char* kSkySoften = R"(
uniform samplerCube sky;
uniform float level, spread;
void main() {
  vec3 d = direction(), right = normalize(cross(abs(d.y) > 0.9 ? vec3(1, 0, 0) : vec3(0, 1, 0), d)), up = cross(d, right);
  vec3 sum = vec3(0);
  for (int i = 0; i < 24; ++i) {
    float turn = float(i) * 2.39996, far = sqrt((float(i) + 0.5) / 24.0) * spread;
    vec3 c = textureLod(sky, d + (right * cos(turn) + up * sin(turn)) * far, level).rgb;
    sum += c * c;
  }
  result = vec4(sqrt(sum / 24.0), 1);
}
)";

/// What a camera sees behind everything.
inline constexpr const char* kSkyShowVertex = R"(
uniform mat4 toWorld;
out vec3 ray;
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 1, 1);
  vec4 far = toWorld * gl_Position;
  ray = far.xyz / far.w - eye.xyz;
}
)";
inline constexpr const char* kSkyShowFragment = R"(
uniform samplerCube sky;
in vec3 ray;
out vec4 result;
void main() {
  vec3 c = textureLod(sky, ray, 0.0).rgb;
  float disc = smoothstep(0.99985, 0.99994, dot(normalize(ray), toSun.xyz));
  result = vec4(encode(c * c * 4.0 + sunLight.rgb * (disc * 8.0)), 1);
}
)";

}  // namespace engine::shaders
