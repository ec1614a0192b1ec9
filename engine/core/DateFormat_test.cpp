/*
 * Checks that dates survive formatting and parsing, and that nearly right texts are refused.
 */
#include "engine/core/DateFormat.hpp"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(DateFormat, RoundTripsByItsPattern) {
  const DateTime date{2026, 3, 5, 7, 8, 9};
  EXPECT_EQ(FormatDateTime(date), "2026-03-05 07:08:09");
  EXPECT_EQ(FormatDateTime(date, "dd.MM.yyyy 'mm='mm"), "05.03.2026 mm=08");
  EXPECT_EQ(ToSeconds(ParseDateTime("2026-03-05 07:08:09").value()), ToSeconds(date));
  // One day after the epoch; with no separators, the field widths alone split the digits.
  EXPECT_EQ(ToSeconds(ParseDateTime("19700102", "yyyyMMdd").value()), 86400);
}

TEST(DateFormat, RefusesAnythingButAnExactMatch) {
  // An hour of -1 fills two characters and parses as a number, so only the round trip refuses it.
  for (const char* text : {"", "soon", "2026-3-05 12:00:00", "2026-02-30 12:00:00", "2026-13-01 12:00:00",
                           "2026-03-05 24:00:00", "2026/03/05 12:00:00", "2026-03-05 12:00:00 ", "2026-03-05 12:00:0",
                           "2026-03-05 -1:00:00", "0000-03-05 12:00:00", "2026-03--1 12:00:00"})
    EXPECT_FALSE(ParseDateTime(text)) << text;
}

}  // namespace
}  // namespace engine
