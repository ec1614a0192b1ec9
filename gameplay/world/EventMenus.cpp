/*
 * Gives the event menu panel its back button, whose click goes to the panel's module.
 */
#include "gameplay/world/EventMenus.hpp"

#include "gameplay/widgets/CommonBackButton.hpp"

namespace gameplay {

void EventMenuPanel::Awake() {
  CommonBackButton::Create(*gameObject, title_, [this] { Module.OnCloseClick(); });
}

}  // namespace gameplay
