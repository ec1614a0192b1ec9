/*
 * Runs CommandLine::Parse on whole argument lists and checks both the variables it fills and the
 * messages it returns. The fixture sets up one argument and one option of each kind, bound to its
 * own members, and the tests add to these or feed them bad values.
 */
#include "engine/cli/CommandLine.hpp"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct CommandLineTest : testing::Test {
  CommandLineTest() {
    line.AddArgument("SKILL", "", CommandLine::Number(skill, 0, 1));
    line.AddFlag("--fast", "", fast);
    line.Add({"--laps", "N", "", CommandLine::Number(laps, -5, 99)});
    line.Add({"--size", "WIDTHxHEIGHT", "", CommandLine::Resolution(width, height)});
    line.Add({"--at", "METRES,...", "", CommandLine::Numbers(distances)});
  }
  std::string Parse(const std::vector<std::string>& args) const { return line.Parse(args); }

  CommandLine line;
  float skill = 0;
  bool fast = false;
  int laps = 0;
  int width = 0;
  int height = 0;
  std::vector<float> distances;
};

TEST_F(CommandLineTest, ReadsOptionsAndArgumentsInAnyOrder) {
  std::vector<std::string> cars;
  // Added after SKILL, so the first positional value, 0.5, goes to the skill and the others become
  // cars.
  line.AddArguments("CAR", "", cars);
  // Mixes options with positional values and covers the form with an equals sign, a negative value
  // and a repeated option, whose last value counts.
  EXPECT_EQ(Parse({"--laps", "3", "0.5", "--fast", "a", "--size=1280x720", "b", "--at", "1,2.5", "--laps", "-4"}), "");
  EXPECT_EQ(skill, 0.5f);
  EXPECT_TRUE(fast);
  EXPECT_EQ(laps, -4);
  EXPECT_EQ(std::pair(width, height), std::pair(1280, 720));
  EXPECT_THAT(distances, ElementsAre(1, 2.5f));
  EXPECT_THAT(cars, ElementsAre("a", "b"));
}

TEST_F(CommandLineTest, RejectsInvalidInput) {
  // The numbers lie just outside their ranges: 100 laps exceed 99, and a width of 0 is below 1.
  // The last case has one value more than there are arguments.
  const std::pair<std::vector<std::string>, const char*> cases[] = {{{"--laps", "3x"}, "--laps needs N, not '3x'"},
                                                                    {{"--laps", "100"}, "not '100'"},
                                                                    {{"--size"}, "--size needs WIDTHxHEIGHT"},
                                                                    {{"--size", "1280"}, "not '1280'"},
                                                                    {{"--size", "0x720"}, "not '0x720'"},
                                                                    {{"--size", "1280x720x"}, "not '1280x720x'"},
                                                                    {{"--at", "1,"}, "not '1,'"},
                                                                    {{"--fsat"}, "there is no option '--fsat'"},
                                                                    {{"nan"}, "'nan' is no valid SKILL"},
                                                                    {{"1", "2"}, "unexpected argument '2'"}};
  // All cases share one fixture, so values stored by earlier ones remain; just the message is
  // compared, and in part.
  for (const auto& [args, error] : cases) EXPECT_THAT(Parse(args), HasSubstr(error));
}

}  // namespace
}  // namespace engine
