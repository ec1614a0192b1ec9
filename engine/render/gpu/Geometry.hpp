#pragma once
#include <span>
#include <vector>

#include "engine/render/gpu/Buffer.hpp"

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
  /// `perCopy`: fields of a second list, which gives one entry to each copy of the triangles; see DrawCopies.
  Geometry(std::span<const VertexField> fields, size_t stride, std::span<const VertexField> perCopy = {},
           size_t copyStride = 0);

  template <class List>
  void SetVertices(const List& vertices) {
    vertices_.Write(vertices);
  }
  void SetTriangles(std::span<const uint16_t> corners);
  void SetTriangles(std::span<const uint32_t> corners);

  /// `first` and `count` are corners of triangles, in steps of three.
  void Draw(size_t first, size_t count) const;
  /// Draws `copies` times, with the entries of the list from `firstCopy` on.
  void DrawCopies(size_t first, size_t count, Buffer& list, size_t firstCopy, size_t copies) const;
  explicit operator bool() const { return static_cast<bool>(array_); }

 private:
  GpuName array_;
  Buffer vertices_, triangles_;
  std::vector<VertexField> perCopy_;
  size_t copyStride_ = 0;
  size_t cornerSize_ = 0;
};

}  // namespace engine
