#pragma once
#include "engine/render/Mesh.hpp"
#include "engine/ui/Graphic.hpp"

namespace engine {

/// Shows a mesh flat on the screen, without light: its metres are units of the canvas, seen from the pivot.
class MeshImage : public Graphic {
 public:
  FIELDS_FROM(MeshImage, Graphic)
  FIELD(Asset<Picture>, texture);
  FIELD(Color, tint);

  Asset<Mesh> mesh;
  float scale = 1;  ///< units a metre

  void Draw(const PaintContext& context) override;
};

}  // namespace engine
