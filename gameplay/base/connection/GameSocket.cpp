/*
 * Carries requests to the game server and brings their answers back, driven by Frame on each tick.
 * A request passes from Send through Transmit into responseCallBacks_, where OnReceive finds it by
 * its answer command. When the link is lost, CloseSocket lets Abandon sort the waiting requests
 * into held_, which OnEnterGame sends again, or failed_, whose callbacks get a made-up answer in a
 * later Frame. A new link needs Connect, then a login, then OnEnterGame before game requests pass.
 */
#include "gameplay/base/connection/GameSocket.hpp"

#include <algorithm>
#include <chrono>

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/connection/Connection.hpp"
#include "records/Json.hpp"
#include "records/Parse.hpp"

namespace gameplay {

namespace {

namespace LogUtils = framework::LogUtils;
using google::protobuf::Message;

framework::NetworkLoadingManager& BusyIndicator() {
  return framework::NetworkLoadingManager::Instance();
}

// Accepts the request type as well as the answer type, which lets Send and the listener methods
// share it. The first matching row wins, and a type without a row throws.
const protocol::Command& CommandOf(const google::protobuf::Descriptor& type) {
  for (const protocol::Command& command : protocol::Commands())
    for (const Message* message : {command.requestType, command.answerType})
      if (message && message->GetDescriptor() == &type) return command;
  throw std::logic_error(type.name() + " has no row in protocol/Commands.cpp");
}

// Lists the exceptions, so a command that is missing here counts as a game request and is refused
// until OnEnterGame.
bool NeedsEnteredGame(const protocol::Command& command) {
  constexpr int kBeforeLogin[] = {protocol::ERegister_Client2Server, protocol::EConfirmRegister_Client2Server,
                                  protocol::EResendCheckCode_Client2Server, protocol::ELogin_Client2Server,
                                  protocol::EEnterGame_Client2Server};
  return std::ranges::count(kBeforeLogin, command.request) == 0;
}

// Built by reflection because the answer type is known only at run time. Each answer type that can
// end up here needs the fields CommandResult and ErrorMessage.
std::unique_ptr<Message> LinkLostAnswer(const protocol::Command& command) {
  std::unique_ptr<Message> answer(command.answerType->New());
  const google::protobuf::Descriptor& type = *answer->GetDescriptor();
  const google::protobuf::Reflection& fields = *answer->GetReflection();
  fields.SetEnumValue(answer.get(), type.FindFieldByName("CommandResult"), records::Canceled);
  fields.SetString(answer.get(), type.FindFieldByName("ErrorMessage"), std::string(GameSocket::kLinkLostText));
  return answer;
}

}  // namespace

GameSocket::GameSocket() = default;
GameSocket::~GameSocket() = default;

// Failed callbacks go first, so a request that fails during Process is answered in the next frame
// and not in the middle of this one.
void GameSocket::Frame() {
  RunFailedCallbacks();
  if (connectCallback_) PollConnect();
  if (Connected()) Process();
}

void GameSocket::Quit() {
  // What was just saved must reach the server, which may end with the game. The callbacks no longer matter.
  constexpr std::chrono::seconds kPatience(1);
  const auto limit = std::chrono::steady_clock::now() + kPatience;
  while (Connected() && !responseCallBacks_.empty() && std::chrono::steady_clock::now() < limit) {
    // Closed is reported only once the queue is empty, so no further answer can come and waiting
    // out the second would be pointless.
    if (connection_->GetState() == Connection::State::Closed) break;
    if (const std::optional<protocol::Frame> frame = connection_->TakeFrame())
      std::erase_if(responseCallBacks_,
                    [&](const CallbackInfo& waiting) { return waiting.sequence == frame->sequence; });
    else
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  if (connection_) LogUtils::Info("应用程序关闭，关闭Socket");
  CloseSocket();
  RemoveAllListener();
}

// ---- connecting ----

void GameSocket::Connect(const std::string& host, int port, framework::BoolCallback done) {
  // Must come before the new callback is stored, since it clears connectCallback_. A connect still
  // under way is dropped without its callback being run.
  CloseSocket();
  if (!IsQuiet()) BusyIndicator().ShowLoadingImmediately(protocol::ELogin_Client2Server);
  LogUtils::Info("开始异步连接服务器, ", host, port);
  connectCallback_ = std::move(done);
  if (port != 0) connection_ = std::make_unique<Connection>(host, port);
}

void GameSocket::PollConnect() {
  const Connection::State state = connection_ ? connection_->GetState() : Connection::State::Closed;
  if (state == Connection::State::Connecting) return;
  // Taken out before it runs: Connected() is then already true inside a successful callback, and a
  // callback that calls Connect again doesn't have its new one overwritten.
  const framework::BoolCallback done = std::exchange(connectCallback_, {});
  if (state == Connection::State::Connected) {
    LogUtils::Info("连接成功！");
    return done(true);
  }
  LogUtils::Warning("连接服务器失败, ", connection_ ? connection_->Error() : "no port");
  connection_.reset();
  if (!IsQuiet()) framework::PopupMessageManager::Instance().ShowTip(std::string(kLinkLostText));
  BusyIndicator().UnlockAndCloseLoadingImmediately();
  done(false);
}

void GameSocket::CloseSocket() {
  if (connection_) LogUtils::Info("开始关闭Socket");
  connection_.reset();
  connectCallback_ = {};
  isInGame_ = false;
  sequence_ = 0;
  // Keeps the order of sending within held_ and failed_. The list is emptied here, so each waiting
  // request is handed on once.
  for (CallbackInfo& request : std::exchange(responseCallBacks_, {})) Abandon(std::move(request));
}

void GameSocket::OnEnterGame() {
  isInGame_ = true;
  nextHeartBeat_ = GetWorld().RealTime() + HeartBeatInterval;
  // Transmit gives each held request a new sequence number and deadline, as the old ones belonged
  // to the closed link.
  for (CallbackInfo& request : std::exchange(held_, {})) Transmit(std::move(request));
}

void GameSocket::ReportLinkLost() {
  if (onLinkLost) onLinkLost();
}

// ---- sending ----

void GameSocket::Send(const Message& request, MessageCallback callback, OnLinkLoss onLoss) {
  const protocol::Command& command = CommandOf(*request.GetDescriptor());
  CallbackInfo info{&command, request.SerializeAsString(), std::move(callback), onLoss};
  if (info.body.size() > protocol::kMaxBodySize) {
    engine::LogError(protocol::CommandName(command.request) + " is too long for a frame");
    // Goes straight to failed_ even with Resend, because the body would be too long on the next
    // link as well.
    return failed_.push_back(std::move(info));
  }
  // A game request is also refused on a working link until the player has entered the game. With
  // Resend it then waits in held_ for OnEnterGame.
  if (!Connected() || (NeedsEnteredGame(command) && !isInGame_)) {
    LogUtils::Warning("Socket未连接，显示重连面板");
    Abandon(std::move(info));
    return ReportLinkLost();
  }
  if (LogUtils::EnableLog())
    LogUtils::SocketLog(">>> 发送服务器消息 ", protocol::CommandName(command.request), records::ToJson(request));
  Transmit(std::move(info));
}

/// A failed write closes the stream, and Process reports that after the frames that came before it.
void GameSocket::Transmit(CallbackInfo request) {
  const auto commandID = static_cast<protocol::CommandID>(request.command->request);
  if (!IsQuiet()) BusyIndicator().ShowLoadingWithDelay(commandID);
  // The 16-bit counter wraps: after 65535 comes 0, which is skipped, so the next request gets 1.
  if (++sequence_ == 0) ++sequence_;  // 0 marks a push
  request.sequence = sequence_;
  request.deadline = GetWorld().RealTime() + SocketResponseTimeOut;
  if (!connection_->Send(protocol::WriteFrame(commandID, sequence_, request.body)))
    LogUtils::Warning(" 发送异常", connection_->Error());
  // Queued even after a failed write, so that closing the socket abandons it together with the
  // others.
  responseCallBacks_.push_back(std::move(request));
}

void GameSocket::SendHeart() {
  // A heartbeat carries sequence 0 and isn't put into responseCallBacks_, so it has no time-out of
  // its own.
  nextHeartBeat_ = GetWorld().RealTime() + HeartBeatInterval;
  if (connection_->Send(protocol::WriteFrame(protocol::EHeart_Client2Server, 0, {})))
    framework::Send(framework::CoreMessageID::SendHeartBeatToServer);
  else
    LogUtils::Warning("[GameSocket] SendHeart() 发送异常", connection_->Error());
}

// ---- requests without an answer ----

void GameSocket::Abandon(CallbackInfo request) {
  std::deque<CallbackInfo>& queue = request.onLoss == OnLinkLoss::Resend ? held_ : failed_;
  queue.push_back(std::move(request));
}

void GameSocket::FailHeldRequests() {
  for (CallbackInfo& request : std::exchange(held_, {})) failed_.push_back(std::move(request));
}

/// They may have been carried out, so the player hears only of the lost link. Logins have messages of their own.
void GameSocket::RunFailedCallbacks() {
  const auto isFromGame = [](const CallbackInfo& request) { return NeedsEnteredGame(*request.command); };
  // One tip covers the whole batch, however many requests failed.
  if (!IsQuiet() && std::ranges::any_of(failed_, isFromGame))
    framework::PopupMessageManager::Instance().ShowTip(std::string(kLinkLostText));
  // The count is fixed at the start: if three are waiting and the first callback adds another,
  // three run now and the fourth in the next frame.
  for (size_t left = failed_.size(); left > 0; --left) {  // a callback may add further ones
    const CallbackInfo request = std::move(failed_.front());
    failed_.pop_front();
    request.callback(*LinkLostAnswer(*request.command));
  }
}

// ---- receiving ----

void GameSocket::AddListener(const google::protobuf::Descriptor& type, MessageCallback listener) {
  responseListeners_.try_emplace(CommandOf(type).answer, std::move(listener));
}

bool GameSocket::ExistsListener(const google::protobuf::Descriptor& type) const {
  return responseListeners_.contains(CommandOf(type).answer);
}

void GameSocket::RemoveListener(const google::protobuf::Descriptor& type) {
  responseListeners_.erase(CommandOf(type).answer);
}

void GameSocket::Process() {
  constexpr std::chrono::milliseconds kMaxTime(5);  // a server that pushes without end mustn't stop the game
  const auto end = std::chrono::steady_clock::now() + kMaxTime;
  do {
    const std::optional<protocol::Frame> frame = connection_->TakeFrame();
    if (!frame) break;
    OnReceive(frame->command, frame->sequence, frame->body);
    // Going on would use connection_, which is null after CloseSocket, or belongs to a new link
    // that is still connecting.
    if (!Connected()) return;  // a handler has closed the socket
  } while (std::chrono::steady_clock::now() < end);

  const double now = GetWorld().RealTime();
  // With the time-out at 10 s, a request sent at 100 expires at 110, or at 120 while unread frames
  // remain. Looking at the front alone is enough as long as SocketResponseTimeOut stays unchanged,
  // since deadlines then rise in the order of sending.
  const float backlogTime = connection_->HasFrames() ? SocketResponseTimeOut : 0;  // the answer may be among them
  if (connection_->GetState() == Connection::State::Closed) {
    LogUtils::Warning("接收线程 Socket接收异常：", connection_->Error());
  } else if (!responseCallBacks_.empty() && now >= responseCallBacks_.front().deadline + backlogTime) {
    LogUtils::Warning("接收超时 本应该接收到 ", protocol::CommandName(responseCallBacks_.front().command->answer));
  } else {
    if (isInGame_ && now >= nextHeartBeat_) SendHeart();
    return;
  }
  // Closed before the report, so that onLinkLost finds no old link and its requests already sorted
  // into held_ and failed_.
  CloseSocket();
  BusyIndicator().CloseLoadingImmediately(protocol::EStartCommandID);
  ReportLinkLost();
}

void GameSocket::OnReceive(int commandID, uint16_t sequence, std::string_view body) {
  const auto listener = responseListeners_.find(commandID);
  const bool hasListener = listener != responseListeners_.end();
  // Mail, chat and friend requests use one command for both answers and pushes.
  const bool isPush = hasListener && sequence == 0;
  // Picks the oldest request that waits for this command; the sequence number isn't compared. It
  // serves only to recognise a push, and only where a listener exists.
  const auto request = std::ranges::find_if(
      responseCallBacks_, [&](const CallbackInfo& waiting) { return !isPush && waiting.command->answer == commandID; });
  const bool isAnswer = request != responseCallBacks_.end();
  if (!isAnswer && !hasListener)
    return LogUtils::Warning("GameClient未处理消息, CmdID: ", protocol::CommandName(commandID));

  const std::unique_ptr<Message> message(protocol::FindCommand(commandID)->answerType->New());
  if (!records::Parse(body, *message))  // its request times out, which gives a fresh link
    return engine::LogError(protocol::CommandName(commandID) + " from the server is damaged");
  if (LogUtils::EnableLog())
    LogUtils::SocketLog("<<< 收到服务器消息 ", protocol::CommandName(commandID), records::ToJson(*message));
  if (!isAnswer) return listener->second(*message);

  // Moved out and erased before the call: the callback may send, which changes the deque, or close
  // the socket, which would otherwise abandon this request and answer it a second time.
  const MessageCallback callback = std::move(request->callback);
  responseCallBacks_.erase(request);
  // Before the callback, which may send the next request and show the indicator again.
  BusyIndicator().CloseLoadingImmediately(static_cast<protocol::CommandID>(commandID));
  callback(*message);
}

}  // namespace gameplay
