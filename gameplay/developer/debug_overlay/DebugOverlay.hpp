#pragma once
#include <string>

#include "engine/objects/Object.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace gameplay {

/// A component that shows a template of Prefabs/DebugOverlay above all other UI while it is enabled.
class DebugOverlay : public engine::Component {
 public:
  void Enable() override;
  void Disable() override;

 protected:
  engine::Object& CreateView(const std::string& name);  ///< throws if the template is missing

 private:
  engine::Ref<engine::Object> view_;
};

/// Scales the Canvas on its object so that all of its reference size is on the screen, at any aspect ratio.
class ExpandCanvas : public engine::Component {
 public:
  FIELDS(ExpandCanvas)
  void Frame() override;
};

/// Lets the user drag a UI element around.
class DragToMove : public engine::Component, public engine::UiEventHandler {
 public:
  FIELDS(DragToMove)
  engine::UiEventKinds Handled() const override { return {engine::UiEventKind::Drag}; }
  void Handle(engine::UiEventKind kind, engine::UiEvent& event) override;
};

}  // namespace gameplay
