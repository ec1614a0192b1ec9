#pragma once
#include <string>

#include "framework/bus/MessageCenter.hpp"
#include "records/PBData.pb.h"
#include "records/Tables.pb.h"

namespace gameplay {

enum class ShareResult { Success = 0, Error = 1, Cancelled = 2 };

/// Shares links, and claims the rewards of the share table.
class ShareManager : public framework::ManagerSingleton<ShareManager> {
 public:
  const records::ShareConfig* GetShareConfigByScene(records::ShareScene scene) const;
  /// The desktop's share dialog offers to copy the text and the link to the clipboard; it has no use for the picture.
  void ShareLink(const std::string& linkUrl, const std::string& title, const std::string& text,
                 const std::string& imageUrl, const std::function<void(ShareResult)>& callback);

  // The game doesn't use this yet.
  void Share(records::ShareScene scene, framework::BoolCallback callback);
};

}  // namespace gameplay
