#include "balance/SimulatedPlayer.hpp"

#include <gtest/gtest.h>

#include <algorithm>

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
