#pragma once

/// Smoke, sparks, tracks of tyres, letters: flat things with soft edges that are blended over the scene.
namespace engine::shaders {

inline constexpr const char* kSoftVertex = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 kind;  // lit by the scene; adds light; roundness of a spot without picture
out vec2 at;
out vec4 tint;
out float round2;
void main() {
  at = uv;
  round2 = kind.z;
  float hidden = hazeBefore(position - eye.xyz);
  vec3 light = decode(color.rgb) * mix(vec3(1), lightFrom(vec3(0, 1, 0)) + sunLight.rgb * 0.35, kind.x);
  float alpha = color.a * (1.0 - hidden);
  tint = vec4(mix(encode(light), color.rgb, 1.0 - kind.x) * alpha, alpha * (1.0 - kind.y));
  gl_Position = viewProjection * vec4(position, 1);
}
)";

inline constexpr const char* kSoftFragment = R"(
#ifdef PICTURE
uniform sampler2D picture;
#endif
in vec2 at;
in vec4 tint;
in float round2;
out vec4 result;
void main() {
#ifdef PICTURE
  vec4 seen = texture(picture, at);
  result = tint * vec4(seen.rgb * seen.a, seen.a);
#else
  vec2 off = at * at;
  float spot = max(1.0 - off.x - off.y, 0.0), box = max((1.0 - off.x) * (1.0 - off.y), 0.0);
  box *= 2.0 - box;
  result = tint * mix(box * box, spot * spot, round2);
#endif
}
)";

}  // namespace engine::shaders
