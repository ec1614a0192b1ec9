#include "engine/ui/UiRenderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstddef>
#include <utility>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

constexpr const char* kVertex = R"(
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in vec4 box;    // position in the rounded box, its half size
layout(location = 4) in vec2 edge;   // corner radius, border width
layout(location = 5) in vec3 source;
uniform vec2 screen;
out vec3 texel;
out vec4 tint;
out vec4 shape;
flat out vec2 radiusAndStroke;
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
  radiusAndStroke = edge;
  // Light text gets heavier edge coverage than dark text, or it would look thinner. Icons are unchanged.
  weight = kind == 1.0 ? dot(color.rgb, vec3(0.3, 0.6, 0.1)) / max(color.a, 0.01) : -1.0;
})";

/// The bits of the shader's FEATURES.
enum Feature : unsigned { kGlyphs = 1, kSprites = 2, kPictures = 4, kAllTextures = 7 };
constexpr unsigned kSoftwareVariants[] = {0, kGlyphs, kSprites, kPictures};

/// `kind` is a PaintVertex::Source.
constexpr const char* kGeneralFragment = R"(
precision highp sampler2DArray;
in vec3 texel;
in vec4 tint;
in vec4 shape;
flat in vec2 radiusAndStroke;
flat in float kind;
flat in float weight;
flat in float grey;
uniform sampler2DArray glyphs;
uniform sampler2D sprites;
uniform sampler2D picture;
out vec4 color;
void main() {
  color = tint;
  if ((FEATURES & 4) != 0 && kind >= 4.0) {
    vec4 sampled = texture(picture, texel.xy);
    if (kind == 4.0) sampled.rgb *= sampled.a;
    color *= sampled;
  } else if ((FEATURES & 2) != 0 && kind == 2.0) {
    color *= texture(sprites, texel.xy);
  } else if ((FEATURES & 1) != 0 && kind > 0.0) {
    float c = texture(glyphs, texel).r;
    if (weight >= 0.0) c += c * (1.0 - c) * mix(-0.06, 0.33 - 0.22 * c, weight);
    color *= c;
  }
  color.rgb = mix(color.rgb, vec3(dot(color.rgb, vec3(0.3, 0.59, 0.11))), grey);
  if (radiusAndStroke.x >= 0.0) {
    vec2 q = abs(shape.xy) - shape.zw + radiusAndStroke.x;
    float d = length(max(q, 0.0)) + min(max(q.x, q.y), 0.0) - radiusAndStroke.x;
    if (radiusAndStroke.y > 0.0) d = abs(d + radiusAndStroke.y * 0.5) - radiusAndStroke.y * 0.5;
    color *= clamp(0.5 - d, 0.0, 1.0);
  }
})";

constexpr const char* kFlatFragment = R"(
in vec4 tint;
out vec4 color;
void main() {
  vec2 p = mod(floor(gl_FragCoord.xy), 2.0);
  float noise = (2.0 * p.x + 3.0 * p.y - 4.0 * p.x * p.y) / 4.0 - 0.375;  // ordered dithering against banding
  color = tint + vec4(vec3(noise / 255.0), 0);
})";

enum Unit : int { kGlyphUnit = 0, kSpriteUnit, kPictureUnit = ScreenQuad::kUnit };

unsigned FeaturesOf(const PaintVertex& vertex) {
  constexpr unsigned kBySource[] = {0, kGlyphs, kSprites, kGlyphs, kPictures, kPictures};
  return kBySource[vertex.source];
}

/// Indices that are drawn at once.
struct Run {
  size_t end = 0;
  unsigned features = 0;  ///< of the shader variant
  size_t spritePage = 0;
};

/// The run that begins at `first`. All of its sprites are in one page. In software it needs few features; but small
/// triangles share a run whatever they need, since a draw call costs more than their pixels.
Run NextRun(const UiPainter& painter, size_t first, size_t end) {
  constexpr float kDrawCallArea = 2000;  // pixels that cost about as much
  const bool isSoftware = GpuContext::Current()->isSoftware;
  Run run{.end = first};
  float area = 0;
  for (; run.end < end; run.end += 3) {
    const auto vertex = [&](size_t k) -> const PaintVertex& {
      return painter.Vertices()[painter.Indices()[run.end + k]];
    };
    const unsigned own = FeaturesOf(vertex(0));
    const size_t page = vertex(0).page;
    if ((own & run.features & kSprites) && page != run.spritePage) break;
    if (isSoftware) {
      const Vec2 a = vertex(1).position - vertex(0).position;
      const Vec2 b = vertex(2).position - vertex(0).position;
      const float ownArea = std::abs(a.x * b.y - a.y * b.x) / 2;
      const bool slowsRun = (own & ~run.features) && area > kDrawCallArea;
      const bool isSlowed = (run.features & ~own) && ownArea > kDrawCallArea / 2;
      if (slowsRun || isSlowed) break;
      area += ownArea;
    }
    if (own & kSprites) run.spritePage = page;
    run.features |= own;
  }
  if (!isSoftware || std::popcount(run.features) > 1) run.features = kAllTextures;
  return run;
}

}  // namespace

