#pragma once
#include <cstdint>
#include <memory>

namespace engine {

enum class GpuKind : uint8_t { Buffer, Texture, Framebuffer, Renderbuffer, VertexArray, Program };

class GpuContext;

/// RAII owner of an OpenGL object. Create it on the render thread. It may be destroyed on any thread, even after its
/// display: deletion is deferred to the end of the frame.
class GpuHandle {
 public:
  GpuHandle() = default;
  explicit GpuHandle(GpuKind kind);
  GpuHandle(GpuHandle&& other) noexcept { *this = static_cast<GpuHandle&&>(other); }
  GpuHandle& operator=(GpuHandle&& other) noexcept;
  ~GpuHandle() { Free(); }

  uint32_t Id() const { return id_; }
  /// Whether it is valid in the current context. An asset that was uploaded to another context must upload again.
  explicit operator bool() const;

 private:
  void Free();
  uint32_t id_ = 0;
  GpuKind kind_ = GpuKind::Buffer;
  std::shared_ptr<GpuContext> context_;
};

}  // namespace engine
