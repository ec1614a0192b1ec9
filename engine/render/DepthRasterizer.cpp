#include "engine/render/DepthRasterizer.hpp"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr size_t kIndicesPerRun = 12000;
constexpr size_t kIndicesPerItem = 30;  ///< what starting on an item costs, in indices

size_t BandCount(int height) {
  return static_cast<size_t>((height + DepthBand::kRows - 1) / DepthBand::kRows);
}

/// The calling thread's depth buffer, cleared.
DepthBand& StartBand(size_t band, int width) {
  thread_local DepthBand depths;
  depths.Clear(band, width);
  return depths;
}

}  // namespace

std::span<DepthRasterizer::Run> DepthRasterizer::Project(const DrawList& list, int width, int height) {
  size_t count = 0;
  for (size_t item = 0; item < list.opaque.size(); ++count) {
    if (count == runs_.size()) runs_.emplace_back();
    runs_[count].firstItem = item;
    for (size_t indices = 0; item < list.opaque.size() && indices < kIndicesPerRun; ++item)
      indices += list.opaque[item].submesh.count + kIndicesPerItem;
    runs_[count].endItem = item;
  }
  threads_.ForEach(count, [&](size_t index) {
    Run& run = runs_[index];
    run.triangles.clear();
    for (size_t item = run.firstItem; item < run.endItem; ++item)
      ProjectTriangles(list, item, width, height, run.triangles);
    run.bands.resize(std::max(run.bands.size(), BandCount(height)));
    for (std::vector<uint32_t>& band : run.bands) band.clear();
    for (uint32_t i = 0; i < run.triangles.size(); ++i) {
      const ScreenTriangle& triangle = run.triangles[i];
      for (int band = triangle.bottom / DepthBand::kRows; band <= triangle.top / DepthBand::kRows; ++band)
        run.bands[static_cast<size_t>(band)].push_back(i);
    }
  });
  return std::span(runs_).first(count);
}

std::span<const uint16_t> DepthRasterizer::DrawShadowMap(const DrawList& list, int size, float slopeBias,
                                                         float constantBias) {
  const std::span<Run> runs = Project(list, size, size);
  shadowMap_.resize(static_cast<size_t>(size * size));
  threads_.ForEach(BandCount(size), [&](size_t band) {
    DepthBand& depths = StartBand(band, size);
    for (const Run& run : runs)
      for (const uint32_t index : run.bands[band]) {
        const ScreenTriangle& triangle = run.triangles[index];
        const float slope = std::max(std::abs(triangle.depthSlope.x), std::abs(triangle.depthSlope.y));
        depths.Draw(triangle, slope * slopeBias + constantBias);
      }
    depths.Store(shadowMap_);
  });
  return shadowMap_;
}

std::vector<DrawList::MeshItem> DepthRasterizer::CullHidden(const DrawList& list, int width, int height,
                                                            Mesh& visible) {
  const std::span<Run> runs = Project(list, width, height);
  const size_t bands = BandCount(height);
  threads_.ForEach(bands, [&](size_t turn) {
    // From the middle outwards: the horizon has the most triangles, so it must not come last.
    const size_t band = turn % 2 ? bands / 2 - (turn + 1) / 2 : bands / 2 + turn / 2;
    DepthBand& depths = StartBand(band, width);
    for (const Run& run : runs)
      for (const uint32_t index : run.bands[band]) {
        const ScreenTriangle& triangle = run.triangles[index];
        if (list.opaque[triangle.item].material->cutout <= 0) depths.Draw(triangle, 0);  // foliage hides nothing
      }
    for (Run& run : runs)
      std::erase_if(run.bands[band], [&](uint32_t index) { return !depths.Shows(run.triangles[index]); });
  });
  threads_.ForEach(runs.size(), [&](size_t index) { Gather(list, runs[index]); });

  std::vector<DrawList::MeshItem> items;
  visible.vertices.clear();
  visible.indices.clear();
  for (const Run& run : runs) {
    for (DrawList::MeshItem item : run.items) {
      item.mesh = &visible;
      item.submesh.first += static_cast<uint32_t>(visible.indices.size());
      items.push_back(item);
    }
    const auto firstVertex = static_cast<uint32_t>(visible.vertices.size());
    for (const uint32_t index : run.indices) visible.indices.push_back(firstVertex + index);
    visible.vertices.insert(visible.vertices.end(), run.vertices.begin(), run.vertices.end());
  }
  visible.Changed();
  return items;
}

void DepthRasterizer::Gather(const DrawList& list, Run& run) {
  constexpr uint32_t kNotCopied = UINT32_MAX;
  std::vector<uint8_t> isVisible(run.triangles.size());
  for (const std::vector<uint32_t>& band : run.bands)
    for (const uint32_t index : band) isVisible[index] = true;

  run.vertices.clear();
  run.indices.clear();
  run.items.clear();
  std::vector<uint32_t> copies;  // where each vertex of the current item has gone
  const ScreenTriangle* previous = nullptr;
  for (size_t i = 0; i < run.triangles.size(); ++i) {
    if (!isVisible[i]) continue;
    const ScreenTriangle& triangle = run.triangles[i];
    const DrawList::MeshItem& item = list.opaque[triangle.item];
    if (!previous || previous->item != triangle.item) {
      copies.assign(item.mesh->vertices.size(), kNotCopied);
      run.items.push_back(item);
      run.items.back().submesh = {static_cast<uint32_t>(run.indices.size()), 0};
    } else if (previous->firstIndex == triangle.firstIndex) {
      continue;  // another piece of a clipped triangle
    }
    previous = &triangle;
    for (const uint32_t index : item.mesh->IndicesOf(item.submesh).subspan(triangle.firstIndex, 3)) {
      if (copies[index] == kNotCopied) {
        copies[index] = static_cast<uint32_t>(run.vertices.size());
        run.vertices.push_back(list.transforms[item.transformIndex].Apply(item.mesh->vertices[index]));
      }
      run.indices.push_back(copies[index]);
    }
    run.items.back().submesh.count += 3;
  }
}

}  // namespace engine