UiRenderer::UiRenderer() : flatProgram_(kVertex, kFlatFragment) {
  using V = PaintVertex;
  const VertexAttribute attributes[] = {
      {0, 2, offsetof(V, position)}, {1, 2, offsetof(V, uv)},     {2, 4, offsetof(V, color), VertexAttribute::kByte},
      {3, 4, offsetof(V, local)},    {4, 2, offsetof(V, radius)}, {5, 3, offsetof(V, source), VertexAttribute::kByte}};
  triangles_ = Geometry(attributes, sizeof(V));
}

/// Glyphs share one texture, as a text may use several pages. Sprites don't: that texture would have to be allocated
/// anew, with all its pages, when a screen needs one more.
void UiRenderer::Upload(Atlas& glyphs, Atlas& sprites) {
  constexpr int side = Atlas::kPageSize;
  const auto write = [](Atlas& atlas, Atlas::Shelf& shelf, Texture& texture, int layer) {
    const int width = shelf.end - std::exchange(shelf.uploadedEnd, shelf.end);
    const int left = shelf.end - width;
    const uint8_t* pixels = atlas.Pages()[shelf.page].pixels.get();
    if (width > 0)
      texture.Write(left, shelf.y, width, shelf.height, pixels + (shelf.y * side + left) * atlas.Channels(), layer, 0,
                    side);
  };
  const int layers = static_cast<int>(glyphs.Pages().size());
  if (layers > 0 && (!glyphs_ || glyphs_.GetOptions().layers != layers)) {  // texture storage is immutable
    Texture::Options options;
    options.format = Texture::Format::Grey;
    options.layers = layers;
    glyphs_ = Texture(side, side, options);
    for (Atlas::Shelf& shelf : glyphs.Shelves()) shelf.uploadedEnd = 0;
  }
  for (Atlas::Shelf& shelf : glyphs.Shelves()) write(glyphs, shelf, glyphs_, static_cast<int>(shelf.page));

  sprites_.resize(sprites.Pages().size());
  for (Texture& texture : sprites_)
    if (!texture) texture = Texture(side, side);
  for (Atlas::Shelf& shelf : sprites.Shelves()) write(sprites, shelf, sprites_[shelf.page], 0);
  for (Atlas::Page& page : sprites.Pages()) page.pixels = nullptr;  // 4 MB each
}

void UiRenderer::Draw(const UiPainter& painter, const RenderTarget& target) {
  target_ = &target;
  groupDepth_ = 0;
  scissorStack_.clear();
  if (programs_.empty()) CompilePrograms();
  WarmUpBlur(frames_++);
  triangles_.SetVertices(painter.Vertices());
  triangles_.SetIndices(painter.Indices());
  const Vec2 size{static_cast<float>(target.Width()), static_cast<float>(target.Height())};
  const auto setScreenSize = [&](const Program& program) {
    program.Use();
    program.Set("screen", size);
  };
  setScreenSize(flatProgram_);
  for (const auto& [features, program] : programs_) setScreenSize(program);
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  FitGroupTargets(painter.Commands());
  target.Bind();
  for (const UiPainter::Command& command : painter.Commands()) {
    if (command.kind == UiPainter::Command::kTriangles) DrawTriangles(painter, command);
    if (command.kind == UiPainter::Command::kBeginGroup) BeginGroup(command);
    if (command.kind == UiPainter::Command::kEndGroup) EndGroup(command);
    if (command.kind == UiPainter::Command::kBlur) Blur(command);
  }
  glDisable(GL_BLEND);
  // A race needs the memory of the effects more.
  const auto uses = [&](auto kind) {
    return std::ranges::any_of(painter.Commands(), [=](const auto& command) { return command.kind == kind; });
  };
  if (!uses(UiPainter::Command::kBeginGroup)) groupTargets_.clear();
  if (uses(UiPainter::Command::kBlur)) return;
  backdropBlur_.Release();
}

