/*
 * Places a clickable avatar under an anchor and opens the player's card when it is pressed.
 * CreateHeadItem makes the entity and calls Init, which keeps just the user ID. The player's data
 * is requested at the press, so it belongs to whatever ID is current then, and a failed request
 * shows a tip.
 */
#include "gameplay/economy/widgets/CommonHeadItem.hpp"

#include "framework/popups/PopupMessageManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"

namespace gameplay {

void CommonHeadItem::Awake() {
  gameObject->name = "CommonHeadItem";
  OnClick(headButton, [this] { OnHeadClick(); });
}

void CommonHeadItem::Init(engine::Object& anchor, uint64_t userID, float scale) {
  gameObject->SetParent(&anchor, engine::Keep::Local);
  gameObject->SetLocalScale(engine::Vec3::kOne * scale);
  CurrentUID = userID;
}

void CommonHeadItem::OnHeadClick() const {
  PlayerInfoModel::GetPlayerDataByUID(
      CurrentUID,
      [](const records::PlayerData& player) {
        // The message carries its own shared copy, because the referenced record needn't outlive
        // this callback.
        framework::Send(framework::PanelMessageID::PlayerInfoPanel_Open,
                        std::make_shared<const records::PlayerData>(player));
      },
      [] { framework::PopupMessageManager::Instance().ShowTip("Failed to fetch data"); });
}

framework::EntityRef<CommonHeadItem> CommonHeadItemManager::CreateHeadItem(engine::Object& parent, uint64_t userID,
                                                                           float scale) {
  const auto head = framework::MakeEntity<CommonHeadItem>(parent);
  head->Init(parent, userID, scale);
  return head;
}

}  // namespace gameplay
