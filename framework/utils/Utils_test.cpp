#include <gtest/gtest.h>

#include "engine/storage/Files.hpp"
#include "engine/storage/TemporaryFolder.hpp"
#include "framework/testing/GameFixture.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"

namespace framework {
namespace {

using namespace TimeDisplayUtils;

TEST(Display, FormatsTimesAndNumbers) {
  const std::pair<std::string, const char*> cases[] = {
      {GetTimeDiffShowAll(90061, ""), "1d01h01m"},
      {GetTimeDiffShowAll(3725, ""), "01h02m05s"},
      {GetTimeDiffShowAll(60, ""), "01m00s"},
      {GetTimeDiffShowAll(5, ""), "05s"},
      {GetTimeDiffShowAll(0, ""), "0"},
      {GetTimeDiffShowAll(3725, ":"), "01:02:05"},
      {GetActivityEndDisplay(86399), "23:59:59"},
      {GetActivityEndDisplay(86400), "1 Day"},
      {GetActivityEndDisplay(172800), "2 Days"},
      {GetRaceTimeDisplay(65.432f), "01:05:43"},
      {GetRaceTimeDisplay(65.9996f), "01:06:00"},
      {GetRaceTimeDisplay(59.999f), "00:59:99"},
      {GetRaceTimeDisplay(-0.5f), "0"},
      {GetMillionSecond(0.256f), "25"},
      {GetMillionSecond(0.9996f), "00"},
      {GetOClockDisplay(0), "12:00 AM"},
      {GetOClockDisplay(12), "12:00 PM"},
      {GetOClockDisplay(13), "1:00 PM"},
      {GetShorthandDateString({2025, 3, 5}), "Mar 05, 2025"},
      {NumberUtils::GetCountDownTextFromFloat(75.5f), "01:15.50"},
      {NumberUtils::GetCountDownTextFromFloat(59.999f), "01:00.00"},
      {NumberUtils::GetClockTextFromInt(3599), "59:59"},
      {NumberUtils::GetClockTextFromInt(7384), "02:03"},
      {NumberUtils::GetClockTextFromIntWithSecond(7384), "02:03:04"},
      {NumberUtils::GetBallDisplayNumber(1234), "1.2K"},
      {NumberUtils::GetBallDisplayNumber(12.01f), "13"},
      {NumberUtils::GetPropertyDisplayNumber(-1234567), "-1,234,567"},
      {NumberUtils::GetPropertyDisplayNumber(999), "999"},
      {NumberUtils::FormatMoney("1234.5"), "1,234.5"},
      {std::to_string(NumberUtils::EraseRemainder(47)), "45"},
      {std::to_string(NumberUtils::EraseRemainder(1099)), "1000"},
      {std::to_string(NumberUtils::EraseRemainder(12345)), "12300"},
      {std::to_string(NumberUtils::EraseRemainder(1000000)), "1000000"},
      {std::to_string(NumberUtils::EraseRemainder(2345678)), "2300000"},
      {std::to_string(NumberUtils::EraseRemainder(2'345'678'901'234)), "2300000000000"},
      {ColorUtils::ColorToHex({1, 0.5f, 0, 1}), "FF8000FF"},
      {ColorUtils::ColorToHex(ColorUtils::HexToColor("ec2e2b", 0)), "EC2E2B00"},
      {UnitUtils::GetRankDisplay(3), "3rd"},
      {UnitUtils::GetRankDisplay(12), "12th"},
      {UnitUtils::GetRankDisplay(22), "22nd"},
      {SpeedUnitUtils::GetCurrentSpeedUnitDisplayFromKPH(100), "100.0km/h"},
      {StringUtils::GetTrimedText("Hi", 50, "..."), "Hi..."},
      {StringUtils::GetTrimedText("Zoë 赛车", 5, "..."), "Zoë 赛..."},
  };
  for (const auto& [shown, expected] : cases) EXPECT_EQ(shown, expected);
}

TEST(Files, AreEncryptedInPlace) {
  const engine::TemporaryFolder folder("tessavin-cipher-");
  const std::filesystem::path file = folder.Path() / "cipher";
  const std::string key(32, 'k'), text = "Zoë 赛车";
  engine::WriteFile(file, text);
  AESUtils::EncryptFile(file, key);
  EXPECT_NE(engine::ReadFile(file), text);
  EXPECT_EQ(AESUtils::DecryptFile(file, key), text);
  EXPECT_EQ(AESUtils::DecryptFile(file, std::string(32, 'x')), std::nullopt);
  AESUtils::EncryptFileOffest(file, 10);
  EXPECT_EQ(engine::ReadFile(file)->size(), 10u + 16u);
}

class Time : public GameFixture {};

TEST_F(Time, DaysChangeByTheServersClock) {
  const int64_t noon = TimeUtils::GetTimestampFromFormatedString("2026-03-05 12:00:00");
  EXPECT_EQ(noon, TimeUtils::GetNowTimestamp() + 7200);
  EXPECT_TRUE(TimeUtils::IsToday(noon));
  TimeUtils::SyncServerTime(noon + 43200);
  EXPECT_FALSE(TimeUtils::IsToday(noon));
  EXPECT_EQ(TimeUtils::GetTomorrowZeroOClockTimestamp(), noon + 43200 + 86400);
  TimeUtils::SetClock(&clock);  // as the next game of this process does
  EXPECT_EQ(TimeUtils::TimeGapWithServer(), 0);
  for (const char* bad : {"2026-3-05 12:00:00", "2026-02-30 12:00:00", "2026-03-05 12:00:00 ", "soon"})
    EXPECT_EQ(TimeUtils::GetTimestampFromFormatedString(bad), 0) << bad;
}

TEST_F(Time, LogLinesNameTheirCallerAndKeepSilentInAReleaseBuild) {
  std::vector<std::string> lines;
  engine::SetLogSink([&](engine::LogLevel, std::string_view text) { lines.emplace_back(text); });
  const std::string word = "abc";
  LogUtils::Lime(word);
  EXPECT_TRUE(lines.empty());
  AppReleaseMode::isDebugMode = true;
  LogUtils::Info(word, 5);
  AppReleaseMode::isEditor = true;
  LogUtils::Lime(word);
  AppReleaseMode::isDebugMode = AppReleaseMode::isEditor = false;
  engine::SetLogSink({});
  ASSERT_EQ(lines.size(), 2u);
  EXPECT_EQ(lines[0].substr(0, 10), "[10:00:00]");
  EXPECT_EQ(lines[0].substr(lines[0].find(":TestBody")), ":TestBody() abc 5");
  EXPECT_EQ(lines[1].substr(0, 14), "<color=lime>fr");
}

struct Note {
  SpeedUnitType Unit = SpeedUnitType::MPH;
  std::optional<std::string> Name;
  std::map<int, int> Counts;
  engine::DateTime At;
};
JSON_RECORD(Note, Unit, Name, Counts, At)

class Json : public GameFixture {};

TEST_F(Json, RecordsKeepTheirStoredForm) {
  const std::string text = R"({"Unit":0,"Name":null,"Counts":{"7":2},"At":"2026-03-05 10:00:00"})";
  const Note note{SpeedUnitType::KPH, {}, {{7, 2}}, {2026, 3, 5, 10}};
  EXPECT_EQ(JsonUtils::ToJson(note), text);
  const std::string custom = JsonUtils::SerializeCustom(&note, "dd.MM.yyyy HH'h'");
  EXPECT_TRUE(custom.ends_with(R"("At":"05.03.2026 10h"})")) << custom;
  EXPECT_EQ(JsonUtils::ToJson(JsonUtils::DeserializeCustom<Note>(custom, "dd.MM.yyyy HH'h'")), text);
  const std::string sealed = JsonUtils::ToJsonBytes(note, true);
  EXPECT_EQ(AESUtils::Decrypt(sealed), text);
  EXPECT_EQ(JsonUtils::ToJson(JsonUtils::ToObjectFromBytes<Note>(sealed, true)), text);
  EXPECT_EQ(JsonUtils::ToObject<Note>(R"({"Other":1})").value().Unit, SpeedUnitType::MPH);
  EXPECT_TRUE(JsonUtils::Deserialize<Note>(""));
  for (const char* bad : {"", "[]", "null", R"({"Name":1})", R"({"Counts":{"x":1}})", R"({"At":"soon"})"})
    EXPECT_FALSE(JsonUtils::ToObject<Note>(bad)) << bad;
  EXPECT_ANY_THROW(AESUtils::FindEncryptKey("too short", folder));
}

TEST_F(Json, FloatsTakeTheirShortestForm) {
  const std::vector<float> values = {0.8f, 1, -1e-7f, 7.038531e-26f, 16777216};
  EXPECT_TRUE(JsonUtils::ToJson(values).starts_with("[0.8,1.0,-1e-07,")) << JsonUtils::ToJson(values);
  EXPECT_EQ(JsonUtils::ToObject<std::vector<float>>(JsonUtils::ToJson(values)), values);
}

TEST(Cipher, DecryptsOnlyWithTheRightKey) {
  const std::string key(32, 'a');
  const std::string secret = *AESUtils::Encrypt("Zoë", key);
  EXPECT_EQ(secret.size(), 24u);
  EXPECT_EQ(AESUtils::Decrypt(secret, key), "Zoë");
  EXPECT_FALSE(AESUtils::Decrypt(secret, std::string(32, 'b')));
  EXPECT_FALSE(AESUtils::Decrypt("not Base64!", key));
  EXPECT_FALSE(AESUtils::Encrypt("x", "short"));
  EXPECT_EQ(HashUtils::MD5(""), "d41d8cd98f00b204e9800998ecf8427e");
}

}  // namespace
}  // namespace framework
