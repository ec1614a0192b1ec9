#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "framework/Singleton.hpp"

namespace framework {

/// Remembers every panel that was ever opened by a message, so that a scene change can close them all.
class PanelManager : public ManagerSingleton<PanelManager> {
 public:
  void Init() override;
  void OnPanelOpen(std::string_view messageId);  ///< called for every message that has listeners
  void CloseAllOpenedPanel();                    ///< sends each panel's close message

 private:
  std::vector<std::string> openedPanelMessageIDList_;
  std::vector<std::string> ignorePanelMessageIDList_;
};

}  // namespace framework
