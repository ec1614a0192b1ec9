#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "tables/TableSet.hpp"

// Loading of compiled tables. Each is one protobuf file, named by the MD5 of the table's name. "tables.md5" lists their
// checksums in md5sum format, because a file truncated between two rows would still parse.
namespace tables {

inline constexpr std::string_view kFileExtension = ".bytes";
inline constexpr std::string_view kDigestList = "tables.md5";

std::string FileName(std::string_view table);
std::string DigestLine(std::string_view digest, std::string_view file);  ///< one line of tables.md5

/// Returns a file's content by name, or nullopt if it doesn't exist.
using FileReader = std::function<std::optional<std::string>(const std::string& file)>;
FileReader FilesIn(std::filesystem::path folder);

/// Returns nullopt and sets `errorMessage` if a table is missing or corrupt.
std::optional<TableSet> LoadTables(const FileReader& files, std::string& errorMessage);

}  // namespace tables
