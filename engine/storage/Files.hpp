#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& path);

/// Writes beside the old file and then takes its place, so that a cut-off write leaves the old content. Makes missing
/// folders. `secret` files are readable by their owner only. False, and a line in the log, when it can't.
bool WriteFile(const std::filesystem::path& path, std::string_view bytes, bool secret = false);

/// The player's folder for this program's own data, unless the caller has a better one.
std::filesystem::path UserDataFolder();

/// What the game ships with, read-only; it lies beside the program.
std::filesystem::path PackagedFolder();

}  // namespace engine
