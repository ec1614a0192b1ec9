/*
 * Tests the core helpers one by one: field lists with YAML saving and loading, random ranges, text
 * and number conversion, the manual clock and the main queue. Base and Outer serve the two field
 * tests, where they bring inheritance, nesting, a list and a default text together.
 */
#include <gtest/gtest.h>

#include "engine/core/Clock.hpp"
#include "engine/core/Fields.hpp"
#include "engine/core/MainQueue.hpp"
#include "engine/core/Random.hpp"
#include "engine/core/Text.hpp"

namespace engine {
namespace {

struct Base {
  FIELDS(Base)
  FIELD(int, first, 1);
};

/// A nested type with its own fields leaves a gap in the field indices.
struct Outer : Base {
  FIELDS_FROM(Outer, Base)
  FIELD(float, second, 2);
  // Inner uses up three counter values, so the fields declared in Outer have the indices 0, 4, 5
  // and 6.
  struct Inner {
    FIELDS(Inner)
    FIELD(int, x);
    FIELD(int, y);
  };
  FIELD(Inner, inner);
  FIELD(std::vector<Inner>, list);
  FIELD(std::string, last, "end");
};

TEST(Fields, RoundTripIncludingBaseClassFields) {
  std::string names;
  for (const Field& field : FieldsOf<Outer>()) names += std::string(field.name) + " ";
  EXPECT_EQ(names, "first second inner list last ");

  Outer written;
  // Still all defaults, so it serves as the baseline for Write before it becomes the target of
  // Read.
  Outer read;
  written.first = 7;
  written.second = 0.1f;
  written.list.resize(2);
  written.list[1].y = -3;
  Value saved;
  FieldsOf<Outer>().Write(&written, &read, saved);
  // These are first, second and list; inner and last are unchanged.
  EXPECT_EQ(saved.items.size(), 3u);  // only non-default fields
  Report report{"test.yaml", {}};
  Loader loader{report};
  FieldsOf<Outer>().Read(&read, ParseYaml(ToYaml(saved), report), loader);
  EXPECT_TRUE(FieldsOf<Outer>().Equal(&written, &read)) << ToYaml(saved);
}

TEST(Fields, ErrorsIncludeLineNumbers) {
  Outer outer;
  Report report{"test.yaml", {}};
  Loader loader{report};
  FieldsOf<Outer>().Read(&outer, ParseYaml("second: fast\nsceond: 3\ninner: {x: 1.5}\nfirst: 1\nfirst: 2\n", report),
                         loader);
  EXPECT_EQ(report.lines,
            (std::vector<std::string>{
                "test.yaml:5: duplicate key 'first'", "test.yaml:1: 'second' must be a number, not 'fast'",
                "test.yaml:2: there is no field 'sceond'", "test.yaml:3: 'x' must be a whole number, not '1.5'"}));
}

TEST(Random, IsDeterministicAndWithinBounds) {
  Random a(5);
  Random b(5);
  int seen[3] = {};
  for (int i = 0; i < 1000; ++i) {
    const int drawn = a.Range(-1, 2);
    EXPECT_EQ(drawn, b.Range(-1, 2));
    ASSERT_TRUE(drawn >= -1 && drawn < 2);
    ++seen[drawn + 1];
  }
  for (const int count : seen) EXPECT_GT(count, 250);
  EXPECT_EQ(a.Range(4, 4), 4);
  EXPECT_EQ(a.Range(2.5f, 2.5f), 2.5f);
}

TEST(Text, NumbersMustBeWholeAndInRange) {
  EXPECT_EQ(ParseNumber<int>("-12"), -12);
  EXPECT_EQ(ParseNumber<float>("0.5", 0, 1), 0.5f);
  // The last two are whole numbers but lie outside the 0 to 255 of uint8_t.
  for (const char* wrong : {"", " 1", "1 ", "1.5", "12a", "+1", "300", "-1"})
    EXPECT_FALSE(ParseNumber<uint8_t>(wrong)) << wrong;
  for (const char* wrong : {"nan", "inf", "1.01"}) EXPECT_FALSE(ParseNumber<float>(wrong, 0, 1)) << wrong;
}

TEST(Text, DecimalsAreFixed) {
  EXPECT_EQ(FormatFixed(1.25, 1), "1.2");  // half to even, as its binary form is exact
  EXPECT_EQ(FormatFixed(-0.04, 1), "0.0");
  EXPECT_EQ(FormatFixed(-12.5, 2), "-12.50");
  EXPECT_EQ(FormatFixed(1e300, 0).size(), 301u);
}

TEST(Text, OnlyAsciiLettersAndOuterSpaceChange) {
  EXPECT_EQ(ToLower("Émile Zola"), "Émile zola");
  EXPECT_EQ(Trim("\t a b\r\n"), "a b");
  EXPECT_EQ(Trim(" \n"), "");
}

TEST(Clock, ManualClockMovesOnlyOnAdvance) {
  Clock clock;
  // One hour ahead of UTC it is already 00:59:59 on Sunday, 1 March.
  clock.SetManual(ToSeconds({2026, 2, 28, 23, 59, 59}) * 1000, 3600);
  EXPECT_EQ(clock.Local().day, 1);
  EXPECT_EQ(clock.Local().month, 3);
  EXPECT_EQ(clock.Local().weekday, 0);
  // Takes UTC past midnight too, to a quarter second into 1 March.
  clock.Advance(1.25);
  EXPECT_EQ(ToDateTime(clock.UtcSeconds()).month, 3);
}

TEST(MainQueue, CallbacksPostedDuringRunWaitForTheNextRun) {
  MainQueue queue;
  int done = 0;
  queue.Post([&] {
    ++done;
    queue.Post([&] { done += 10; });
    // Thrown after the post, to show that Run survives the exception and the callback posted
    // before it still runs later.
    throw std::runtime_error("on purpose");
  });
  queue.Run();
  EXPECT_EQ(done, 1);
  queue.Run();
  EXPECT_EQ(done, 11);
}

}  // namespace
}  // namespace engine
