#include "server/Password.hpp"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <stdexcept>

#include "engine/crypto/Crypto.hpp"

namespace server {
namespace {

constexpr size_t kSaltSize = 16, kHashSize = 32;
constexpr uint64_t kCost = 1 << 14, kBlockSize = 8;  // 16 MB and some 50 ms a guess

std::string ToHex(const std::string& bytes) {
  std::string hex;
  for (const unsigned char byte : bytes) {
    hex += "0123456789abcdef"[byte >> 4];
    hex += "0123456789abcdef"[byte & 15];
  }
  return hex;
}

/// The salt in front, then the hash, both as hexadecimal digits.
std::string Hash(const std::string& password, const std::string& salt) {
  std::string hash(kHashSize, '\0');
  const auto* saltBytes = reinterpret_cast<const unsigned char*>(salt.data());
  if (EVP_PBE_scrypt(password.data(), password.size(), saltBytes, salt.size(), kCost, kBlockSize, 1, 64 << 20,
                     reinterpret_cast<unsigned char*>(hash.data()), hash.size()) != 1)
    throw std::runtime_error("not enough memory to check a password");
  return salt + ToHex(hash);
}

}  // namespace

std::string HashPassword(const std::string& password) {
  return Hash(password, ToHex(engine::RandomBytes(kSaltSize)));
}

bool CheckPassword(const std::string& password, const std::string& hash) {
  const std::string salt = hash.empty() ? std::string(2 * kSaltSize, '0') : hash.substr(0, 2 * kSaltSize);
  const std::string expected = Hash(password, salt);
  return expected.size() == hash.size() && CRYPTO_memcmp(expected.data(), hash.data(), hash.size()) == 0;
}

KnownPasswords::KnownPasswords() : key_(engine::RandomBytes(32)) {}

std::string KnownPasswords::Seal(const std::string& password) const {
  unsigned char seal[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  HMAC(EVP_sha256(), key_.data(), static_cast<int>(key_.size()),
       reinterpret_cast<const unsigned char*>(password.data()), password.size(), seal, &length);
  return {reinterpret_cast<char*>(seal), length};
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
