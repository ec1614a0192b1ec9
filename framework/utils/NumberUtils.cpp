/*
 * Turns numbers into short display texts, such as clocks, grouped amounts, ranks and speeds, and
 * also trims text and wraps it in rich-text tags. The functions keep no state, but the speed texts
 * read the unit from the current settings at each call. The clock texts build on one another: the
 * shorter form is cut from the full one.
 */
#include "framework/utils/NumberUtils.hpp"

#include <cmath>

#include "engine/core/Text.hpp"
#include "framework/Settings.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"

namespace framework {

namespace {

std::string TwoDigits(int64_t number) {
  return TimeDisplayUtils::IfNumLessThan10AddZero(number);
}

size_t Utf8SequenceLength(unsigned char leadByte) {
  if (leadByte < 0x80) return 1;
  if (leadByte < 0xe0) return 2;
  return leadByte < 0xf0 ? 3 : 4;
}

}  // namespace

std::string NumberUtils::GetCountDownTextFromFloat(float seconds) {
  const int64_t hundredths = std::llround(static_cast<double>(seconds) * 100);  // rounded once, so no "00:60.00"
  // 65.25 s is 6525 hundredths: 1 minute, 5 seconds and 25 left over, so "01:05.25". Minutes start
  // again at 60, as there is no field for hours.
  return TwoDigits(hundredths / 6000 % 60) + ":" + TwoDigits(hundredths / 100 % 60) + "." + TwoDigits(hundredths % 100);
}

std::string NumberUtils::GetClockTextFromInt(int seconds) {
  // From an hour on, the first five characters drop the seconds: 7325 is "02:02:05" and becomes
  // "02:02".
  return seconds < 3600 ? GetClockTextFromIntWithSecond(seconds) : GetClockTextFromIntWithSecond(seconds).substr(0, 5);
}

std::string NumberUtils::GetClockTextFromIntWithSecond(int seconds) {
  const std::string text = TwoDigits(seconds / 60 % 60) + ":" + TwoDigits(seconds % 60);
  return seconds < 3600 ? text : TwoDigits(seconds / 3600 % 60) + ":" + text;
}

std::string NumberUtils::GetBallDisplayNumber(float number) {
  // Below a thousand a fraction rounds up, so 0.2 shows as 1 and not as 0.
  return number >= 1000 ? engine::FormatFixed(number / 1000, 1) + "K" : engine::FormatFixed(std::ceil(number), 0);
}

std::string NumberUtils::GetPropertyDisplayNumber(int64_t value) {
  return FormatMoney(std::to_string(value));
}

std::string NumberUtils::FormatMoney(std::string money) {
  const bool negative = money.find('-') != std::string::npos;
  // The sign is expected in front and is taken off while grouping, or "-123456" would get a comma
  // right after it.
  if (negative) money.erase(0, 1);
  // Works leftwards from the decimal point, or from the end without one, so an inserted comma
  // doesn't shift the places still to come: "1234567.5" becomes "1234,567.5", then "1,234,567.5".
  for (size_t at = std::min(money.find('.'), money.size()); at > 3; at -= 3) money.insert(at - 3, 1, ',');
  return std::string(negative, '-') + money;
}

int64_t NumberUtils::EraseRemainder(int64_t amount) {
  if (amount < 10 || amount == 1000) return amount;
  if (amount < 100) return amount / 5 * 5;
  if (amount < 1000) return amount / 10 * 10;
  int64_t power = 1000;  // compared as floats, like the costs in the tables
  // Finds the thousands group of the amount; the step is then a tenth of it. 1234567 ends with a
  // power of 1000000 and a step of 100000, giving 1200000. Exactly 1000000 stays in the lower
  // group, because the comparison is strict.
  while (static_cast<float>(power * 1000) < static_cast<float>(amount)) {
    // Past the largest group the amount comes back unrounded.
    if (power == 1'000'000'000'000) return amount;
    power *= 1000;
  }
  const int64_t step = power / 10;
  return amount / step * step;
}

std::string UnitUtils::GetRankSuffix(int rank) {
  // The tens digit decides first, so 111 gets "th" although it ends in 1, while 121 gets "st".
  const bool isTeen = rank / 10 % 10 == 1;  // 11th, 12th, 13th
  switch (isTeen ? 0 : rank % 10) {
    case 1: return "st";
    case 2: return "nd";
    case 3: return "rd";
    default: return "th";
  }
}
std::string UnitUtils::GetRankDisplay(int rank) {
  return std::to_string(rank) + GetRankSuffix(rank);
}
std::string UnitUtils::GetMedalDisplay(int rank) {
  switch (rank) {
    case 1: return "Gold";
    case 2: return "Silver";
    case 3: return "Bronze";
    default: return "No Medal";
  }
}

std::string SpeedUnitUtils::GetCurrentSpeedUnitSurffix() {
  return CurrentSettings().SpeedUnit() == SpeedUnitType::KPH ? "km/h" : "mph";
}

std::string SpeedUnitUtils::GetCurrentSpeedUnitDisplayFromKPH(float kph) {
  const bool metric = CurrentSettings().SpeedUnit() == SpeedUnitType::KPH;
  // The input is in km/h whatever the setting, and is converted just for the other unit: 100 shows
  // as "62.1mph".
  return engine::FormatFixed(metric ? kph : GetMPHFromKPH(kph), 1) + GetCurrentSpeedUnitSurffix();
}

std::string StringUtils::GetTrimedText(const std::string& text, int maxLength, const std::string& suffix) {
  size_t at = 0;
  for (int units = 0; at < text.size();) {
    const size_t length = Utf8SequenceLength(static_cast<unsigned char>(text[at]));
    // A four-byte UTF-8 sequence is a surrogate pair in UTF-16 and counts as two. The position
    // moves on only after the limit test, so a character is kept whole or left out: with a limit
    // of 3, two letters and an emoji keep just the letters.
    units += length == 4 ? 2 : 1;
    if (units > maxLength) break;
    at += length;
  }
  return text.substr(0, at) + suffix;
}

std::string RichTextUtils::GetColoredString(const std::string& message, const std::string& color) {
  return "<color=#" + color + ">" + message + "</color>";
}

std::string RichTextUtils::GetSizedString(const std::string& message, int fontSize) {
  return "<size=" + std::to_string(fontSize) + ">" + message + "</size>";
}

}  // namespace framework
