/*
 * Draws a procedural sky into a cubemap and a sphere map on the GPU, then reads a small, blurred
 * level of the sphere map back and reduces it to nine ambient light coefficients on the CPU. Bake
 * sets up the framebuffer, the texture units and the sky program that the later steps rely on. The
 * reflections must come before the irradiance, which reads one of their mipmaps. Textures and
 * noise are made once and reused by later bakes, while the programs live for one bake.
 */
#include "engine/render/SkyMap.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <string>

#include "engine/core/Random.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Sky.hpp"

namespace engine {

namespace {

constexpr int kFaceSize = 512;
constexpr int kSphereSize = 768;
// Levels 0 to 6 are drawn, from 768 down to 12 texels a side. ProjectIrradiance needs
// kReadbackLevel to be one of them.
constexpr int kSphereLevels = 7;
constexpr int kSphereFace = 6;  ///< stands for the sphere map where the shaders take a cubemap face
constexpr int kNoiseSize = 256;
constexpr size_t kMaxPanels = 8;
constexpr float kBlurRadius = 0.024f;  ///< radians at level 0; doubles with each level
constexpr float kCloudOpacity = 0.95f;
constexpr int kReadbackLevel = 4;  ///< 48 x 48 texels

/// Tileable fractal value noise: a coarse layer in red and a fine one in green.
std::vector<Pixel> MakeNoise(int size) {
  Random random(11);
  const auto layer = [&](int cells) {
    std::vector<float> sum(static_cast<size_t>(size * size));
    float amplitude = 0.5f;
    // Cells double while amplitudes halve: the coarse layer runs from 4 to 64 cells a side, the
    // fine one from 16 to 256, which is one cell per texel at kNoiseSize. The amplitudes add up to
    // 0.96875, so with grid values up to 1 the sum times 255 stays at 247 and fits a byte.
    for (int octave = 0; octave < 5; ++octave, cells *= 2, amplitude /= 2) {
      std::vector<float> grid(static_cast<size_t>(cells * cells));
      for (float& value : grid) value = random.Unit();
      for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
          const float u = static_cast<float>(x * cells) / static_cast<float>(size);
          const float v = static_cast<float>(y * cells) / static_cast<float>(size);
          const auto at = [&](int column, int row) {
            // Wrapping blends the last column towards column 0 and the last row towards row 0,
            // which lets the texture repeat without a seam.
            return grid[static_cast<size_t>(row % cells * cells + column % cells)];
          };
          const int c = TruncateToInt(u);
          const int r = TruncateToInt(v);
          const auto smoothstep = [](float t) { return t * t * (3 - 2 * t); };
          const float s = smoothstep(u - static_cast<float>(c));
          const float t = smoothstep(v - static_cast<float>(r));
          sum[static_cast<size_t>(y * size + x)] +=
              amplitude * Lerp(Lerp(at(c, r), at(c + 1, r), s), Lerp(at(c, r + 1), at(c + 1, r + 1), s), t);
        }
    }
    return sum;
  };
  const std::vector<float> coarse = layer(4);
  const std::vector<float> fine = layer(16);
  std::vector<Pixel> pixels(coarse.size());
  for (size_t i = 0; i < pixels.size(); ++i)
    pixels[i] = {static_cast<uint8_t>(coarse[i] * 255), static_cast<uint8_t>(fine[i] * 255), 0, 255};
  return pixels;
}

Program MakeProgram(const char* fragmentCode, const Program::SamplerUnit& sampler) {
  const std::string common = shaders::kCommon;
  return {common + shaders::kFullScreenVertex, common + shaders::kTexelDirection + fragmentCode, {sampler}};
}

void DrawPass() {
  glDrawArrays(GL_TRIANGLES, 0, 3);
  // llvmpipe keeps a record of each pass that was queued behind another, and goes on taking its target for busy: every
  // later use of the texture would wait until all drawing has finished.
  if (GpuContext::Current()->isSoftware) glFinish();
}

}  // namespace

void SkyMap::CreateResources() {
  if (cube_) return;
  cube_ = GpuHandle(GpuKind::Texture);
  framebuffer_ = GpuHandle(GpuKind::Framebuffer);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_CUBE_MAP, cube_.Id());
  glTexStorage2D(GL_TEXTURE_CUBE_MAP, 1, GL_RGBA8, kFaceSize, kFaceSize);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  reflections_ = Texture(kSphereSize, kSphereSize, {.mipmaps = true});
  Texture::Options repeating;
  repeating.repeat = repeating.mipmaps = true;
  noise_ = Texture(kNoiseSize, kNoiseSize, repeating);
  noise_.Write(MakeNoise(kNoiseSize).data());
  noise_.GenerateMipmaps();
}

void SkyMap::Bind(int unit) const {
  reflections_.Bind(unit);
  glBindTexture(GL_TEXTURE_CUBE_MAP, cube_.Id());
}

