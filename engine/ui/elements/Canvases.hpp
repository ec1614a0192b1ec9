#pragma once
#include "engine/ui/elements/Canvas.hpp"

namespace engine {

/// The enabled canvases of a world. They register themselves with this service, which Ui provides.
class Canvases {
 public:
  void Add(Canvas& canvas);
  std::vector<Canvas*> BackToFront() const;
  void DropDisabled();  ///< they register again when they are enabled

 private:
  std::vector<Ref<Canvas>> canvases_;
};

}  // namespace engine
