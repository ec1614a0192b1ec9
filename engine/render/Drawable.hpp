#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

class DrawList;
class Renderer;

/// Anything that cameras see. It shows while it is on and the world has a renderer.
class Drawable : public Component {
 public:
  FIELDS(Drawable)
  FIELD(int, sortingLayer, 0);  ///< see-through things of higher layers are drawn over those of lower ones
  FIELD(int, order, 0);         ///< the same within a sorting layer

  void Enable() override;
  void Disable() override;
  /// Adds what the list's camera would see of it.
  virtual void Draw(DrawList& list) = 0;

 private:
  friend class Renderer;
  size_t place_ = 0;  ///< in the renderer's list, from 1
};

}  // namespace engine
