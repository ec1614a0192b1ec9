#pragma once
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// Localisation: looks up strings by key in the player's language. The game doesn't use it yet.
class LanguageManager : public ManagerSingleton<LanguageManager> {
 public:
  std::string GetString(const std::string& key) const;  ///< empty when the table has no such key
};

}  // namespace framework
