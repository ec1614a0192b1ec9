/*
 * Copies a template part while filling in its parameters. The walk is recursive: a text is
 * interpolated, while a map or list is rebuilt item by item, with conditions deciding which items
 * stay. A repeated item goes through a nested expander per round, whose scope adds the round's own
 * names to the outer ones. Input and parameters are only read, and a problem goes to the shared
 * report without stopping the walk.
 */
#include "engine/objects/Expand.hpp"

#include <algorithm>
#include <cctype>
#include <cstdlib>

namespace engine {

namespace {

class Expander {
 public:
  Expander(const Value& parameters, Report& report) : parameters_(parameters), report_(report) {}

  Value Expand(const Value& from) {
    if (from.kind == Value::kText) {
      // A text that is just one $name takes over the parameter's whole value, list or map
      // included, whereas Interpolate could only paste its text. Key and line stay those of the
      // place of use.
      if (from.text.size() > 1 && from.text[0] == '$')
        if (const Value* parameter = parameters_.Find(from.text.substr(1))) {
          Value copy = *parameter;
          copy.key = Interpolate(from.key, from.line);
          copy.line = from.line;
          return copy;
        }
      Value copy = from;
      copy.key = Interpolate(from.key, from.line);
      copy.text = Interpolate(from.text, from.line);
      return copy;
    }
    Value copy{from.kind, from.line, Interpolate(from.key, from.line), from.text, {}};
    for (const Value& item : from.items) {
      if (item.key == "takes" || item.key == "if" || item.key == "unless" || item.key == "repeat") continue;
      // The conditions of a repeated item are left to Repeat, since they may use names that exist
      // only within a round.
      const Value* repeat = item.kind == Value::kMap ? item.Find("repeat") : nullptr;
      if (repeat)
        Repeat(item, Expand(*repeat), copy);
      else if (PassesConditions(item))
        copy.items.push_back(Expand(item));
    }
    return copy;
  }

 private:
  /// String interpolation: replaces each $name in the text.
  std::string Interpolate(const std::string& text, int line) {
    size_t at = text.find('$');
    if (at == std::string::npos) return text;
    std::string result = text.substr(0, at);
    // With i = 2, 'Rib $i!' has at = 4 and end = 6, so the name is 'i' and the result 'Rib 2!'.
    while (at < text.size()) {
      size_t end = at + 1;
      while (end < text.size() && std::isalnum(static_cast<unsigned char>(text[end]))) ++end;
      const std::string name = text.substr(at + 1, end - at - 1);
      if (const Value* value = parameters_.Find(name))
        result += value->text;
      else if (!name.empty() && std::isalpha(static_cast<unsigned char>(name[0])))
        report_.Add(line, "there is no parameter '$" + name + "'");
      else
        result += text.substr(at, end - at);
      at = std::min(text.find('$', end), text.size());
      result += text.substr(end, at - end);
    }
    return result;
  }

  bool PassesConditions(const Value& item) {
    if (item.kind != Value::kMap) return true;
    const auto isSet = [&](const Value& condition) {
      // Expanded first, so `if: $icon` with an empty icon counts as false.
      const Value value = Expand(condition);
      return !value.items.empty() || (!value.text.empty() && value.text != "false" && value.text != "0");
    };
    const Value* condition = item.Find("if");
    const Value* negated = item.Find("unless");
    return (!condition || isSet(*condition)) && (!negated || !isSet(*negated));
  }

  void Repeat(const Value& item, const Value& times, Value& to) {
    const size_t count =
        times.kind == Value::kList ? times.items.size() : std::strtoul(times.text.c_str(), nullptr, 10);
    constexpr size_t kMaxRepeats = 1000;
    if (count > kMaxRepeats)
      return report_.Add(item.line, "'repeat' takes a number up to " + std::to_string(kMaxRepeats) + " or a list");
    for (size_t i = 0; i < count; ++i) {
      Value scope{Value::kMap, 0, {}, {}, {}};
      if (times.kind == Value::kList) scope.items = times.items[i].items;
      Value& number = scope.Add("i");
      number.kind = Value::kText;
      number.text = std::to_string(i);
      // The round's own names are in first, so an inner `i` hides an outer one.
      for (const Value& outer : parameters_.items)
        if (!scope.Find(outer.key)) scope.items.push_back(outer);
      Expander expander(scope, report_);
      // Expand skips the item's `repeat` key, so this doesn't unroll it again.
      if (expander.PassesConditions(item)) to.items.push_back(expander.Expand(item));
    }
  }

  const Value& parameters_;
  Report& report_;
};

}  // namespace

Value DefaultsOf(const Value& part) {
  const Value* takes = part.Find("takes");
  return takes ? *takes : Value{Value::kMap, 0, {}, {}, {}};
}

Value Expand(const Value& part, const Value& parameters, Report& report) {
  return Expander(parameters, report).Expand(part);
}

}  // namespace engine
