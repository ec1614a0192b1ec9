#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// Reads, deletes and claims notices, by the ID of their table row. A refusal shows nothing.
class NoticeProxy : public ServerProxy<NoticeProxy> {
 public:
  void SendReadNotice(int noticeID);
  void SendDeleteNotice(int noticeID);
  void SendClaimNoticeReward(int noticeID);
};

}  // namespace gameplay
