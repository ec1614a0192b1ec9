#include "tables/Rules.hpp"

#include <gmock/gmock.h>
#include <google/protobuf/text_format.h>

#include "tables/Values.hpp"

namespace tables {
namespace {

using namespace records;
using testing::ElementsAre;
using testing::Optional;
using testing::UnorderedElementsAre;

/// A table set with only these rows, given in protobuf text format.
template <class Row>
TableSet With(std::initializer_list<const char*> texts) {
  typename ConfigTable<Row>::Rows rows;
  for (const char* text : texts) EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, rows.Add()));
  TableSet tables;
  tables.Of<Row>() = ConfigTable<Row>(std::move(rows));
  return tables;
}

TEST(Values, AreReadStrictly) {
  EXPECT_THAT(ParseVersion("1.40.0.7"), Optional(ElementsAre(1, 40, 0, 7)));
  EXPECT_LT(ParseVersion("1.4"), ParseVersion("1.4.0"));
  EXPECT_LT(ParseVersion("1.9"), ParseVersion("1.10"));
  for (const char* bad : {"", "1", "1.", ".1", "1..2", "1.-2", "1.x", "1.2.3.4.5", "1.99999999999"})
    EXPECT_FALSE(ParseVersion(bad)) << bad;
  EXPECT_EQ(ParseSwitch(" tRUE "), true);
  EXPECT_EQ(ParseSwitch("False"), false);
  EXPECT_EQ(ParseSwitch("yes"), std::nullopt);
  EXPECT_EQ(ParseInteger(" +30 "), 30);
  EXPECT_EQ(ParseInteger("-7"), -7);
  for (const char* bad : {"", "+", "+-1", "7 days", "1.5"}) EXPECT_FALSE(ParseInteger(bad)) << bad;
}

TEST(Rules, CheckInSeriesAlwaysHaveALength) {
  const TableSet tables = With<CheckInCommonConfig>(
      {"ID: 1 Key: 'MaxContinuousCheckInDays' Value: ' 5'", "ID: 2 Key: 'MaxTotalCheckInDays' Value: '0'"});
  EXPECT_EQ(MaxContinuousCheckInDays(tables), 5);
  EXPECT_EQ(MaxTotalCheckInDays(tables), 30);
  EXPECT_EQ(MaxContinuousCheckInDays(TableSet()), 7);
}

TEST(Rules, NickNamesRepeatWithANumber) {
  const TableSet tables = With<NickNameConfig>({"ID: 1 NickName: 'Ada'", "ID: 2 NickName: 'Bo'"});
  engine::Random random(1);
  EXPECT_THAT(DrawNickNames(tables, 2, random), UnorderedElementsAre("Ada", "Bo"));
  EXPECT_THAT(DrawNickNames(tables, 4, random), UnorderedElementsAre("Ada", "Bo", "Ada 2", "Bo 2"));
  EXPECT_THAT(DrawNickNames(TableSet(), 2, random), ElementsAre("Driver", "Driver 2"));
}

TEST(Rules, APayButtonIsTheFirstOfItsType) {
  const TableSet tables = With<ConsumeModuleConfig>({"ID: 1 ConsumeModuleType: 2", "ID: 2 ConsumeModuleType: 2"});
  EXPECT_EQ(FindPayButton(tables, ConsumeModuleType::StoreItem), tables.Of<ConsumeModuleConfig>().FirstConfig());
  EXPECT_EQ(FindPayButton(tables, ConsumeModuleType::LoginGift), nullptr);
}

TEST(Rules, AnAchievementEndsWithItsLastTier) {
  const TableSet tables = With<AchievementConfig>({
      "ID: 1 AchievementType: 1 GroupIndex: 1 AchievementPoint: 10 IsActive: true",
      "ID: 2 AchievementType: 1 GroupIndex: 2 AchievementPoint: 50",
      "ID: 3 AchievementType: 1 GroupIndex: 2 AchievementPoint: 100 IsActive: true",
      "ID: 4 AchievementType: 2 GroupIndex: 1 AchievementPoint: 7 IsActive: true",
  });
  const auto tier = [&](AchievementType type, int64_t claimed) {
    const AchievementConfig* row = TierInProgress(tables, type, claimed);
    return row ? row->id() : 0;
  };
  EXPECT_EQ(tier(AchievementType::GoldMedalCount, 0), 1);
  EXPECT_EQ(tier(AchievementType::GoldMedalCount, 10), 3);
  EXPECT_EQ(tier(AchievementType::GoldMedalCount, 100), 0);
  EXPECT_EQ(tier(AchievementType::CheckInDays, 0), 4);
  EXPECT_EQ(tier(AchievementType::CheckInDays, 7), 0);  // a lone tier
}

}  // namespace
}  // namespace tables
