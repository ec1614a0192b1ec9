#include "server/Dispatch.hpp"

#include "records/Parse.hpp"
#include "server/Accounts.hpp"
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "server/Operator.hpp"
#include "server/Players.hpp"

namespace server {
namespace {

using google::protobuf::Message;

constexpr int kMostTasksAside = 150;           // more would take too long for those who wait
constexpr int kMostFaults = 20;                // then the connection is closed
constexpr int64_t kPlayTimeSaveInterval = 60;  // seconds

/// Who handles a request: one of the two functions.
struct Handler {
  int request;
  asio::awaitable<Outcome> (*outside)(Game&, Session&, const Message&, Message&);
  Outcome (*inGame)(Turn&, const Message&, Message&);
};

#define REQUEST(Name) static_cast<const protocol::Name##_Client2Server&>(request)
#define ANSWER(Name) static_cast<protocol::Name##_Server2Client&>(answer)
#define OUTSIDE(Name)                                                          \
  {protocol::E##Name##_Client2Server,                                          \
   [](Game& game, Session& session, const Message& request, Message& answer) { \
     return Name(game, session, REQUEST(Name), ANSWER(Name));                  \
   },                                                                          \
   nullptr},
#define IN_GAME(Name)                          \
  {protocol::E##Name##_Client2Server, nullptr, \
   [](Turn& turn, const Message& request, Message& answer) { return Name(turn, REQUEST(Name), ANSWER(Name)); }},

// clang-format off
constexpr Handler kHandlers[] = {
    OUTSIDE(Register) OUTSIDE(ConfirmRegister) OUTSIDE(ResendCheckCode) OUTSIDE(Login) OUTSIDE(EnterGame)
    SERVER_COMMANDS(IN_GAME)};
// clang-format on
#undef REQUEST
#undef ANSWER

const Handler* FindHandler(int request) {
  for (const Handler& handler : kHandlers)
    if (handler.request == request) return &handler;
  return nullptr;
}

bool IsInPlace(const Session& session, const Handler& handler) {
  if (handler.inGame) return session.state == Session::InGame;
  if (handler.request == protocol::EEnterGame_Client2Server) return session.state == Session::LoggedIn;
  return session.state != Session::InGame;
}

/// A player who leaves a race sends nothing; these commands may come while it goes on.
bool MayComeDuringARace(int request) {
  return request == protocol::ESyncServerTime_Client2Server || request == protocol::ECloudSave_Client2Server ||
         request == protocol::EAchievementConditionFeed_Client2Server || request == protocol::EFinishRace_Client2Server;
}

/// What is due at a player's next sign of life.
void CatchUp(Game& game, Session& session) {
  const bool isNewDay = session.day != game.Now() / kSecondsPerDay;
  if (!session.chatsLeft && !isNewDay && game.Now() - session.playTimeSavedAt < kPlayTimeSaveInterval) return;
  Turn turn(game, session.user);
  // The enter-game answer has arrived, and the offline lines with it.
  if (session.chatsLeft) *turn.Player().mutable_friendsdata()->mutable_offlinechatinfomap() = *session.chatsLeft;
  StartDay(turn);
  turn.Stored().set_uncountedplaytime(std::max<int64_t>(0, turn.now - session.enteredAt));
  if (isNewDay) turn.TellAll();
  turn.Save();
  session.chatsLeft.reset();
  session.playTimeSavedAt = turn.now;
  session.day = turn.Stored().day();
}

void Answer(Session& session, const protocol::Command& command, uint16_t sequence, const Outcome& outcome,
            Message& answer) {
  const google::protobuf::Reflection& reflection = *answer.GetReflection();
  const google::protobuf::Descriptor& type = *answer.GetDescriptor();
  reflection.SetEnumValue(&answer, type.FindFieldByName("CommandResult"), outcome.result);
  reflection.SetString(&answer, type.FindFieldByName("ErrorMessage"), outcome.text);
  session.Send(command.answer, answer, sequence);
}

/// Refuses without knowing more of the message than its number: all answers begin alike.
void RefuseFrame(Session& session, const protocol::Command* command, const protocol::Frame& frame, const char* reason) {
  engine::LogWarning(protocol::CommandName(frame.command) + " of user " + std::to_string(session.user) + " at " +
                     session.Address() + " refused: " + reason);
  if (++session.faults > kMostFaults) return session.CloseWhenSent();
  // The answer to a kick-out would itself be one, and the game would obey it.
  if (!command || !command->answer || command->request == protocol::EKickOut_Client2Server) return;
  protocol::ServerConfigChanged_Server2Client header;
  Answer(session, *command, frame.sequence, {records::Error, reason}, header);
}

Outcome RunInGame(Game& game, Session& session, const protocol::Command& command, const Handler& handler,
                  const Message& request, Message& answer, std::function<void()>& afterAnswer) {
  Turn turn(game, session.user);
  if (!MayComeDuringARace(command.request)) turn.SetRacing(false);
  Outcome outcome = handler.inGame(turn, request, answer);
  try {
    if (!outcome.Failed()) turn.Save();
  } catch (const DatabaseError& error) {
    engine::LogError(error.what());
    outcome = Refuse("The server can't save this at the moment.");
  }
  if (!outcome.Failed()) afterAnswer = std::move(turn.afterAnswer);
  // Before a spin, the game takes the bet off its own balance.
  if (outcome.Failed() && command.request == protocol::ESpin_Client2Server)
    session.Send(protocol::ESyncProperty_Server2Client, BalancesOf(turn.Before()));
  if (command.record && (!outcome.Failed() || command.evenOnFailure))
    protocol::FillRecord(command, ForThePlayer(game, turn.Before()), answer);
  return outcome;
}

}  // namespace

asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame) {
  session.heardAt = game.Now();
  const protocol::Command* command = protocol::FindCommand(frame.command);
  if (!command || command->request != frame.command)
    co_return RefuseFrame(session, nullptr, frame, "there is no such request");
  const Handler* handler = FindHandler(frame.command);
  std::unique_ptr<Message> answer(command->answerType ? command->answerType->New() : nullptr);
  std::function<void()> afterAnswer;
  Outcome outcome;
  try {
    if (session.state == Session::InGame) CatchUp(game, session);
    if (frame.command == protocol::EHeart_Client2Server) co_return;
    if (!handler) co_return RefuseFrame(session, command, frame, "This server doesn't offer that.");
    if (!IsInPlace(session, *handler)) co_return RefuseFrame(session, command, frame, "This isn't possible now.");
    const std::unique_ptr<Message> request(command->requestType->New());
    if (!records::Parse(frame.body, *request))
      co_return RefuseFrame(session, command, frame, "This message is damaged.");
    if (handler->inGame) {
      outcome = RunInGame(game, session, *command, *handler, *request, *answer, afterAnswer);
    } else if (game.tasksAside > kMostTasksAside) {
      outcome = Refuse("The server is busy. Please try again.");
    } else {
      Outcome result = co_await handler->outside(game, session, *request, *answer);
      outcome = std::move(result);
    }
  } catch (const std::exception& error) {
    engine::LogError(protocol::CommandName(frame.command) + " of user " + std::to_string(session.user) +
                     " failed: " + error.what());
    if (!answer) co_return;
    outcome = Refuse("Something went wrong on the server. Please try again.");
    answer.reset(command->answerType->New());
  }
  if (game.settings.logCommands)
    engine::LogInfo(protocol::CommandName(frame.command) + " of user " + std::to_string(session.user) + ": " +
                    (outcome.Failed() ? outcome.text : "done"));
  Answer(session, *command, frame.sequence, outcome, *answer);
  if (afterAnswer) afterAnswer();
  if (frame.command == protocol::EEnterGame_Client2Server && !outcome.Failed()) AnnounceMaintenance(game, session);
}

}  // namespace server