void SkyMap::Bake(const Sky& sky) {
  CreateResources();
  noise_.Bind(shaders::kColorUnit);
  // Must be the last bind before the passes: BakeReflections changes the parameters of whatever 2D
  // texture the active unit holds.
  Bind(shaders::kSkyUnit);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  const auto skyColor = [&](const Color& color) {
    const Vec3 linear = SrgbToLinear(color) * sky.brightness;
    return Color{linear.x, linear.y, linear.z, 1};
  };
  // Compiled for each sky, because drivers keep megabytes for a program.
  const Program program = MakeProgram(shaders::kSkyBake, {"noise", shaders::kColorUnit});
  program.Set("zenith", skyColor(sky.zenith));
  const Vec3 ground = SrgbToLinear(sky.ground);
  const Vec3 hills = SrgbToLinear(sky.hills);
  program.Set("ground", Color{ground.x, ground.y, ground.z, 1});
  program.Set("hills", Color{hills.x, hills.y, hills.z, 1});
  program.Set("clouds", Color{sky.clouds, sky.clouds > 0 ? kCloudOpacity : 0.0f, sky.hillHeight, 0});
  std::vector<Color> panelDirection;
  std::vector<Color> panelColor;
  for (size_t i = 0; i < std::min(kMaxPanels, sky.panels.size()); ++i) {
    const LightPanel& panel = sky.panels[i];
    const Vec3 towards = panel.towards.Normalized();
    const Vec3 color = SrgbToLinear(panel.color) * panel.intensity;
    // The fourth components carry the panel's half-angle tangents, the width here and the height
    // with the colour, so both arrays must keep the same order.
    panelDirection.push_back({towards.x, towards.y, towards.z, panel.width});
    panelColor.push_back({color.x, color.y, color.z, panel.height});
  }
  program.Set("panelCount", static_cast<int>(panelDirection.size()));
  program.Set("panelDirection", std::span<const Color>(panelDirection));
  program.Set("panelColor", std::span<const Color>(panelColor));
  BakeSkybox(program);
  BakeReflections(program);
  ProjectIrradiance();
  glEnable(GL_CULL_FACE);
}

void SkyMap::BakeSkybox(const Program& program) {
  program.Set("forReflections", 0.0f);
  glViewport(0, 0, kFaceSize, kFaceSize);
  for (int face = 0; face < 6; ++face) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                           GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<uint32_t>(face), cube_.Id(), 0);
    program.Set("face", face);
    DrawPass();
  }
}

void SkyMap::BakeReflections(const Program& program) {
  const auto drawLevel = [&](const Program& drawing, int level) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, reflections_.Id(), level);
    glViewport(0, 0, kSphereSize >> level, kSphereSize >> level);
    drawing.Set("face", kSphereFace);
    DrawPass();
  };
  program.Set("forReflections", 1.0f);
  drawLevel(program, 0);
  const Program prefilter = MakeProgram(shaders::kSkyPrefilter, {"sky", shaders::kSkyUnit});
  for (int level = 1; level < kSphereLevels; ++level) {
    prefilter.Set("level", static_cast<float>(level - 1));
    // Each level blurs the one before it, with a radius of 0.048 at level 1 and 1.536 at level 6.
    prefilter.Set("spread", kBlurRadius * static_cast<float>(1 << level));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, level - 1);  // avoid a feedback loop
    drawLevel(prefilter, level);
  }
  // Lets shaders reach the last drawn level again. The mipmaps beyond it are not drawn here, so
  // the limit has to stay.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, kSphereLevels - 1);
}

void SkyMap::ProjectIrradiance() {
  constexpr int kSide = kSphereSize >> kReadbackLevel;
  std::vector<Pixel> pixels(static_cast<size_t>(kSide * kSide));
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, reflections_.Id(), kReadbackLevel);
  glReadPixels(0, 0, kSide, kSide, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  // Three bands (nine coefficients) of spherical harmonics are enough for diffuse lighting.
  std::array<Vec3, 9> sums{};
  float totalWeight = 0;  // the projection preserves area, so all texels weigh the same
  for (int i = 0; i < kSide * kSide; ++i) {
    const float u = (static_cast<float>(i % kSide) + 0.5f) * 2 / kSide - 1;
    const float v = (static_cast<float>(i / kSide) + 0.5f) * 2 / kSide - 1;
    // The sphere map is a disc within the square. This is negative in the corners, which stand for
    // no direction.
    const float inside = 1 - u * u - v * v;
    if (inside < 0) continue;
    // Undoes an equal-area projection: the disc's centre, where inside is 1, points straight up
    // (0, 1, 0), and the rim, where it is 0, straight down. The result has unit length without
    // normalizing.
    const Vec3 d{u * 2 * std::sqrt(inside), 2 * inside - 1, v * 2 * std::sqrt(inside)};
    const Pixel& pixel = pixels[static_cast<size_t>(i)];
    const Vec3 c = Vec3{static_cast<float>(pixel.r), static_cast<float>(pixel.g), static_cast<float>(pixel.b)} / 255;
    // Texels are decoded as half the square root of the light, which leaves room for values up to
    // 4: byte 255 gives 4, and 128 gives about 1.
    const Vec3 light = c * c * 4;
    const float basis[] = {1, d.x, d.y, d.z, d.x * d.y, d.y * d.z, d.x * d.z, 3 * d.z * d.z - 1, d.x * d.x - d.y * d.y};
    for (size_t k = 0; k < 9; ++k) sums[k] += light * basis[k];
    ++totalWeight;
  }
  // Basis normalization times the cosine lobe's convolution weights.
  constexpr float kCosineLobeWeights[] = {1, 2, 2, 2, 3.75f, 3.75f, 3.75f, 0.3125f, 0.9375f};
  // Dividing by the weight turns the sums into means. Under a sky of one colour the first mean is
  // that colour and the others are close to 0, so ambient light takes on the sky's own colour.
  for (size_t k = 0; k < 9; ++k) irradiance_[k] = sums[k] * (kCosineLobeWeights[k] / totalWeight);
  // Expand the basis function 3z² - 1, so that the shader needs only z².
  irradiance_[0] = irradiance_[0] - irradiance_[7];
  // Must come after the subtraction, which needs the unscaled value: a(3z² - 1) = 3a z² - a.
  irradiance_[7] = irradiance_[7] * 3;
}

}  // namespace engine
