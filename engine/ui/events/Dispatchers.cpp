/*
 * Keeps dispatchers in the order they were added; the first that still exists and is on is active.
 */
#include "engine/ui/events/Dispatchers.hpp"

#include <algorithm>

namespace engine {

void Dispatchers::Add(EventDispatcher& dispatcher) {
  // Dropping the earlier entry avoids a duplicate and moves the dispatcher to the end.
  std::erase(dispatchers_, Ref<EventDispatcher>(dispatcher));  // it may have been re-enabled within a frame
  dispatchers_.emplace_back(dispatcher);
}

EventDispatcher* Dispatchers::Active() const {
  for (const Ref<EventDispatcher>& dispatcher : dispatchers_)
    if (dispatcher && dispatcher->IsOn()) return dispatcher.Get();
  return nullptr;
}

void Dispatchers::DropDisabled() {
  std::erase_if(dispatchers_, [](const Ref<EventDispatcher>& other) { return !other || !other->IsOn(); });
}

}  // namespace engine
