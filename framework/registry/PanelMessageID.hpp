#pragma once
#include <string_view>

#include "framework/registry/Members.hpp"

namespace framework {

/// The six message IDs of each screen; an ID's text is its name. FRAMEWORK_SCREENS says which of them a screen handles.
struct PanelMessageID {
#define PANEL_MESSAGE(Name) static constexpr std::string_view Name = #Name;
#define PANEL_MESSAGES(Space, Screen, accessor, answers) \
  PANEL_MESSAGE(Screen##Panel_Open)                      \
  PANEL_MESSAGE(Screen##Panel_Hide)                      \
  PANEL_MESSAGE(Screen##Panel_Close)                     \
  PANEL_MESSAGE(Screen##Panel_Refresh)                   \
  PANEL_MESSAGE(Screen##Panel_OpenByPopupQueue)          \
  PANEL_MESSAGE(Screen##Panel_OpenWithCloseCallback)
  FRAMEWORK_SCREENS(PANEL_MESSAGES)
#undef PANEL_MESSAGES
#undef PANEL_MESSAGE
};

}  // namespace framework
