#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>

namespace server {

/// Turns what a player logs in with into what may be stored: salted, and slow to guess (some 50 ms). Never the same
/// text twice.
std::string HashPassword(const std::string& password);
/// Takes the same time whether it fits or not, also for an empty `hash`.
bool CheckPassword(const std::string& password, const std::string& hash);

/// Passwords that were right since the start of the server. Phones lose their connection all the time; this spares them
/// and us the slow check when they come back.
class KnownPasswords {
 public:
  KnownPasswords();
  bool Knows(int64_t user, const std::string& password) const;
  void Remember(int64_t user, const std::string& password);

 private:
  std::string Seal(const std::string& password) const;
  std::string key_;  ///< never leaves the memory, so what is kept here is worth nothing elsewhere
  std::unordered_map<int64_t, std::string> seals_;
};

/// Digits that nobody can guess.
std::string RandomDigits(int count);

}  // namespace server
