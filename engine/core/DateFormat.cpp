/*
 * Formats and parses dates with one shared scanner, so both read a pattern alike. ScanDatePattern
 * walks the pattern and hands fields and literals to callbacks: formatting appends to the text,
 * parsing moves a position through it. Parsing checks little on the way and instead formats its
 * result again to compare it with the input.
 */
#include "engine/core/DateFormat.hpp"

#include <charconv>

namespace engine {

namespace {

struct DateField {
  std::string_view letters;
  int DateTime::*value;
};

constexpr DateField kDateFields[] = {{"yyyy", &DateTime::year}, {"MM", &DateTime::month},  {"dd", &DateTime::day},
                                     {"HH", &DateTime::hour},   {"mm", &DateTime::minute}, {"ss", &DateTime::second}};

const DateField* DateFieldAtStartOf(std::string_view pattern) {
  for (const DateField& field : kDateFields)
    if (pattern.starts_with(field.letters)) return &field;
  return nullptr;
}

/// Calls `onField` for each field of the pattern and `onLiteral` for each other character, in their order.
template <class OnField, class OnLiteral>
void ScanDatePattern(std::string_view pattern, OnField onField, OnLiteral onLiteral) {
  // A quote only toggles the mode and reaches neither callback, so two in a row produce nothing.
  for (bool isQuoted = false; !pattern.empty();) {
    const DateField* field = isQuoted ? nullptr : DateFieldAtStartOf(pattern);
    if (field)
      onField(*field);
    else if (pattern.front() == '\'')
      isQuoted = !isQuoted;
    else
      onLiteral(pattern.front());
    pattern.remove_prefix(field ? field->letters.size() : 1);
  }
}

}  // namespace

std::string FormatDateTime(const DateTime& date, std::string_view pattern) {
  std::string text;
  const auto appendField = [&](const DateField& field) {
    const std::string digits = std::to_string(date.*field.value);
    if (digits.size() < field.letters.size()) text.append(field.letters.size() - digits.size(), '0');
    text += digits;
  };
  ScanDatePattern(pattern, appendField, [&](char literal) { text += literal; });
  return text;
}

std::optional<DateTime> ParseDateTime(std::string_view text, std::string_view pattern) {
  DateTime date;
  size_t position = 0;
  const auto readField = [&](const DateField& field) {
    const size_t end = position + field.letters.size();
    // A failed read leaves the default in place; the comparison at the end catches it.
    if (end <= text.size()) std::from_chars(text.data() + position, text.data() + end, date.*field.value);
    position = end;
  };
  ScanDatePattern(pattern, readField, [&](char) { ++position; });
  // Tested before the conversion, which needs a real month. 30 February 2026 instead becomes 2
  // March and fails the comparison.
  if (date.year < 1 || date.month < 1 || date.month > 12) return {};

  // The round trip rejects everything else: wrong literals, missing digits, trailing text, and 30 February.
  date = ToDateTime(ToSeconds(date));
  return FormatDateTime(date, pattern) == text ? std::optional(date) : std::nullopt;
}

}  // namespace engine
