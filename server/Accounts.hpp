#pragma once
#include "server/Turn.hpp"

/// From the first connection to the game and out again. These commands may wait for slow work, so they are coroutines.
namespace server {

template <class Request, class Answer>
using AccountCommand = asio::awaitable<Outcome>(Game& game, Session& session, const Request& request, Answer& answer);

AccountCommand<protocol::Register_Client2Server, protocol::Register_Server2Client> Register;
AccountCommand<protocol::ConfirmRegister_Client2Server, protocol::ConfirmRegister_Server2Client> ConfirmRegister;
AccountCommand<protocol::ResendCheckCode_Client2Server, protocol::ResendCheckCode_Server2Client> ResendCheckCode;
AccountCommand<protocol::Login_Client2Server, protocol::Login_Server2Client> Login;
AccountCommand<protocol::EnterGame_Client2Server, protocol::EnterGame_Server2Client> EnterGame;

records::ServerInfo ServerInfoOf(const Game& game);

/// Makes account and player in one transaction. An empty name becomes "Player" and the number.
int64_t CreatePlayer(Game& game, Account account, const std::string& nickName);

/// Takes a player out of the game, in whatever way the session ends.
void LeaveGame(Game& game, Session& session);

/// Tells a client why its login ends, then closes the connection.
void KickOut(Game& game, Session& session, records::KickoutReason reason);

}  // namespace server
