#pragma once
#include "engine/render/Mesh.hpp"
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

/// Draws a mesh as unlit 2D geometry, with its origin at the element's pivot.
class MeshImage : public Graphic {
 public:
  FIELDS_FROM(MeshImage, Graphic)
  FIELD(Asset<Picture>, texture);
  FIELD(Color, tint);

  Asset<Mesh> mesh;
  float scale = 1;  ///< canvas units per metre

  void Draw(const PaintContext& context) override;
};

}  // namespace engine
