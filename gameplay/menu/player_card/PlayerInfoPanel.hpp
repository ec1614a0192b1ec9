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
  Bound<engine::Button> backgroundButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, CARD "Close_Button"};
  Bound<engine::Button> deleteButton{this, CARD "Delete/DeleteFriend_Button"};
  Bound<engine::Object> headAnchor{this, CARD "TopInfo/Head_Transform"};
  Bound<engine::Text> nickName{this, CARD "TopInfo/TitleVerticalLayout/NickName_Text"};
  Bound<engine::Text> joinDate{this, CARD "TopInfo/TitleVerticalLayout/JoinDate_Text"};
  Bound<engine::Text> gameState{this, CARD "TopInfo/TitleVerticalLayout/GameState_Text"};
  Bound<engine::Text> cash{this, WALLET "Cash_Transform/CashCount_Text"};
  Bound<engine::Text> coin{this, WALLET "Coin_Transform/CoinCount_Text"};
  Bound<engine::Text> spins{this, WALLET "SpinCount_Transform/SpinCount_Text"};
  Bound<engine::Text> tuningTickets{this, WALLET "TuningTicket_Transform/TuningTicketCount_Text"};
  Bound<engine::Text> goldMedals{this, CAREER "Trophy/HorizontalLayout/GoldMedal/GoldMedalCount_Text"};
  Bound<engine::Text> silverMedals{this, CAREER "Trophy/HorizontalLayout/SilverMedal/SilverMedalCount_Text"};
  Bound<engine::Text> bronzeMedals{this, CAREER "Trophy/HorizontalLayout/BronzeMedal/BronzeMedalCount_Text"};
  Bound<engine::Text> vehicles{this, CAREER "VehicleCount_Transform/VehicleCount_Text"};
  Bound<engine::Text> playTime{this, CAREER "GamePlayTime_Transform/GamePlayTime_Text"};
  Bound<engine::Text> mileage{this, CAREER "Milestone_Transform/Milestone_Text"};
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
