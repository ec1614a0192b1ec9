/*
 * Hashes and checks passwords, and draws random digits. PasswordCache::Verify tries the quick HMAC
 * comparison first, falls back to CheckPassword, and remembers only passwords that matched.
 */
#include "server/Password.hpp"

#include "engine/crypto/Crypto.hpp"

namespace server {
namespace {

constexpr size_t kSaltSize = 16;
constexpr size_t kHmacKeySize = 32;
constexpr uint64_t kCost = 1 << 14;  // scrypt's N: 16 MB and about 50 ms per hash

/// The salt followed by the hash, both in hexadecimal.
std::string Hash(const std::string& password, const std::string& salt) {
  return salt + engine::ToHex(engine::Scrypt(password, salt, kCost));
}

}  // namespace

bool IsMd5Hex(const std::string& text) {
  return text.size() == 32 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

std::string HashPassword(const std::string& password) {
  return Hash(password, engine::ToHex(engine::RandomBytes(kSaltSize)));
}

bool CheckPassword(const std::string& password, const std::string& hash) {
  // The salt's 16 bytes take 32 hexadecimal characters, and it is this text that goes into scrypt.
  // An empty hash gets a filler salt so that scrypt still runs; the comparison then fails, as a
  // computed hash isn't empty.
  const std::string salt = hash.empty() ? std::string(2 * kSaltSize, '0') : hash.substr(0, 2 * kSaltSize);
  return engine::ConstantTimeEquals(Hash(password, salt), hash);
}

PasswordCache::PasswordCache() : key_(engine::RandomBytes(kHmacKeySize)) {}

std::string PasswordCache::Hmac(const std::string& password) const {
  return engine::HmacSha256(password, key_);
}

bool PasswordCache::Contains(int64_t user, const std::string& password) const {
  const std::lock_guard lock(mutex_);
  const auto found = hmacs_.find(user);
  return found != hmacs_.end() && found->second == Hmac(password);
}

void PasswordCache::Insert(int64_t user, const std::string& password) {
  const std::lock_guard lock(mutex_);
  hmacs_[user] = Hmac(password);
}

// Contains and Insert each take the lock briefly, so it isn't held during the slow hash and other
// logins needn't wait.
bool PasswordCache::Verify(int64_t user, const std::string& password, const std::string& hash) {
  if (Contains(user, password)) return true;
  if (!CheckPassword(password, hash)) return false;
  Insert(user, password);
  return true;
}

std::string RandomDigits(int count) {
  // Bytes 0 to 249 yield each digit 25 times, for example 137 gives 7; 250 to 255 would favour 0
  // to 5. Rejected bytes can leave too few digits, hence the outer loop.
  constexpr int kUnbiasedLimit = 250;  // rejection sampling: the largest multiple of 10 in a byte
  std::string digits;
  while (static_cast<int>(digits.size()) < count)
    for (const unsigned char byte : engine::RandomBytes(count))
      if (byte < kUnbiasedLimit && static_cast<int>(digits.size()) < count)
        digits += static_cast<char>('0' + byte % 10);
  return digits;
}

}  // namespace server
