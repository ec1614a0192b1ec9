#include "gameplay/base/sequence_actions/SequenceActionManager.hpp"

#include <gtest/gtest.h>

namespace gameplay {
namespace {

TEST(SequenceActions, RunByPriorityAndWaitForEachOther) {
  constexpr auto kGroup = SequenceGroupType::LaunchEnterHallPopupPanel;
  SequenceActionManager sequences;
  std::string order;
  const auto next = sequences.Register(kGroup, 5, [&] { order += 'c'; });
  sequences.Register(kGroup, 1, [&] { order += 'a'; });
  sequences.Register(kGroup, 1, [&] { order += 'b'; });
  next(kGroup);  // never started
  sequences.StartSequenceAction(kGroup);
  EXPECT_EQ(order, "a");
  sequences.StartSequenceAction(kGroup);  // starts over
  for (int i = 0; i < 4; ++i) next(kGroup);
  EXPECT_EQ(order, "aabc");
}

}  // namespace
}  // namespace gameplay
