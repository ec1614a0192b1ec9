#include "gameplay/base/red_dots/RedDotManager.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/utils/LogUtils.hpp"

namespace gameplay {

static bool IsInSubtree(std::string_view path, std::string_view root) {
  return path.starts_with(root) && (path.size() == root.size() || path[root.size()] == '.');
}

void RedDotManager::SetRedDot(std::string_view path, int count) {
  if (!IsInSubtree(path, RedDotConfig::Main)) return framework::LogUtils::Error("not a path below Main:", path);
  ownCounts_[std::string(path)] = count;
  framework::Send(framework::ModuleMessageID::RefreshRedDot);
}

int RedDotManager::GetRedDotCount(std::string_view path) const {
  int total = 0;
  for (const auto& [other, count] : ownCounts_)
    if (IsInSubtree(other, path)) total += count;
  return total;
}

void RedDotManager::ResetRedDotCount(std::string_view path) {
  std::erase_if(ownCounts_, [path](const auto& entry) { return IsInSubtree(entry.first, path); });
}

}  // namespace gameplay
