#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// A node of a YAML document: a scalar, a list or a map. Preserves the order of map entries and source line numbers.
struct Value {
  enum Kind : unsigned char { kNone, kText, kList, kMap };

  Kind kind = kNone;
  int line = 0;
  std::string key;           ///< set if the parent is a map
  std::string text;          ///< of kText
  std::vector<Value> items;  ///< of kList and kMap

  const Value* Find(std::string_view name) const;
  Value& Add(std::string name);  ///< appends an entry and makes this node a map
  /// Ignores line numbers.
  bool operator==(const Value& other) const {
    return kind == other.kind && key == other.key && text == other.text && items == other.items;
  }
};

/// Collects the errors found in a file, one line each: "SpinPanel.yaml:12: ...".
struct Report {
  std::string file;
  std::vector<std::string> lines;

  void Add(int line, const std::string& text);  ///< line 0 refers to the whole file
  bool Ok() const { return lines.empty(); }
};

Value ParseYaml(std::string_view text, Report& report);

// The game doesn't use this yet.
std::string ToYaml(const Value& value);

}  // namespace engine
