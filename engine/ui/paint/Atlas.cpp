#include "engine/ui/paint/Atlas.hpp"

#include <algorithm>
#include <cstring>

#include "engine/core/Log.hpp"

namespace engine {

size_t Atlas::Hash::operator()(const Key& key) const {
  uint64_t hash = 0;
  for (const uint32_t part : {key.owner, key.what, key.size, key.more}) {
    hash = (hash ^ part) * 0x9E3779B97F4A7C15ull;
    hash ^= hash >> 32;
  }
  return static_cast<size_t>(hash);
}

const AtlasPicture* Atlas::Find(const Key& key) const {
  const auto found = pictures_.find(key);
  return found == pictures_.end() ? nullptr : &found->second;
}

Atlas::Shelf& Atlas::Room(int width, int height) {
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves_)
    if (shelf.x + width <= kSide && shelf.height >= height && shelf.height <= height + height / 4 + 2)
      if (!best || shelf.height < best->height) best = &shelf;
  if (best) return *best;
  if (nextY_ + height > kSide) {
    pages_.push_back({std::vector<uint8_t>(static_cast<size_t>(kSide * kSide * channels_))});
    nextY_ = 0;
  }
  shelves_.push_back({pages_.size() - 1, nextY_, std::min((height + 3) / 4 * 4, kSide - nextY_), 0});
  nextY_ += shelves_.back().height;
  return shelves_.back();
}

const AtlasPicture& Atlas::Add(const Key& key, int width, int height, const uint8_t* pixels, Vec2 offset) {
  ENGINE_ASSERT(width <= kLargest && height <= kLargest);
  AtlasPicture& picture = pictures_[key];
  picture.offset = offset;
  if (!width || !height) return picture;
  Shelf& shelf = Room(width + 1, height + 1);  // an empty texel between neighbours
  Page& page = pages_[shelf.page];
  const size_t row = static_cast<size_t>(width * channels_);
  for (int y = 0; y < height; ++y)
    std::memcpy(&page.pixels[static_cast<size_t>(((shelf.y + y) * kSide + shelf.x) * channels_)],
                pixels + static_cast<size_t>(y) * row, row);
  page.changedTop = std::min(page.changedTop, shelf.y);
  page.changedBottom = std::max(page.changedBottom, shelf.y + height);
  picture.corner = Vec2{static_cast<float>(shelf.x), static_cast<float>(shelf.y)};
  picture.size = Vec2{static_cast<float>(width), static_cast<float>(height)};
  picture.page = static_cast<int>(shelf.page);
  shelf.x += width + 1;
  return picture;
}

void Atlas::Limit(size_t pages) {
  if (pages_.size() <= pages) return;
  pages_.clear();
  shelves_.clear();
  pictures_.clear();
  nextY_ = kSide;
}

}  // namespace engine
