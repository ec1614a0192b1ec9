#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/math/Vec.hpp"

namespace engine {

/// An image in an atlas; y points down.
struct AtlasRegion {
  Vec2 corner;  ///< texels
  Vec2 size;
  Vec2 offset;  ///< glyphs only: upper left corner relative to the pen, in pixels
  int page = 0;
};

/// A dynamic texture atlas with shelf packing, used as a cache of rasterized glyphs and sprites.
class Atlas {
 public:
  static constexpr int kPageSize = 1024;
  static constexpr int kMaxRegionSize = kPageSize - 1;  ///< pixels per side

  /// `channels` is 1 for coverage masks, 4 for premultiplied RGBA.
  explicit Atlas(int channels) : channels_(channels) {}

  struct Key {
    uint32_t owner;                   ///< font or sprite ID
    std::array<uint32_t, 3> variant;  ///< such as glyph, size and subpixel offset
    bool operator==(const Key&) const = default;
  };
  const AtlasRegion* Find(const Key& key) const;
  /// `pixels` is row-major, top row first. The image may be empty.
  const AtlasRegion& Add(const Key& key, int width, int height, const uint8_t* pixels, Vec2 offset = {});
  /// Call between frames: clears the atlas if it has more pages than this, and frees those. What is still in use gets
  /// added again.
  void Limit(size_t pages);

  /// Only the rows in use are initialized: filling the whole page would stall a frame.
  struct Page {
    explicit Page(int channels)
        : pixels(std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(kPageSize * kPageSize * channels))) {}
    std::unique_ptr<uint8_t[]> pixels;
    int usedRows = 0;
    int dirtyTop = kPageSize;  ///< range of rows that need uploading
    int dirtyBottom = 0;
  };
  std::vector<Page>& Pages() { return pages_; }
  int Channels() const { return channels_; }

 private:
  struct Shelf {
    size_t page;
    int y;
    int height;
    int x;
  };
  struct Hash {
    size_t operator()(const Key& key) const;
  };
  Shelf& FindShelf(int width, int height);

  const int channels_;
  std::vector<Page> pages_;
  size_t filling_ = 0;  ///< the page that new shelves go to
  std::vector<Shelf> shelves_;
  std::unordered_map<Key, AtlasRegion, Hash> regions_;
};

}  // namespace engine
