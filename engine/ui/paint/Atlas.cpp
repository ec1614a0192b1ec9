#include "engine/ui/paint/Atlas.hpp"

#include <algorithm>

#include "engine/core/Log.hpp"

namespace engine {

size_t Atlas::Hash::operator()(const Key& key) const {
  uint64_t hash = 0;
  for (const uint32_t word : {key.owner, key.variant[0], key.variant[1], key.variant[2]}) {
    hash = (hash ^ word) * 0x9E3779B97F4A7C15ull;
    hash ^= hash >> 32;
  }
  return static_cast<size_t>(hash);
}

const AtlasRegion* Atlas::Find(const Key& key) const {
  const auto found = regions_.find(key);
  return found == regions_.end() ? nullptr : &found->second;
}

Atlas::Shelf& Atlas::FindShelf(int width, int height) {
  Shelf* best = nullptr;
  for (Shelf& shelf : shelves_)
    if (shelf.end + width <= kPageSize && shelf.height >= height && shelf.height <= height + height / 4 + 2)
      if (!best || shelf.height < best->height) best = &shelf;
  if (best) return *best;
  if (!pages_.empty() && pages_[filling_].usedRows + height > kPageSize) ++filling_;
  if (filling_ == pages_.size()) pages_.emplace_back();
  Page& page = pages_[filling_];
  const int shelfHeight = std::min((height + 3) / 4 * 4, kPageSize - page.usedRows);
  shelves_.push_back({filling_, page.usedRows, shelfHeight});
  page.usedRows += shelfHeight;
  return shelves_.back();
}

const AtlasRegion& Atlas::Add(const Key& key, int width, int height, const uint8_t* pixels, Vec2 offset) {
  ENGINE_ASSERT(width <= kMaxRegionSize && height <= kMaxRegionSize);
  AtlasRegion& region = regions_[key];
  region.offset = offset;
  if (!width || !height) return region;
  constexpr int kBorder = 1;  // transparent, or linear filtering would mix in the neighbours
  const int outerWidth = width + 2 * kBorder;
  Shelf& shelf = FindShelf(outerWidth, height + 2 * kBorder);
  std::unique_ptr<uint8_t[]>& page = pages_[shelf.page].pixels;
  // Without initialization, so that only the rows in use take memory.
  if (!page) page = std::make_unique_for_overwrite<uint8_t[]>(static_cast<size_t>(kPageSize * kPageSize * channels_));
  const auto at = [&](int x, int y) { return &page[static_cast<size_t>((y * kPageSize + x) * channels_)]; };
  for (int y = 0; y < shelf.height; ++y) std::fill_n(at(shelf.end, shelf.y + y), outerWidth * channels_, 0);
  const int left = shelf.end + kBorder;
  const int top = shelf.y + kBorder;
  const int rowBytes = width * channels_;
  for (int y = 0; y < height; ++y) std::copy_n(pixels + y * rowBytes, rowBytes, at(left, top + y));
  region.corner = Vec2{static_cast<float>(left), static_cast<float>(top)};
  region.size = Vec2{static_cast<float>(width), static_cast<float>(height)};
  region.page = static_cast<int>(shelf.page);
  shelf.end += outerWidth;
  return region;
}

void Atlas::Limit(size_t pages) {
  if (pages_.size() <= pages) return;
  // The others will be needed again, and fresh memory is slow.
  pages_.erase(pages_.begin() + static_cast<std::ptrdiff_t>(std::max<size_t>(pages, 1)), pages_.end());
  for (Page& page : pages_) page.usedRows = 0;
  filling_ = 0;
  shelves_.clear();
  regions_.clear();
}

}  // namespace engine
