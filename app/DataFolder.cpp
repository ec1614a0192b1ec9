/*
 * Works out which folder holds the files for a server, and deals with a folder whose database has
 * vanished. FolderOfServer only names a path and creates nothing, so its result can go to
 * DescribeEarlierFolders, which stays silent once the folder exists. SetLostGameAside is the one
 * function here that changes files; it is meant to follow a true result of IsSavedGameLost.
 */
#include "app/DataFolder.hpp"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <vector>

#include "engine/core/Text.hpp"

namespace app {
namespace {

namespace fs = std::filesystem;

constexpr const char* kDatabase = "server/players.sqlite";

/// Spells all names of this machine alike.
std::string CanonicalHost(const std::string& host) {
  constexpr size_t kMaxHostName = 256;
  constexpr const char* kThisMachine = "localhost";
  std::array<char, kMaxHostName> buffer{};
  // One byte less than the buffer holds, so the last zero stays and ends the text even if a long
  // name is cut off.
  gethostname(buffer.data(), buffer.size() - 1);
  const std::string own = engine::ToLower(buffer.data());
  const std::string lower = engine::ToLower(host);
  const bool isOwn = engine::Endpoint{lower}.IsLoopback() || lower == own || lower == own + ".local";
  return isOwn ? kThisMachine : lower;
}

/// The one used last comes first.
std::vector<fs::path> FoldersIn(const fs::path& parent) {
  // The time is the first of the pair, so sorting goes by it; equal times fall back to the path.
  std::vector<std::pair<fs::file_time_type, fs::path>> found;
  std::error_code ignored;
  for (const fs::directory_entry& entry : fs::directory_iterator(parent, ignored))
    if (entry.is_directory(ignored)) found.emplace_back(entry.last_write_time(ignored), entry.path());
  std::ranges::sort(found, std::greater());
  std::vector<fs::path> folders;
  for (const auto& [time, path] : found) folders.push_back(path);
  return folders;
}

}  // namespace

fs::path FolderOfServer(const engine::Endpoint& server, const fs::path& base) {
  const fs::path servers = base / "servers";
  const std::string port = "_" + std::to_string(server.port);
  std::error_code ignored;
  if (const fs::path typed = servers / (server.host + port); fs::exists(typed, ignored)) return typed;

  for (const fs::path& folder : FoldersIn(servers)) {
    const std::string name = folder.filename();
    // The underscore belongs to the port's text: with port 80, "_80" doesn't match a folder
    // "host_180".
    if (!name.ends_with(port)) continue;
    if (CanonicalHost(name.substr(0, name.size() - port.size())) == CanonicalHost(server.host)) return folder;
  }
  return servers / (engine::ToLower(server.host) + port);
}

std::string DescribeEarlierFolders(const fs::path& folder) {
  std::error_code ignored;
  if (fs::exists(folder, ignored)) return {};
  const std::vector<fs::path> earlier = FoldersIn(folder.parent_path());
  if (earlier.empty()) return {};
  std::string text =
      "The game hasn't been on this server yet, so a guest starts as a new player. If it is an earlier server at a new"
      " address, quit and go on as the same player with that server's folder:\n";
  for (const fs::path& path : earlier) text += "  --data '" + path.string() + "'\n";
  return text;
}

bool IsSavedGameLost(const fs::path& data) {
  const fs::path database = data / kDatabase;
  std::error_code error;
  // Without a "server" folder no game was ever kept here, so nothing can be lost.
  if (!fs::is_directory(database.parent_path(), error)) return false;
  // Doesn't follow links, so a link whose target is absent still counts as there.
  const fs::file_type type = fs::symlink_status(database, error).type();
  if (type == fs::file_type::not_found) return true;
  return type == fs::file_type::regular && fs::file_size(database, error) == 0 && !error;
}

fs::path SetLostGameAside(const fs::path& data) {
  fs::path aside;
  // Takes the first free number: if "lost-1" exists, the game goes to "lost-2".
  for (int number = 1; aside.empty() || fs::exists(aside); ++number) aside = data / ("lost-" + std::to_string(number));
  // The log's name includes "server/", so the rename below needs that folder.
  fs::create_directories(aside / "server");
  for (const char* name : {"client_id", "key", "values"})
    if (fs::exists(data / name)) fs::copy_file(data / name, aside / name);
  const std::string log = std::string(kDatabase) + "-wal";  // SQLite would delete it
  // Moved rather than copied, so the next game doesn't find them in the data folder.
  for (const std::string& name : {std::string("Message"), log})
    if (fs::exists(data / name)) fs::rename(data / name, aside / name);
  return aside;
}

}  // namespace app
