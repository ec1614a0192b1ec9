/*
 * Keeps one static table of commands and uses it, through protobuf reflection, to move a
 * sub-record between PlayerData and an answer without code for each message. FindCommand turns a
 * command number into its row; FillRecord then copies the player's sub-record into the answer, and
 * ReplaceRecord takes it out again at the other end. Both do nothing for a row whose record is 0,
 * and both find the answer's field by its message type, not by its name.
 */
#include "protocol/Commands.hpp"

namespace protocol {
namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using records::PlayerData;

#define REQUEST(Name) E##Name##_Client2Server
#define ANSWER(Name) E##Name##_Server2Client
// The name is pasted into both command numbers and both message types, so all four must exist with
// the same stem. The extra arguments land in record and evenOnFailure; without them these keep
// their defaults, 0 and false.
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

// Scans both numbers of each row. Zero is ruled out because it stands for a missing side:
// otherwise 0 would match the first row, whose answer is 0. The pointer leads into the static
// table, so it stays valid.
const Command* FindCommand(int number) {
  for (const Command& command : Commands())
    if (number && (command.request == number || command.answer == number)) return &command;
  return nullptr;
}

std::string CommandName(int number) {
  const std::string& name = CommandID_Name(static_cast<CommandID>(number));
  return name.empty() ? std::to_string(number) : name;
}

/// The response's field for a sub-record, found by its type.
static const FieldDescriptor& FieldFor(const FieldDescriptor& record, const Message& answer) {
  const google::protobuf::Descriptor& type = *answer.GetDescriptor();
  // Scalar fields have a null message type and are passed over. The loop has no end check, so a
  // row with a record needs an answer with a field of exactly that type.
  int i = 0;
  while (type.field(i)->message_type() != record.message_type()) ++i;
  return *type.field(i);
}

void ReplaceRecord(const Command& command, const Message& answer, PlayerData& player) {
  if (!command.record) return;
  const google::protobuf::Reflection& reflection = *answer.GetReflection();
  const auto* result = answer.GetDescriptor()->FindFieldByName("CommandResult");
  // A rejection normally leaves the player alone: SyncProperty with CashNoEnough changes nothing,
  // while CheckIn, marked kEvenOnFailure, goes on.
  if (reflection.GetEnumValue(answer, result) != records::Success && !command.evenOnFailure) return;
  const FieldDescriptor& record = *PlayerData::descriptor()->FindFieldByNumber(command.record);
  const FieldDescriptor& field = FieldFor(record, answer);
  // For an unset field GetMessage would return an empty default message, and copying that would
  // wipe the player's sub-record.
  if (!reflection.HasField(answer, &field)) return;
  player.GetReflection()->MutableMessage(&player, &record)->CopyFrom(reflection.GetMessage(answer, &field));
}

void FillRecord(const Command& command, const PlayerData& player, Message& answer) {
  if (!command.record) return;
  const FieldDescriptor& record = *PlayerData::descriptor()->FindFieldByNumber(command.record);
  // MutableMessage marks the field as present even if the player's own sub-record is unset, so
  // ReplaceRecord will then copy an empty one. The command result plays no part here.
  answer.GetReflection()
      ->MutableMessage(&answer, &FieldFor(record, answer))
      ->CopyFrom(player.GetReflection()->GetMessage(player, &record));
}

}  // namespace protocol
