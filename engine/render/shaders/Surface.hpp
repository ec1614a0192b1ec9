#pragma once

/// The uber shader for meshes. Its variants are selected by these defines:
///   GLOSS         per-pixel lighting with sky reflections; otherwise lighting is per vertex, which is much cheaper
///   COAT          clear coat; needs GLOSS
///   BASE_MAP      has a base colour map
///   METALLIC_MAP  has a metallic-roughness map, sampled per vertex
///   CUTOUT        alpha test
///   TRANSPARENT   alpha blending
///   SHADOWED      receives shadows
///   NEAR_CASCADE  samples the near shadow cascade too; needs SHADOWED
///   PCF           soft shadow edges; needs NEAR_CASCADE
///   LIGHTS        point and spot lights; the first LIGHT_COUNT are used
///   RIPPLES       water: the base map is a scrolling normal map; needs GLOSS and BASE_MAP
///   EMISSION_MAP  has an emission map; needs BASE_MAP
namespace engine::shaders {

inline constexpr const char* kSurfaceVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 uv;
layout(location = 3) in vec4 tint;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
uniform vec4 color;   // linear, not sRGB
uniform vec4 uvTransform;  // tiling, offset
uniform vec3 pbr;  // metallic, smoothness, clear coat
#ifdef METALLIC_MAP
uniform sampler2D metallicRoughnessMap;
#endif

#if defined(BASE_MAP) || defined(METALLIC_MAP)
out vec2 texCoord;
#endif
#ifdef SHADOWED
out vec4 shadowCoord;
#endif
#if defined(GLOSS) || defined(LIGHTS)
centroid out vec3 n;  // centroid sampling, or MSAA edges sparkle
centroid out vec3 fromEye;
#endif
#ifdef TRANSPARENT
out float opacity;
#endif
#ifdef GLOSS
out vec3 baseColor;
out vec3 ambient;
out float fogFactor;
#ifdef METALLIC_MAP
out vec2 metallicSmoothness;
#endif
#else
out vec3 ambientTerm;
out vec3 sunTerm;
out vec3 additiveTerm;
#ifdef LIGHTS
out vec3 baseColor;
#endif
#endif

void main() {
  vec4 local = vec4(position, 1);
  vec3 worldPosition = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
  vec3 worldNormal = normalize(vec3(dot(row0.xyz, normal), dot(row1.xyz, normal), dot(row2.xyz, normal)));
  vec3 ray = worldPosition - eye.xyz;
  vec3 vertexColor = color.rgb * tint.rgb;
  float vertexFog = fogAmount(ray);
#if defined(BASE_MAP) || defined(METALLIC_MAP)
  texCoord = uv * uvTransform.xy + uvTransform.zw;
#endif
#ifdef SHADOWED
  shadowCoord = toShadowCoord(worldPosition, worldNormal);
#endif
#if defined(GLOSS) || defined(LIGHTS)
  n = worldNormal;
  fromEye = ray;
#endif
#ifdef TRANSPARENT
  opacity = color.a * tint.a;
#endif
#ifdef GLOSS
  baseColor = vertexColor;
  ambient = ambientLight(worldNormal) * tint.rgb;
  fogFactor = vertexFog;
#ifdef METALLIC_MAP
  vec4 metallicRoughness = textureLod(metallicRoughnessMap, texCoord, 0.0);
  metallicSmoothness = vec2(metallicRoughness.b, 1.0 - metallicRoughness.g);
#endif
#else
  ray = normalize(ray);
  float transmittance = 1.0 - vertexFog;
  sunTerm = vertexColor * sunColor.rgb * (max(dot(worldNormal, toSun.xyz), 0.0) * transmittance);
  ambientTerm = vertexColor * ambientLight(worldNormal) * transmittance;
  // A cheap Fresnel term: at grazing angles even asphalt reflects the horizon.
  float grazing = 1.0 - max(-dot(ray, worldNormal), 0.0);
  grazing *= grazing;
  additiveTerm = fogColor(ray) * (vertexFog + grazing * grazing * grazing * pbr.y * 0.5 * transmittance);
#ifdef LIGHTS
  baseColor = vertexColor * transmittance;
#endif
#endif
  gl_Position = eyeToClip * vec4(worldPosition - eye.xyz, 1);
}
)";

inline constexpr const char* kSurfaceFragment = R"(
#if defined(BASE_MAP) || defined(METALLIC_MAP)
in vec2 texCoord;
#endif
#ifdef BASE_MAP
uniform sampler2D baseColorMap;
#endif
#ifdef SHADOWED
in vec4 shadowCoord;
#endif
#if defined(GLOSS) || defined(LIGHTS)
centroid in vec3 n;
centroid in vec3 fromEye;
#endif
#ifdef TRANSPARENT
in float opacity;
#endif
uniform vec3 emissionColor;
#ifdef EMISSION_MAP
uniform sampler2D emissionMap;
#endif
uniform float cutout;
uniform float ripples;
#ifdef GLOSS
uniform sampler2D sky;
uniform vec3 pbr;
in vec3 baseColor;
in vec3 ambient;
in float fogFactor;
#ifdef METALLIC_MAP
in vec2 metallicSmoothness;
#endif
#else
in vec3 ambientTerm;
in vec3 sunTerm;
in vec3 additiveTerm;
#ifdef LIGHTS
in vec3 baseColor;
#endif
#endif
out vec4 fragColor;

