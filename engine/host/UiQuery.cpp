#include "engine/host/UiQuery.hpp"

#include <algorithm>

#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Canvases.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

namespace engine::UiQuery {
namespace {

using Objects = std::vector<std::unique_ptr<Object>>;

void CollectMatches(const Objects& objects, std::string_view path, std::vector<const Object*>& matches) {
  const size_t slash = path.find('/');
  const std::string_view name = path.substr(0, slash);
  for (const auto& object : objects) {
    if (object->name != name) continue;
    if (slash == std::string_view::npos)
      matches.push_back(object.get());
    else
      CollectMatches(object->Children(), path.substr(slash + 1), matches);
  }
  for (const auto& object : objects) CollectMatches(object->Children(), path, matches);
}

std::vector<const Object*> Matches(const World& world, std::string_view path) {
  std::vector<const Object*> matches;
  CollectMatches(world.Roots(), path, matches);
  return matches;
}

std::string ListNames(const Objects& objects) {
  std::string names;
  for (const auto& object : objects)
    if (!object->name.empty()) names += " '" + object->name + "'";
  return names;
}

/// The names of the controls below an object that can be pressed now, each once.
std::string ListPressable(const Object& parent) {
  constexpr int kMaxListed = 12;
  std::string names;
  int count = 0;
  for (const Selectable* control : parent.FindAll<Selectable>(Search::Children)) {
    const Object& object = control->GetObject();
    const std::string name = " '" + object.name + "'";
    if (!control->IsInteractable() || !IsVisible(object) || names.find(name) != std::string::npos) continue;
    if (++count > kMaxListed) return names + " ...";
    names += name;
  }
  return names;
}

/// The names of what is open on the canvases: each panel has a CanvasGroup.
void AppendOpenPanels(const Objects& objects, std::string& names) {
  for (const auto& object : objects) {
    if (!object->IsActive()) continue;
    if (object->Get<CanvasGroup>())
      names += " '" + object->name + "'";
    else
      AppendOpenPanels(object->Children(), names);
  }
}

/// Lists the children at the longest prefix of the path that exists, and what can be pressed below it.
std::string DescribeNearest(const World& world, std::string path) {
  for (size_t slash = path.rfind('/'); slash != std::string::npos; slash = path.rfind('/')) {
    path.resize(slash);
    const std::vector<const Object*> matches = Matches(world, path);
    if (matches.empty()) continue;
    const std::string pressable = ListPressable(*matches[0]);
    return "in " + path + ":" + ListNames(matches[0]->Children()) +
           (pressable.empty() ? "" : "; pressable there:" + pressable);
  }
  std::string panels;
  for (const Canvas* canvas : world.Get<Canvases>().BackToFront())
    AppendOpenPanels(canvas->GetObject().Children(), panels);
  return panels.empty() ? "only" + ListNames(world.Roots()) : "open are only" + panels;
}

}  // namespace

bool IsVisible(const Object& object) {
  const auto isFadedOut = [](const CanvasGroup* group) { return group->alpha <= 0; };
  return object.IsActive() && std::ranges::none_of(object.FindAll<CanvasGroup>(Search::Parents), isFadedOut);
}

const Object* Find(const World& world, const std::string& path, std::string& actual) {
  const std::vector<const Object*> matches = Matches(world, path);
  for (const Object* match : matches)
    if (IsVisible(*match)) return match;
  actual = matches.empty() ? DescribeNearest(world, path) : "the object, but inactive or faded out";
  return nullptr;
}

std::optional<std::string> TextOf(const World& world, const std::string& path, std::string& actual) {
  const Object* object = Find(world, path, actual);
  if (!object) return std::nullopt;
  const InputField* field = object->Get<InputField>();
  const Text* label = object->Get<Text>();
  if (!field && !label) {
    actual = "the object, but without a text";
    return std::nullopt;
  }
  const std::string text = field ? field->value : label->text;
  actual = "'" + text + "'";
  return text;
}

Vec2 ScreenPoint(const Object& element, Vec2 fraction) {
  element.GetWorld()->Get<Ui>().UpdateLayout();  // it may have been created or changed since the last frame
  const Rect rect = element.Get<Element>()->LocalRect();
  const Vec3 point = element.ToWorld({rect.x + rect.width * fraction.x, rect.y + rect.height * fraction.y, 0});
  return {point.x, point.y};
}

bool IsReachable(const World& world, const Object& element, Vec2 position, std::string& actual) {
  const EventDispatcher* dispatcher = world.Get<Ui>().Dispatcher();
  const std::vector<Object*> hits = dispatcher ? dispatcher->Cast(position) : std::vector<Object*>();
  const Vec2 screen = world.Get<Screen>().size;
  if (!dispatcher)
    actual = "no active event dispatcher";
  else if (!IsInteractable(element))
    actual = "the element, but it isn't interactable";
  else if (position.x < 0 || position.y < 0 || position.x > screen.x || position.y > screen.y)
    actual = "the element, but off the screen";
  else if (hits.empty())
    actual = "the element, but a pointer hits nothing there";
  else if (hits[0] != &element && !hits[0]->IsDescendantOf(element))
    actual = "'" + hits[0]->PathFrom(nullptr) + "' in front of it";
  else
    return true;
  return false;
}

std::optional<Vec2> ReachableCentre(const World& world, const std::string& path, std::string& actual) {
  const Element* element = Find<Element>(world, path, actual);
  if (!element) return std::nullopt;
  const Vec2 centre = ScreenPoint(element->GetObject());
  if (!IsReachable(world, element->GetObject(), centre, actual)) return std::nullopt;
  return centre;
}

}  // namespace engine::UiQuery
