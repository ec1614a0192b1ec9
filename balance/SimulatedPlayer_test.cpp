#include "balance/SimulatedPlayer.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <ranges>

#include "records/OrderedMap.hpp"
#include "tables/CompileTables.hpp"

namespace balance {
namespace {

std::shared_ptr<const tables::TableSet> GameTables() {
  tables::Faults faults;
  return std::make_shared<tables::TableSet>(
      std::move(tables::CompileTables(tables::FilesIn("content/tables"), faults).tables));
}

TEST(SimulatedPlayer, ReachesEverything) {
  const auto tables = GameTables();
  const SimulatedPlayer::Style styles[] = {{0, 120, 7}, {0.35, 60, 7}, {0.9, 15, 7}};
  for (const SimulatedPlayer::Style& style : styles) {
    SCOPED_TRACE("skill " + std::to_string(style.skill));
    SimulatedPlayer player(tables, style);
    ASSERT_TRUE(player.Play()) << player.Milestones().back().text;
    EXPECT_LE(player.LongestDrySpell(), 10);
    EXPECT_LE(player.LongestGrind(), 12);
    const auto isCar = [](const auto& milestone) { return milestone.text.starts_with("bought"); };
    const auto& milestones = player.Milestones();
    EXPECT_LE(std::find_if(milestones.begin(), milestones.end(), isCar)->hours,
              1.5);  // the second car, within an evening
    EXPECT_EQ(std::count_if(milestones.begin(), milestones.end(), isCar),
              tables->Of<records::VehicleConfig>().Count() - 1);
  }
}

TEST(SimulatedPlayer, GainsLittleByVideos) {
  const auto tables = GameTables();
  constexpr int kPlayers = 5;
  int races[2] = {};
  for (const bool watchesVideos : {false, true})
    for (uint64_t seed = 1; seed <= kPlayers; ++seed) {
      SimulatedPlayer player(tables, {.seed = seed, .watchesVideos = watchesVideos});
      ASSERT_TRUE(player.Play());
      races[watchesVideos] += player.StoryEnd()->races;
    }
  EXPECT_GE(races[true], races[false] * 0.85);
}

/// The rewards for videos, in cash: what the items in them are worth counts too.
TEST(GameTables, PayLessForAVideoThanForALostRace) {
  using records::ConsumeModuleType;
  const auto tables = GameTables();
  const auto worth = [&](const auto& rewards) {
    double sum = 0;
    for (const records::ItemAmount& reward : rewards)
      sum +=
          static_cast<double>(reward.value()) * tables->Of<records::ItemConfig>().GetConfigByID(reward.key())->rate();
    return sum;
  };
  const auto cashIn = [](const auto& rewards) { return records::ValueOf(rewards, records::Cash); };
  int64_t lostRace = INT64_MAX;
  int64_t goldMedal = INT64_MAX;
  for (const records::RaceEventConfig& event : tables->Of<records::RaceEventConfig>().List()) {
    if (event.chapterid() != 1) continue;
    lostRace = std::min(lostRace, cashIn(event.fallbackmedalrewarddic()));
    goldMedal = std::min(goldMedal, cashIn(event.goldmedalrewarddic()));
  }

  double wholeDay = 0;
  const auto check = [&](const auto& row, int videos, int timesPerDay) {
    if (row.consumeitemid() != static_cast<int>(records::ItemType::WatchAdsOnce)) return 0.0;
    EXPECT_LT(worth(row.rewarddic()) / videos, lostRace) << row.ShortDebugString();
    EXPECT_GT(timesPerDay, 0) << row.ShortDebugString();
    return worth(row.rewarddic()) * timesPerDay;
  };
  for (const auto& row : tables->Of<records::OutOfPropertyConfig>().List())
    wholeDay += check(row, 1, row.maxconsumeperday());
  double bestGift = 0;
  for (const auto& row : tables->Of<records::LoginGiftConfig>().List())
    bestGift = std::max(bestGift, check(row, 1, row.maxconsumeperday()));
  std::map<int, double> promotions;  // by weekday
  for (const auto& row : tables->Of<records::StoreConfig>().List()) {
    const bool isPromotion = row.storegrouptype() == static_cast<int>(records::StoreGroupType::Promoting);
    (isPromotion ? promotions[row.groupid()] : wholeDay) += check(row, 1, row.maxconsumeperday());
  }
  std::map<int, int> videosBefore;  // by mission
  for (const auto& row : tables->Of<records::AdsMissionConfig>().List()) {
    wholeDay += check(row, row.consumeitemcount() - videosBefore[row.groupid()], 1);
    videosBefore[row.groupid()] = row.consumeitemcount();
  }
  wholeDay += bestGift + std::ranges::max(promotions | std::views::values);
  EXPECT_LT(wholeDay, 3 * goldMedal);
}

TEST(GameTables, HaveSomethingForEachDayOfTheWeek) {
  const auto tables = GameTables();
  for (int day = 1; day <= 7; ++day) {
    const auto& offers = tables->Of<records::StoreConfig>().List();
    const auto& gifts = tables->Of<records::LoginGiftConfig>().List();
    EXPECT_TRUE(std::any_of(offers.begin(), offers.end(), [&](const records::StoreConfig& offer) {
      return offer.storegrouptype() == static_cast<int>(records::StoreGroupType::Promoting) && offer.groupid() == day;
    })) << day;
    EXPECT_TRUE(std::any_of(gifts.begin(), gifts.end(), [&](const records::LoginGiftConfig& gift) {
      return gift.alivedaysinweek() == day;
    })) << day;
  }
}

}  // namespace
}  // namespace balance
