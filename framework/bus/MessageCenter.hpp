#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageHandler.hpp"

namespace framework {

/// The message bus (publish/subscribe): decoupled parts exchange string IDs with arguments. Handlers run synchronously
/// inside Send, highest priority first, and latest registration first among equals. Main thread only.
class MessageCenter : public Singleton<MessageCenter> {
 public:
  /// Does nothing if the handler is already registered for this ID, whatever its priority.
  void Register(std::string_view id, const MessageHandler& handler, int priority = 0);
  void UnRegister(std::string_view id, const MessageHandler& handler);
  void UnRegisterAll(engine::AnyRef target);
  bool IsRegistered(std::string_view id, const MessageHandler& handler) const;  ///< also true for an empty handler

  /// An exception in a handler aborts the send and propagates to the sender.
  void Send(std::string_view id, const MessageParams& parameters);
  template <class... T>
  requires(!(std::is_same_v<std::decay_t<T>, MessageParams> || ...))  //
      void Send(std::string_view id, T&&... values) {
    Send(id, MessageParams(std::forward<T>(values)...));
  }

  /// Observes every ID that is sent, and whether anybody listens to it; for traces and tests.
  std::function<void(std::string_view id, bool isHandled)> onSend;

 private:
  struct Observer {
    int priority;
    MessageHandler handler;
  };
  std::map<std::string, std::vector<Observer>, std::less<>> events_;
};

/// Shorthands for the calls above.
template <class... T>
void Send(std::string_view id, T&&... values) {
  MessageCenter::Instance().Send(id, std::forward<T>(values)...);
}
template <auto Method, class T>
void Listen(std::string_view id, T* target) {
  MessageCenter::Instance().Register(id, Handler<Method>(target));
}
template <auto Method, class T>
void Unlisten(std::string_view id, T* target) {
  MessageCenter::Instance().UnRegister(id, Handler<Method>(target));
}
inline void UnlistenAll(engine::AnyRef target) {
  MessageCenter::Instance().UnRegisterAll(target);
}

}  // namespace framework
