/*
 * Hashes files and encrypts text and files with AES. The text functions wrap the cipher in Base64,
 * whereas the file functions store raw cipher bytes, so the two formats can't be mixed. The
 * overloads without a key use the one from SetEncryptKey and delegate to those with a key.
 * FindEncryptKey only returns a key; the caller has to install it.
 */
#include "framework/utils/HashUtils.hpp"

#include <stdexcept>

#include "engine/storage/Files.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

std::string HashUtils::GetFileMD5(const std::filesystem::path& file) {
  const std::optional<std::string> bytes = engine::ReadFile(file);
  if (!bytes) throw std::runtime_error("MD5出错：" + file.string() + " can't be read");
  return engine::Md5(*bytes);
}

namespace AESUtils {

namespace {

std::string encryptKey;

/// A missing file counts as empty; an unreadable one is an error.
std::optional<std::string> ContentOrEmpty(const std::filesystem::path& file) {
  std::error_code ignored;
  return std::filesystem::exists(file, ignored) ? engine::ReadFile(file) : "";
}

}  // namespace

// Must run before the overloads without a key are used. Text encrypted under an earlier key can't
// be decrypted after a change.
void SetEncryptKey(std::string key) {
  encryptKey = std::move(key);
}

std::optional<std::string> Encrypt(std::string_view content, std::string_view key) {
  const std::optional<std::string> cipher = engine::AesEncrypt(content, key);
  if (!cipher) LogUtils::Info("Encrypt Error:", "the key has a wrong length");
  return cipher ? std::optional(engine::Base64Encode(*cipher)) : std::nullopt;
}

// Undoes Encrypt in reverse order: Base64 first, then AES. The warning tells which of the two
// steps failed.
std::optional<std::string> Decrypt(std::string_view content, std::string_view key) {
  const std::optional<std::string> cipher = engine::Base64Decode(content);
  std::optional<std::string> plain = cipher ? engine::AesDecrypt(*cipher, key) : std::nullopt;
  if (!plain) LogUtils::Warning("Decrypt Error: ", cipher ? "another key or damaged data" : "not Base64");
  return plain;
}

std::string Encrypt(std::string_view content) {
  if (content.empty()) LogUtils::Warning("content IsNullOrEmpty, return empty string");
  // A failed encryption also ends up as "", so callers that must tell failure from empty content
  // need the overload with a key.
  return content.empty() ? "" : Encrypt(content, encryptKey).value_or("");
}

std::string Decrypt(std::string_view content) {
  if (content.empty()) LogUtils::Warning("content IsNullOrEmpty, return empty string");
  return content.empty() ? "" : Decrypt(content, encryptKey).value_or("");
}

// Replaces the file in place. Reading and encrypting both finish before the write starts, so a
// failure in either leaves the file alone.
void EncryptFile(const std::filesystem::path& file, std::string_view key) {
  const std::optional<std::string> plain = ContentOrEmpty(file);
  const std::optional<std::string> cipher = plain ? engine::AesEncrypt(*plain, key) : std::nullopt;
  if (!cipher || !engine::WriteFile(file, *cipher)) LogUtils::Warning("EncryptFile Error: ", file.string());
}

std::optional<std::string> DecryptFile(const std::filesystem::path& file, std::string_view key) {
  const std::optional<std::string> cipher = engine::ReadFile(file);
  std::optional<std::string> plain = cipher ? engine::AesDecrypt(*cipher, key) : std::nullopt;
  if (!plain) LogUtils::Warning("DecryptFile Error: ", file.string());
  return plain;
}

// The prefix isn't recorded anywhere: a reader must know encryptKeyLength to skip it. The content
// itself stays as it was.
void EncryptFileOffest(const std::filesystem::path& file, size_t encryptKeyLength) {
  const std::optional<std::string> content = ContentOrEmpty(file);
  if (!content || !engine::WriteFile(file, engine::RandomBytes(encryptKeyLength) + *content))
    throw std::runtime_error("Can't write " + file.string());
}

std::string FindEncryptKey(const std::string& fromSettings, const std::filesystem::path& dataFolder) {
  constexpr size_t kLength = 32;
  // The setting wins over the key file. A wrong length throws instead of falling back, as a
  // silently different key would make stored data unreadable.
  if (fromSettings.size() == kLength) return fromSettings;
  if (!fromSettings.empty()) throw std::runtime_error("the key for stored data must have 32 characters");
  const std::filesystem::path file = dataFolder / "key";
  // A key file of another length is treated like a missing one, and a new key is generated.
  if (std::optional<std::string> stored = engine::ReadFile(file); stored && stored->size() == kLength) return *stored;
  // Base64 turns each 3 bytes into 4 characters, so 24 bytes give 24 / 3 * 4 = 32 without padding.
  const std::string key = engine::Base64Encode(engine::RandomBytes(24));  // 32 characters
  engine::WriteFile(file, key, true);
  return key;
}

}  // namespace AESUtils

}  // namespace framework
