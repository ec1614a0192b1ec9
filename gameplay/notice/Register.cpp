#include "gameplay/FeatureList.hpp"
#include "gameplay/notice/Notice.hpp"
#include "gameplay/notice/NoticeModel.hpp"
#include "gameplay/notice/NoticeProxy.hpp"

namespace gameplay {

void RegisterNotice(FeatureList& features) {
  features.Provide<NoticeModel, NoticeProxy, NoticeModule>();
}

}  // namespace gameplay
