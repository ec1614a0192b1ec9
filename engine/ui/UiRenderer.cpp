#include "engine/ui/UiRenderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>

namespace engine {

namespace {

constexpr const char* kVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 box;    // place in the round box, half its size
layout(location = 4) in vec2 edge;   // corner radius, border width
layout(location = 5) in vec3 source;
uniform vec2 screen;
out vec3 texel;
out vec4 tint;
out vec4 shape;
flat out vec2 rim;
flat out float kind;
flat out float weight;
flat out float grey;
void main() {
  grey = source.z;
  gl_Position = vec4(position / screen * vec2(2, -2) + vec2(-1, 1), 0, 1);
  kind = floor(source.x * 255.0 + 0.5);
  texel = vec3(uv, floor(source.y * 255.0 + 0.5));
  tint = color;
  shape = box;
  rim = edge;
  // Light letters get fuller edges than dark ones, or they would look thinner. Icons stay as they are.
  weight = kind == 1.0 ? dot(color.rgb, vec3(0.3, 0.6, 0.1)) / max(color.a, 0.01) : -1.0;
})";

constexpr const char* kShaped = R"(
precision highp sampler2DArray;
in vec3 texel;
in vec4 tint;
in vec4 shape;
flat in vec2 rim;
flat in float kind;
flat in float weight;
flat in float grey;
uniform sampler2DArray letters, sprites;
uniform sampler2D picture;
out vec4 color;
void main() {
  color = tint;
  if (kind >= 4.0) {
    vec4 own = texture(picture, texel.xy);
    if (kind == 4.0) own.rgb *= own.a;
    color *= own;
  } else if (kind == 2.0) {
    color *= texture(sprites, texel);
  } else if (kind > 0.0) {
    float c = texture(letters, texel).r;
    if (weight >= 0.0) c += c * (1.0 - c) * mix(-0.06, 0.33 - 0.22 * c, weight);
    color *= c;
  }
  color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), grey);
  if (rim.x >= 0.0) {
    vec2 q = abs(shape.xy) - shape.zw + rim.x;
    float d = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - rim.x;
    if (rim.y > 0.0) d = abs(d + rim.y * 0.5) - rim.y * 0.5;
    color *= clamp(0.5 - d, 0.0, 1.0);
  }
})";

constexpr const char* kFlat = R"(
in vec4 tint;
out vec4 color;
void main() {
  vec2 p = mod(floor(gl_FragCoord.xy), 2.0);
  float noise = (2.0 * p.x + 3.0 * p.y - 4.0 * p.x * p.y) / 4.0 - 0.375;  // hides the steps of dark gradients
  color = tint + vec4(vec3(noise / 255.0), 0);
})";

constexpr const char* kScreenVertex = R"(
layout(location = 0) in vec2 corner;
out vec2 uv;
void main() {
  gl_Position = vec4(corner * 2.0 - 1.0, 0, 1);
  uv = corner;
})";

constexpr const char* kGroup = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec4 tint;
uniform float grey;
out vec4 color;
void main() {
  color = texture(picture, uv) * tint;
  color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), grey);
})";

constexpr const char* kBlur = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec2 way;      // from one pixel to the next
uniform float spread;  // standard deviation in pixels
out vec4 color;
void main() {
  vec4 sum = texture(picture, uv);
  float weights = 1.0;
  for (float i = 1.0; i < 9.5; ++i) {
    float weight = exp(-0.5 * i * i / (spread * spread));
    sum += weight * (texture(picture, uv + way * i) + texture(picture, uv - way * i));
    weights += 2.0 * weight;
  }
  color = sum / weights;
})";

enum Unit : int { kLetterUnit = 0, kSpriteUnit, kPictureUnit };

}  // namespace

UiRenderer::UiRenderer()
    : shaped_(kVertex, kShaped, {{"letters", kLetterUnit}, {"sprites", kSpriteUnit}, {"picture", kPictureUnit}}),
      flat_(kVertex, kFlat),
      group_(kScreenVertex, kGroup, {{"picture", kPictureUnit}}),
      blur_(kScreenVertex, kBlur, {{"picture", kPictureUnit}}) {
  using V = PaintVertex;
  const VertexField fields[] = {
      {0, 2, offsetof(V, position)}, {1, 2, offsetof(V, uv)},     {2, 4, offsetof(V, color), VertexField::kByte},
      {3, 4, offsetof(V, local)},    {4, 2, offsetof(V, radius)}, {5, 3, offsetof(V, source), VertexField::kByte}};
  triangles_ = Geometry(fields, sizeof(V));
  const VertexField corner[] = {{0, 2, 0}};
  screen_ = Geometry(corner, sizeof(Vec2));
  screen_.SetVertices(std::array{Vec2{0, 0}, Vec2{1, 0}, Vec2{0, 1}, Vec2{1, 1}});
  screen_.SetTriangles(std::array<uint16_t, 6>{0, 1, 2, 2, 1, 3});
}

void UiRenderer::Upload(Texture& texture, Atlas& atlas) {
  std::vector<Atlas::Page>& pages = atlas.Pages();
  if (pages.empty()) return;
  constexpr int side = Atlas::kSide;
  if (!texture || texture.GetOptions().layers != static_cast<int>(pages.size())) {  // it can't grow: make it anew
    Texture::Options options;
    options.format = atlas.Channels() == 1 ? Texture::Format::Grey : Texture::Format::Rgba;
    options.layers = static_cast<int>(pages.size());
    texture = Texture(side, side, options);
    for (Atlas::Page& page : pages) page.changedTop = 0, page.changedBottom = side;
  }
  for (size_t i = 0; i < pages.size(); ++i) {
    Atlas::Page& page = pages[i];
    if (page.changedTop >= page.changedBottom) continue;
    texture.Write(0, page.changedTop, side, page.changedBottom - page.changedTop,
                  &page.pixels[static_cast<size_t>(page.changedTop * side * atlas.Channels())], static_cast<int>(i));
    page.changedTop = side;
    page.changedBottom = 0;
  }
}

