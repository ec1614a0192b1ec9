#pragma once
#include "server/CommandContext.hpp"

/// Commands of a session that isn't in the game yet. They are coroutines, because they wait for worker threads.
namespace server {

template <class Request, class Response>
using AccountCommand = asio::awaitable<Outcome>(Game& game, Session& session, const Request& request,
                                                Response& response);

AccountCommand<protocol::Register_Client2Server, protocol::Register_Server2Client> Register;
AccountCommand<protocol::ConfirmRegister_Client2Server, protocol::ConfirmRegister_Server2Client> ConfirmRegister;
AccountCommand<protocol::ResendCheckCode_Client2Server, protocol::ResendCheckCode_Server2Client> ResendCheckCode;
AccountCommand<protocol::Login_Client2Server, protocol::Login_Server2Client> Login;
AccountCommand<protocol::EnterGame_Client2Server, protocol::EnterGame_Server2Client> EnterGame;

records::ServerInfo ServerInfoOf(const Game& game);

/// Creates the account and its player in one transaction. An empty nickname becomes "Player" plus the user ID.
int64_t CreatePlayer(Game& game, Account account, const std::string& nickName);

/// Removes a player from the game. Called however the session ends.
void LeaveGame(Game& game, Session& session);

/// Sends the reason to the client, then closes the connection.
void KickOut(Game& game, Session& session, records::KickoutReason reason);

}  // namespace server
