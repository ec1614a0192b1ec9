#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// One piece of a readable file: a word, a list or a map. Keeps the order of a map and the line it stood on.
struct Value {
  enum Kind : unsigned char { kNone, kText, kList, kMap };

  Kind kind = kNone;
  int line = 0;
  std::string key;           ///< its name, when it lies in a map
  std::string text;          ///< of kText
  std::vector<Value> items;  ///< of kList and kMap

  const Value* Find(std::string_view name) const;
  Value& Add(std::string name);  ///< turns this into a map
  /// The same content; lines don't count.
  bool operator==(const Value& other) const {
    return kind == other.kind && key == other.key && text == other.text && items == other.items;
  }
};

/// What was wrong in a file, one line each: "SpinPanel.yaml:12: ...". Empty means that all was well.
struct Report {
  std::string file;
  std::vector<std::string> lines;

  void Add(int line, const std::string& text);  ///< line 0: of the whole file
  bool Ok() const { return lines.empty(); }
};

Value ParseYaml(std::string_view text, Report& report);
std::string ToYaml(const Value& value);

}  // namespace engine
