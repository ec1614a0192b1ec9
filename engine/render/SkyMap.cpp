#include "engine/render/SkyMap.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <string>

#include "engine/core/Random.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Sky.hpp"

namespace engine {

namespace {

constexpr int kSize = 512;  ///< pixels along a face
constexpr int kLevels = 8;
constexpr int kMeasured = 5;  ///< the level that is read back: 16 pixels along a face

/// Soft noise that repeats, in two layers of different fineness.
std::vector<Pixel> MakeNoise(int size) {
  Random random(11);
  const auto layer = [&](int cells) {
    std::vector<float> sum(static_cast<size_t>(size * size));
    float strength = 0.5f;
    for (int octave = 0; octave < 5; ++octave, cells *= 2, strength /= 2) {
      std::vector<float> grid(static_cast<size_t>(cells * cells));
      for (float& value : grid) value = random.Unit();
      for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
          const float u = static_cast<float>(x * cells) / static_cast<float>(size);
          const float v = static_cast<float>(y * cells) / static_cast<float>(size);
          const auto at = [&](int column, int row) {
            return grid[static_cast<size_t>(row % cells * cells + column % cells)];
          };
          const int c = TruncateToInt(u), r = TruncateToInt(v);
          const auto ease = [](float t) { return t * t * (3 - 2 * t); };
          const float s = ease(u - static_cast<float>(c)), t = ease(v - static_cast<float>(r));
          sum[static_cast<size_t>(y * size + x)] +=
              strength * Lerp(Lerp(at(c, r), at(c + 1, r), s), Lerp(at(c, r + 1), at(c + 1, r + 1), s), t);
        }
    }
    return sum;
  };
  const std::vector<float> coarse = layer(4), fine = layer(16);
  std::vector<Pixel> pixels(coarse.size());
  for (size_t i = 0; i < pixels.size(); ++i)
    pixels[i] = {static_cast<uint8_t>(coarse[i] * 255), static_cast<uint8_t>(fine[i] * 255), 0, 255};
  return pixels;
}

}  // namespace

void SkyMap::MakeOnce() {
  if (cube_) return;
  cube_ = GpuName(GpuKind::Texture);
  framebuffer_ = GpuName(GpuKind::Framebuffer);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_CUBE_MAP, cube_.Id());
  glTexStorage2D(GL_TEXTURE_CUBE_MAP, kLevels, GL_RGBA8, kSize, kSize);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, GL_LINEAR_MIPMAP_LINEAR);
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  Texture::Options repeating;
  repeating.repeat = repeating.levels = true;
  noise_ = Texture(256, 256, repeating);
  noise_.Write(MakeNoise(256).data());
  noise_.MakeLevels();
  const std::string vertex = std::string(shaders::kCommon) + shaders::kFullScreen;
  const std::string start = std::string(shaders::kCommon) + shaders::kFace;
  paint_ = Program(vertex, start + shaders::kSkyPaint, {{"noise", 3}});
  soften_ = Program(vertex, start + shaders::kSkySoften, {{"sky", 1}});
}

void SkyMap::Bind(int unit) const {
  glActiveTexture(GL_TEXTURE0 + static_cast<uint32_t>(unit));
  glBindTexture(GL_TEXTURE_CUBE_MAP, cube_.Id());
}

