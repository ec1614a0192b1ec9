/*
 * Keeps a picture as an encoded file, decoded pixels, a texture or a render target, whichever are
 * present. While the file is there, pixels are decoded on demand, bottom row first, and dropped
 * after the upload. Changing pixels or rendering into the picture gives up the file, and the
 * pixels are then kept. GetTexture brings the texture up to date; before it, FitTexture can ask
 * for a smaller one and PrepareTexture can decode and scale on another thread. `dirty_` marks
 * pixels newer than the texture, `needsReadback_` a target that may be newer than the pixels.
 */
#include "engine/render/Picture.hpp"

#include <stb/stb_image.h>
#include <stb/stb_image_resize.h>
#include <stb/stb_image_write.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <thread>
#include <utility>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {
constexpr int kMaxSize = 8192;  ///< pixels per side; many GPUs refuse more

/// A 2x2 box filter. Colours are weighted by alpha so that transparent texels don't bleed.
std::vector<Pixel> Downsample(const std::vector<Pixel>& source, int width, int height) {
  const int halfWidth = std::max(1, width / 2);
  const int halfHeight = std::max(1, height / 2);
  std::vector<Pixel> half;
  half.reserve(static_cast<size_t>(halfWidth * halfHeight));
  for (int y = 0; y < halfHeight; ++y)
    for (int x = 0; x < halfWidth; ++x) {
      int r = 0;
      int g = 0;
      int b = 0;
      int a = 0;
      for (int i = 0; i < 4; ++i) {
        // A side of 1 has no second texel, so the clamp reads the first one twice.
        const int column = std::min(x * 2 + i % 2, width - 1);
        const int row = std::min(y * 2 + i / 2, height - 1);
        const Pixel& pixel = source[static_cast<size_t>(row * width + column)];
        r += pixel.r * pixel.a;
        g += pixel.g * pixel.a;
        b += pixel.b * pixel.a;
        a += pixel.a;
      }
      const auto byte = [](int value) { return static_cast<uint8_t>(value); };
      // One opaque red texel among three transparent ones gives pure red with an alpha of 255 / 4
      // = 63. If the alphas add up to 0, there is nothing to divide by.
      half.push_back(a ? Pixel{byte(r / a), byte(g / a), byte(b / a), byte(a / 4)} : Pixel{0, 0, 0, 0});
    }
  return half;
}

/// The next mip level as OpenGL makes it: bilinear, so that odd sizes don't shift the image.
std::vector<Pixel> NextMipLevel(const std::vector<Pixel>& source, int width, int height) {
  constexpr int kOne = 256;  // fixed point
  struct Taps {
    size_t first;
    size_t second;
    uint32_t secondWeight;
  };
  const auto tapsAlong = [](int size) {
    const int half = std::max(1, size / 2);
    std::vector<Taps> taps;
    for (int64_t i = 0; i < half; ++i) {
      // Where the new texel's centre lies in the source, in 256ths of a texel from the first
      // centre. Going from 5 to 2 gives 192 and 832: three quarters of the way from texel 0 to 1,
      // and one quarter from 3 to 4.
      const auto position = static_cast<size_t>((2 * i + 1) * size * (kOne / 2) / half - kOne / 2);
      const size_t first = position / kOne;
      taps.push_back({first, std::min<size_t>(first + 1, size - 1), static_cast<uint32_t>(position % kOne)});
    }
    return taps;
  };
  // Two channels at a time, in the halves of a word.
  const auto mix = [](Pixel from, Pixel to, uint32_t weight) {
    constexpr uint32_t kMask = 0x00ff00ff;
    constexpr uint32_t kHalf = 0x00800080;
    const auto pair = [&](int shift) {
      const uint32_t a = std::bit_cast<uint32_t>(from) >> shift & kMask;
      const uint32_t b = std::bit_cast<uint32_t>(to) >> shift & kMask;
      // A channel reaches at most 255 * 256 + 128 = 65408, which fits in 16 bits, so the lower one
      // can't carry into the upper. The mask removes the fraction that the division moves down
      // from the upper one.
      return ((a * (kOne - weight) + b * weight + kHalf) / kOne & kMask) << shift;
    };
    return std::bit_cast<Pixel>(pair(0) | pair(8));
  };
  const std::vector<Taps> columns = tapsAlong(width);
  const std::vector<Taps> rows = tapsAlong(height);
  std::vector<Pixel> level(columns.size() * rows.size());
  auto out = level.begin();
  for (const Taps& y : rows) {
    const Pixel* lower = &source[y.first * static_cast<size_t>(width)];
    const Pixel* upper = &source[y.second * static_cast<size_t>(width)];
    for (const Taps& x : columns)
      *out++ = mix(mix(lower[x.first], lower[x.second], x.secondWeight),
                   mix(upper[x.first], upper[x.second], x.secondWeight), y.secondWeight);
  }
  return level;
}

