#pragma once
#include <span>
#include <string>

#include "protocol/PBProtocol.pb.h"

/// The command table shared by client and server: numbers, message types and the sub-record that each response carries.
namespace protocol {

/// A request with its response, or a server push.
struct Command {
  int request = 0;                                         ///< command number to the server; 0 for a push
  int answer = 0;                                          ///< command number to the client; 0 if none
  const google::protobuf::Message* requestType = nullptr;  ///< prototype; null if the frame has no body
  const google::protobuf::Message* answerType = nullptr;
  int record = 0;              ///< PlayerData field that the response replaces; 0 if none
  bool evenOnFailure = false;  ///< a rejection carries the record too
};

std::span<const Command> Commands();

/// The command with this request or response number, or null.
const Command* FindCommand(int number);

/// "ELogin_Client2Server", or the number itself when it has no name.
std::string CommandName(int number);

/// Client side: replaces the player's sub-record with the one in the response, if it has one.
void ReplaceRecord(const Command& command, const google::protobuf::Message& answer, records::PlayerData& player);

/// Server side: copies the player's current sub-record into the response.
void FillRecord(const Command& command, const records::PlayerData& player, google::protobuf::Message& answer);

}  // namespace protocol
