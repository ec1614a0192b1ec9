#include "gameplay/base/red_dots/RedDotManager.hpp"

#include <gtest/gtest.h>

namespace gameplay {
namespace {

TEST(RedDots, APathCountsItsSubtree) {
  RedDotManager dots;
  dots.SetRedDot(RedDotConfig::Main_Menu_Friend_Inbox, 2);
  dots.SetRedDot(RedDotConfig::Main_Menu, 1);
  dots.SetRedDot("Main.MenuBar", 10);
  dots.SetRedDot("Menu.Mail", 100);
  EXPECT_EQ(dots.GetRedDotCount(RedDotConfig::Main_Menu), 3);
  EXPECT_EQ(dots.GetRedDotCount(RedDotConfig::Main), 13);
  EXPECT_EQ(dots.GetRedDotCount(RedDotConfig::Main_Menu_Mail), 0);
  EXPECT_EQ(dots.GetRedDotCount("Menu.Mail"), 0);
  dots.ResetRedDotCount(RedDotConfig::Main_Menu);
  EXPECT_EQ(dots.GetRedDotCount(RedDotConfig::Main), 10);
}

}  // namespace
}  // namespace gameplay
