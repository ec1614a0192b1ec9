#pragma once
#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_map>

namespace server {

/// Whether the text has the form in which clients send passwords: 32 lower-case hexadecimal digits.
bool IsMd5Hex(const std::string& text);

/// Hashes a password for storage with scrypt and a random salt. Takes about 50 ms.
std::string HashPassword(const std::string& password);
/// Takes the same time whether or not the password matches, also for an empty `hash` (an unknown account).
bool CheckPassword(const std::string& password, const std::string& hash);

/// Thread-safe in-memory cache of verified passwords, as HMACs. Phones reconnect often, and this spares them the slow
/// hash.
class PasswordCache {
 public:
  PasswordCache();
  bool Contains(int64_t user, const std::string& password) const;
  void Insert(int64_t user, const std::string& password);
  /// CheckPassword, but skipped on a cache hit. Caches a match.
  bool Verify(int64_t user, const std::string& password, const std::string& hash);

 private:
  std::string Hmac(const std::string& password) const;
  std::string key_;  ///< random for each process and never stored
  mutable std::mutex mutex_;
  std::unordered_map<int64_t, std::string> hmacs_;
};

/// Cryptographically secure random decimal digits.
std::string RandomDigits(int count);

}  // namespace server
