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
std::string GetFileMD5(const std::filesystem::path& file);  ///< throws when it can't be read
}  // namespace HashUtils

/// Texts that are stored or fetched encrypted: Base64 of AES. The key is a setting: 32 ASCII characters, the same that
/// wrote the data that is read back.
namespace AESUtils {
void SetEncryptKey(std::string key);
std::string Encrypt(std::string_view content);  ///< "" for ""
std::string Decrypt(std::string_view content);
std::optional<std::string> Encrypt(std::string_view content, std::string_view key);
std::optional<std::string> Decrypt(std::string_view content, std::string_view key);  ///< none under another key

/// The same for whole files. One that can't be read or written stays as it is, with a line in the log.
void EncryptFile(const std::filesystem::path& file, std::string_view key);
std::optional<std::string> DecryptFile(const std::filesystem::path& file, std::string_view key);  ///< its content
/// Puts random bytes before the content; throws when it can't.
void EncryptFileOffest(const std::filesystem::path& file, size_t encryptKeyLength = 78);

/// The key from the settings, else the one in the data folder, which the first start makes, readable by its owner only.
/// Throws at a setting of another length, under which nothing could be saved.
std::string FindEncryptKey(const std::string& fromSettings, const std::filesystem::path& dataFolder);
}  // namespace AESUtils

}  // namespace framework
