// Script steps that wait until the UI shows something, or read from it.
#include <cstdio>

#include "engine/host/Steps.hpp"
#include "engine/host/UiQuery.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

namespace engine {
namespace {

using Context = Script::Context;

bool IsShown(const World& world, Context& context) {
  return UiQuery::Find(world, context.Text(), context.actual) != nullptr;
}

bool IsHidden(const World& world, Context& context) {
  if (!IsShown(world, context)) return true;
  context.actual = "the object, still visible";
  return false;
}

bool IsPressable(const World& world, Context& context) {
  return UiQuery::ReachableCentre(world, context.Text(), context.actual).has_value();
}

bool IsSelected(const World& world, Context& context) {
  const Object* object = UiQuery::Find(world, context.Text(), context.actual);
  if (!object) return false;
  const EventDispatcher* dispatcher = world.Get<Ui>().Dispatcher();
  const Object* selected = dispatcher ? dispatcher->Selected() : nullptr;
  context.actual = selected ? "'" + selected->PathFrom(nullptr) + "' selected" : "nothing selected";
  return selected == object;
}

template <bool kExpected>
bool ToggleIs(const World& world, Context& context) {
  const Toggle* toggle = UiQuery::Find<Toggle>(world, context.Text(), context.actual);
  if (!toggle) return false;
  context.actual = toggle->isSet ? "it is on" : "it is off";
  return toggle->isSet == kExpected;
}

std::optional<std::string> TextAtFirstArg(const World& world, Context& context) {
  return UiQuery::TextOf(world, context.args[0], context.actual);
}

bool TextEquals(const World& world, Context& context) {
  return TextAtFirstArg(world, context) == context.Text(1);
}

bool TextDiffers(const World& world, Context& context) {
  const std::optional<std::string> text = TextAtFirstArg(world, context);
  return text && *text != context.Text(1);
}

bool TextContains(const World& world, Context& context) {
  const std::optional<std::string> text = TextAtFirstArg(world, context);
  return text && text->find(context.Text(1)) != std::string::npos;
}

bool PrintText(const World& world, Context& context) {
  const std::optional<std::string> text = UiQuery::TextOf(world, context.Text(), context.actual);
  if (!text) return false;
  std::puts(text->c_str());
  std::fflush(stdout);
  return true;
}

bool CopyText(const World& world, Context& context, std::string& clipboard) {
  constexpr const char* kDigits = "0123456789";
  const bool digitsOnly = context.args.size() > 1;
  if (digitsOnly && context.Text(1) != "digits") throw std::runtime_error("only 'digits' may follow the path");
  const std::optional<std::string> text = TextAtFirstArg(world, context);
  if (!text) return false;
  const size_t first = digitsOnly ? text->find_first_of(kDigits) : 0;
  if (first == std::string::npos) return false;
  const size_t end = digitsOnly ? text->find_first_not_of(kDigits, first) : std::string::npos;
  clipboard = text->substr(first, end - first);
  return true;
}

}  // namespace

void AddCheckSteps(Script& script, const World& world) {
  const auto bind = [&world](auto step) { return std::bind_front(step, std::cref(world)); };
  script.Add({"wait object", "PATH", "until it is visible", 1, bind(IsShown)});
  script.Add({"wait hidden", "PATH", "until it is absent, inactive or faded out", 1, bind(IsHidden)});
  script.Add({"wait pressable", "PATH", "until a pointer can reach it", 1, bind(IsPressable)});
  script.Add({"wait selected", "PATH", "until it has the keyboard and gamepad focus", 1, bind(IsSelected)});
  script.Add({"wait on", "PATH", "until the toggle is on", 1, bind(ToggleIs<true>)});
  script.Add({"wait off", "PATH", "until the toggle is off", 1, bind(ToggleIs<false>)});
  script.Add({"text equals", "PATH TEXT", "until a label or input field shows exactly TEXT", 2, bind(TextEquals)});
  script.Add({"text differs", "PATH TEXT", "until it shows something else", 2, bind(TextDiffers)});
  script.Add({"text contains", "PATH TEXT", "until its text contains TEXT", 2, bind(TextContains)});
  script.Add({"print", "PATH", "prints its text", 1, bind(PrintText)});
  script.Add({"copy", "PATH [digits]", "keeps its text, or the first number in it, as $copied", 1,
              [&](Context& context) { return CopyText(world, context, script.progress.clipboard); }});
}

}  // namespace engine
