#include "engine/storage/Files.hpp"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <fstream>

#include "engine/core/Log.hpp"

namespace engine {

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return {};
  std::ifstream file(path, std::ios::binary);
  std::string bytes(std::filesystem::file_size(path, error), '\0');
  if (error || !file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()))) return {};
  return bytes;
}

bool WriteFile(const std::filesystem::path& path, std::string_view bytes, bool secret) {
  std::error_code ignored;
  std::filesystem::create_directories(path.parent_path(), ignored);
  const std::filesystem::file_type type = std::filesystem::status(path, ignored).type();
  const bool isFile = type == std::filesystem::file_type::regular || type == std::filesystem::file_type::not_found;
  std::filesystem::path target = path;
  while (isFile && std::filesystem::is_symlink(target, ignored))
    target = target.parent_path() / std::filesystem::read_symlink(target, ignored);
  std::filesystem::path temporary = target;
  if (isFile) temporary += ".new";
  // Without O_NONBLOCK, a pipe that nobody reads would hold up the program. A slow reader may do so.
  const int file = open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_NONBLOCK | O_CLOEXEC, secret ? 0600 : 0644);
  bool ok = file >= 0 && fcntl(file, F_SETFL, 0) == 0;
  while (ok && !bytes.empty()) {
    const ssize_t written = write(file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    ok = written > 0;
    if (ok) bytes.remove_prefix(static_cast<size_t>(written));
  }
  ok = ok && (!isFile || fsync(file) == 0);
  if (file >= 0) ok = close(file) == 0 && ok;
  ok = ok && (!isFile || rename(temporary.c_str(), target.c_str()) == 0);
  if (ok) {
    // The rename is durable only once the directory has been synced too.
    const int folder = open(target.has_parent_path() ? target.parent_path().c_str() : ".", O_RDONLY | O_CLOEXEC);
    if (folder >= 0) {
      fsync(folder);
      close(folder);
    }
    return true;
  }
  LogError("can't write " + path.string() + ": " + (errno == ENXIO ? "nobody reads it" : std::strerror(errno)));
  if (isFile) std::filesystem::remove(temporary, ignored);
  return false;
}

std::filesystem::path UserDataFolder() {
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::filesystem::path(data) / "tessavin";
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home && *home ? home : ".") / ".local/share/tessavin";
}

std::filesystem::path PackagedFolder() {
  std::error_code ignored;
  return std::filesystem::read_symlink("/proc/self/exe", ignored).parent_path() / "packaged";
}

}  // namespace engine
