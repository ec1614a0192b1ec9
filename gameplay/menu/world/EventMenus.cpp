#include "gameplay/menu/world/EventMenus.hpp"

#include "gameplay/economy/widgets/CommonBackButton.hpp"

namespace gameplay {

void EventMenuPanel::Awake() {
  CommonBackButton::Create(*gameObject, title_, [this] { Module.OnCloseClick(); });
}

}  // namespace gameplay
