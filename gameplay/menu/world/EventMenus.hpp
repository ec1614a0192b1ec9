#pragma once
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The screen of a kind of race that is still to come: a title and the way back.
class EventMenuPanel : public framework::PanelBase {
 public:
  EventMenuPanel(framework::UIModuleBase& module, std::string title)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer, .needImageMask = true}),
        title_(std::move(title)) {}
  void Awake() override;

 private:
  std::string title_;
};

struct CurcuitRacePanel : EventMenuPanel {
  explicit CurcuitRacePanel(framework::UIModuleBase& module) : EventMenuPanel(module, "CIRCUIT RACE") {}
};
struct DragRacePanel : EventMenuPanel {
  explicit DragRacePanel(framework::UIModuleBase& module) : EventMenuPanel(module, "DRAG RACE") {}
};
struct RivalsRacePanel : EventMenuPanel {
  explicit RivalsRacePanel(framework::UIModuleBase& module) : EventMenuPanel(module, "RIVALS") {}
};

class CurcuitRaceModule : public framework::PanelModule<CurcuitRacePanel> {};
class DragRaceModule : public framework::PanelModule<DragRacePanel> {};
class RivalsRaceModule : public framework::PanelModule<RivalsRacePanel> {};

}  // namespace gameplay
