#include "server/Password.hpp"

#include "engine/crypto/Crypto.hpp"

namespace server {
namespace {

constexpr size_t kSaltSize = 16;
constexpr uint64_t kCost = 1 << 14;  // 16 MB and some 50 ms a guess

/// The salt in front, then the hash, both as hexadecimal digits.
std::string Hash(const std::string& password, const std::string& salt) {
  return salt + engine::ToHex(engine::Scrypt(password, salt, kCost));
}

}  // namespace

std::string HashPassword(const std::string& password) {
  return Hash(password, engine::ToHex(engine::RandomBytes(kSaltSize)));
}

bool CheckPassword(const std::string& password, const std::string& hash) {
  const std::string salt = hash.empty() ? std::string(2 * kSaltSize, '0') : hash.substr(0, 2 * kSaltSize);
  return engine::ConstantTimeEquals(Hash(password, salt), hash);
}

KnownPasswords::KnownPasswords() : key_(engine::RandomBytes(32)) {}

std::string KnownPasswords::Seal(const std::string& password) const {
  return engine::HmacSha256(password, key_);
}

bool KnownPasswords::Knows(int64_t user, const std::string& password) const {
  const auto found = seals_.find(user);
  return found != seals_.end() && found->second == Seal(password);
}

void KnownPasswords::Remember(int64_t user, const std::string& password) {
  seals_[user] = Seal(password);
}

std::string RandomDigits(int count) {
  std::string digits;
  while (static_cast<int>(digits.size()) < count)
    for (const unsigned char byte : engine::RandomBytes(count))
      if (byte < 250 && static_cast<int>(digits.size()) < count) digits += static_cast<char>('0' + byte % 10);
  return digits;
}

}  // namespace server
