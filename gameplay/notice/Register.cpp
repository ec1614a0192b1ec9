#include "gameplay/FeatureList.hpp"
#include "gameplay/notice/NoticeModel.hpp"

namespace gameplay {

void RegisterNotice(FeatureList& features) {
  features.Provide<NoticeModel>();
}

}  // namespace gameplay
