#include "engine/ui/BackdropBlur.hpp"

#include <cmath>
#include <tuple>

#include "engine/render/Picture.hpp"
#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

/// One pass of a separable Gaussian blur. Each fetch covers two texels, by bilinear filtering.
constexpr const char* kBlurFragment = R"(
in vec2 uv;
uniform sampler2D picture;
uniform vec2 texelStep;  // one texel along the blur direction
uniform int tapCount;
uniform vec4 taps[5];    // offset in texels, and weight relative to the centre's
out vec4 color;
void main() {
  vec4 sum = texture(picture, uv);
  float weights = 1.0;
  for (int i = 0; i < tapCount; ++i) {
    vec2 offset = texelStep * taps[i].x;
    sum += taps[i].y * (textureLod(picture, uv + offset, 0.0) + textureLod(picture, uv - offset, 0.0));
    weights += 2.0 * taps[i].y;
  }
  color = sum / weights;
})";

/// Replaces the picture by one of half the size, at the start of `pixels`.
void HalveInPlace(std::vector<Pixel>& pixels, int width, int height) {
  auto out = pixels.begin();
  for (int y = 0; y < height; y += 2)
    for (int x = 0; x < width; x += 2) {
      const Pixel* low = &pixels[static_cast<size_t>(y * width + x)];
      const Pixel* high = low + (y + 1 < height ? width : 0);
      const int next = x + 1 < width ? 1 : 0;
      const auto average = [&](auto channel) {
        constexpr int kHalf = 2;  // for rounding
        return static_cast<uint8_t>(
            (low->*channel + low[next].*channel + high->*channel + high[next].*channel + kHalf) / 4);
      };
      *out++ = {average(&Pixel::r), average(&Pixel::g), average(&Pixel::b), average(&Pixel::a)};
    }
}

/// The `taps` of kBlurFragment, out to three standard deviations.
std::vector<Color> GaussianTaps(float sigma) {
  constexpr size_t kMaxTaps = 5;
  const auto weightAt = [sigma](float texel) { return std::exp(-0.5f * texel * texel / (sigma * sigma)); };
  std::vector<Color> taps;
  for (float texel = 1; texel <= 3 * sigma && taps.size() < kMaxTaps; texel += 2) {
    const float weight = weightAt(texel) + weightAt(texel + 1);
    taps.push_back({texel + weightAt(texel + 1) / weight, weight, 0, 0});
  }
  return taps;
}

}  // namespace

BackdropBlur::BackdropBlur() : program_(ScreenQuad::MakeProgram(kBlurFragment)) {}

/// A software rasterizer compiles its shaders for blits anew at each launch, which takes 50 ms. It keeps ours on disk.
void BackdropBlur::CopyHalf(const RenderTarget& from, const RenderTarget& to, const ScreenQuad& quad) {
  if (!GpuContext::Current()->isSoftware) return from.CopyTo(to);
  if (!from.ColorTexture()) ReadWindow(from);
  const Texture& source = from.ColorTexture() ? from.ColorTexture() : windowCopy_;
  to.Bind();
  quad.Draw(source, Color{});
}

/// Halves the picture in bands, so that the whole never takes memory.
void BackdropBlur::ReadWindow(const RenderTarget& window) {
  constexpr int kBandRows = 64;  // even
  const int width = (window.Width() + 1) / 2;
  const int height = (window.Height() + 1) / 2;
  if (windowCopy_.Width() != width || windowCopy_.Height() != height) windowCopy_ = Texture(width, height);
  std::vector<Pixel> band(static_cast<size_t>(window.Width()) * kBandRows);
  for (int first = 0; first < window.Height(); first += kBandRows) {
    const int rows = std::min(kBandRows, window.Height() - first);
    window.ReadRows(first, rows, band.data());
    HalveInPlace(band, window.Width(), rows);
    windowCopy_.Write(0, first / 2, width, (rows + 1) / 2, band.data());
  }
}

const RenderTarget& BackdropBlur::Sized(size_t index, int width, int height) {
  RenderTarget& target = targets_[index];
  if (!target || target.Width() != width || target.Height() != height) target = RenderTarget(width, height);
  return target;
}

const Texture& BackdropBlur::Run(const RenderTarget& screen, float diameter, const ScreenQuad& quad) {
  size_t level = 1;
  float sigma = diameter / 2;
  constexpr float kMaxSigma = 3;  // what the shader's taps cover
  constexpr size_t kMaxLevel = 3;
  while (sigma > kMaxSigma && level < kMaxLevel) {
    sigma /= 2;
    ++level;
  }
  targets_.resize(std::max(targets_.size(), 2 * (kMaxLevel + 1)));
  const RenderTarget* source = &screen;
  int width = screen.Width();
  int height = screen.Height();
  for (size_t i = 1; i <= level; ++i) {
    width = (width + 1) / 2;
    height = (height + 1) / 2;
    const RenderTarget& half = Sized(i * 2, width, height);
    CopyHalf(*source, half, quad);
    source = &half;
  }
  const RenderTarget& other = Sized(level * 2 + 1, width, height);
  program_.Use();
  const std::vector<Color> taps = GaussianTaps(sigma);
  program_.Set("tapCount", static_cast<int>(taps.size()));
  program_.Set("taps", std::span<const Color>(taps));
  for (const auto& [from, to, texelStep] : {std::tuple{source, &other, Vec2{1 / static_cast<float>(width), 0}},
                                            std::tuple{&other, source, Vec2{0, 1 / static_cast<float>(height)}}}) {
    to->Bind();
    from->ColorTexture().Bind(ScreenQuad::kUnit);
    program_.Set("texelStep", texelStep);
    quad.Draw();
  }
  return source->ColorTexture();
}

void BackdropBlur::Release() {
  targets_.clear();
  windowCopy_ = {};
}

}  // namespace engine
