/*
 * Wires the tiles of the two hub pages to the screens they open. Discovery shows only the tiles
 * whose module entries are open, while activity writes the current gift's title on its tile.
 */
#include "gameplay/menu/hubs/Hubs.hpp"

#include "engine/ui/text/Utf8.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/base/items/LoginGiftModel.hpp"
#include "gameplay/base/module_entry/ModuleEntryModel.hpp"
#include "gameplay/economy/widgets/MainMenuModel.hpp"

namespace gameplay {

using framework::PanelMessageID;

void HubPanel::Start() {
  // Both sides get the same gap, taken from the main menu's model.
  const auto gap = static_cast<float>(MainMenuModel::Instance().MainMenuLeftGap());
  content->pad.left = gap;
  content->pad.right = gap;
}

void HubPanel::OpenOnClick(const Bound<engine::Button>& tile, std::string_view openMessage) {
  // The handler keeps only a view of the message name, so the text must outlive it; the callers
  // pass message constants.
  OnClick(tile, [openMessage] { framework::Send(openMessage); });
}

void DiscoveryPanel::Awake() {
  const auto addEntry = [this](const Bound<engine::Button>& tile, records::ModuleEntryType type,
                               std::string_view open) {
    OpenOnClick(tile, open);
    // Checked only as the page is built, so an entry that opens later doesn't reveal its tile by
    // itself.
    tile->GetObject().SetActive(ModuleEntryModel::Instance().IsModuleEntryOpen(type));
  };
  addEntry(achievementTile, records::ModuleEntryType::Achievement, PanelMessageID::AchievementPanel_Open);
  addEntry(spinTile, records::ModuleEntryType::WheelSpin, PanelMessageID::SpinPanel_Open);
  addEntry(checkInTile, records::ModuleEntryType::CheckIn, PanelMessageID::CheckInPanel_Open);
}

void ActivityPanel::Awake() {
  OpenOnClick(adsMissionTile, PanelMessageID::AdsMissionPanel_Open);
  OpenOnClick(loginGiftTile, PanelMessageID::LoginGiftPanel_Open);
  // Fills in the title at once, without waiting for a refresh message.
  RefreshPanel({});
}

void ActivityPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  LoginGiftModel& gifts = LoginGiftModel::Instance();
  // Chosen anew on each refresh, so a change of day shows. Without a gift the title keeps its
  // text.
  gifts.InitCurrentConfig();
  if (gifts.CurrentConfig) loginGiftTitle->text = engine::ToUpperCase(gifts.CurrentConfig->title());
}

}  // namespace gameplay
