#pragma once
#include <cstddef>
#include <iterator>

#include "engine/render/gpu/GpuHandle.hpp"

namespace engine {

/// An OpenGL buffer object for vertices, indices, instances or uniforms. It may be rewritten every frame.
class Buffer {
 public:
  template <class List>
  void Write(const List& list) {
    Write(std::data(list), std::size(list) * sizeof(*std::data(list)));
  }
  void Write(const void* data, size_t size);
  /// Uploads and binds it as the uniform block "Frame" of all programs.
  void WriteFrameUniforms(const void* data, size_t size);
  uint32_t Id();
  explicit operator bool() const { return static_cast<bool>(handle_); }

 private:
  GpuHandle handle_;
};

}  // namespace engine
