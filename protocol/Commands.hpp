#pragma once
#include <span>
#include <string>

#include "protocol/PBProtocol.pb.h"

/// The one list of what travels between game and server; both read it.
namespace protocol {

/// A request of the player with its answer, or a message that the server sends unasked.
struct Command {
  int request = 0;                                         ///< number to the server; 0: the other one comes unasked
  int answer = 0;                                          ///< number to the player; 0: none
  const google::protobuf::Message* requestType = nullptr;  ///< an empty one; null when the frame has no body
  const google::protobuf::Message* answerType = nullptr;
  int record = 0;              ///< field of PlayerData that the answer brings anew; 0: none
  bool evenOnFailure = false;  ///< the record is current in a refusal too
};

std::span<const Command> Commands();

/// The row in which a number stands on either side, or none.
const Command* FindCommand(int number);

/// "ELogin_Client2Server", or the number itself when it has no name.
std::string CommandName(int number);

/// Puts the record that an answer brings in place of the player's. An answer without one leaves the player's as it is.
void ReplaceRecord(const Command& command, const google::protobuf::Message& answer, records::PlayerData& player);

/// The server's side of it: puts the player's present record into the answer.
void FillRecord(const Command& command, const records::PlayerData& player, google::protobuf::Message& answer);

}  // namespace protocol
