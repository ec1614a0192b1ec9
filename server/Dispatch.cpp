#include "server/Dispatch.hpp"

#include "records/Parse.hpp"
#include "server/Accounts.hpp"
#include "server/Commands.hpp"
#include "server/Console.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "server/Players.hpp"

namespace server {
namespace {

using google::protobuf::Message;

constexpr int kMaxStrikes = 20;                // then the connection is closed
constexpr int64_t kPlayTimeSaveInterval = 60;  // seconds
/// TCP repeats a frame that a broken link has held up for so many seconds, even after the game has given up the link.
constexpr int64_t kMaxFrameDelay = 120;

/// The handler of one request type. Exactly one of the two functions is set.
struct Handler {
  int request;
  asio::awaitable<Outcome> (*account)(Game&, Session&, const Message&, Message&);
  Outcome (*inGame)(CommandContext&, const Message&, Message&);
};

#define REQUEST(Name) static_cast<const protocol::Name##_Client2Server&>(request)
#define RESPONSE(Name) static_cast<protocol::Name##_Server2Client&>(response)
#define ACCOUNT(Name)                                                            \
  {protocol::E##Name##_Client2Server,                                            \
   [](Game& game, Session& session, const Message& request, Message& response) { \
     return Name(game, session, REQUEST(Name), RESPONSE(Name));                  \
   },                                                                            \
   nullptr},
#define IN_GAME(Name)                                                       \
  {protocol::E##Name##_Client2Server, nullptr,                              \
   [](CommandContext& context, const Message& request, Message& response) { \
     return Name(context, REQUEST(Name), RESPONSE(Name));                   \
   }},

// clang-format off
constexpr Handler kHandlers[] = {
    ACCOUNT(Register) ACCOUNT(ConfirmRegister) ACCOUNT(ResendCheckCode) ACCOUNT(Login) ACCOUNT(EnterGame)
    SERVER_COMMANDS(IN_GAME)};
// clang-format on
#undef REQUEST
#undef RESPONSE

const Handler* FindHandler(int request) {
  for (const Handler& handler : kHandlers)
    if (handler.request == request) return &handler;
  return nullptr;
}

bool IsAllowedInState(const Session& session, const Handler& handler) {
  if (handler.inGame) return session.state == Session::InGame;
  if (handler.request == protocol::EEnterGame_Client2Server) return session.state == Session::LoggedIn;
  return session.state != Session::InGame;
}

/// Quitting a race sends no message, so any request but these means that the race is over.
bool IsAllowedDuringRace(int request) {
  return request == protocol::ESyncServerTime_Client2Server || request == protocol::ECloudSave_Client2Server ||
         request == protocol::EAchievementConditionFeed_Client2Server || request == protocol::EFinishRace_Client2Server;
}

/// Housekeeping on each frame of a player in the game: delivered chat lines, the daily reset and play time.
void UpdateSession(Game& game, Session& session) {
  const int64_t now = game.SteadySeconds();
  const bool isNewDay = session.day != game.Now() / kSecondsPerDay;
  // A frame shows that the link has worked since, unless it was already under way when a line was sent.
  const auto mayBeLost = [now](const SentChat& chat) { return now - chat.at <= kMaxFrameDelay; };
  const auto firstInDoubt = std::ranges::find_if(session.sentChats, mayBeLost);
  const size_t delivered = firstInDoubt - session.sentChats.begin();
  if (delivered == 0 && !isNewDay && now - session.playTimeSavedAt < kPlayTimeSaveInterval) return;
  CommandContext context(game, session.user);
  EraseSentChats(session.sentChats, delivered, *context.Player().mutable_friendsdata()->mutable_offlinechatinfomap());
  StartDay(context);
  context.Stored().set_uncountedplaytime(now - session.enteredAt);
  if (isNewDay) context.RequestFullSync();
  context.Save();
  session.sentChats.erase(session.sentChats.begin(), firstInDoubt);
  session.playTimeSavedAt = now;
  session.day = context.Stored().day();
}

void SetResult(const Outcome& outcome, Message& response) {
  const google::protobuf::Reflection& reflection = *response.GetReflection();
  const google::protobuf::Descriptor& type = *response.GetDescriptor();
  reflection.SetEnumValue(&response, type.FindFieldByName("CommandResult"), outcome.result);
  reflection.SetString(&response, type.FindFieldByName("ErrorMessage"), outcome.text);
}

std::string Describe(const Session& session, const protocol::Frame& frame) {
  return protocol::CommandName(frame.command) + " of " + session.Name();
}

/// A connection gets only a few requests that are invalid or don't lead into the game.
void AddStrike(Session& session) {
  if (++session.strikes > kMaxStrikes) session.CloseWhenSent();
}

/// Logs a frame that our client never sends.
void CountProtocolError(Session& session, const protocol::Frame& frame, const char* reason) {
  session.Log(engine::LogLevel::Warning, Describe(session, frame) + " refused: " + reason);
  AddStrike(session);
}

/// Returns null, or the reason why the request can't be run.
const char* ParseRequest(const Session& session, const Handler* handler, const protocol::Frame& frame,
                         Message* request) {
  if (!handler) return "This server doesn't offer that.";
  if (!IsAllowedInState(session, *handler)) return "This isn't possible now.";
  return records::Parse(frame.body, *request) ? nullptr : "This message is damaged.";
}

Outcome RunInGame(Game& game, Session& session, const protocol::Command& command, const Handler& handler,
                  const Message& request, Message& response, std::function<void()>& afterResponse) {
  CommandContext context(game, session.user);
  if (!IsAllowedDuringRace(command.request)) context.SetRacing(false);
  const Outcome outcome = handler.inGame(context, request, response);
  if (outcome.Failed()) return outcome;
  context.Save();
  afterResponse = std::move(context.afterResponse);
  if (command.record) protocol::FillRecord(command, ClientViewOf(game, std::move(context.Player())), response);
  return outcome;
}

asio::awaitable<Outcome> RunAccountCommand(Game& game, Session& session, const Handler& handler, const Message& request,
                                           Message& response) {
  const Session::State before = session.state;
  Outcome outcome;
  try {
    Outcome result = co_await handler.account(game, session, request, response);
    outcome = std::move(result);
  } catch (const ServerBusy& busy) {
    outcome = Reject(busy.what());
  }
  if (outcome.Failed() || session.state <= before) AddStrike(session);
  co_return outcome;
}

/// Adds what the client relies on even in a rejection, whatever its cause.
void CompleteRejection(Game& game, Session& session, const protocol::Command& command, Message& response) try {
  if (auto* login = dynamic_cast<protocol::Login_Server2Client*>(&response))
    *login->mutable_serverinfo() = ServerInfoOf(game);
  const bool isSpin = command.request == protocol::ESpin_Client2Server;
  const bool hasLeftRace = session.isRacing && !IsAllowedDuringRace(command.request);
  if (session.state != Session::InGame || !(isSpin || hasLeftRace || command.evenOnFailure)) return;
  CommandContext context(game, session.user);
  // The client deducts the bet optimistically, so it needs its real balance back.
  if (isSpin) session.Send(protocol::ESyncProperty_Server2Client, BalancesOf(context.Player()));
  if (command.evenOnFailure) protocol::FillRecord(command, ClientViewOf(game, context.Player()), response);
  if (!hasLeftRace) return;
  session.isRacing = false;
  NotifyFriends(game, session.user, context.Player().friendsdata());
} catch (const DatabaseError& error) {
  engine::LogError(error.what());
}

std::unique_ptr<Message> NewResponse(const protocol::Command& command) {
  if (command.answerType) return std::unique_ptr<Message>(command.answerType->New());
  return std::make_unique<protocol::ServerConfigChanged_Server2Client>();  // only the common fields
}

}  // namespace

bool HasHandler(int request) {
  return FindHandler(request) != nullptr;
}

asio::awaitable<void> Handle(Game& game, Session& session, const protocol::Frame& frame) {
  session.activeAt = game.SteadySeconds();
  session.hasSentFrame = true;
  const protocol::Command* command = protocol::FindCommand(frame.command);
  // A response to a kick-out request would look like a real kick-out to the client.
  if (!command || command->request != frame.command || frame.command == protocol::EKickOut_Client2Server)
    co_return CountProtocolError(session, frame, "there is no such request");
  const Handler* handler = FindHandler(frame.command);
  const std::unique_ptr<Message> request(handler ? command->requestType->New() : nullptr);
  const std::unique_ptr<Message> response = NewResponse(*command);
  std::function<void()> afterResponse;
  Outcome outcome;
  try {
    if (session.state == Session::InGame) UpdateSession(game, session);
    if (frame.command == protocol::EHeart_Client2Server) {
      if (session.state != Session::InGame) AddStrike(session);  // the game sends none before it has entered
      co_return;
    }
    if (const char* problem = ParseRequest(session, handler, frame, request.get())) {
      CountProtocolError(session, frame, problem);
      outcome = Reject(problem);
    } else {
      if (handler->inGame) {
        outcome = RunInGame(game, session, *command, *handler, *request, *response, afterResponse);
      } else {
        Outcome result = co_await RunAccountCommand(game, session, *handler, *request, *response);
        outcome = std::move(result);
      }
      if (game.settings.logCommands)
        session.Log(engine::LogLevel::Info,
                    Describe(session, frame) + ": " + (outcome.Failed() ? outcome.text : "done"));
    }
  } catch (const std::exception& error) {
    session.Log(engine::LogLevel::Error, Describe(session, frame) + " failed: " + error.what());
    if (!command->answer) co_return;
    outcome = Reject(dynamic_cast<const DatabaseError*>(&error)
                         ? "Your game can't be saved or loaded. The disk may be full or the saved game damaged."
                         : "Something went wrong on the server. Please try again.");
    response->Clear();
  }
  if (outcome.Failed()) CompleteRejection(game, session, *command, *response);
  SetResult(outcome, *response);
  session.Send(command->answer, *response, frame.sequence);
  if (afterResponse) afterResponse();
  if (frame.command == protocol::EEnterGame_Client2Server && !outcome.Failed()) AnnounceMaintenance(game, session);
}

}  // namespace server
