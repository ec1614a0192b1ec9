#include "gameplay/FeatureList.hpp"
#include "gameplay/popup_queue/PopupPanelManager.hpp"

namespace gameplay {

void RegisterPopupQueue(FeatureList& features) {
  features.ProvideManager<PopupPanelManager>("PopupPanelManager");
}

}  // namespace gameplay
