#pragma once
#include <filesystem>

namespace workshop {

/// What players get, as the build has laid it out beside this program.
inline std::filesystem::path PackagedFolder() {
  return std::filesystem::canonical("/proc/self/exe").parent_path() / "packaged";
}

}  // namespace workshop
