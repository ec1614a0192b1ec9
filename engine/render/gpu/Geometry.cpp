/*
 * Ties a vertex and an index buffer to one vertex array object and draws indexed triangles from
 * them. The constructor records the vertex layout once; later writes replace the buffers' contents
 * but keep their ids, so the layout stays valid. Instance attributes are only enabled there, since
 * their buffer and start change with each draw. Indices must be set before drawing, as their size
 * selects the index type and byte offset.
 */
#include "engine/render/gpu/Geometry.hpp"

#include <GLES3/gl3.h>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

// Records the buffer bound to GL_ARRAY_BUFFER in the bound vertex array, so both must be bound
// first. kTypes follows the order of VertexAttribute::Kind.
void SetAttributePointer(const VertexAttribute& attribute, size_t stride, size_t start) {
  static constexpr uint32_t kTypes[] = {GL_FLOAT, GL_UNSIGNED_BYTE, GL_BYTE, GL_SHORT};
  glVertexAttribPointer(static_cast<uint32_t>(attribute.location), attribute.count, kTypes[attribute.kind],
                        attribute.kind != VertexAttribute::kFloat, static_cast<int>(stride),
                        reinterpret_cast<const void*>(start + attribute.offset));
}

}  // namespace

Geometry::Geometry(std::span<const VertexAttribute> attributes, size_t stride,
                   std::span<const VertexAttribute> instanceAttributes, size_t instanceStride)
    : vertexArray_(GpuKind::VertexArray),
      instanceAttributes_(instanceAttributes.begin(), instanceAttributes.end()),
      instanceStride_(instanceStride) {
  glBindVertexArray(vertexArray_.Id());
  glBindBuffer(GL_ARRAY_BUFFER, vertices_.Id());
  for (const VertexAttribute& attribute : attributes) {
    glEnableVertexAttribArray(static_cast<uint32_t>(attribute.location));
    SetAttributePointer(attribute, stride, 0);
  }
  for (const VertexAttribute& attribute : instanceAttributes) {
    glEnableVertexAttribArray(static_cast<uint32_t>(attribute.location));
    // Divisor 1 advances the attribute once per instance instead of once per vertex.
    glVertexAttribDivisor(static_cast<uint32_t>(attribute.location), 1);
  }
  // The vertex array stores this binding, so it must be made before the array is unbound.
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_.Id());
  glBindVertexArray(0);
}

void Geometry::SetIndices(std::span<const uint16_t> indices) {
  indexSize_ = 2;
  // Write binds GL_ARRAY_BUFFER even for indices, which leaves the index binding of the bound
  // vertex array alone.
  indices_.Write(indices);
}

void Geometry::SetIndices(std::span<const uint32_t> indices) {
  indexSize_ = 4;
  indices_.Write(indices);
}

void Geometry::Draw(size_t first, size_t count) const {
  GpuContext::Current()->CountDraw(count / 3);
  glBindVertexArray(vertexArray_.Id());
  glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), indexSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                 reinterpret_cast<const void*>(first * indexSize_));
}

void Geometry::DrawInstanced(size_t first, size_t count, Buffer& instanceBuffer, size_t firstInstance,
                             size_t instanceCount) const {
  GpuContext::Current()->CountDraw(count / 3 * instanceCount);
  glBindVertexArray(vertexArray_.Id());
  // The pointers are moved to reach the first instance: with a stride of 64, firstInstance 3
  // starts at byte 192.
  glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer.Id());
  for (const VertexAttribute& attribute : instanceAttributes_)
    SetAttributePointer(attribute, instanceStride_, firstInstance * instanceStride_);
  glDrawElementsInstanced(GL_TRIANGLES, static_cast<GLsizei>(count),
                          indexSize_ == 2 ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                          reinterpret_cast<const void*>(first * indexSize_), static_cast<GLsizei>(instanceCount));
}

}  // namespace engine
