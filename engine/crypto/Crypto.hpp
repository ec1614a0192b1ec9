#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string ToHex(std::string_view bytes);  ///< two lower-case digits a byte

std::string Md5(std::string_view bytes);  ///< 32 lower-case hexadecimal digits

std::string Base64Encode(std::string_view bytes);                ///< standard alphabet, padded, one line
std::optional<std::string> Base64Decode(std::string_view text);  ///< none when it isn't Base64

/// AES in blocks that don't depend on each other (ECB) with PKCS7 padding: the form of data that already exists. The
/// key's length, 16, 24 or 32 bytes, picks the cipher. None when the key or the data doesn't fit.
std::optional<std::string> AesEncrypt(std::string_view bytes, std::string_view key);
std::optional<std::string> AesDecrypt(std::string_view bytes, std::string_view key);

std::string HmacSha256(std::string_view bytes, std::string_view key);
/// 32 bytes that take a kilobyte of memory for each of `cost`, a power of two, to find. Throws when there isn't so
/// much.
std::string Scrypt(std::string_view password, std::string_view salt, uint64_t cost);
bool ConstantTimeEquals(std::string_view a, std::string_view b);  ///< takes as long wherever they differ

std::string RandomBytes(size_t count);  ///< fit for keys

}  // namespace engine