void UiRenderer::DrawTriangles(const UiPainter& painter, const UiPainter::Command& command) {
  if (command.first == command.end) return;
  if (command.picture) command.picture->GetTexture().Bind(kPictureUnit);
  if (glyphs_) glyphs_.Bind(kGlyphUnit);
  // Full-screen scrims come first and need no texture; a simpler shader saves a third in software rendering.
  const auto isFlat = [&](size_t i) {
    const PaintVertex& vertex = painter.Vertices()[painter.Indices()[i]];
    return vertex.radius < 0 && vertex.source == PaintVertex::kNone && !vertex.grey;
  };
  size_t flatEnd = command.first;
  while (flatEnd < command.end && isFlat(flatEnd)) ++flatEnd;
  if (flatEnd > command.first) {
    flatProgram_.Use();
    triangles_.Draw(command.first, flatEnd - command.first);
  }
  for (size_t first = flatEnd; first < command.end;) {
    const Run run = NextRun(painter, first, command.end);
    if (run.spritePage < sprites_.size()) sprites_[run.spritePage].Bind(kSpriteUnit);
    programs_.at(run.features).Use();
    triangles_.Draw(first, run.end - first);
    first = run.end;
  }
}

void UiRenderer::CompilePrograms() {
  const auto addProgram = [this](unsigned features) {
    programs_[features] = Program(kVertex, "#define FEATURES " + std::to_string(features) + kGeneralFragment,
                                  {{"glyphs", kGlyphUnit}, {"sprites", kSpriteUnit}, {"picture", kPictureUnit}});
  };
  addProgram(kAllTextures);
  if (GpuContext::Current()->isSoftware) std::ranges::for_each(kSoftwareVariants, addProgram);
}

void UiRenderer::DrawSamples(const RenderTarget& target) {
  constexpr uint8_t kWhite[] = {255, 255, 255, 255};
  constexpr PixelRect kLarge{0, 0, 64, 64};  // for the shader variants of large areas
  constexpr PixelRect kSmall{0, 0, 1, 1};
  const Color white;
  const Brush brush(white);
  Atlas glyphs(1);
  Atlas sprites(4);
  const AtlasRegion& glyph = glyphs.Add({}, 1, 1, kWhite);
  const AtlasRegion& sprite = sprites.Add({}, 1, 1, kWhite);
  const auto picture = std::make_shared<Picture>(2, 2);
  UiPainter painter;
  const auto paint = [&](const PixelRect& area) {
    const RoundBox box{area};
    painter.Fill(RoundBox{area, {1, 1, 1, 1}}, brush);
    painter.Mask(area, glyph, white, true);
    painter.Sprite(area, sprite, box, brush);
    painter.Picture(area, picture, {0, 0, 1, 1}, box, brush);
  };
  painter.Fill(RoundBox{kLarge}, brush);
  paint(kLarge);
  paint(kSmall);
  painter.BeginGroup(0.5f);
  paint(kLarge);
  painter.EndGroup();
  Upload(glyphs, sprites);
  Draw(painter, target);
  frames_ = 0;
}

/// Compiles the shaders of blurs before the first panel has one, piece by piece, so that no frame takes long.
void UiRenderer::WarmUpBlur(size_t frame) {
  constexpr size_t kFirstBlurFrame = kPictureFrame + 1;
  constexpr float kBlurs[] = {1, 100};
  if (frame < kFirstBlurFrame || frame - kFirstBlurFrame >= std::size(kBlurs)) return;
  const UiPainter::Command invisible{.kind = UiPainter::Command::kBeginGroup, .area = {0, 0, 1, 1}, .amount = 0};
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  FitGroupTargets({&invisible, 1});
  BeginGroup(invisible);
  Blur({.area = invisible.area, .amount = kBlurs[frame - kFirstBlurFrame]});
  EndGroup(invisible);
}

void UiRenderer::Scissor(const PixelRect& area) const {
  const PixelCorner corner = CurrentCorner();
  glEnable(GL_SCISSOR_TEST);
  glScissor(static_cast<int>(area.x) - corner.left, target_->Height() - static_cast<int>(area.Top()) - corner.bottom,
            static_cast<int>(area.width), static_cast<int>(area.height));
}

