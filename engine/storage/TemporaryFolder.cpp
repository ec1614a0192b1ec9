#include "engine/storage/TemporaryFolder.hpp"

#include <cerrno>
#include <cstdlib>
#include <system_error>

namespace engine {

TemporaryFolder::TemporaryFolder(const std::string& prefix) {
  std::error_code error;
  std::string name = (std::filesystem::temp_directory_path(error) / (prefix + "XXXXXX")).string();
  if (!error && !mkdtemp(name.data())) error = {errno, std::generic_category()};
  if (error) throw std::system_error(error, "there is no place for temporary files (TMPDIR)");
  path_ = name;
}

TemporaryFolder::~TemporaryFolder() {
  std::error_code ignored;
  std::filesystem::remove_all(path_, ignored);
}

}  // namespace engine