void UiRenderer::Draw(const UiPainter& painter, Atlas& letters, Atlas& sprites, const Target& target) {
  target_ = &target;
  open_ = 0;
  areas_.clear();
  Upload(letters_, letters);
  Upload(sprites_, sprites);
  triangles_.SetVertices(painter.Vertices());
  triangles_.SetTriangles(painter.Corners());
  const Vec2 size{static_cast<float>(target.Width()), static_cast<float>(target.Height())};
  for (const Program* program : {&shaped_, &flat_}) {
    program->Use();
    program->Set("screen", size);
  }
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  target.Bind();
  for (const UiPainter::Command& command : painter.Commands()) {
    if (command.kind == UiPainter::Command::kTriangles) DrawTriangles(painter, command);
    if (command.kind == UiPainter::Command::kBeginGroup) BeginGroup(command);
    if (command.kind == UiPainter::Command::kEndGroup) EndGroup(command);
    if (command.kind == UiPainter::Command::kBlur) Blur(command);
  }
  glDisable(GL_BLEND);
}

void UiRenderer::DrawTriangles(const UiPainter& painter, const UiPainter::Command& command) {
  if (command.first == command.end) return;
  if (command.picture) command.picture->GetTexture().Bind(kPictureUnit);
  if (letters_) letters_.Bind(kLetterUnit);
  if (sprites_) sprites_.Bind(kSpriteUnit);
  // Scrims come first, cover the screen and need no texture: in software a shader of their own saves a third.
  const auto isFlat = [&](size_t i) {
    const PaintVertex& vertex = painter.Vertices()[painter.Corners()[i]];
    return vertex.radius < 0 && vertex.source == PaintVertex::kNone && !vertex.grey;
  };
  size_t shaped = command.first;
  while (shaped < command.end && isFlat(shaped)) ++shaped;
  if (shaped > command.first) {
    flat_.Use();
    triangles_.Draw(command.first, shaped - command.first);
  }
  if (command.end > shaped) {
    shaped_.Use();
    triangles_.Draw(shaped, command.end - shaped);
  }
}

void UiRenderer::Scissor(const PixelRect& area) const {
  glEnable(GL_SCISSOR_TEST);
  glScissor(static_cast<int>(area.x), target_->Height() - static_cast<int>(area.Top()), static_cast<int>(area.width),
            static_cast<int>(area.height));
}

void UiRenderer::BeginGroup(const UiPainter::Command& group) {
  if (open_ == aside_.size()) aside_.emplace_back();
  Target& aside = aside_[open_++];
  if (!aside || aside.Width() != target_->Width() || aside.Height() != target_->Height())
    aside = Target(target_->Width(), target_->Height());
  aside.Bind();
  areas_.push_back(group.area);
  Scissor(group.area);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
}

void UiRenderer::EndGroup(const UiPainter::Command& group) {
  const Target& aside = aside_[--open_];
  Current().Bind();
  aside.Picture().Bind(kPictureUnit);
  group_.Use();
  group_.Set("tint", Color{group.amount, group.amount, group.amount, group.amount});
  group_.Set("grey", 0.0f);
  screen_.Draw(0, 6);
  areas_.pop_back();
  if (areas_.empty())
    glDisable(GL_SCISSOR_TEST);
  else
    Scissor(areas_.back());
}

void UiRenderer::Blur(const UiPainter::Command& command) {
  const bool scissored = !areas_.empty();
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  // Small copies carry wide blurs: each half as long as the one before.
  size_t level = 0;
  float spread = std::max(command.amount, 0.1f);
  while (spread > 3 && level < 3) spread /= 2, ++level;
  const Target* source = target_;
  std::vector<Target>& chain = small_;
  chain.resize(std::max(chain.size(), size_t{10}));
  int width = target_->Width(), height = target_->Height();
  const auto sized = [&](size_t i) -> const Target& {
    if (!chain[i] || chain[i].Width() != width || chain[i].Height() != height) chain[i] = Target(width, height);
    return chain[i];
  };
  for (size_t i = 0; i <= level; ++i) {
    if (i) width = (width + 1) / 2, height = (height + 1) / 2;
    source->CopyTo(sized(i * 2));
    source = &chain[i * 2];
  }
  const Target& other = sized(level * 2 + 1);
  blur_.Use();
  blur_.Set("spread", spread);
  for (const auto& [from, to, way] : {std::tuple{source, &other, Vec2{1 / static_cast<float>(width), 0}},
                                      std::tuple{&other, source, Vec2{0, 1 / static_cast<float>(height)}}}) {
    to->Bind();
    from->Picture().Bind(kPictureUnit);
    blur_.Set("way", way);
    screen_.Draw(0, 6);
  }
  glEnable(GL_BLEND);
  Current().Bind();
  Scissor(command.area);
  source->Picture().Bind(kPictureUnit);
  group_.Use();
  group_.Set("tint", command.color);
  group_.Set("grey", command.grey);
  screen_.Draw(0, 6);
  if (scissored)
    Scissor(areas_.back());
  else
    glDisable(GL_SCISSOR_TEST);
}

}  // namespace engine
