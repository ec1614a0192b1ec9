#pragma once
#include <span>
#include <vector>

#include "engine/render/gpu/Buffer.hpp"

namespace engine {

/// One input of a vertex shader.
struct VertexAttribute {
  enum Kind : uint8_t { kFloat, kByte, kSignedByte, kShort };  ///< integers are normalized to 0..1 or -1..1
  int location;
  int count;
  size_t offset;
  Kind kind = kFloat;
};

/// A vertex array object with its vertex and index buffers. They may be rewritten every frame.
class Geometry {
 public:
  Geometry() = default;
  /// `instanceAttributes` describes the per-instance buffer that DrawInstanced takes.
  Geometry(std::span<const VertexAttribute> attributes, size_t stride,
           std::span<const VertexAttribute> instanceAttributes = {}, size_t instanceStride = 0);

  template <class List>
  void SetVertices(const List& vertices) {
    vertices_.Write(vertices);
  }
  void SetIndices(std::span<const uint16_t> indices);
  void SetIndices(std::span<const uint32_t> indices);

  /// `first` and `count` are in indices.
  void Draw(size_t first, size_t count) const;
  void DrawInstanced(size_t first, size_t count, Buffer& instanceBuffer, size_t firstInstance,
                     size_t instanceCount) const;
  explicit operator bool() const { return static_cast<bool>(vertexArray_); }

 private:
  GpuHandle vertexArray_;
  Buffer vertices_;
  Buffer indices_;
  std::vector<VertexAttribute> instanceAttributes_;
  size_t instanceStride_ = 0;
  size_t indexSize_ = 0;
};

}  // namespace engine
