#pragma once
#include <cstddef>
#include <span>

#include "engine/render/gpu/GpuName.hpp"

namespace engine {

/// One input of a vertex shader.
struct VertexField {
  enum Kind : uint8_t { kFloat, kByte, kSignedByte, kShort };  ///< all but floats reach the shader as 0 to 1 or -1 to 1
  int location;
  int count;
  size_t offset;
  Kind kind = kFloat;
};

/// Vertices, and triangles between them, on the graphics card. May be written anew every frame.
class Geometry {
 public:
  Geometry() = default;
  /// `perInstance`: fields of a second list, of which each copy of the triangles gets one entry.
  Geometry(std::span<const VertexField> fields, size_t stride, std::span<const VertexField> perInstance = {},
           size_t instanceStride = 0);

  template <class List>
  void SetVertices(const List& vertices) {
    Write(vertices_, std::data(vertices), std::size(vertices) * sizeof(*std::data(vertices)));
  }
  template <class List>
  void SetInstances(const List& instances) {
    Write(instances_, std::data(instances), std::size(instances) * sizeof(*std::data(instances)));
  }
  void SetTriangles(std::span<const uint16_t> corners);
  void SetTriangles(std::span<const uint32_t> corners);

  /// `first` and `count` are corners of triangles, in steps of three.
  void Draw(size_t first, size_t count) const;
  void DrawInstances(size_t first, size_t count, size_t instances) const;
  explicit operator bool() const { return static_cast<bool>(array_); }

 private:
  static void Write(const GpuName& buffer, const void* data, size_t size);
  GpuName array_, vertices_, instances_, triangles_;
  uint32_t cornerSize_ = 0;
};

}  // namespace engine
