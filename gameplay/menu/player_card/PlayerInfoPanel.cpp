#include "gameplay/menu/player_card/PlayerInfoPanel.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TimeDisplayUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerInfoModel.hpp"
#include "gameplay/economy/widgets/CommonHeadItem.hpp"
#include "gameplay/social/friends/FriendModel.hpp"
#include "gameplay/social/friends/FriendProxy.hpp"

namespace gameplay {

PlayerInfoPanel::PlayerInfoPanel(PlayerInfoModule& module)
    : PanelBase(module,
                {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlackMask = true, .needBlurMask = true}),
      module_(module) {}

void PlayerInfoPanel::Awake() {
  OnClick(backgroundButton, [this] { module_.OnCloseClick(); });
  OnClick(closeButton, [this] { module_.OnCloseClick(); });
  OnClick(deleteButton, [this] { OnDeleteFriendClick(); });
  CommonHeadItemManager::Instance()
      .CreateHeadItem(*headAnchor, module_.CurrentPlayerInfoData->id(), 1)
      ->SetInteractable(false);
}

void PlayerInfoPanel::RegisterListener() {
  framework::Listen<&PlayerInfoPanel::RefreshPanel>(framework::ModuleMessageID::RefreshFriendGameState, this);
}

void PlayerInfoPanel::RefreshPanel(const MessageParams&) {
  using framework::NumberUtils::GetPropertyDisplayNumber;
  const records::PlayerData& player = *module_.CurrentPlayerInfoData;
  const bool isSelf = player.id() == CurrentPlayer().id();
  gameState->GetObject().SetActive(!isSelf);
  deleteButton->GetObject().SetActive(!isSelf);
  if (!isSelf)
    FriendModel::Instance().SetGameStateDisplay(*gameState, FriendModel::Instance().GetFriendGameState(player.id()));

  const records::BasicData& basic = player.basicdata();
  nickName->text = basic.nickname();
  joinDate->text = "Register: " + framework::TimeUtils::TimestampToStringLocalZone(basic.registertimestamp());
  cash->text = GetPropertyDisplayNumber(basic.cash());
  coin->text = GetPropertyDisplayNumber(basic.coin());
  spins->text = GetPropertyDisplayNumber(basic.spin());
  tuningTickets->text = GetPropertyDisplayNumber(basic.vehicletuningtoken());
  goldMedals->text = std::to_string(PlayerInfoModel::GetGoldMedalCount(player));
  silverMedals->text = std::to_string(PlayerInfoModel::GetSilverMedalCount(player));
  bronzeMedals->text = std::to_string(PlayerInfoModel::GetBronzeMedalCount(player));
  vehicles->text = std::to_string(PlayerInfoModel::GetOwnedVehicleCount(player));
  mileage->text = PlayerInfoModel::GetMileageDisplay(player);
  UpdatePerSecond();
}

void PlayerInfoPanel::UpdatePerSecond() {
  playTime->text =
      framework::TimeDisplayUtils::GetTimeDiffShowAll(PlayerInfoModel::Instance().GetTotalGamePlayTime(), "");
}

void PlayerInfoPanel::OnDeleteFriendClick() {
  framework::PopupMessageManager::Instance().ShowDialog("Delete Friend", "Are you sure to delete friend?",
                                                        [id = module_.CurrentPlayerInfoData->id()](bool confirmed) {
                                                          if (confirmed) FriendProxy::Instance().SendFriendDelete(id);
                                                        });
}

void PlayerInfoModule::OpenPanel(const framework::MessageParams& parameters) {
  const auto player = parameters.GetData<std::shared_ptr<const records::PlayerData>>(0);
  if (!player) return framework::LogUtils::Error("CurrentPlayerInfoData == null");
  CurrentPlayerInfoData = player;
  DrawerModule::OpenPanel(parameters);
}

}  // namespace gameplay
