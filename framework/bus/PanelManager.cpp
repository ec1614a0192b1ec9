/*
 * Collects the ids of panel-open messages and turns each into the matching close message. Ids stay
 * listed after closing, so a later CloseAllOpenedPanel sends to them again.
 */
#include "framework/bus/PanelManager.hpp"

#include <algorithm>

#include "framework/bus/MessageCenter.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void PanelManager::Init() {
  openedPanelMessageIDList_.clear();
  ignorePanelMessageIDList_ = {"NetworkLoadingPanel_Open", "LoadingPanel_Open", "GMInfoPanel_Open",
                               "EarlyAccessPanel_Open", "ServerMaintenanceProgressPanel_Open"};
}

void PanelManager::OnPanelOpen(std::string_view messageId) {
  const auto isIn = [&](const std::vector<std::string>& list) {
    return std::find(list.begin(), list.end(), messageId) != list.end();
  };
  if (messageId.find("Panel") == std::string_view::npos || messageId.find("Open") == std::string_view::npos) return;
  if (isIn(ignorePanelMessageIDList_)) return;
  LogUtils::Info("界面打开，", messageId);
  if (!isIn(openedPanelMessageIDList_)) openedPanelMessageIDList_.emplace_back(messageId);
}

void PanelManager::CloseAllOpenedPanel() {
  // An index survives a reallocation of the list, which would invalidate iterators.
  for (size_t i = 0; i < openedPanelMessageIDList_.size(); ++i) {  // may grow while panels close
    const std::string& opened = openedPanelMessageIDList_[i];
    // Keeps the text before the first "Panel": "ShopPanel_Open" gives "ShopPanel_Close".
    // OnPanelOpen lets in no id without "Panel".
    Send(opened.substr(0, opened.find("Panel")) + "Panel_Close");
  }
}

}  // namespace framework
