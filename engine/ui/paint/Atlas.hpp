#pragma once
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "engine/math/Vec.hpp"

namespace engine {

/// A small picture in an atlas. Rows run down.
struct AtlasPicture {
  Vec2 corner, size;  ///< texels
  Vec2 offset;        ///< of a letter: its upper left corner from the pen, in pixels
  int page = 0;
};

/// Packs small pictures into pages, so that they can be drawn together. They are found again by a key.
class Atlas {
 public:
  static constexpr int kSide = 1024;
  static constexpr int kLargest = kSide - 1;  ///< pixels a side of one picture

  /// `channels`: 1 for coverage, 4 for colours that are multiplied by their alpha.
  explicit Atlas(int channels) : channels_(channels) {}

  struct Key {
    uint32_t owner, what, size, more;
    bool operator==(const Key&) const = default;
  };
  const AtlasPicture* Find(const Key& key) const;
  /// `pixels` row after row, the highest first. May be empty.
  const AtlasPicture& Add(const Key& key, int width, int height, const uint8_t* pixels, Vec2 offset = {});
  /// Between frames: forgets everything when there are more pages than this; what is still in use comes back.
  void Limit(size_t pages);

  struct Page {
    std::vector<uint8_t> pixels;
    int changedTop = 0, changedBottom = kSide;  ///< rows that the graphics card hasn't seen yet
  };
  std::vector<Page>& Pages() { return pages_; }
  int Channels() const { return channels_; }

 private:
  struct Shelf {
    size_t page;
    int y, height, x;
  };
  struct Hash {
    size_t operator()(const Key& key) const;
  };
  Shelf& Room(int width, int height);

  const int channels_;
  std::vector<Page> pages_;
  std::vector<Shelf> shelves_;
  int nextY_ = kSide;
  std::unordered_map<Key, AtlasPicture, Hash> pictures_;
};

}  // namespace engine