void SkyMap::Paint(const Sky& sky) {
  MakeOnce();
  noise_.Bind(3);
  Bind(1);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_.Id());
  glDisable(GL_DEPTH_TEST);
  glDisable(GL_CULL_FACE);
  const auto light = [&](const Color& color) {
    const Vec3 l = SrgbToLinear(color) * sky.brightness;
    return Color{l.x, l.y, l.z, 1};
  };
  for (int level = 0; level < kLevels; ++level) {
    const bool soften = level > 1;  // the first two are painted: one to look at, one for mirrors
    const Program& program = soften ? soften_ : paint_;
    program.Use();
    if (soften) {
      program.Set("level", static_cast<float>(level - 1));
      program.Set("spread", 0.012f * static_cast<float>(1 << level));
      glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_BASE_LEVEL, 0);
      glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAX_LEVEL, level - 1);  // never read what is being painted
    } else {
      program.Set("surroundings", static_cast<float>(level));
      program.Set("zenith", light(sky.zenith));
      const Vec3 ground = SrgbToLinear(sky.ground), hills = SrgbToLinear(sky.hills);
      program.Set("ground", Color{ground.x, ground.y, ground.z, 1});
      program.Set("hills", Color{hills.x, hills.y, hills.z, 1});
      program.Set("clouds", Color{sky.clouds, sky.clouds > 0 ? 0.95f : 0.0f, sky.hillHeight, 0});
      std::vector<Color> boxAt, boxLight;
      for (size_t i = 0; i < std::min<size_t>(8, sky.panels.size()); ++i) {
        const LightPanel& panel = sky.panels[i];
        const Vec3 towards = panel.towards.Normalized(), shine = SrgbToLinear(panel.color) * panel.intensity;
        boxAt.push_back({towards.x, towards.y, towards.z, panel.width});
        boxLight.push_back({shine.x, shine.y, shine.z, panel.height});
      }
      program.Set("boxes", static_cast<int>(boxAt.size()));
      program.Set("boxAt", std::span<const Color>(boxAt));
      program.Set("boxLight", std::span<const Color>(boxLight));
    }
    glViewport(0, 0, kSize >> level, kSize >> level);
    for (int face = 0; face < 6; ++face) {
      glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                             GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<uint32_t>(face), cube_.Id(), level);
      program.Set("face", face);
      glDrawArrays(GL_TRIANGLES, 0, 3);
    }
  }
  glTexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAX_LEVEL, kLevels - 1);
  Measure();
  glEnable(GL_CULL_FACE);
}

void SkyMap::Measure() {
  constexpr int kSide = kSize >> kMeasured;
  // Spherical harmonics: the first nine of them hold practically all that a matt surface can tell apart.
  std::array<Vec3, 9> sums{};
  float whole = 0;
  std::vector<Pixel> pixels(static_cast<size_t>(kSide * kSide));
  for (int face = 0; face < 6; ++face) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0,
                           GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<uint32_t>(face), cube_.Id(), kMeasured);
    glReadPixels(0, 0, kSide, kSide, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    for (int i = 0; i < kSide * kSide; ++i) {
      const float u = (static_cast<float>(i % kSide) + 0.5f) * 2 / kSide - 1;
      const float v = (static_cast<float>(i / kSide) + 0.5f) * 2 / kSide - 1;
      const Vec3 rays[] = {{1, -v, -u}, {-1, -v, u}, {u, 1, v}, {u, -1, -v}, {u, -v, 1}, {-u, -v, -1}};
      const float length = std::sqrt(1 + u * u + v * v), weight = 1 / (length * length * length);
      const Vec3 d = rays[face] / length;
      const Pixel& pixel = pixels[static_cast<size_t>(i)];
      const Vec3 c = Vec3{static_cast<float>(pixel.r), static_cast<float>(pixel.g), static_cast<float>(pixel.b)} / 255;
      const Vec3 light = c * c * (4 * weight);
      const float basis[] = {
          1, d.x, d.y, d.z, d.x * d.y, d.y * d.z, d.x * d.z, 3 * d.z * d.z - 1, d.x * d.x - d.y * d.y};
      for (size_t k = 0; k < 9; ++k) sums[k] += light * basis[k];
      whole += weight;
    }
  }
  // What each of them adds to the light on a matt surface.
  constexpr float kShares[] = {1, 2, 2, 2, 3.75f, 3.75f, 3.75f, 0.3125f, 0.9375f};
  for (size_t k = 0; k < 9; ++k) light_[k] = sums[k] * (kShares[k] / whole);
  light_[0] = light_[0] - light_[7];
  light_[7] = light_[7] * 3;
}

}  // namespace engine
