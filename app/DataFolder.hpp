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

/// Whether the embedded server's database is missing or empty, though it has been there. One that can't be read isn't
/// lost.
bool IsSavedGameLost(const std::filesystem::path& data);

/// Puts what is left of a lost game into a data folder of its own, which a copy of its database would complete, and
/// returns that folder. The device's ID stays in use, so the copy can also be put back in place. Throws on failure.
std::filesystem::path SetLostGameAside(const std::filesystem::path& data);

}  // namespace app
