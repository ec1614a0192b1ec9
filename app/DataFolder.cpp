#include "app/DataFolder.hpp"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <vector>

#include "engine/core/Text.hpp"

namespace app {
namespace {

namespace fs = std::filesystem;

/// Spells all names of this machine alike.
std::string CanonicalHost(const std::string& host) {
  constexpr size_t kMaxHostName = 256;
  constexpr const char* kThisMachine = "localhost";
  std::array<char, kMaxHostName> buffer{};
  gethostname(buffer.data(), buffer.size() - 1);
  const std::string own = engine::ToLower(buffer.data());
  const std::string lower = engine::ToLower(host);
  const bool isOwn = engine::Endpoint{lower}.IsLoopback() || lower == own || lower == own + ".local";
  return isOwn ? kThisMachine : lower;
}

/// The one used last comes first.
std::vector<fs::path> FoldersIn(const fs::path& parent) {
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

}  // namespace app
