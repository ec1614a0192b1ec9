#pragma once
#include <deque>
#include <map>

#include "engine/objects/Task.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "records/Enumerations.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Opens the screens that the popup table lists for a stage (login, race end, re-login), one after another, each when
/// the player is in the main menu. The daily counts are kept in the cloud save, so the limits hold across devices.
class PopupPanelManager : public framework::ManagerSingleton<PopupPanelManager> {
 public:
  void Init() override;
  void Dispose() override { framework::UnlistenAll(*this); }

  void StartPopupPanels(records::PopupPanelStage stage);  ///< ignored while a stage is running

  bool IsShowingPopup = false;  ///< from a stage's first popup to the end of its last one
  records::PopupPanelStage CurrentPopupStage{};
  const records::PopupPanelConfig* CurrentPopupConfig = nullptr;

 private:
  void LoadTodayCounts();
  void SaveTodayCounts() const;
  void PopupNextPanel();
  void EndStage();

  std::deque<const records::PopupPanelConfig*> waitingForPopupConfigQueue_;
  std::map<int32_t, int32_t> todayPopupCountDic_;  ///< by row ID
  engine::Running wait_;
  int entryID_ = 0;  ///< modules keep old continuations; only the current one may act
};

}  // namespace gameplay
