#pragma once
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// Texts by key in the language that the player chose.
class LanguageManager : public ManagerSingleton<LanguageManager> {
 public:
  std::string GetString(const std::string& key) const;  ///< empty when the table has no such key
};

}  // namespace framework
