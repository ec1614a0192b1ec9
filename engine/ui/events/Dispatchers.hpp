#pragma once
#include <functional>

#include "engine/ui/events/EventDispatcher.hpp"

namespace engine {

/// The enabled event dispatchers of a world. They register themselves with this service, which Ui provides.
class Dispatchers {
 public:
  void Add(EventDispatcher& dispatcher);
  EventDispatcher* Active() const;  ///< the one that was enabled first; null if there is none
  void DropDisabled();              ///< they register again when they are enabled

  /// Appends the scene objects under a screen point, nearest first. They rank behind all canvases.
  std::function<void(Vec2 screenPoint, std::vector<Object*>& hits)> sceneRaycast;

 private:
  std::vector<Ref<EventDispatcher>> dispatchers_;
};

}  // namespace engine
