#include "protocol/Commands.hpp"

namespace protocol {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using records::PlayerData;

#define REQUEST(Name) E##Name##_Client2Server
#define ANSWER(Name) E##Name##_Server2Client
#define EXCHANGE(Name, ...)                                                                                            \
  {                                                                                                                    \
    REQUEST(Name), ANSWER(Name), &Name##_Client2Server::default_instance(), &Name##_Server2Client::default_instance(), \
        __VA_ARGS__                                                                                                    \
  }
#define PUSH(Name, ...) \
  { 0, ANSWER(Name), nullptr, &Name##_Server2Client::default_instance(), __VA_ARGS__ }

constexpr bool kEvenOnFailure = true;

}  // namespace

std::span<const Command> Commands() {
  static const Command kCommands[] = {
      {EHeart_Client2Server},
      EXCHANGE(GM),
      PUSH(ServerConfigChanged),
      PUSH(ServerMaintenanceNotify),
      EXCHANGE(SyncServerTime),
      PUSH(SyncProperty, PlayerData::kBasicDataFieldNumber),
      EXCHANGE(Register),
      EXCHANGE(ConfirmRegister),
      EXCHANGE(ResendCheckCode),
      EXCHANGE(DeleteAccount),
      EXCHANGE(Login),
      EXCHANGE(EnterGame),
      EXCHANGE(Logout),
      EXCHANGE(KickOut),
      EXCHANGE(FetchPlayerData),
      EXCHANGE(SyncGameState),
      {ELeaderboard_Gate2Game, ELeaderboard_Game2Gate, &Leaderboard_Gate2Game::default_instance(),
       &Leaderboard_Game2Gate::default_instance()},
      EXCHANGE(CheckIn, PlayerData::kCheckInDataFieldNumber, kEvenOnFailure),
      EXCHANGE(GetCheckInGroupID, PlayerData::kCheckInDataFieldNumber, kEvenOnFailure),
      EXCHANGE(Share, PlayerData::kShareDataFieldNumber),
      EXCHANGE(Invite),
      PUSH(InviteSuccess),
      EXCHANGE(ClaimInviteReward),
      EXCHANGE(CloudSave),
      EXCHANGE(FriendRequest, PlayerData::kFriendsDataFieldNumber),
      {ESyncFacebookFriend_Client2Server, ESyncFacebookFriend_Server2Client},
      EXCHANGE(FriendChat),
      EXCHANGE(AchievementConditionFeed),
      EXCHANGE(ClaimAchievementReward),
      PUSH(SyncAchievementInfo, PlayerData::kAchievementDataFieldNumber),
      EXCHANGE(AskReward),
      PUSH(ShowReward, PlayerData::kItemBagDataFieldNumber),
      EXCHANGE(Spin),
      EXCHANGE(VehicleUpgrade, PlayerData::kPlayerVehicleDataFieldNumber),
      EXCHANGE(Mail, PlayerData::kMailDataFieldNumber),
      EXCHANGE(ReadNotice, PlayerData::kNoticeDataFieldNumber),
      EXCHANGE(DeleteNotice, PlayerData::kNoticeDataFieldNumber),
      EXCHANGE(ClaimNoticeReward, PlayerData::kNoticeDataFieldNumber),
      EXCHANGE(StartRace),
      EXCHANGE(FinishRace, PlayerData::kRaceEventDataFieldNumber, kEvenOnFailure),
      EXCHANGE(ClaimChapterReward, PlayerData::kRaceEventDataFieldNumber),
      EXCHANGE(VehicleCustom, PlayerData::kPlayerVehicleDataFieldNumber),
      EXCHANGE(VehiclePainting, PlayerData::kPlayerVehicleDataFieldNumber),
      EXCHANGE(AddAdsWatchCount, PlayerData::kAdsDataFieldNumber),
      EXCHANGE(ConsumeItem),
      PUSH(SyncVehicleData, PlayerData::kPlayerVehicleDataFieldNumber),
  };
  return kCommands;
}

const Command* FindCommand(int number) {
  for (const Command& command : Commands())
    if (number && (command.request == number || command.answer == number)) return &command;
  return nullptr;
}

std::string CommandName(int number) {
  const std::string& name = CommandID_Name(static_cast<CommandID>(number));
  return name.empty() ? std::to_string(number) : name;
}

void ReplaceRecord(const Command& command, const Message& answer, PlayerData& player) {
  if (!command.record) return;
  const google::protobuf::Descriptor& type = *answer.GetDescriptor();
  const google::protobuf::Reflection& reflection = *answer.GetReflection();
  const int result = reflection.GetEnumValue(answer, type.FindFieldByName("CommandResult"));
  if (result != records::Success && !command.evenOnFailure) return;
  const FieldDescriptor& place = *PlayerData::descriptor()->FindFieldByNumber(command.record);
  for (int i = 0; i < type.field_count(); ++i) {
    const FieldDescriptor& field = *type.field(i);
    if (field.message_type() != place.message_type() || !reflection.HasField(answer, &field)) continue;
    player.GetReflection()->MutableMessage(&player, &place)->CopyFrom(reflection.GetMessage(answer, &field));
  }
}

}  // namespace protocol
