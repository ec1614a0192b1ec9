#pragma once
#include <cstddef>
#include <iterator>

#include "engine/render/gpu/GpuName.hpp"

namespace engine {

/// Bytes on the graphics card: vertices, corners of triangles, places of copies. May be written anew every frame.
class Buffer {
 public:
  template <class List>
  void Write(const List& list) {
    Write(std::data(list), std::size(list) * sizeof(*std::data(list)));
  }
  void Write(const void* data, size_t size);
  /// For the block "Frame" of all programs.
  void WriteFrame(const void* data, size_t size);
  uint32_t Id();
  explicit operator bool() const { return static_cast<bool>(name_); }

 private:
  GpuName name_;
};

}  // namespace engine
