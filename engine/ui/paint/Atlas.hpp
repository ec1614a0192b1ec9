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
  static constexpr int kMaxRegionSize = kPageSize - 2;  ///< pixels per side, without the border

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

  struct Page {
    std::unique_ptr<uint8_t[]> pixels;  ///< may be freed once they are uploaded
    int usedRows = 0;
  };
  /// A row of images, filled from left to right.
  struct Shelf {
    size_t page;
    int y;
    int height;
    int end = 0;
    int uploadedEnd = 0;  ///< what lies between the two needs uploading
  };
  std::vector<Page>& Pages() { return pages_; }
  std::vector<Shelf>& Shelves() { return shelves_; }
  int Channels() const { return channels_; }

 private:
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
