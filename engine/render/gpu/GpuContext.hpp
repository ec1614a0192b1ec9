#pragma once
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/render/gpu/GpuHandle.hpp"

namespace engine {

/// Per-context state: capabilities, and a queue for the deferred deletion of OpenGL objects.
class GpuContext {
 public:
  /// The calling thread's context, thread-local as in OpenGL; null on other threads.
  static std::shared_ptr<GpuContext>& Current();

  void Free(GpuKind kind, uint32_t id);  ///< queues the deletion; thread-safe
  void DeleteReleased();                 ///< render thread only

  /// Running totals, for benchmarks and tests.
  struct Counters {
    int64_t drawCalls = 0;
    int64_t triangles = 0;
    int64_t programs = 0;  ///< compiled and linked
  };
  void CountDraw(size_t triangles) {
    ++counters.drawCalls;
    counters.triangles += static_cast<int64_t>(triangles);
  }

  Counters counters;
  std::string driver;       ///< its name and version
  bool isSoftware = false;  ///< a software rasterizer such as llvmpipe
  bool hasAnisotropicFiltering = false;

 private:
  std::mutex mutex_;
  std::vector<std::pair<GpuKind, uint32_t>> freed_;
};

}  // namespace engine
