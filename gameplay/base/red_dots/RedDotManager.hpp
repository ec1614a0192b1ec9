#pragma once
#include <map>
#include <string>
#include <string_view>

#include "framework/Singleton.hpp"

namespace gameplay {

struct RedDotConfig {
  static constexpr std::string_view Main = "Main";
  static constexpr std::string_view Main_Menu = "Main.Menu";
  static constexpr std::string_view Main_Menu_Invite = "Main.Menu.Invite";
  static constexpr std::string_view Main_Menu_Mail = "Main.Menu.Mail";
  static constexpr std::string_view Main_Menu_Friend = "Main.Menu.Friend";
  static constexpr std::string_view Main_Menu_Friend_Inbox = "Main.Menu.Friend.Inbox";
};

/// Counts notification badges in a tree of dotted paths below "Main": a path's count includes everything under it.
class RedDotManager : public framework::ManagerSingleton<RedDotManager> {
 public:
  // The game doesn't use these yet.
  void SetRedDot(std::string_view path, int count);  ///< its own count; sends "RefreshRedDot"
  int GetRedDotCount(std::string_view path) const;
  void ResetRedDotCount(std::string_view path);  ///< and everything under it

 private:
  std::map<std::string, int> ownCounts_;
};

}  // namespace gameplay
