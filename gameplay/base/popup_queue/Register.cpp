#include "gameplay/FeatureList.hpp"
#include "gameplay/base/popup_queue/PopupPanelManager.hpp"

namespace gameplay {

void RegisterBasePopupQueue(FeatureList& features) {
  features.ProvideManager<PopupPanelManager>("PopupPanelManager");
}

}  // namespace gameplay