/// The fraction of pixels that pass the alpha test after alpha is multiplied by `factor`.
float AlphaCoverage(const std::vector<Pixel>& pixels, float cutout, float factor) {
  const auto passing = std::count_if(pixels.begin(), pixels.end(), [=](const Pixel& pixel) {
    return static_cast<float>(pixel.a) * factor >= cutout * 255;
  });
  return static_cast<float>(passing) / static_cast<float>(pixels.size());
}

/// Scales alpha so that this fraction of the pixels passes the alpha test. The factor is found by bisection.
void RestoreCoverage(std::vector<Pixel>& pixels, float cutout, float coverage) {
  // More pixels pass as the factor grows, so halving the range works. Eight steps narrow its width
  // of 7.5 to about 0.03.
  float low = 0.5f;
  float high = 8;
  for (int i = 0; i < 8; ++i) {
    const float middle = (low + high) / 2;
    if (AlphaCoverage(pixels, cutout, middle) < coverage)
      low = middle;
    else
      high = middle;
  }
  // `high` is the end that passes enough pixels, unless even a factor of 8 is too little.
  for (Pixel& pixel : pixels) pixel.a = static_cast<uint8_t>(std::min(255.0f, static_cast<float>(pixel.a) * high));
}
}  // namespace

Picture::Picture(int width, int height, Pixel fill)
    : width_(width), height_(height), pixels_(static_cast<size_t>(width) * static_cast<size_t>(height), fill) {}

void Picture::RegisterLoaders(Resources& resources) {
  for (const char* extension : {".png", ".jpg"})
    resources.RegisterLoader<Picture>(
        extension, [](const std::string& bytes, Report& report, Resources&) { return Decode(bytes, report); });
}

Asset<Picture> Picture::Decode(std::string_view bytes, Report& report) {
  const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
  const auto size = static_cast<int>(std::min<size_t>(bytes.size(), INT32_MAX));
  int width = 0;
  int height = 0;
  int channels = 0;
  // This reads only the header, so an oversized picture is refused before memory is taken for its
  // pixels.
  if (!stbi_info_from_memory(data, size, &width, &height, &channels)) {
    report.Add(0, "this is no PNG or JPEG picture");
    return nullptr;
  }
  if (width > kMaxSize || height > kMaxSize) {
    report.Add(0, "the picture is larger than 8192 pixels");
    return nullptr;
  }
  // Created empty, because DecodePixels appends its rows to the pixels.
  auto picture = std::make_shared<Picture>(0, 0);
  picture->width_ = width;
  picture->height_ = height;
  picture->file_ = bytes.substr(0, static_cast<size_t>(size));
  if (!picture->DecodePixels()) {
    report.Add(0, std::string("the picture is damaged: ") + stbi_failure_reason());
    return nullptr;
  }
  return picture;
}

bool Picture::DecodePixels() const {
  int width = 0;
  int height = 0;
  int channels = 0;
  uint8_t* decoded = stbi_load_from_memory(reinterpret_cast<const uint8_t*>(file_.data()),
                                           static_cast<int>(file_.size()), &width, &height, &channels, sizeof(Pixel));
  if (!decoded) return false;
  const auto* rows = reinterpret_cast<const Pixel*>(decoded);
  pixels_.reserve(Index(0, height_));
  // stb_image gives the top row first, so the rows are copied in reverse.
  for (int y = height_; y > 0; --y) pixels_.insert(pixels_.end(), rows + Index(0, y - 1), rows + Index(0, y));
  stbi_image_free(decoded);
  return true;
}

void Picture::FreePixels() const {
  // Assigning a new vector releases the memory, which clear() wouldn't. Without a file the pixels
  // couldn't be decoded again, so they stay.
  if (!file_.empty()) pixels_ = std::vector<Pixel>();
}

void Picture::Unload() {
  FreePixels();
  if (file_.empty()) return;
  texture_ = {};
  // If a task is still running, this waits for it, as futures from std::async do when they are
  // dropped.
  prepared_ = {};
  fittingWidth_ = 0;
}

