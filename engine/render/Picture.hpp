#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/math/Color.hpp"
#include "engine/render/gpu/Target.hpp"

namespace engine {

struct Pixel {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  bool operator==(const Pixel&) const = default;
};

inline Pixel ToPixel(const Color& c) {
  const auto byte = [](float part) {
    return static_cast<uint8_t>(part <= 0 ? 0 : part >= 1 ? 255 : part * 255 + 0.5f);
  };
  return {byte(c.r), byte(c.g), byte(c.b), byte(c.a)};
}

/// Pixels that can be read, changed and drawn. x runs to the right, y up from the lowest row. Colours aren't multiplied
/// by their alpha.
class Picture : public AssetBase {
 public:
  Picture(int width, int height, Pixel fill = {});
  static void RegisterLoaders(Resources& resources);  ///< PNG and JPEG files
  /// Of PNG or JPEG bytes; none, with the reason in the report, when they are broken or far too large.
  static Asset<Picture> Decode(std::string_view bytes, Report& report);
  std::string ToPng() const;

  int Width() const { return width_; }
  int Height() const { return height_; }
  const std::vector<Pixel>& Pixels() const;  ///< row after row
  std::vector<Pixel>& MutablePixels();       ///< the next drawing shows what changed
  Pixel Get(int x, int y) const { return Has(x, y) ? Pixels()[Index(x, y)] : Pixel{0, 0, 0, 0}; }
  void Set(int x, int y, Pixel pixel) {  ///< outside the picture nothing happens
    if (Has(x, y)) MutablePixels()[Index(x, y)] = pixel;
  }

  /// On the graphics card; only on the thread of the display.
  const Texture& GetTexture();
  /// To draw into this picture, as cameras do. Colours are multiplied by alpha there.
  const Target& GetTarget();
  /// Above 0: what has less alpha is a hole. Far away, as much is left between the holes as near by.
  float cutout = 0;
  bool repeat = false;  ///< for those drawn side by side; set before it is first drawn

 private:
  bool Has(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
  size_t Index(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(width_) + static_cast<size_t>(x);
  }

  void WriteLevels();

  int width_, height_;
  mutable std::vector<Pixel> pixels_;
  Texture texture_;
  Target target_;
  mutable bool drawn_ = false;  ///< the newer pixels are on the graphics card
  bool changed_ = false;
};

}  // namespace engine
