#include "engine/render/gpu/Geometry.hpp"

#include <GLES3/gl3.h>

namespace engine {

namespace {

void Declare(std::span<const VertexField> fields, size_t stride, uint32_t divisor) {
  static constexpr uint32_t kTypes[] = {GL_FLOAT, GL_UNSIGNED_BYTE, GL_BYTE, GL_SHORT};
  for (const VertexField& field : fields) {
    const auto location = static_cast<uint32_t>(field.location);
    glEnableVertexAttribArray(location);
    glVertexAttribPointer(location, field.count, kTypes[field.kind], field.kind != VertexField::kFloat,
                          static_cast<int>(stride), reinterpret_cast<const void*>(field.offset));
    glVertexAttribDivisor(location, divisor);
  }
}

}  // namespace

Geometry::Geometry(std::span<const VertexField> fields, size_t stride, std::span<const VertexField> perInstance,
                   size_t instanceStride)
    : array_(GpuKind::VertexArray), vertices_(GpuKind::Buffer), triangles_(GpuKind::Buffer) {
  glBindVertexArray(array_.Id());
  glBindBuffer(GL_ARRAY_BUFFER, vertices_.Id());
  Declare(fields, stride, 0);
  if (!perInstance.empty()) {
    instances_ = GpuName(GpuKind::Buffer);
    glBindBuffer(GL_ARRAY_BUFFER, instances_.Id());
    Declare(perInstance, instanceStride, 1);
  }
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, triangles_.Id());
  glBindVertexArray(0);
}

void Geometry::Write(const GpuName& buffer, const void* data, size_t size) {
  glBindBuffer(GL_ARRAY_BUFFER, buffer.Id());
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), data, GL_DYNAMIC_DRAW);
}

void Geometry::SetTriangles(std::span<const uint16_t> corners) {
  cornerSize_ = 2;
  Write(triangles_, corners.data(), corners.size_bytes());
}

void Geometry::SetTriangles(std::span<const uint32_t> corners) {
  cornerSize_ = 4;
  Write(triangles_, corners.data(), corners.size_bytes());
}

void Geometry::Draw(size_t first, size_t count) const {
  glBindVertexArray(array_.Id());
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), cornerSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(first * cornerSize_));
}

void Geometry::DrawInstances(size_t first, size_t count, size_t instances) const {
  glBindVertexArray(array_.Id());
  glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(count),
                          cornerSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(first * cornerSize_), static_cast<GLsizei>(instances));
}

}  // namespace engine
