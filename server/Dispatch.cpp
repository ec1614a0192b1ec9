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

void SetResult(const Outcome& outcome, Message& answer) {
  const google::protobuf::Reflection& reflection = *answer.GetReflection();
  const google::protobuf::Descriptor& type = *answer.GetDescriptor();
  reflection.SetEnumValue(&answer, type.FindFieldByName("CommandResult"), outcome.result);
  reflection.SetString(&answer, type.FindFieldByName("ErrorMessage"), outcome.text);
}

std::string Describe(const Session& session, const protocol::Frame& frame) {
  return protocol::CommandName(frame.command) + " of " + session.Name();
}

/// A frame that no game of ours sends. Whoever keeps sending them loses the connection.
void NoteFault(Session& session, const protocol::Frame& frame, const char* reason) {
  engine::LogWarning(Describe(session, frame) + " refused: " + reason);
  if (++session.faults > kMostFaults) session.CloseWhenSent();
}

/// Why the request can't even be tried, or null.
const char* ReadRequest(const Session& session, const Handler* handler, const protocol::Frame& frame,
                        Message* request) {
  if (!handler) return "This server doesn't offer that.";
  if (!IsInPlace(session, *handler)) return "This isn't possible now.";
  return records::Parse(frame.body, *request) ? nullptr : "This message is damaged.";
}

Outcome RunInGame(Game& game, Session& session, const protocol::Command& command, const Handler& handler,
                  const Message& request, Message& answer, std::function<void()>& afterAnswer) {
  Turn turn(game, session.user);
  if (!MayComeDuringARace(command.request)) turn.SetRacing(false);
  const Outcome outcome = handler.inGame(turn, request, answer);
  if (outcome.Failed()) return outcome;
  turn.Save();
  afterAnswer = std::move(turn.afterAnswer);
  if (command.record) protocol::FillRecord(command, ForThePlayer(game, std::move(turn.Player())), answer);
  return outcome;
}

/// What the game relies on in a refusal too, for whatever reason it came.
void CompleteRefusal(Game& game, Session& session, const protocol::Command& command, Message& answer) try {
  if (auto* login = dynamic_cast<protocol::Login_Server2Client*>(&answer))
    *login->mutable_serverinfo() = ServerInfoOf(game);
  const bool isSpin = command.request == protocol::ESpin_Client2Server;
  const bool hasLeftRace = session.isRacing && !MayComeDuringARace(command.request);
  if (session.state != Session::InGame || !(isSpin || hasLeftRace || command.evenOnFailure)) return;
  Turn turn(game, session.user);
  // Before a spin, the game takes the bet off its own balance.
  if (isSpin) session.Send(protocol::ESyncProperty_Server2Client, BalancesOf(turn.Player()));
  if (command.evenOnFailure) protocol::FillRecord(command, ForThePlayer(game, turn.Player()), answer);
  if (!hasLeftRace) return;
  session.isRacing = false;
  TellFriends(game, session.user, turn.Player().friendsdata());
} catch (const DatabaseError& error) {
  engine::LogError(error.what());
}

std::unique_ptr<Message> NewAnswer(const protocol::Command& command) {
  if (command.answerType) return std::unique_ptr<Message>(command.answerType->New());
  return std::make_unique<protocol::ServerConfigChanged_Server2Client>();  // just what all answers begin with
}

}  // namespace

asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame) {
  session.heardAt = game.Now();
  const protocol::Command* command = protocol::FindCommand(frame.command);
  // The answer to a kick-out would itself be one, and the game would obey it.
  if (!command || command->request != frame.command || frame.command == protocol::EKickOut_Client2Server)
    co_return NoteFault(session, frame, "there is no such request");
  const Handler* handler = FindHandler(frame.command);
  const std::unique_ptr<Message> request(handler ? command->requestType->New() : nullptr), answer = NewAnswer(*command);
  std::function<void()> afterAnswer;
  Outcome outcome;
  try {
    if (session.state == Session::InGame) CatchUp(game, session);
    if (frame.command == protocol::EHeart_Client2Server) co_return;
    if (const char* fault = ReadRequest(session, handler, frame, request.get())) {
      NoteFault(session, frame, fault);
      outcome = Refuse(fault);
    } else {
      if (handler->inGame) {
        outcome = RunInGame(game, session, *command, *handler, *request, *answer, afterAnswer);
      } else if (game.tasksAside > kMostTasksAside) {
        outcome = Refuse("The server is busy. Please try again.");
      } else {
        Outcome result = co_await handler->outside(game, session, *request, *answer);
        outcome = std::move(result);
      }
      if (game.settings.logCommands)
        engine::LogInfo(Describe(session, frame) + ": " + (outcome.Failed() ? outcome.text : "done"));
    }
  } catch (const std::exception& error) {
    engine::LogError(Describe(session, frame) + " failed: " + error.what());
    if (!command->answer) co_return;
    outcome = Refuse("Something went wrong on the server. Please try again.");
    answer->Clear();
  }
  if (outcome.Failed()) CompleteRefusal(game, session, *command, *answer);
  SetResult(outcome, *answer);
  session.Send(command->answer, *answer, frame.sequence);
  if (afterAnswer) afterAnswer();
  if (frame.command == protocol::EEnterGame_Client2Server && !outcome.Failed()) AnnounceMaintenance(game, session);
}

}  // namespace server
