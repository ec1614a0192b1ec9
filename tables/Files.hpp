#pragma once
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "tables/TableSet.hpp"

// A compiled table is a file of its own, named by the digest of the table's name. "tables.md5" beside them lists their
// digests in the form that `md5sum --check` reads: a file cut off between two rows would still be a sound table.
namespace tables {

inline constexpr std::string_view kFileExtension = ".bytes";
inline constexpr std::string_view kDigestList = "tables.md5";

std::string FileName(std::string_view table);
std::string DigestLine(std::string_view digest, std::string_view file);  ///< of the list

/// Gives the content of a file by its name; nothing when it isn't there.
using FileReader = std::function<std::optional<std::string>(const std::string& file)>;
FileReader FilesIn(std::filesystem::path folder);

/// Nothing when a table is missing or damaged; `fault` then says which, in one line.
std::optional<TableSet> LoadTables(const FileReader& files, std::string& fault);

}  // namespace tables
