#include "engine/render/gpu/Geometry.hpp"

#include <GLES3/gl3.h>

namespace engine {

namespace {

void Place(const VertexField& field, size_t stride, size_t start) {
  static constexpr uint32_t kTypes[] = {GL_FLOAT, GL_UNSIGNED_BYTE, GL_BYTE, GL_SHORT};
  glVertexAttribPointer(static_cast<uint32_t>(field.location), field.count, kTypes[field.kind],
                        field.kind != VertexField::kFloat, static_cast<int>(stride),
                        reinterpret_cast<const void*>(start + field.offset));
}

}  // namespace

Geometry::Geometry(std::span<const VertexField> fields, size_t stride, std::span<const VertexField> perCopy,
                   size_t copyStride)
    : array_(GpuKind::VertexArray), perCopy_(perCopy.begin(), perCopy.end()), copyStride_(copyStride) {
  glBindVertexArray(array_.Id());
  glBindBuffer(GL_ARRAY_BUFFER, vertices_.Id());
  for (const VertexField& field : fields) {
    glEnableVertexAttribArray(static_cast<uint32_t>(field.location));
    Place(field, stride, 0);
  }
  for (const VertexField& field : perCopy) {
    glEnableVertexAttribArray(static_cast<uint32_t>(field.location));
    glVertexAttribDivisor(static_cast<uint32_t>(field.location), 1);
  }
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, triangles_.Id());
  glBindVertexArray(0);
}

void Geometry::SetTriangles(std::span<const uint16_t> corners) {
  cornerSize_ = 2;
  triangles_.Write(corners);
}

void Geometry::SetTriangles(std::span<const uint32_t> corners) {
  cornerSize_ = 4;
  triangles_.Write(corners);
}

void Geometry::Draw(size_t first, size_t count) const {
  glBindVertexArray(array_.Id());
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), cornerSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(first * cornerSize_));
}

void Geometry::DrawCopies(size_t first, size_t count, Buffer& list, size_t firstCopy, size_t copies) const {
  glBindVertexArray(array_.Id());
  glBindBuffer(GL_ARRAY_BUFFER, list.Id());
  for (const VertexField& field : perCopy_) Place(field, copyStride_, firstCopy * copyStride_);
  glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(count),
                          cornerSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(first * cornerSize_), static_cast<GLsizei>(copies));
}

}  // namespace engine
