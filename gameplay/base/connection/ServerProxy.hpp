#pragma once
#include <functional>
#include <string>

#include "framework/registry/Feature.hpp"
#include "gameplay/base/connection/GameSocket.hpp"

namespace gameplay {

/// Receives the server's reason for a refusal, or GameSocket::kLinkLostText.
using FailureCallback = std::function<void(const std::string& error)>;

struct RequestOptions {
  OnLinkLoss onLinkLoss = OnLinkLoss::Fail;
  bool replaceRecord = true;  ///< false: the handler calls ReplaceRecord itself, at a moment of its own
};

/// What all proxies have in common. The command table (protocol/Commands.cpp) tells which answer belongs to a request
/// and which sub-record of the player it brings; that record is replaced before the handler runs.
///
///     void MailProxy::AddListener() {
///       ListenToPush<protocol::Mail_Server2Client>([this](const auto& push) { OnMail(push); });
///     }
///     void MailProxy::OperateMail(uint64_t mailID) {
///       protocol::Mail_Client2Server request;
///       request.set_mailid(mailID);
///       Request<protocol::Mail_Server2Client>(request, [this](const auto& answer) { OnMail(answer); });
///     }
class ServerProxyBase : public framework::ProxyBase {
 public:
  template <class Answer>
  using Handler = std::function<void(const Answer&)>;

  void RemoveListener() override;

  template <class Answer>
  static bool Succeeded(const Answer& answer) {
    return answer.commandresult() == records::Success;
  }
  /// The server never answered: this is the socket's stand-in. The request may have been carried out, which the next
  /// login shows; until then, the player mustn't be told that it failed.
  template <class Answer>
  static bool WasLost(const Answer& answer) {
    return answer.commandresult() == records::Canceled && answer.errormessage() == GameSocket::kLinkLostText;
  }
  template <class Answer>
  static bool WasRefused(const Answer& answer) {
    return !Succeeded(answer) && !WasLost(answer);
  }

 protected:
  /// `onAnswer` runs exactly once, also when the link is lost.
  template <class Answer>
  static void Request(const google::protobuf::Message& request, Handler<Answer> onAnswer, RequestOptions options = {}) {
    GameSocket::Instance().Send(request, Dispatcher(std::move(onAnswer), options.replaceRecord), options.onLinkLoss);
  }
  /// A handler that only tells the caller how it went. Either callback may be empty.
  template <class Answer>
  static Handler<Answer> Outcome(framework::Callback onSuccess, FailureCallback onFailure) {
    return [onSuccess = std::move(onSuccess), onFailure = std::move(onFailure)](const Answer& answer) {
      if (Succeeded(answer) && onSuccess) onSuccess();
      if (!Succeeded(answer) && onFailure) onFailure(answer.errormessage());
    };
  }
  /// The callback doesn't hear of a lost answer.
  template <class Answer>
  static Handler<Answer> Outcome(framework::BoolCallback onDone) {
    return [onDone = std::move(onDone)](const Answer& answer) {
      if (onDone && !WasLost(answer)) onDone(Succeeded(answer));
    };
  }
  template <class Push>
  void ListenToPush(Handler<Push> onPush = {}) {
    if (GameSocket::Instance().ExistsListener(*Push::descriptor())) return;
    pushTypes_.push_back(Push::descriptor());
    GameSocket::Instance().AddListener(*Push::descriptor(), Dispatcher(std::move(onPush)));
  }
  static void ReplaceRecord(const google::protobuf::Message& answer);

 private:
  template <class Answer>
  static MessageCallback Dispatcher(Handler<Answer> handler, bool replaceRecord = true) {
    return [handler = std::move(handler), replaceRecord](const google::protobuf::Message& message) {
      if (replaceRecord) ReplaceRecord(message);
      if (handler) handler(dynamic_cast<const Answer&>(message));
    };
  }

  std::vector<const google::protobuf::Descriptor*> pushTypes_;  ///< those that this proxy listens to
};

template <class T>
class ServerProxy : public ServerProxyBase, public framework::Singleton<T> {};

}  // namespace gameplay
