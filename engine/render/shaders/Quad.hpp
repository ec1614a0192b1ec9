#pragma once

/// Alpha-blended quads: particles, skid marks, sprites and text. The output has premultiplied alpha.
namespace engine::shaders {

inline constexpr const char* kQuadVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 params;  // lit; additive; roundness of the untextured spot
out vec2 texCoord;
out vec4 tint;
out float roundness;
void main() {
  texCoord = uv;
  roundness = params.z;
  float fogFactor = fogAmount(position - eye.xyz);
  vec3 light = srgbToLinear(color.rgb) * mix(vec3(1), ambientLight(vec3(0, 1, 0)) + sunColor.rgb * 0.35, params.x);
  float alpha = color.a * (1.0 - fogFactor);
  tint = vec4(mix(toneMap(light), color.rgb, 1.0 - params.x) * alpha, alpha * (1.0 - params.y));
  gl_Position = eyeToClip * vec4(position - eye.xyz, 1);
}
)";

inline constexpr const char* kQuadFragment = R"(
#ifdef TEXTURED
uniform sampler2D picture;
#endif
in vec2 texCoord;
in vec4 tint;
in float roundness;
out vec4 fragColor;
void main() {
#ifdef TEXTURED
  vec4 texel = texture(picture, texCoord);
  fragColor = tint * vec4(texel.rgb * texel.a, texel.a);
#else
  vec2 squared = texCoord * texCoord;
  float spot = max(1.0 - squared.x - squared.y, 0.0);
  float box = max((1.0 - squared.x) * (1.0 - squared.y), 0.0);
  box *= 2.0 - box;
  fragColor = tint * mix(box * box, spot * spot, roundness);
#endif
}
)";

}  // namespace engine::shaders