UiRenderer::PixelCorner UiRenderer::CornerOf(const PixelRect& area) const {
  constexpr int kDitherPeriod = 2;
  const int left = std::clamp(static_cast<int>(area.x), 0, target_->Width());
  const int bottom = std::clamp(target_->Height() - static_cast<int>(area.Top()), 0, target_->Height());
  return {left / kDitherPeriod * kDitherPeriod, bottom / kDitherPeriod * kDitherPeriod};
}

UiRenderer::PixelCorner UiRenderer::CurrentCorner() const {
  return groupDepth_ ? groupTargets_[groupDepth_ - 1].corner : PixelCorner{};
}

void UiRenderer::BindCurrent() const {
  (groupDepth_ ? groupTargets_[groupDepth_ - 1].target : *target_).Bind();
  const PixelCorner corner = CurrentCorner();
  glViewport(-corner.left, -corner.bottom, target_->Width(), target_->Height());
}

/// Makes the target of each nesting level as large as the largest group there. New memory costs a software rasterizer
/// more than drawing the group does.
void UiRenderer::FitGroupTargets(std::span<const UiPainter::Command> commands) {
  constexpr int kStep = 128;  // spares most of the reallocations while a panel grows
  const auto roundedUp = [](int size) { return (size + kStep - 1) / kStep * kStep; };
  std::vector<std::pair<int, int>> sizes;
  size_t depth = 0;
  for (const UiPainter::Command& command : commands) {
    if (command.kind == UiPainter::Command::kEndGroup) --depth;
    if (command.kind != UiPainter::Command::kBeginGroup) continue;
    if (++depth > sizes.size()) sizes.emplace_back(1, 1);
    auto& [width, height] = sizes[depth - 1];
    const PixelCorner corner = CornerOf(command.area);
    const int right = std::min(static_cast<int>(command.area.Right()), target_->Width());
    const int top = std::min(target_->Height() - static_cast<int>(command.area.y), target_->Height());
    width = std::max(width, std::min(roundedUp(right - corner.left), target_->Width()));
    height = std::max(height, std::min(roundedUp(top - corner.bottom), target_->Height()));
  }
  groupTargets_.resize(std::max(groupTargets_.size(), sizes.size()));
  for (size_t i = 0; i < sizes.size(); ++i) {
    RenderTarget& target = groupTargets_[i].target;
    const auto [width, height] = sizes[i];
    if (target.Width() < width || target.Height() < height)
      target = RenderTarget(std::max(target.Width(), width), std::max(target.Height(), height));
  }
}

void UiRenderer::BeginGroup(const UiPainter::Command& group) {
  glActiveTexture(GL_TEXTURE0 + kPictureUnit);  // may still hold the texture that is drawn to now
  glBindTexture(GL_TEXTURE_2D, 0);
  groupTargets_[groupDepth_++].corner = CornerOf(group.area);
  BindCurrent();
  scissorStack_.push_back(group.area);
  Scissor(group.area);
  glClearColor(0, 0, 0, 0);
  glClear(GL_COLOR_BUFFER_BIT);
}

void UiRenderer::EndGroup(const UiPainter::Command& group) {
  const auto& [groupTarget, corner] = groupTargets_[--groupDepth_];
  BindCurrent();
  Scissor(group.area);
  const PixelCorner outer = CurrentCorner();
  glViewport(corner.left - outer.left, corner.bottom - outer.bottom, groupTarget.Width(), groupTarget.Height());
  screenQuad_.Draw(groupTarget.ColorTexture(), {group.amount, group.amount, group.amount, group.amount});
  BindCurrent();
  scissorStack_.pop_back();
  if (scissorStack_.empty())
    glDisable(GL_SCISSOR_TEST);
  else
    Scissor(scissorStack_.back());
}

void UiRenderer::Blur(const UiPainter::Command& command) {
  const bool scissored = !scissorStack_.empty();
  glDisable(GL_SCISSOR_TEST);
  glDisable(GL_BLEND);
  const Texture& blurred = backdropBlur_.Run(*target_, command.amount, screenQuad_);
  glEnable(GL_BLEND);
  BindCurrent();
  Scissor(command.area);
  screenQuad_.Draw(blurred, command.color, command.grey);
  if (scissored)
    Scissor(scissorStack_.back());
  else
    glDisable(GL_SCISSOR_TEST);
}

}  // namespace engine