std::string Picture::ToPng() const {
  std::string png;
  std::vector<Pixel> rows;  // PNG stores the top row first
  rows.reserve(pixels_.size());
  for (int y = height_ - 1; y >= 0; --y) {
    const auto row = Pixels().begin() + static_cast<std::ptrdiff_t>(Index(0, y));
    rows.insert(rows.end(), row, row + width_);
  }
  stbi_write_png_to_func(
      [](void* to, void* data, int size) {
        static_cast<std::string*>(to)->append(static_cast<const char*>(data), static_cast<size_t>(size));
      },
      &png, width_, height_, 4, rows.data(), width_ * 4);
  return png;
}

const std::vector<Pixel>& Picture::Pixels() const {
  // Blank pixels of the full size let callers go on indexing.
  if (pixels_.empty() && !file_.empty() && !DecodePixels()) pixels_.resize(Index(0, height_));  // out of memory
  // GetTarget has given up the file, so the pixels are present at full size for the target to be
  // read into.
  if (std::exchange(needsReadback_, false) && target_) target_.Read(pixels_.data());
  return pixels_;
}

/// Before the pixels change.
void Picture::ForgetFile() {
  if (file_.empty()) return;
  // Must come before the file is cleared, which may be the sole source of the pixels.
  Pixels();
  file_.clear();
  prepared_ = {};
}

// Ask again for later changes: writes through an old reference after GetTexture don't set `dirty_`
// and so aren't uploaded.
std::vector<Pixel>& Picture::MutablePixels() {
  Pixels();
  ForgetFile();
  dirty_ = true;
  return pixels_;
}

// Ask again before rendering anew, because Pixels clears `needsReadback_` once it has read the
// target.
const RenderTarget& Picture::GetTarget() {
  ForgetFile();
  if (!target_) target_ = RenderTarget(width_, height_);
  needsReadback_ = true;
  return target_;
}

std::vector<Pixel> Picture::Resized(int width, int height) const {
  const std::vector<Pixel>& source = Pixels();
  if (width == width_ && height == height_) return source;
  std::vector<Pixel> resized(static_cast<size_t>(width) * static_cast<size_t>(height));
  // Fewer aren't worth a thread. A small result reads the whole picture too.
  constexpr int kPixelsPerThread = 40'000;
  const int pixels = std::max(width * height, width_ * height_);
  const auto cores = static_cast<int>(std::thread::hardware_concurrency());
  // Shrinking a 400 x 300 picture counts as 120,000 pixels and gets 3 bands, given as many cores
  // and rows. hardware_concurrency may return 0, hence the lower bound.
  const int bands = std::max(1, std::min({pixels / kPixelsPerThread, cores, height}));
  const auto resizeBand = [&](int band) {
    constexpr int kChannels = 4;
    const int first = height * band / bands;
    const int end = height * (band + 1) / bands;
    const auto fraction = [height](int row) { return static_cast<float>(row) / static_cast<float>(height); };
    // Bands write separate rows, and the fractions tell which part of the source they cover.
    // Naming the alpha channel makes stb weight the colours by alpha.
    stbir_resize_region(source.data(), width_, height_, 0, &resized[static_cast<size_t>(first) * width], width,
                        end - first, 0, STBIR_TYPE_UINT8, kChannels, kChannels - 1, 0, STBIR_EDGE_CLAMP,
                        STBIR_EDGE_CLAMP, STBIR_FILTER_DEFAULT, STBIR_FILTER_DEFAULT, STBIR_COLORSPACE_LINEAR, nullptr,
                        0, fraction(first), 1, fraction(end));
  };
  std::vector<std::jthread> threads;
  for (int band = 1; band < bands; ++band) threads.emplace_back(resizeBand, band);
  resizeBand(0);
  // Joins the threads, which must have finished writing before the result is returned.
  threads.clear();
  return resized;
}

void Picture::FitTexture(int width, int height) {
  constexpr float kTolerance = 1.02f;  // of rounding
  if (file_.empty()) return;
  // The larger ratio makes the texture cover both sides. A 1000 x 500 picture shown at 300 x 200
  // has the ratios 0.3 and 0.4, so it needs a width of 400. The tolerance keeps a texture 395
  // wide, but one of 390 is replaced.
  const float scale = std::max(static_cast<float>(width) / static_cast<float>(width_),
                               static_cast<float>(height) / static_cast<float>(height_));
  const int needed = std::min(width_, static_cast<int>(std::ceil(scale * static_cast<float>(width_))));
  const int current = texture_ ? texture_.Width() : fittingWidth_;
  if (static_cast<float>(current) * kTolerance >= static_cast<float>(needed)) return;
  fittingWidth_ = texture_ ? width_ : needed;  // one that has grown may go on growing
  texture_ = {};
}

