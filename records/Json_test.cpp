/*
 * Pins down the JSON text of records and how it is read back. The first tests compare the text
 * itself: defaults, order, escaping and masking. The later ones read text into records and, after
 * each failed read, check that the target still holds what it held before.
 */
#include "records/Json.hpp"

#include <gmock/gmock.h>

#include "records/OrderedMap.hpp"
#include "records/PBData.pb.h"

namespace records {
namespace {

TEST(Json, WritesEveryFieldOfANewRecord) {
  EXPECT_EQ(ToJson(RaceEventInfo()),
            R"({"SequenceID":0,"RaceEventID":0,"VehicleID":0,"RaceEventState":0,"IsQuickRace":false,)"
            R"("TryCountNotGetGoldMedal":0,"BestMedal":0,"StartTimestampMillisecond":0,)"
            R"("FinishTimestampMillisecond":0,"RaceResultTime":0.0,"RaceResultRank":0,"AverageSpeed":0.0,)"
            R"("FinishLineSpeed":0.0,"CollisionCount":0})");
  // A sub-record that isn't set becomes null, unlike numbers, which appear as 0.
  EXPECT_EQ(ToJson(RaceEventData()), R"({"ID":0,"RaceSequenceID":0,"RaceInfoMap":null})");
}

TEST(Json, WritesListsAndMapsInTheirOrder) {
  RaceEventInfoMap runs;
  // 9 goes in before 3, so a writer that sorted its keys would fail the pattern below.
  for (const int event : {9, 3})
    EntryOf(*runs.mutable_bestlapinfomap(), event).mutable_value()->set_raceresulttime(61.3f);
  runs.add_claimedrewardchapteridlist(2);
  runs.add_claimedrewardchapteridlist(1);
  const std::string text = ToJson(runs, 2);
  // [^}]* can't cross a closing brace, so 61.3 has to stand inside the object of key 9. The comma
  // right after it rules out the float widened to a double, 61.2999992...
  EXPECT_THAT(text, testing::ContainsRegex("\"9\": [^}]*61.3,[^}]*},\n    \"3\": "));
  EXPECT_THAT(text, testing::HasSubstr("\"ClaimedRewardChapterIDList\": [\n    2,\n    1\n  ]"));

  CloudSaveInfoMap settings;
  EntryOf(*settings.mutable_mapbool(), "a \"b\"").set_value(true);
  EXPECT_THAT(ToJson(settings), testing::StartsWith(R"({"MapBool":{"a \"b\"":true},"MapInt":{})"));
}

TEST(Json, MasksSecretsAtAnyDepth) {
  PlayerData player;
  player.mutable_platformdata()->set_facebookaccesstoken("token-1");
  AccountData account;
  account.set_passwordmd5("5f933566e6a228758725650790720349");
  EXPECT_THAT(ToJson(player), testing::HasSubstr(R"("FacebookAccessToken":"***")"));
  EXPECT_THAT(ToJson(account), testing::HasSubstr(R"("PasswordMD5":"***")"));
  // An empty secret stays empty, so the text still tells whether one was set.
  EXPECT_THAT(ToJson(AccountData()), testing::HasSubstr(R"("PasswordMD5":"")"));
}

TEST(Json, RoundTrips) {
  CloudSaveData save;
  // 2^64 - 1 needs 64 bits of precision. A double has 53, so a detour through one would change the
  // ID.
  save.set_id(18446744073709551615u);
  CloudSaveInfoMap& values = *save.mutable_infomap();
  EntryOf(*values.mutable_maplong(), "low").set_value(-9223372036854775807 - 1);
  EntryOf(*values.mutable_mapfloat(), "tenth").set_value(0.1f);
  EntryOf(*values.mutable_mapstring(), "name").set_value("\xF0\x9F\x8F\x81 {}");
  CloudSaveData read;
  EXPECT_TRUE(FromJson(ToJson(save), read));
  EXPECT_EQ(read.SerializeAsString(), save.SerializeAsString());

  std::vector<RaceEventInfo> runs(2);
  std::vector<RaceEventInfo> readRuns;
  runs[1].set_isquickrace(true);
  runs[1].set_averagespeed(123.456f);
  EXPECT_TRUE(FromJson(ToJson(runs), readRuns));
  EXPECT_EQ(ToJson(readRuns), ToJson(runs));
}

TEST(Json, SkipsUnknownMembersAndRejectsWrongTypes) {
  RaceEventInfo run;
  // An integer is fine for a float field, and null for a number.
  EXPECT_TRUE(FromJson(R"({"sequenceid": 3, "New": [1], "RaceResultTime": 60, "VehicleID": null})", run));
  EXPECT_EQ(run.sequenceid(), 3u);
  EXPECT_EQ(run.raceresulttime(), 60);
  // 3000000000 exceeds 2147483647, the largest int32. Numbers in quotes and 1 for a bool aren't
  // converted.
  for (const char* text : {"", "[]", "{", R"({"SequenceID": -1})", R"({"VehicleID": 3000000000})",
                           R"({"VehicleID": "3"})", R"({"IsQuickRace": 1})", R"({"RaceResultTime": "60"})"}) {
    EXPECT_FALSE(FromJson(text, run)) << text;
    EXPECT_EQ(run.sequenceid(), 3u) << text;
  }
  std::vector<RaceEventInfo> runs(1);
  EXPECT_FALSE(FromJson("{}", runs));
  // The first element is valid, but the list is replaced only once all elements are read.
  EXPECT_FALSE(FromJson("[{}, 3]", runs));
  EXPECT_EQ(runs.size(), 1u);
}

}  // namespace
}  // namespace records