#ifdef LIGHTS
uniform vec4 lightPosition[4];  // position; 1 / range²
uniform vec4 lightColor[4];  // colour; cone falloff scale, 0 for a point light
uniform vec4 lightDirection[4];    // direction; cosine of the cone's half angle
vec3 localLights(vec3 normal) {
  vec3 light = vec3(0);
  vec3 worldPosition = eye.xyz + fromEye;
  for (int i = 0; i < LIGHT_COUNT; ++i) {
    vec3 toLight = lightPosition[i].xyz - worldPosition;
    float distance2 = dot(toLight, toLight);
    float falloff = max(1.0 - distance2 * lightPosition[i].w, 0.0);
    toLight *= inversesqrt(distance2);
    float cone = clamp((dot(-toLight, lightDirection[i].xyz) - lightDirection[i].w) * lightColor[i].w + float(lightColor[i].w == 0.0), 0.0, 1.0);
    light += lightColor[i].rgb * (falloff * falloff * cone * cone * max(dot(normal, toLight), 0.0));
  }
  return light;
}
#endif

void main() {
  vec3 emission = emissionColor;
#ifdef EMISSION_MAP
  emission *= srgbToLinear(texture(emissionMap, texCoord).rgb);
#endif
#if defined(BASE_MAP) && !defined(RIPPLES)
  vec4 texel = texture(baseColorMap, texCoord);
  texel.rgb = srgbToLinear(texel.rgb);
#else
  const vec4 texel = vec4(1);
#endif
#ifdef SHADOWED
  float lit = sunVisibility(shadowCoord);
#else
  const float lit = 1.0;
#endif
#ifdef GLOSS
  vec3 normal = normalize(n);
  vec3 ray = normalize(fromEye);
#ifdef RIPPLES
  vec2 slope = texture(baseColorMap, texCoord + eye.w * vec2(0.017, 0.006)).rg + texture(baseColorMap, texCoord * 0.21 - eye.w * 0.003).gr - 1.0;
  normal = normalize(normal + (vec3(slope.x, 0, slope.y) - ray * 0.3) * ripples);  // distant waves show only their near slopes
#endif
  normal = normalize(normal - ray * max(dot(normal, ray), 0.0));  // keep it facing the viewer at silhouettes
  vec3 reflected = reflect(ray, normal);
  vec3 albedo = baseColor * texel.rgb;
#ifdef METALLIC_MAP
  float metallic = metallicSmoothness.x;
  float smoothness = metallicSmoothness.y;
#else
  float metallic = pbr.x;
  float smoothness = pbr.y;
#endif
  float grazing = 1.0 - max(-dot(ray, normal), 0.0);
  float grazing2 = grazing * grazing;
  float grazing4 = grazing2 * grazing2;
  float sunDot = max(dot(normal, toSun.xyz), 0.0);
  float lobe = dot(reflected, toSun.xyz) - 1.0;
  float sharpness = exp2(smoothness * smoothness * 10.0 + 3.0);
  float highlight = exp2(lobe * sharpness) * sharpness * 0.08;  // the sun's highlight, a spherical Gaussian
#ifdef COAT
  float coat = pbr.z;
  vec3 reflection = textureLod(sky, toSphereMap(reflected), 0.0).rgb;
  albedo *= 1.0 - coat * (grazing * 0.55 - 0.06);  // metallic flakes darken at grazing angles
#else
  vec3 reflection = textureLod(sky, toSphereMap(reflected), (1.0 - smoothness) * 6.0).rgb;
#endif
  reflection *= reflection * 4.0;
  vec3 diffuse = ambient + sunColor.rgb * (sunDot * lit);
#ifdef LIGHTS
  diffuse += localLights(normal);
#endif
#ifdef COAT
  // A sharp, Fresnel-weighted clear coat over a rougher base layer.
  float coatFresnel = coat * (0.06 + 0.94 * grazing4);
  vec3 specularColor = albedo * metallic;
  vec3 light = (albedo * (1.0 - metallic) * diffuse + specularColor * (ambient + sunColor.rgb * (lit * highlight))) * (1.0 - coatFresnel);
  light += reflection * coatFresnel + sunColor.rgb * (lit * coat * exp2(lobe * 6000.0) * 30.0 * (0.04 + grazing4));
#else
  vec3 specularColor = mix(vec3(0.04), albedo, metallic);
  specularColor += (1.0 - specularColor) * (grazing4 * grazing * smoothness);
  vec3 light = albedo * (1.0 - metallic) * diffuse + specularColor * (reflection + sunColor.rgb * (lit * highlight));
  const float coatFresnel = 0.0;
#endif
  light = mix(light + emission, fogColor(ray), fogFactor);
#ifdef TRANSPARENT
  float alpha = min(opacity * texel.a + coatFresnel + specularColor.g * 1.5 + exp2(lobe * 3000.0) * lit, 1.0);
  fragColor = vec4(toneMap(light) * alpha, alpha);
#else
  fragColor = vec4(toneMap(light), 1);
#endif
#else
  vec3 diffuse = ambientTerm + sunTerm * lit;
#ifdef LIGHTS
  diffuse += baseColor * localLights(normalize(n));
#endif
  vec3 light = toneMap(texel.rgb * diffuse + additiveTerm + emission);
#ifdef TRANSPARENT
  float alpha = opacity * texel.a;
  fragColor = vec4(light * alpha, alpha);
#else
  fragColor = vec4(light, 1);
#endif
#endif
#ifdef CUTOUT
  if (texel.a < cutout) discard;
#endif
}
)";

/// Depth only, for the shadow pass.
inline constexpr const char* kDepthVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
uniform mat4 lightViewProjection;
void main() {
  vec4 local = vec4(position, 1);
  gl_Position = lightViewProjection * vec4(dot(row0, local), dot(row1, local), dot(row2, local), 1);
}
)";
inline constexpr const char* kDepthFragment = "void main() {}";

}  // namespace engine::shaders
