#pragma once
#include <string_view>

#include "framework/registry/Members.hpp"

#define PANEL_MESSAGE(Name) static constexpr std::string_view Name = #Name;
/// Declares the six message IDs of a screen; an ID's text is its name. A new screen uses this in a header of its own:
/// `struct RateMessageID { PANEL_MESSAGES(Rate) };`.
#define PANEL_MESSAGES(Screen)                  \
  PANEL_MESSAGE(Screen##Panel_Open)             \
  PANEL_MESSAGE(Screen##Panel_Hide)             \
  PANEL_MESSAGE(Screen##Panel_Close)            \
  PANEL_MESSAGE(Screen##Panel_Refresh)          \
  PANEL_MESSAGE(Screen##Panel_OpenByPopupQueue) \
  PANEL_MESSAGE(Screen##Panel_OpenWithCloseCallback)

namespace framework {

/// The message IDs of the listed screens. FRAMEWORK_SCREENS says which of them a screen handles.
struct PanelMessageID {
#define MESSAGES(Space, Screen, ...) PANEL_MESSAGES(Screen)
  FRAMEWORK_SCREENS(MESSAGES)
#undef MESSAGES
};

}  // namespace framework
