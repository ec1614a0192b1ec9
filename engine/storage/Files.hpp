#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& path);

/// Writes atomically (temporary file, fsync, rename), so an interrupted write leaves the old content. Creates missing
/// directories. A `secret` file is readable by its owner only. A symbolic link stays, and the file that it leads to is
/// written; a device or pipe is written to. Logs an error and returns false on failure.
bool WriteFile(const std::filesystem::path& path, std::string_view bytes, bool secret = false);

/// The default directory for saves and settings, following the XDG base directory convention.
std::filesystem::path UserDataFolder();

/// The read-only directory of packaged assets, next to the executable.
std::filesystem::path PackagedFolder();

}  // namespace engine
