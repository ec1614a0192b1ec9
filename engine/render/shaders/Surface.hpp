#pragma once

/// Meshes. Variants are switched on by names defined before the code:
///   GLOSS     mirrors the sky, pixel by pixel; all else is lit by the corner, which is much cheaper
///   COAT      has lacquer over it; with GLOSS only
///   PICTURE   colour comes from a picture too
///   FINISH    roughness and metal come from a picture
///   CUTOUT    has holes
///   CLEAR     lets shine through what lies behind
///   SHADOWED  near enough for shadows
///   SHARP     and for the sharp ones; with SHADOWED only
///   SOFT      whose edges are blurred; with SHARP only
///   LAMPS     reached by lamps
///   RIPPLES   water: the picture tilts it; with GLOSS and PICTURE only
namespace engine::shaders {

inline constexpr const char* kSurfaceVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
uniform vec4 color;   // light, not sRGB
uniform vec4 offset;  // of the picture
uniform vec3 finish;  // metal, smoothness, coat
#ifdef FINISH
uniform sampler2D metallicRoughnessMap;
#endif

#if defined(PICTURE) || defined(FINISH)
out vec2 at;
#endif
#ifdef SHADOWED
out vec4 inShadow;
#endif
#if defined(GLOSS) || defined(LAMPS)
centroid out vec3 n, fromEye;  // or edges sparkle where they are smoothed
#endif
#ifdef CLEAR
out float opaque;
#endif
#ifdef GLOSS
out vec3 base, around;  // its colour; light from all sides
out float hidden;       // by haze
#ifdef FINISH
out vec2 metalAndGloss;
#endif
#else
out vec3 fromSky, fromSun, added;
#ifdef LAMPS
out vec3 base;
#endif
#endif

void main() {
  vec4 local = vec4(position, 1);
  vec3 world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
  vec3 turned = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)));
  vec3 ray = world - eye.xyz;
  vec3 own = color.rgb * tint.rgb;
  float veil = hazeBefore(ray);
#if defined(PICTURE) || defined(FINISH)
  at = uv * offset.xy + offset.zw;
#endif
#ifdef SHADOWED
  inShadow = shadowPlace(world, turned);
#endif
#if defined(GLOSS) || defined(LAMPS)
  n = turned;
  fromEye = ray;
#endif
#ifdef CLEAR
  opaque = color.a * tint.a;
#endif
#ifdef GLOSS
  base = own;
  around = lightFrom(turned) * tint.rgb;
  hidden = veil;
#ifdef FINISH
  vec4 rough = textureLod(metallicRoughnessMap, at, 0.0);
  metalAndGloss = vec2(rough.b, 1.0 - rough.g);
#endif
#else
  ray = normalize(ray);
  float clear = 1.0 - veil;
  fromSun = own * sunLight.rgb * (max(dot(turned, toSun.xyz), 0.0) * clear);
  fromSky = own * lightFrom(turned) * clear;
  // Seen flat, even asphalt mirrors what stands at the horizon.
  float edge = 1.0 - max(-dot(ray, turned), 0.0);
  edge *= edge;
  added = hazeTowards(ray) * (veil + edge * edge * edge * finish.y * 0.5 * clear);
#ifdef LAMPS
  base = own * clear;
#endif
#endif
  gl_Position = viewProjection * vec4(world, 1);
}
)";

inline constexpr const char* kSurfaceFragment = R"(
#if defined(PICTURE) || defined(FINISH)
in vec2 at;
#endif
#ifdef PICTURE
uniform sampler2D picture;
#endif
#ifdef SHADOWED
in vec4 inShadow;
#endif
#if defined(GLOSS) || defined(LAMPS)
centroid in vec3 n, fromEye;
#endif
#ifdef CLEAR
in float opaque;
#endif
uniform vec3 glow;
uniform float cutout, ripples;
#ifdef GLOSS
uniform samplerCube sky;
uniform vec3 finish;
in vec3 base, around;
in float hidden;
#ifdef FINISH
in vec2 metalAndGloss;
#endif
#else
in vec3 fromSky, fromSun, added;
#ifdef LAMPS
in vec3 base;
#endif
#endif
out vec4 result;

#ifdef LAMPS
uniform vec4 lampPlace[4];  // position; 1 / reach²
uniform vec4 lampLight[4];  // colour; how narrow, 0 for all round
uniform vec4 lampAim[4];    // direction; cosine of the edge
vec3 fromLamps(vec3 normal) {
  vec3 light = vec3(0), world = eye.xyz + fromEye;
  for (int i = 0; i < 4; ++i) {
    vec3 to = lampPlace[i].xyz - world;
    float square = dot(to, to), fall = max(1.0 - square * lampPlace[i].w, 0.0);
    to *= inversesqrt(square);
    float cone = clamp((dot(-to, lampAim[i].xyz) - lampAim[i].w) * lampLight[i].w + float(lampLight[i].w == 0.0), 0.0, 1.0);
    light += lampLight[i].rgb * (fall * fall * cone * cone * max(dot(normal, to), 0.0));
  }
  return light;
}
#endif

