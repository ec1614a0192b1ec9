/*
 * Takes a proxy's push listeners off the socket, and writes the record that an answer brings into
 * the player's data.
 */
#include "gameplay/base/connection/ServerProxy.hpp"

#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

void ServerProxyBase::RemoveListener() {
  ProxyBase::RemoveListener();
  // The member is emptied before the loop, so a second call removes nothing.
  for (const google::protobuf::Descriptor* type : std::exchange(pushTypes_, {}))
    GameSocket::Instance().RemoveListener(*type);
}

void ServerProxyBase::ReplaceRecord(const google::protobuf::Message& answer) {
  PlayerDataModel& model = PlayerDataModel::Instance();
  if (!model.Data()) return;
  // A copy is changed, and the model gets it once complete.
  records::PlayerData player = *model.Data();
  for (const protocol::Command& command : protocol::Commands())
    if (command.answerType && command.answerType->GetDescriptor() == answer.GetDescriptor())
      protocol::ReplaceRecord(command, answer, player);
  model.SetPlayerData(std::move(player));
}

}  // namespace gameplay
