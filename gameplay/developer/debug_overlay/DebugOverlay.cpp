/*
 * Copies a named UI template below the component's own object, then shows or hides that copy as
 * the component is enabled or disabled. Two independent helpers fit a canvas to the screen and let
 * a drag move an element.
 */
#include "gameplay/developer/debug_overlay/DebugOverlay.hpp"

#include <stdexcept>

#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/ResourcesManager.hpp"

namespace gameplay {

engine::Object& DebugOverlay::CreateView(const std::string& name) {
  const auto prefab = framework::ResourcesManager::Instance().Load("Prefabs/DebugOverlay/" + name);
  if (!prefab) throw std::runtime_error("there is no debug overlay " + name);
  view_ = GetWorld().Copy(prefab->Root(), &GetObject());
  view_->name = name;
  return *view_;
}

void DebugOverlay::Enable() {
  // Enabling has no effect on the UI until CreateView has set view_.
  if (view_) view_->SetActive(true);
}

void DebugOverlay::Disable() {
  if (view_) view_->SetActive(false);
}

void ExpandCanvas::Frame() {
  engine::Canvas& canvas = *GetObject().Get<engine::Canvas>();
  const engine::Vec2 ratio = engine::Screen::Of(GetWorld()).size / canvas.referenceSize;
  // Picks the tighter axis: a 2400 x 1080 screen and a 1920 x 1080 reference give ratios 1.25 and
  // 1, so match becomes 1.
  canvas.match = ratio.x < ratio.y ? 0 : 1;
}

void DragToMove::Handle(engine::UiEventKind, engine::UiEvent& event) {
  GetObject().SetPosition(GetObject().Position() + engine::Vec3{event.delta.x, event.delta.y, 0});
}

}  // namespace gameplay
