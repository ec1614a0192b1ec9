#include "gameplay/base/device_input/FocusCheck.hpp"

#include <algorithm>
#include <stdexcept>

#include "engine/ui/Ui.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/StartBox.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/base/device_input/InputComponents.hpp"
#include "gameplay/base/device_input/ScrollIntoView.hpp"

namespace gameplay {
namespace {

using engine::Object;
using engine::Rect;
using engine::Vec2;

constexpr double kSettleTime = 0.3;  // s, for scrolling and scaling
constexpr float kRounding = 1.5f;    // pixels; the painter snaps to them

/// The progress of the step: which controls have had the focus, and whose frame couldn't be seen.
struct FocusCheck {
  std::vector<engine::Ref<Object>> visited;
  engine::Ref<Object> current;
  double focusTime = 0;
  std::string faults;
};

/// Whether `object` is drawn after `other`, which isn't one of its ancestors.
bool IsInFrontOf(const Object& object, const Object& other) {
  const Object* branch = &object;
  while (branch->Parent() && !other.IsDescendantOf(*branch->Parent())) branch = branch->Parent();
  const Object* otherBranch = &other;
  while (otherBranch->Parent() != branch->Parent()) otherBranch = otherBranch->Parent();
  return branch->SiblingIndex() > otherBranch->SiblingIndex();
}

/// What covers the frame at a point: something of a panel further in front, as the frame is drawn over its own panel.
/// Tips don't count: they go away by themselves.
const Object* FindCover(const Object& control, Vec2 point) {
  const Object& tips = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::TipLayer);
  const auto* panel = control.Find<framework::PanelRoot>(engine::Search::Parents);
  for (const Object* hit : control.GetWorld()->Get<engine::Ui>().Dispatcher()->Cast(point)) {
    if (panel && (hit == &panel->GetObject() || hit->IsDescendantOf(panel->GetObject()))) return nullptr;
    if (panel && IsInFrontOf(*hit, panel->GetObject()) && !hit->IsDescendantOf(tips)) return hit;
  }
  return nullptr;
}

/// Empty if the control and its frame can be seen whole.
std::string FindFault(const Object& control) {
  const engine::World& world = *control.GetWorld();
  world.Get<engine::Ui>().UpdateLayout();
  const engine::Element& element = *control.Get<engine::Element>();
  const Rect rect = ScreenRectOf(control);
  const float distance = engine::StartBox::kDistance * element.FindCanvas()->Scale();
  const Rect frame{rect.x - distance, rect.y, rect.width + 2 * distance, rect.height + distance};  // open at the bottom
  const Vec2 screen = engine::Screen::Of(world).size;
  if (frame.x < -kRounding || frame.y < -kRounding || frame.Right() > screen.x + kRounding ||
      frame.Top() > screen.y + kRounding)
    return "reaches over the edge of the screen";
  if (const Object* parent = FindCuttingParent(control)) return "is cut off by " + parent->name;
  for (const Vec2 corner :
       {Vec2{frame.x, frame.Top()}, {frame.Right(), frame.Top()}, {frame.x, frame.y}, {frame.Right(), frame.y}})
    if (const Object* cover = FindCover(control, corner)) return "is covered by " + cover->PathFrom(nullptr);
  return {};
}

FocusNavigator& Navigator() {
  return *framework::UICanvasManager::Instance().Canvas()->gameObject->Get<CanvasNavigator>();
}

bool CheckFocus(engine::Script::Context& context) {
  if (!context.state.has_value()) {
    if (!Navigator().CanHandle(PhysicsDeviceInputActionType::Up)) return true;  // in a race, the arrows drive
    context.state = FocusCheck();
  }
  context.timeout = engine::Script::kNoTimeout;
  auto& check = std::any_cast<FocusCheck&>(context.state);
  if (check.current && context.elapsed - check.focusTime < kSettleTime) return false;
  if (check.current)
    if (const std::string fault = FindFault(*check.current); !fault.empty())
      check.faults += "\n  " + check.current->PathFrom(nullptr) + " " + fault;

  for (engine::Selectable* control : Navigator().FindControls()) {
    const engine::Ref<Object> object(control->GetObject());
    if (std::ranges::find(check.visited, object) != check.visited.end()) continue;
    check.visited.push_back(object);
    check.current = object;
    check.focusTime = context.elapsed;
    Navigator().FocusOn(*control);
    return false;
  }
  if (!check.faults.empty()) throw std::runtime_error("the focus can't be seen:" + check.faults);
  return true;
}

}  // namespace

void AddFocusCheck(engine::Script& script) {
  script.Add(
      {"check focus", "", "gives every control the focus, and fails if its frame can't be seen whole", 0, CheckFocus});
}

}  // namespace gameplay
