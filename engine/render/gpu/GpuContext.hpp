#pragma once
#include <mutex>
#include <utility>
#include <vector>

#include "engine/render/gpu/GpuName.hpp"

namespace engine {

class GpuContext {
 public:
  /// The context that belongs to this thread, as graphics libraries keep it too; none on other threads.
  static std::shared_ptr<GpuContext>& Current();

  void Free(GpuKind kind, uint32_t id);  ///< from any thread
  void Sweep();                          ///< really frees; on the display's own thread

  bool isSoftware = false;      ///< the processor draws, as there is no graphics card
  bool filtersSlanted = false;  ///< pictures that are seen flat, as roads are, can stay sharp at little cost

 private:
  std::mutex mutex_;
  std::vector<std::pair<GpuKind, uint32_t>> freed_;
};

}  // namespace engine
