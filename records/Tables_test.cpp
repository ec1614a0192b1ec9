/*
 * Tests the insertion-ordered maps on generated table records, then the name lookup of
 * enumerations. The map tests cover adding, erasing and finding entries, the bytes they are
 * serialized to, and the merging of duplicates.
 */
#include <google/protobuf/descriptor.h>
#include <gtest/gtest.h>

#include "records/Enumerations.hpp"
#include "records/OrderedMap.hpp"
#include "records/Tables.pb.h"

namespace records {
namespace {

TEST(OrderedMap, KeepsTheOrderOfItsEntries) {
  SpinConfig row;
  auto& rewards = *row.mutable_rewarddic();
  for (const int item : {105, 101, 102}) EntryOf(rewards, item).set_value(item * 10);
  // 105 exists already, so its value changes from 1050 to 7 and it stays first.
  EntryOf(rewards, 105).set_value(7);
  EXPECT_TRUE(Erase(rewards, 101));
  EXPECT_FALSE(Erase(rewards, 101));
  // Erased before, so it is appended: the order becomes 105, 102, 101.
  EntryOf(rewards, 101).set_value(0);

  std::vector<int> keys;
  for (const ItemAmount& entry : rewards) keys.push_back(entry.key());
  EXPECT_EQ(keys, (std::vector<int>{105, 102, 101}));
  EXPECT_EQ(ValueOf(rewards, 105), 7);
  // A 0 alone can't tell a missing key from a stored zero like that of 101. Find can.
  EXPECT_EQ(ValueOf(rewards, 666), 0);
  EXPECT_EQ(Find(rewards, 666), nullptr);
}

TEST(OrderedMap, IsAProtobufMapOnTheWire) {
  SpinConfig row;
  EntryOf(*row.mutable_rewarddic(), 0).set_value(0);
  EntryOf(*row.mutable_rewarddic(), 5).set_value(-1);
  // A map writes zeros too, and a negative number as ten bytes.
  const std::string expected("\x22\x04\x08\0\x10\0\x22\x0d\x08\x05\x10\xff\xff\xff\xff\xff\xff\xff\xff\xff\x01", 21);
  // The expected text was given its length, 21, because it contains zero bytes, at which a C
  // string would end.
  EXPECT_EQ(row.SerializeAsString(), expected);
}

TEST(OrderedMap, LastDuplicateWinsAtTheFirstPosition) {
  SpinConfigList list;
  auto& rewards = *list.add_list()->mutable_rewarddic();
  const std::pair<int, int> received[] = {{1, 10}, {2, 20}, {1, 11}, {3, 30}, {2, 21}, {1, 12}};
  for (const auto& [key, value] : received) {
    // Add doesn't look at the keys. EntryOf would reuse the first entry and leave nothing to
    // merge.
    ItemAmount& entry = *rewards.Add();
    entry.set_key(key);
    entry.set_value(value);
  }
  // Starts at the outer list, so the merge has to descend through the row to reach the map.
  MergeRepeatedKeys(list);
  std::vector<std::pair<int, int>> kept;
  for (const ItemAmount& entry : rewards) kept.emplace_back(entry.key(), entry.value());
  EXPECT_EQ(kept, (std::vector<std::pair<int, int>>{{1, 12}, {2, 21}, {3, 30}}));
}

TEST(Enumerations, KnowTheirNames) {
  EXPECT_EQ(NameOf(ItemType::TuningTicket), "TuningTicket");
  EXPECT_EQ(NameOf(RaceMode::TimeTrial), "TimeTrial");
  EXPECT_EQ(NameOf(static_cast<RaceMode>(3)), "");
  EXPECT_EQ(FindEnumeration("SceneID").size(), 13u);
  EXPECT_TRUE(FindEnumeration("Nothing").empty());
}

}  // namespace
}  // namespace records
