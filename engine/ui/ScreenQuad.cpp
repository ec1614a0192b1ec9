#include "engine/ui/ScreenQuad.hpp"

#include <array>

namespace engine {

namespace {

constexpr const char* kScreenVertex = R"(
layout(location = 0) in vec2 corner;
out vec2 uv;
void main() {
  gl_Position = vec4(corner * 2.0 - 1.0, 0, 1);
  uv = corner;
})";

constexpr const char* kCompositeFragment = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec4 tint;
uniform float grey;
out vec4 color;
void main() {
  color = texture(picture, uv) * tint;
  color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), grey);
})";

constexpr int kIndices = 6;

}  // namespace

Program ScreenQuad::MakeProgram(const char* fragmentShader) {
  return {kScreenVertex, fragmentShader, {{"picture", kUnit}}};
}

ScreenQuad::ScreenQuad() : compositeProgram_(MakeProgram(kCompositeFragment)) {
  const VertexAttribute corner[] = {{0, 2, 0}};
  quad_ = Geometry(corner, sizeof(Vec2));
  quad_.SetVertices(std::array{Vec2{0, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}});
  quad_.SetIndices(std::array<uint16_t, kIndices>{0, 1, 2, 2, 1, 3});
}

void ScreenQuad::Draw(const Texture& picture, const Color& tint, float grey) const {
  picture.Bind(kUnit);
  compositeProgram_.Use();
  compositeProgram_.Set("tint", tint);
  compositeProgram_.Set("grey", grey);
  Draw();
}

void ScreenQuad::Draw() const {
  quad_.Draw(0, kIndices);
}

}  // namespace engine
