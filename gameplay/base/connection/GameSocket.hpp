#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"
#include "protocol/Commands.hpp"

namespace gameplay {

class Connection;

/// Receives a parsed answer or push.
using MessageCallback = std::function<void(const google::protobuf::Message& message)>;

/// What happens to a request when the link is lost before its answer.
enum class OnLinkLoss {
  Fail,   ///< it may have been carried out, and paid, so it is not sent again
  Resend  ///< sent again after the re-login; only for requests that the server counts once
};

/// The client's one link to the game server: sends requests, matches answers to them, passes pushes to listeners, and
/// watches the link with time-outs and a heartbeat. Main thread only. Features use it through ServerProxy.
///
/// The callback of every request runs exactly once, never inside Send, and in the order of sending. A request that gets
/// no answer receives a stand-in with the result `Canceled` and the error text kLinkLostText.
class GameSocket : public framework::ComponentSingleton<GameSocket> {
 public:
  FIELDS(GameSocket)
  static constexpr std::string_view kLinkLostText = "Connection Error";

  GameSocket();
  ~GameSocket() override;
  void Frame() override;
  void Quit() override;

  bool Connected() const { return connection_ && !connectCallback_; }
  bool IsAwaiting() const { return connectCallback_ || !responseCallBacks_.empty(); }  ///< a connect or an answer
  /// `done` runs in a later frame, unless the socket is closed first. Port 0 is a failed connect.
  void Connect(const std::string& host, int port, framework::BoolCallback done);
  void CloseSocket();

  /// The command numbers follow from the type of the message.
  void Send(const google::protobuf::Message& request, MessageCallback callback, OnLinkLoss onLoss = OnLinkLoss::Fail);
  /// For frames that answer no request. The first listener of a command wins.
  void AddListener(const google::protobuf::Descriptor& type, MessageCallback listener);
  bool ExistsListener(const google::protobuf::Descriptor& type) const;
  void RemoveListener(const google::protobuf::Descriptor& type);
  void RemoveAllListener() { responseListeners_.clear(); }

  /// The player has entered the game on this link: allows game requests, starts the heartbeat and resends what was
  /// held.
  void OnEnterGame();
  void FailHeldRequests();  ///< there will be no re-login

  std::function<void()> onLinkLost;  ///< also called for a request that finds no link
  std::function<bool()> isQuiet;     ///< true while no busy indicator or tip may block the player's input
  float SocketResponseTimeOut = 10;  ///< s of real time
  float HeartBeatInterval = 30;

 private:
  struct CallbackInfo {
    const protocol::Command* command = nullptr;
    std::string body;
    MessageCallback callback;
    OnLinkLoss onLoss = OnLinkLoss::Fail;
    uint16_t sequence = 0;
    double deadline = 0;  ///< World::RealTime
  };

  void PollConnect();
  void Transmit(CallbackInfo request);
  void Process();
  void OnReceive(int commandID, uint16_t sequence, std::string_view body);
  void SendHeart();
  void Abandon(CallbackInfo request);
  void RunFailedCallbacks();
  void ReportLinkLost();
  bool IsQuiet() const { return isQuiet && isQuiet(); }

  std::unique_ptr<Connection> connection_;
  framework::BoolCallback connectCallback_;  ///< set while connecting
  bool isInGame_ = false;
  uint16_t sequence_ = 0;
  double nextHeartBeat_ = 0;                    ///< World::RealTime
  std::deque<CallbackInfo> responseCallBacks_;  ///< sent, waiting for their answers
  std::deque<CallbackInfo> held_;               ///< waiting for a re-login
  std::deque<CallbackInfo> failed_;             ///< their callbacks run in the next frame
  std::map<int, MessageCallback> responseListeners_;
};

}  // namespace gameplay
