#include "gameplay/garage/screens/GaragePanel.hpp"

#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"

namespace gameplay {

void GaragePanel::RegisterListener() {
  framework::Listen<&GaragePanel::RefreshPanel>(PlayerMessageID::PlayerDataReplaced, this);
}

void GaragePanel::OnPanelReadyToOpen(const MessageParams& /*parameters*/) {
  wasOpened_ = true;
  GarageSceneSystem::Instance().SetView(view_);
  RefreshPanel({});
}

void GaragePanel::RefreshPanel(const MessageParams& /*parameters*/) {
  if (wasOpened_ && SelectedCar()) Refresh(*SelectedCar());
}

void GaragePanel::GoTo(std::string_view openMessage) {
  Module.OnCloseClick();
  framework::Send(openMessage);
}

int GaragePanel::FirstCellShowing(ptrdiff_t index, size_t count, int cellsInView) {
  const int last = std::max(static_cast<int>(count) - cellsInView, 0);
  return index < cellsInView ? 0 : std::min(static_cast<int>(index) - cellsInView / 2, last);
}

void GaragePanel::PadStrip(engine::LoopScrollRect& strip) {
  engine::Margins& padding = strip.Content()->pad;
  padding.left = static_cast<float>(MainMenuModel::Instance().MainMenuLeftGap());
  padding.right = padding.left;
}

}  // namespace gameplay
