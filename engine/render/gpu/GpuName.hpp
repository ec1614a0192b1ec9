#pragma once
#include <cstdint>
#include <memory>

namespace engine {

enum class GpuKind : uint8_t { Buffer, Texture, Framebuffer, Renderbuffer, VertexArray, Program };

/// The names that one graphics context has given out. Made by the display; a lost or closed one is gone for good.
class GpuContext;

/// Owns one thing on the graphics card. May end on any thread, and after its display; the card forgets it at the end
/// of the frame. Made only on the thread of the display.
class GpuName {
 public:
  GpuName() = default;
  explicit GpuName(GpuKind kind);
  GpuName(GpuName&& other) noexcept { *this = static_cast<GpuName&&>(other); }
  GpuName& operator=(GpuName&& other) noexcept;
  ~GpuName() { Free(); }

  uint32_t Id() const { return id_; }
  /// Whether it was made, in the display that draws now. What an asset made for another one must be made again.
  explicit operator bool() const;

 private:
  void Free();
  uint32_t id_ = 0;
  GpuKind kind_ = GpuKind::Buffer;
  std::shared_ptr<GpuContext> context_;
};

}  // namespace engine
