#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::string Md5(std::string_view bytes);  ///< 32 lower-case hexadecimal digits

std::string Base64Encode(std::string_view bytes);                ///< standard alphabet, padded, one line
std::optional<std::string> Base64Decode(std::string_view text);  ///< none when it isn't Base64

/// AES in blocks that don't depend on each other (ECB) with PKCS7 padding: the form of data that already exists. The
/// key's length, 16, 24 or 32 bytes, picks the cipher. None when the key or the data doesn't fit.
std::optional<std::string> AesEncrypt(std::string_view bytes, std::string_view key);
std::optional<std::string> AesDecrypt(std::string_view bytes, std::string_view key);

std::string RandomBytes(size_t count);  ///< fit for keys

}  // namespace engine