void main() {
#if defined(PICTURE) && !defined(RIPPLES)
  vec4 seen = texture(picture, at);
  seen.rgb = decode(seen.rgb);
#else
  const vec4 seen = vec4(1);
#endif
#ifdef SHADOWED
  float lit = sunlit(inShadow);
#else
  const float lit = 1.0;
#endif
#ifdef GLOSS
  vec3 normal = normalize(n), ray = normalize(fromEye);
#ifdef RIPPLES
  vec2 slope = texture(picture, at + eye.w * vec2(0.017, 0.006)).rg + texture(picture, at * 0.21 - eye.w * 0.003).gr - 1.0;
  normal = normalize(normal + (vec3(slope.x, 0, slope.y) - ray * 0.3) * ripples);  // of far waves one sees the near sides only
#endif
  normal = normalize(normal - ray * max(dot(normal, ray), 0.0));  // at the rim of a coarse mesh it would look away
  vec3 mirrored = reflect(ray, normal);
  vec3 surface = base * seen.rgb;
#ifdef FINISH
  float metal = metalAndGloss.x, gloss = metalAndGloss.y;
#else
  float metal = finish.x, gloss = finish.y;
#endif
  float edge = 1.0 - max(-dot(ray, normal), 0.0), edge2 = edge * edge, edge4 = edge2 * edge2;
  float sun = max(dot(normal, toSun.xyz), 0.0);
  float off = dot(mirrored, toSun.xyz) - 1.0, narrow = exp2(gloss * gloss * 10.0 + 3.0);
  float glint = exp2(off * narrow) * narrow * 0.08;  // of the sun: a point on a mirror, a glow on rough metal
#ifdef COAT
  float coat = finish.z;
  vec3 mirror = textureLod(sky, mirrored, 1.0).rgb;
  surface *= 1.0 - coat * (edge * 0.55 - 0.06);  // flakes in the paint look towards the viewer
#else
  vec3 mirror = textureLod(sky, mirrored, 1.0 + (1.0 - gloss) * 6.0).rgb;
#endif
  mirror *= mirror * 4.0;
  vec3 lightOn = around + sunLight.rgb * (sun * lit);
#ifdef LAMPS
  lightOn += fromLamps(normal);
#endif
#ifdef COAT
  // Lacquer mirrors sharply, what lies below it softly.
  float lacquer = coat * (0.06 + 0.94 * edge4);
  vec3 own = surface * metal;
  vec3 light = (surface * (1.0 - metal) * lightOn + own * (around + sunLight.rgb * (lit * glint))) * (1.0 - lacquer);
  light += mirror * lacquer + sunLight.rgb * (lit * coat * exp2(off * 6000.0) * 30.0 * (0.04 + edge4));
#else
  vec3 own = mix(vec3(0.04), surface, metal);
  own += (1.0 - own) * (edge4 * edge * gloss);
  vec3 light = surface * (1.0 - metal) * lightOn + own * (mirror + sunLight.rgb * (lit * glint));
  const float lacquer = 0.0;
#endif
  light = mix(light + glow, hazeTowards(ray), hidden);
#ifdef CLEAR
  float alpha = min(opaque * seen.a + lacquer + own.g * 1.5 + exp2(off * 3000.0) * lit, 1.0);
  result = vec4(encode(light) * alpha, alpha);
#else
  result = vec4(encode(light), 1);
#endif
#else
  vec3 lightOn = fromSky + fromSun * lit;
#ifdef LAMPS
  lightOn += base * fromLamps(normalize(n));
#endif
  vec3 light = encode(seen.rgb * lightOn + added + glow);
#ifdef CLEAR
  float alpha = opaque * seen.a;
  result = vec4(light * alpha, alpha);
#else
  result = vec4(light, 1);
#endif
#endif
#ifdef CUTOUT
  if (seen.a < cutout) discard;
#endif
}
)";

/// For the shadow map.
inline constexpr const char* kDepthVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
uniform mat4 toMap;
void main() {
  vec4 local = vec4(position, 1);
  gl_Position = toMap * vec4(dot(row0, local), dot(row1, local), dot(row2, local), 1);
}
)";
inline constexpr const char* kDepthFragment = "void main() {}";

}  // namespace engine::shaders
