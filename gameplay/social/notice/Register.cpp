#include "gameplay/FeatureList.hpp"
#include "gameplay/social/notice/Notice.hpp"
#include "gameplay/social/notice/NoticeModel.hpp"
#include "gameplay/social/notice/NoticeProxy.hpp"

namespace gameplay {

void RegisterSocialNotice(FeatureList& features) {
  features.Provide<NoticeModel, NoticeProxy, NoticeModule>();
}

}  // namespace gameplay
