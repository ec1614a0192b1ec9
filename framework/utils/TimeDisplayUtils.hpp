#pragma once
#include <cstdint>
#include <string>

#include "engine/core/Clock.hpp"

/// Display formatting of durations, race times and dates.
namespace framework::TimeDisplayUtils {

std::string IfNumLessThan10AddZero(int64_t number);
std::string GetTimeDiffShowAll(int64_t seconds, const std::string& separator);  ///< 01h02m05s, or 01:02:05
std::string GetTimeGaphhmmss(int64_t seconds);
std::string GetActivityEndDisplay(int64_t seconds);                ///< "2 Days", below a day HH:MM:SS
std::string GetRaceTimeDisplay(float seconds);                     ///< MM:SS:hundredths
std::string GetShorthandDateString(const engine::DateTime& date);  ///< Mar 05, 2025

// The game doesn't use these yet.
std::string GetTimeDiff(int32_t seconds);  ///< HH:MM:SS without whole days
std::string GetTimeGapmmss(int64_t seconds);
std::string GetMillionSecond(float number);  ///< the hundredths of a number
std::string GetHHmmssUTC(int64_t timestamp);
std::string GetFullDateString(const engine::DateTime& date);  ///< March 05, 2025
int GetDayOffset(const engine::DateTime& older, const engine::DateTime& newer);
std::string GetOClockDisplay(int hour);  ///< 13 -> 1:00 PM

}  // namespace framework::TimeDisplayUtils
