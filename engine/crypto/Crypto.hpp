#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// Hashes, ciphers and encodings: thin wrappers around OpenSSL.
namespace engine {

std::string ToHex(std::string_view bytes);  ///< lower case

std::string Md5(std::string_view bytes);  ///< 32 lower-case hexadecimal digits

std::string Base64Encode(std::string_view bytes);                ///< standard alphabet, padded, one line
std::optional<std::string> Base64Decode(std::string_view text);  ///< nullopt if malformed

/// AES in ECB mode with PKCS#7 padding, as existing data formats require. The key length (16, 24 or 32 bytes) selects
/// AES-128, -192 or -256. Returns nullopt for an invalid key or ciphertext.
std::optional<std::string> AesEncrypt(std::string_view bytes, std::string_view key);
std::optional<std::string> AesDecrypt(std::string_view bytes, std::string_view key);

std::string HmacSha256(std::string_view bytes, std::string_view key);
/// A 32-byte scrypt password hash. `cost` is scrypt's N, a power of two; it needs N KiB of memory. Throws if that
/// isn't available.
std::string Scrypt(std::string_view password, std::string_view salt, uint64_t cost);
bool ConstantTimeEquals(std::string_view a, std::string_view b);  ///< resists timing attacks

std::string RandomBytes(size_t count);  ///< cryptographically secure

}  // namespace engine
