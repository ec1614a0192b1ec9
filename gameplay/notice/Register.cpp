#include "gameplay/FeatureList.hpp"
#include "gameplay/notice/NoticeModel.hpp"
#include "gameplay/notice/NoticeProxy.hpp"

namespace gameplay {

void RegisterNotice(FeatureList& features) {
  features.Provide<NoticeModel, NoticeProxy>();
}

}  // namespace gameplay
