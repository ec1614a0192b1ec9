/*
 * Loads and saves whole files, joining folder and name without adding a separator, and turns
 * failures into exceptions; a missing file on load is reported by an empty result instead.
 */
#include "framework/cloud/FileManager.hpp"

#include <stdexcept>

#include "engine/storage/Files.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

std::optional<std::string> FileManager::LoadByte(const std::string& saveFolder, const std::string& fileName) {
  std::optional<std::string> bytes = engine::ReadFile(saveFolder + fileName);
  // An empty result doesn't tell a missing file from an unreadable one, so existence decides which
  // it was.
  if (!bytes && std::filesystem::exists(saveFolder + fileName))
    throw std::runtime_error("can't read " + saveFolder + fileName);
  if (!bytes) LogUtils::Warning("return null, File not exist!");
  return bytes;
}

void FileManager::SaveBytes(const std::string& saveFolder, const std::string& fileName, const std::string& bytes) {
  if (!std::filesystem::exists(saveFolder)) LogUtils::Lime("CreateDirectory:", saveFolder);
  constexpr bool kOwnerOnly = true;  // chats are private
  if (!engine::WriteFile(saveFolder + fileName, bytes, kOwnerOnly))
    throw std::runtime_error("can't write " + saveFolder + fileName);
  LogUtils::Lime("Save Success, file:", saveFolder + fileName);
}

}  // namespace framework
