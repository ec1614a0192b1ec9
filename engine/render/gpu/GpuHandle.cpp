/*
 * Creates OpenGL objects on the render thread and collects their ids for later deletion. A handle
 * keeps its context alive through a shared pointer, so Free can queue the id from any thread;
 * DeleteReleased then makes the OpenGL calls on the render thread. The mutex guards that queue.
 */
#include "engine/render/gpu/GpuHandle.hpp"

#include <GLES3/gl3.h>

#include "engine/core/Log.hpp"
#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

std::shared_ptr<GpuContext>& GpuContext::Current() {
  thread_local std::shared_ptr<GpuContext> current;
  return current;
}

void GpuContext::Free(GpuKind kind, uint32_t id) {
  const std::lock_guard lock(mutex_);
  freed_.emplace_back(kind, id);
}

void GpuContext::DeleteReleased() {
  const std::lock_guard lock(mutex_);
  for (const auto& [kind, id] : freed_) {
    if (kind == GpuKind::Buffer) glDeleteBuffers(1, &id);
    if (kind == GpuKind::Texture) glDeleteTextures(1, &id);
    if (kind == GpuKind::Framebuffer) glDeleteFramebuffers(1, &id);
    if (kind == GpuKind::Renderbuffer) glDeleteRenderbuffers(1, &id);
    if (kind == GpuKind::VertexArray) glDeleteVertexArrays(1, &id);
    if (kind == GpuKind::Program) glDeleteProgram(id);
  }
  freed_.clear();
}

GpuHandle::GpuHandle(GpuKind kind) : kind_(kind), context_(GpuContext::Current()) {
  ENGINE_ASSERT(context_);  // render thread only
  if (kind == GpuKind::Buffer) glGenBuffers(1, &id_);
  if (kind == GpuKind::Texture) glGenTextures(1, &id_);
  if (kind == GpuKind::Framebuffer) glGenFramebuffers(1, &id_);
  if (kind == GpuKind::Renderbuffer) glGenRenderbuffers(1, &id_);
  if (kind == GpuKind::VertexArray) glGenVertexArrays(1, &id_);
  if (kind == GpuKind::Program) id_ = glCreateProgram();
}

GpuHandle& GpuHandle::operator=(GpuHandle&& other) noexcept {
  if (this == &other) return *this;
  // Gives up the old object first, while kind_ and context_ still describe it.
  Free();
  // Zero marks the source as empty, so its destructor queues nothing.
  id_ = std::exchange(other.id_, 0);
  kind_ = other.kind_;
  context_ = std::move(other.context_);
  return *this;
}

GpuHandle::operator bool() const {
  // A handle from another context tests false here, though it still owns its object.
  return id_ && context_ == GpuContext::Current();
}

void GpuHandle::Free() {
  if (id_ && context_) context_->Free(kind_, id_);
  id_ = 0;
}

}  // namespace engine
