#pragma once
#include "engine/math/Fields.hpp"
#include "engine/objects/Component.hpp"

namespace engine {

class DrawList;
class Renderer;

/// Base of all components that cameras render. It registers with the world's renderer while it is enabled.
class Drawable : public Component {
 public:
  FIELDS(Drawable)
  FIELD(int, sortingLayer, 0);  ///< transparent items of higher layers draw on top
  FIELD(int, order, 0);         ///< draw order within a sorting layer
  FIELD(bool, sharp, false);    ///< quads only: no motion blur and no ambient occlusion

  void Enable() override;
  void Disable() override;
  /// Submits its visible geometry to the list.
  virtual void Draw(DrawList& list) = 0;

 private:
  friend class Renderer;
  size_t index_ = 0;  ///< 1-based index in the renderer's list; 0: not registered
};

}  // namespace engine
