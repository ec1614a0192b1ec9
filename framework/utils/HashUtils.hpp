#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "engine/crypto/Crypto.hpp"

namespace framework {

namespace HashUtils {
inline std::string MD5(std::string_view text) {
  return engine::Md5(text);
}

// The game doesn't use this yet.
std::string GetFileMD5(const std::filesystem::path& file);  ///< throws when it can't be read
}  // namespace HashUtils

/// AES encryption with Base64 encoding, for stored and downloaded text. The key is a setting of 32 ASCII characters.
namespace AESUtils {
void SetEncryptKey(std::string key);
std::string Encrypt(std::string_view content);  ///< "" for ""
std::string Decrypt(std::string_view content);
std::optional<std::string> Encrypt(std::string_view content, std::string_view key);
std::optional<std::string> Decrypt(std::string_view content, std::string_view key);  ///< empty for a wrong key

/// The configured key, or else the key file in the data folder, which the first launch generates with owner-only
/// permissions. Throws if the configured key has the wrong length.
std::string FindEncryptKey(const std::string& fromSettings, const std::filesystem::path& dataFolder);

// The game doesn't use these yet.

/// The same for whole files. On an I/O error the file is left unchanged and a warning is logged.
void EncryptFile(const std::filesystem::path& file, std::string_view key);
std::optional<std::string> DecryptFile(const std::filesystem::path& file, std::string_view key);  ///< its content
/// Prepends random bytes to the file; throws on failure.
void EncryptFileOffest(const std::filesystem::path& file, size_t encryptKeyLength = 78);
}  // namespace AESUtils

}  // namespace framework
