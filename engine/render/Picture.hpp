#pragma once
#include <future>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/math/Color.hpp"
#include "engine/render/gpu/RenderTarget.hpp"

namespace engine {

struct Pixel {
  uint8_t r = 0;
  uint8_t g = 0;
  uint8_t b = 0;
  uint8_t a = 255;
  bool operator==(const Pixel&) const = default;
};

inline Pixel ToPixel(const Color& c) {
  const auto byte = [](float channel) -> uint8_t {
    if (channel <= 0) return 0;
    if (channel >= 1) return 255;
    return static_cast<uint8_t>(channel * 255 + 0.5f);
  };
  return {byte(c.r), byte(c.g), byte(c.b), byte(c.a)};
}

/// An RGBA8 image in CPU memory with a lazily uploaded GPU texture; it can also be a render texture. The origin is the
/// lower left corner, and alpha is straight (not premultiplied). Files are read and written with stb_image.
///
/// A picture that was decoded from a file keeps the file, so it can free its pixels after the upload and decode them
/// again on demand.
class Picture : public AssetBase {
 public:
  Picture(int width, int height, Pixel fill = {});
  static void RegisterLoaders(Resources& resources);  ///< PNG and JPEG files
  /// Decodes PNG or JPEG data. Returns null and adds to the report if it is corrupt or too large.
  static Asset<Picture> Decode(std::string_view bytes, Report& report);
  std::string ToPng() const;

  int Width() const { return width_; }
  int Height() const { return height_; }
  const std::vector<Pixel>& Pixels() const;  ///< row-major
  std::vector<Pixel>& MutablePixels();       ///< marks the texture for upload
  Pixel Get(int x, int y) const { return InBounds(x, y) ? Pixels()[Index(x, y)] : Pixel{0, 0, 0, 0}; }
  void Set(int x, int y, Pixel pixel) {  ///< ignored out of bounds
    if (InBounds(x, y)) MutablePixels()[Index(x, y)] = pixel;
  }

  /// Resampled on several threads.
  std::vector<Pixel> Resized(int width, int height) const;

  /// Uploads pending changes. Render thread only.
  const Texture& GetTexture();
  bool HasTexture() const { return static_cast<bool>(texture_); }
  /// Limits the texture of a file's picture to this size, unless it has been shown larger. A fitting texture saves
  /// memory, and the time to fill it.
  void FitTexture(int width, int height);
  /// Starts the slow part of uploading a fitting texture on another thread, which works on a copy. GetTexture waits for
  /// it.
  void PrepareTexture(int width, int height);
  bool IsPreparing() const;
  bool HasPendingUpload() const { return dirty_; }
  void FreePixels() const;  ///< if they can be decoded again
  void Unload();            ///< likewise, and the texture too
  /// For rendering into this picture. What is rendered has premultiplied alpha.
  const RenderTarget& GetTarget();
  /// The alpha test threshold, if any. Mipmaps are then scaled to preserve alpha coverage, so foliage doesn't thin out.
  float cutout = 0;
  bool repeat = false;  ///< wrap mode; set it before the first upload

 private:
  bool InBounds(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
  size_t Index(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(width_) + static_cast<size_t>(x);
  }

  bool DecodePixels() const;
  void ForgetFile();
  std::pair<int, int> TextureSize() const;
  std::vector<Pixel> ScaledPixels(int width, int height);
  void UploadWithMipmaps(const std::vector<Pixel>& pixels);

  int width_;
  int height_;
  mutable std::vector<Pixel> pixels_;         ///< empty while freed
  std::string file_;                          ///< PNG or JPEG; empty once the pixels differ from it
  std::future<std::vector<Pixel>> prepared_;  ///< for a fitting texture
  int fittingWidth_ = 0;                      ///< of the texture; 0: as large as the picture
  Texture texture_;
  RenderTarget target_;
  mutable bool needsReadback_ = false;  ///< the render target is newer than `pixels_`
  bool dirty_ = false;
};

}  // namespace engine
