#pragma once
#include <string_view>
#include <vector>

/// Declares an enum class with name reflection. Every enumerator needs an explicit value:
/// `ENUMERATION(DriveMode, FWD = 1, RWD = 2)`
#define ENUMERATION(Name, ...)                     \
  enum class Name { __VA_ARGS__ };                 \
  constexpr std::string_view DeclarationOf(Name) { \
    return #__VA_ARGS__;                           \
  }

namespace records {

struct NamedValue {
  std::string_view name;
  int value;
};

/// Parses the stringified enumerator list.
std::vector<NamedValue> ParseEnumeration(std::string_view declaration);

/// All values in the order of their declaration.
template <class Enumeration>
const std::vector<NamedValue>& ValuesOf() {
  static const std::vector<NamedValue> kValues = ParseEnumeration(DeclarationOf(Enumeration()));
  return kValues;
}

/// Empty for a number without a name.
template <class Enumeration>
std::string_view NameOf(Enumeration value) {
  for (const NamedValue& named : ValuesOf<Enumeration>())
    if (named.value == static_cast<int>(value)) return named.name;
  return {};
}

}  // namespace records
