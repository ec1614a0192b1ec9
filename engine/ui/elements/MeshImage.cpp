/*
 * Flattens a mesh onto the canvas by dropping z, and paints its triangles with the vertex colours
 * multiplied by the tint.
 */
#include "engine/ui/elements/MeshImage.hpp"

namespace engine {

void MeshImage::Draw(const PaintContext& context) {
  if (!mesh) return;
  const Element& element = GetElement();
  const PixelRect& rect = context.exactRect;
  // Pixel rectangles have y down while the pivot counts from the bottom, hence 1 - pivot.y. The
  // vertices' y is negated below for the same reason.
  const Vec2 pivot{rect.x + rect.width * element.pivot.x, rect.y + rect.height * (1 - element.pivot.y)};
  const float pixelsPerMetre = scale * context.scale;
  std::vector<UiPainter::MeshVertex> vertices;
  vertices.reserve(mesh->vertices.size());
  for (const Mesh::Vertex& vertex : mesh->vertices) {
    const Pixel& c = vertex.color;
    const Color color{static_cast<float>(c.r) / 255, static_cast<float>(c.g) / 255, static_cast<float>(c.b) / 255,
                      static_cast<float>(c.a) / 255};
    vertices.push_back({pivot + Vec2{vertex.position.x, -vertex.position.y} * pixelsPerMetre, vertex.uv, color * tint});
  }
  context.painter.Triangles(vertices, mesh->indices, texture);
}

}  // namespace engine
