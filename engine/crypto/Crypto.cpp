/*
 * Hashes, encrypts and encodes bytes with OpenSSL. Results are mostly strings sized in advance,
 * which OpenSSL fills through Bytes and which are shortened where the true length is known only
 * afterwards. Both directions of AES share RunAes. Malformed AES or Base64 input gives nullopt,
 * while Scrypt and RandomBytes throw on failure.
 */
#include "engine/crypto/Crypto.hpp"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>
#include <stdexcept>

namespace engine {

namespace {

unsigned char* Bytes(std::string& text) {
  return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

const EVP_CIPHER* AesCipher(size_t keySize) {
  switch (keySize) {
    case 16: return EVP_aes_128_ecb();
    case 24: return EVP_aes_192_ecb();
    case 32: return EVP_aes_256_ecb();
    default: return nullptr;
  }
}

std::optional<std::string> RunAes(std::string_view bytes, std::string_view key, bool encrypt) {
  const EVP_CIPHER* cipher = AesCipher(key.size());
  if (!cipher) return {};
  const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  // Padding adds 1 to 16 bytes, so this is always enough: 5 bytes encrypt to 16, and 16 bytes to
  // 32.
  std::string result(bytes.size() + 16, '\0');
  int updateSize = 0;
  int finalSize = 0;
  // When decrypting, the final step fails if the size isn't a multiple of 16 or the padding is
  // wrong. A wrong key usually shows there, but can by chance yield valid padding and garbage.
  if (!EVP_CipherInit_ex(context.get(), cipher, nullptr, Bytes(key), nullptr, encrypt) ||
      !EVP_CipherUpdate(context.get(), Bytes(result), &updateSize, Bytes(bytes), static_cast<int>(bytes.size())) ||
      !EVP_CipherFinal_ex(context.get(), Bytes(result) + updateSize, &finalSize))
    return {};
  result.resize(static_cast<size_t>(updateSize + finalSize));
  return result;
}

}  // namespace

std::string ToHex(std::string_view bytes) {
  std::string text;
  for (const unsigned char byte : bytes) {
    // The high four bits come first: 0x3f gives "3f".
    text += "0123456789abcdef"[byte >> 4];
    text += "0123456789abcdef"[byte & 15];
  }
  return text;
}

std::string Md5(std::string_view bytes) {
  std::string digest(16, '\0');
  EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), nullptr, EVP_md5(), nullptr);
  return ToHex(digest);
}

std::string Base64Encode(std::string_view bytes) {
  // Every 3 bytes, or a rest of 1 or 2, become 4 characters: 4 bytes need (4 + 2) / 3 * 4 = 8,
  // plus 1 for the terminator, which the resize removes.
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // OpenSSL appends a null terminator
  text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
  return text;
}

std::optional<std::string> Base64Decode(std::string_view text) {
  if (text.size() % 4 != 0) return {};
  std::string bytes(text.size() / 4 * 3, '\0');
  if (EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size())) < 0) return {};
  // EVP_DecodeBlock counts padding as zero bytes: "QQ==" gives 3 bytes, and dropping one for each
  // "=" leaves "A".
  if (text.ends_with('=')) bytes.pop_back();
  if (text.ends_with("==")) bytes.pop_back();
  return bytes;
}

std::optional<std::string> AesEncrypt(std::string_view bytes, std::string_view key) {
  return RunAes(bytes, key, true);
}

std::optional<std::string> AesDecrypt(std::string_view bytes, std::string_view key) {
  return RunAes(bytes, key, false);
}

std::string HmacSha256(std::string_view bytes, std::string_view key) {
  std::string mac(32, '\0');
  HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), Bytes(bytes), bytes.size(), Bytes(mac), nullptr);
  return mac;
}

std::string Scrypt(std::string_view password, std::string_view salt, uint64_t cost) {
  constexpr uint64_t kBlockSize = 8;
  // Scrypt needs about 128 * kBlockSize * cost bytes, so 16 MiB for a cost of 16384. Beyond this
  // limit OpenSSL refuses, and the function throws.
  constexpr uint64_t kMaxMemory = 64 << 20;
  std::string hash(32, '\0');
  if (EVP_PBE_scrypt(password.data(), password.size(), Bytes(salt), salt.size(), cost, kBlockSize, 1, kMaxMemory,
                     Bytes(hash), hash.size()) != 1)
    throw std::runtime_error("not enough memory to check a password");
  return hash;
}

bool ConstantTimeEquals(std::string_view a, std::string_view b) {
  // CRYPTO_memcmp takes one length for both, so the sizes must match first; it then reads all
  // bytes wherever they differ.
  return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

std::string RandomBytes(size_t count) {
  std::string bytes(count, '\0');
  if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1) throw std::runtime_error("no source of random numbers");
  return bytes;
}

}  // namespace engine
