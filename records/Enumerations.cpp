/*
 * Turns the text of an ENUMERATION into names with numbers, and finds an enumeration by a name
 * given at run time.
 */
#include "records/Enumerations.hpp"

#include <charconv>
#include <utility>

namespace records {

// For "FWD = 1, RWD = 2" the first pass cuts off "FWD = 1" and stores FWD with 1; the second
// handles " RWD = 2". The names are views into the declaration, which must outlive the result, as
// a string literal does.
std::vector<NamedValue> ParseEnumeration(std::string_view declaration) {
  const auto trim = [](std::string_view text) {
    const size_t from = text.find_first_not_of(' ');
    return text.substr(from, text.find_last_not_of(' ') + 1 - from);
  };
  std::vector<NamedValue> values;
  while (!declaration.empty()) {
    const std::string_view entry = declaration.substr(0, declaration.find(','));
    // The last entry has no comma after it, so its size plus 1 would exceed what is left.
    declaration.remove_prefix(std::min(entry.size() + 1, declaration.size()));
    const size_t equals = entry.find('=');
    const std::string_view number = trim(entry.substr(equals + 1));
    NamedValue& named = values.emplace_back(NamedValue{trim(entry.substr(0, equals)), 0});
    std::from_chars(number.data(), number.data() + number.size(), named.value);
  }
  return values;
}

const std::vector<NamedValue>& FindEnumeration(std::string_view name) {
#define ENTRY(Name) \
  { #Name, ValuesOf < Name>() }
  // Holds references to the static lists of ValuesOf. An enumeration that isn't entered here can't
  // be found by name.
  static const std::pair<std::string_view, const std::vector<NamedValue>&> kEnumerations[] = {
      ENTRY(AchievementType),   ENTRY(AdsButtonAppearance), ENTRY(Appearance),     ENTRY(CheckInType),
      ENTRY(ConsumeModuleType), ENTRY(DriveMode),           ENTRY(ItemType),       ENTRY(ModuleEntryType),
      ENTRY(NoticeType),        ENTRY(PopupPanelStage),     ENTRY(RaceEventType),  ENTRY(RaceMode),
      ENTRY(SceneID),           ENTRY(SceneType),           ENTRY(StoreGroupType), ENTRY(UpgradeType),
      ENTRY(VehicleClass),      ENTRY(VehicleCustomType),
  };
#undef ENTRY
  for (const auto& [known, values] : kEnumerations)
    if (known == name) return values;
  static const std::vector<NamedValue> kNone;
  return kNone;
}

}  // namespace records