void Picture::PrepareTexture(int width, int height) {
  FitTexture(width, height);
  if (file_.empty() || texture_ || prepared_.valid()) return;
  // The task gets a picture of its own, so it shares no state with this one. Pixels that are
  // already decoded move over to it.
  const auto copy = std::make_shared<Picture>(0, 0);
  copy->width_ = width_;
  copy->height_ = height_;
  copy->file_ = file_;
  copy->pixels_ = std::exchange(pixels_, {});
  prepared_ = std::async(std::launch::async, [copy, size = TextureSize()] {
    std::vector<Pixel> scaled = copy->ScaledPixels(size.first, size.second);
    // An empty result means the full size, for which the decoded pixels themselves are handed
    // over.
    return scaled.empty() ? std::move(copy->pixels_) : std::move(scaled);
  });
}

bool Picture::IsPreparing() const {
  return prepared_.valid() && prepared_.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

std::pair<int, int> Picture::TextureSize() const {
  constexpr float kWorthwhile = 0.8f;  // a texture that is hardly smaller gains little
  const float scale = static_cast<float>(fittingWidth_) / static_cast<float>(width_);
  if (file_.empty() || fittingWidth_ == 0 || scale > kWorthwhile) return {width_, height_};
  // A 1000 x 500 picture fitted to a width of 400 becomes 400 x 200. Fitted to 900, it would keep
  // its full size.
  return {fittingWidth_, std::max(1, static_cast<int>(std::lround(scale * static_cast<float>(height_))))};
}

/// Empty if it is the picture's own size.
std::vector<Pixel> Picture::ScaledPixels(int width, int height) {
  if (prepared_.valid()) {
    // Waits if the task is still running. FitTexture may have changed the size since it began, and
    // then its result is discarded.
    std::vector<Pixel> prepared = prepared_.get();
    if (prepared.size() == static_cast<size_t>(width) * static_cast<size_t>(height)) return prepared;
  }
  Pixels();
  if (width == width_ && height == height_) return {};
  std::vector<Pixel> resized = Resized(width, height);
  FreePixels();
  return resized;
}

void Picture::UploadWithMipmaps(const std::vector<Pixel>& pixels) {
  texture_.Write(pixels.data());
  // A software rasterizer would wait for all drawing to finish, once for each level.
  if (cutout <= 0 && !GpuContext::Current()->isSoftware) return texture_.GenerateMipmaps();
  const float coverage = cutout > 0 ? AlphaCoverage(pixels, cutout, 1) : 1;
  std::vector<Pixel> smaller;
  for (int level = 1, width = texture_.Width(), height = texture_.Height(); width > 1 || height > 1; ++level) {
    // Each level is made from the one before: 8 x 2 is followed by 4 x 1, 2 x 1 and 1 x 1.
    // Coverage is compared with the full picture, so that errors don't add up.
    smaller = (cutout > 0 ? Downsample : NextMipLevel)(level == 1 ? pixels : smaller, width, height);
    width = std::max(1, width / 2);
    height = std::max(1, height / 2);
    if (cutout > 0) RestoreCoverage(smaller, cutout, coverage);
    texture_.Write(0, 0, width, height, smaller.data(), 0, level);
  }
}

const Texture& Picture::GetTexture() {
  if (target_ && !dirty_) return target_.ColorTexture();
  if (texture_ && !dirty_) return texture_;
  // An existing texture is rewritten at its own size, which may be smaller than the picture if it
  // was fitted before the pixels changed.
  const auto [width, height] = texture_ ? std::pair(texture_.Width(), texture_.Height()) : TextureSize();
  // First, so that the decoder's buffers are gone before the texture is allocated.
  const std::vector<Pixel> scaled = ScaledPixels(width, height);
  if (!texture_) {
    Texture::Options options;
    options.mipmaps = true;
    // Read when the texture is made, so a later change of `repeat` doesn't reach an existing
    // texture.
    options.repeat = repeat;
    options.nearestMipmap = cutout > 0;  // mip seams are invisible in foliage
    texture_ = Texture(width, height, options);
  }
  UploadWithMipmaps(scaled.empty() ? pixels_ : scaled);
  dirty_ = false;
  FreePixels();
  // Its image is older than the pixels just uploaded, and the next call would return it if it
  // stayed.
  target_ = {};
  return texture_;
}

}  // namespace engine
