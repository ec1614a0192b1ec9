/*
 * Creates the buffer object on first use and replaces its whole store on each write, so a write
 * may change the size.
 */
#include "engine/render/gpu/Buffer.hpp"

#include <GLES3/gl3.h>

namespace engine {

uint32_t Buffer::Id() {
  // A handle from another context tests false, so a new object takes its place here.
  if (!handle_) handle_ = GpuHandle(GpuKind::Buffer);
  return handle_.Id();
}

void Buffer::Write(const void* data, size_t size) {
  glBindBuffer(GL_ARRAY_BUFFER, Id());
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), data, GL_DYNAMIC_DRAW);
}

void Buffer::WriteFrameUniforms(const void* data, size_t size) {
  glBindBuffer(GL_UNIFORM_BUFFER, Id());
  glBufferData(GL_UNIFORM_BUFFER, static_cast<GLsizeiptr>(size), data, GL_DYNAMIC_DRAW);
  glBindBufferBase(GL_UNIFORM_BUFFER, 0, Id());
}

}  // namespace engine
