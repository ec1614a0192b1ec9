#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Claims the reward of a finished chapter.
class ChapterProxy : public ServerProxy<ChapterProxy> {
 public:
  void SendClaimRewardRequest(int chapterID);
};

}  // namespace gameplay
