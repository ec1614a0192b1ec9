#pragma once
#include <filesystem>
#include <optional>
#include <string>

#include "engine/net/Url.hpp"

namespace app {

/// User IDs start at 1 on every server, and local files go by them, so each server has a data folder of its own in
/// "servers". It is named after the typed address. Other spellings find it again: upper and lower case, and the names
/// of this machine.
std::filesystem::path FolderOfServer(const engine::Endpoint& server, const std::filesystem::path& base);

/// For the terminal: how to go on as an earlier player, in case the server is an old one at a new address. Empty if
/// `folder` exists already, or is the first.
std::string DescribeEarlierFolders(const std::filesystem::path& folder);

}  // namespace app
