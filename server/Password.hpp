#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>

namespace server {

/// Hashes a password for storage with scrypt and a random salt. Takes about 50 ms.
std::string HashPassword(const std::string& password);
/// Takes the same time whether or not the password matches, also for an empty `hash` (an unknown account).
bool CheckPassword(const std::string& password, const std::string& hash);

/// In-memory cache of verified passwords, as HMACs. Phones reconnect often, and this spares them the slow hash.
class PasswordCache {
 public:
  PasswordCache();
  bool Contains(int64_t user, const std::string& password) const;
  void Insert(int64_t user, const std::string& password);

 private:
  std::string Hmac(const std::string& password) const;
  std::string key_;  ///< random for each process and never stored
  std::unordered_map<int64_t, std::string> hmacs_;
};

/// Cryptographically secure random decimal digits.
std::string RandomDigits(int count);

}  // namespace server
