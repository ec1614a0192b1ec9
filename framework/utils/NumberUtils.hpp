#pragma once
#include <cstdint>
#include <string>

/// Display formatting of amounts, clocks, ranks and speeds.
namespace framework {

namespace NumberUtils {
std::string GetPropertyDisplayNumber(int64_t value);  ///< 1,234,567
std::string FormatMoney(std::string money);           ///< the same for a decimal text
int64_t EraseRemainder(int64_t amount);               ///< rounds down to a tidy value: 12345 -> 12300

// The game doesn't use these yet.
std::string GetCountDownTextFromFloat(float seconds);    ///< MM:SS.hundredths
std::string GetClockTextFromInt(int seconds);            ///< MM:SS, from an hour on HH:MM
std::string GetClockTextFromIntWithSecond(int seconds);  ///< MM:SS, from an hour on HH:MM:SS
std::string GetBallDisplayNumber(float number);          ///< 13, from a thousand on 1.2K
}  // namespace NumberUtils

namespace UnitUtils {
std::string GetRankDisplay(int rank);  ///< 1st, 2nd, 3rd, 4th
std::string GetRankSuffix(int rank);
std::string GetMedalDisplay(int rank);  ///< Gold, Silver, Bronze, No Medal
}  // namespace UnitUtils

enum class SpeedUnitType { KPH = 0, MPH = 1 };

namespace SpeedUnitUtils {
constexpr float GetMPHFromKPH(float kph) {
  return kph / 1.609344f;
}
std::string GetCurrentSpeedUnitSurffix();                  ///< of the player's settings
std::string GetCurrentSpeedUnitDisplayFromKPH(float kph);  ///< 123.4km/h

// The game doesn't use this yet.
constexpr float GetKPHFromMeterPerSecond(float meterPerSecond) {
  return meterPerSecond * 3.6f;
}
}  // namespace SpeedUnitUtils

namespace StringUtils {
/// Truncates to this many UTF-16 code units, and always appends the suffix.
std::string GetTrimedText(const std::string& text, int maxLength, const std::string& suffix);
}  // namespace StringUtils

namespace RichTextUtils {
std::string GetColoredString(const std::string& message, const std::string& color);
std::string GetSizedString(const std::string& message, int fontSize);
}  // namespace RichTextUtils

}  // namespace framework
