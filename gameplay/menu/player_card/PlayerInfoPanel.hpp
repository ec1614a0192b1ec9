#pragma once
#include "engine/ui/elements/Text.hpp"
#include "gameplay/economy/widgets/DrawerModule.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

class PlayerInfoModule;

#define CARD "RightWindow/InfoRoot_Transform_CanvasGroup/"
#define WALLET CARD "LeftInfo/VerticalLayout/"
#define CAREER CARD "RightInfo/VerticalLayout/"

/// A player's profile card: name, balances, medals, cars, mileage and play time.
class PlayerInfoPanel : public framework::PanelBase {
 public:
  explicit PlayerInfoPanel(PlayerInfoModule& module);
  void Awake() override;
  void RegisterListener() override;
  void OnPanelReadyToOpen(const MessageParams& parameters) override { RefreshPanel(parameters); }
  void RefreshPanel(const MessageParams& parameters) override;
  void UpdatePerSecond() override;

 private:
  void OnDeleteFriendClick();

  PlayerInfoModule& module_;
  Bound<engine::Button> backgroundButton_{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton_{this, CARD "Close_Button"};
  Bound<engine::Button> deleteButton_{this, CARD "Delete/DeleteFriend_Button"};
  Bound<engine::Object> headAnchor_{this, CARD "TopInfo/Head_Transform"};
  Bound<engine::Text> nickName_{this, CARD "TopInfo/TitleVerticalLayout/NickName_Text"};
  Bound<engine::Text> joinDate_{this, CARD "TopInfo/TitleVerticalLayout/JoinDate_Text"};
  Bound<engine::Text> gameState_{this, CARD "TopInfo/TitleVerticalLayout/GameState_Text"};
  Bound<engine::Text> cash_{this, WALLET "Cash_Transform/CashCount_Text"};
  Bound<engine::Text> coin_{this, WALLET "Coin_Transform/CoinCount_Text"};
  Bound<engine::Text> spins_{this, WALLET "SpinCount_Transform/SpinCount_Text"};
  Bound<engine::Text> tuningTickets_{this, WALLET "TuningTicket_Transform/TuningTicketCount_Text"};
  Bound<engine::Text> goldMedals_{this, CAREER "Trophy/HorizontalLayout/GoldMedal/GoldMedalCount_Text"};
  Bound<engine::Text> silverMedals_{this, CAREER "Trophy/HorizontalLayout/SilverMedal/SilverMedalCount_Text"};
  Bound<engine::Text> bronzeMedals_{this, CAREER "Trophy/HorizontalLayout/BronzeMedal/BronzeMedalCount_Text"};
  Bound<engine::Text> vehicles_{this, CAREER "VehicleCount_Transform/VehicleCount_Text"};
  Bound<engine::Text> playTime_{this, CAREER "GamePlayTime_Transform/GamePlayTime_Text"};
  Bound<engine::Text> mileage_{this, CAREER "Milestone_Transform/Milestone_Text"};
};

#undef CAREER
#undef WALLET
#undef CARD

class PlayerInfoModule : public DrawerModule<PlayerInfoPanel, PlayerInfoModule> {
 public:
  void OpenPanel(const framework::MessageParams& parameters) override;  ///< takes a pointer like the one below

  std::shared_ptr<const records::PlayerData> CurrentPlayerInfoData;
};

}  // namespace gameplay
