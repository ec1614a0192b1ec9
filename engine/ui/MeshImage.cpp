#include "engine/ui/MeshImage.hpp"

namespace engine {

void MeshImage::Draw(const PaintContext& context) {
  if (!mesh) return;
  const Element& element = GetElement();
  const PixelRect& at = context.exact;
  const Vec2 pivot{at.x + at.width * element.pivot.x, at.y + at.height * (1 - element.pivot.y)};
  const float units = scale * context.scale;
  std::vector<UiPainter::MeshCorner> corners;
  corners.reserve(mesh->vertices.size());
  for (const Mesh::Vertex& vertex : mesh->vertices) {
    const Pixel& c = vertex.color;
    const Color color{static_cast<float>(c.r) / 255, static_cast<float>(c.g) / 255, static_cast<float>(c.b) / 255,
                      static_cast<float>(c.a) / 255};
    corners.push_back({pivot + Vec2{vertex.position.x, -vertex.position.y} * units, vertex.uv, color * tint});
  }
  context.painter.Triangles(corners, mesh->indices, texture);
}

}  // namespace engine
