#pragma once
#include "framework/MessageTarget.hpp"
#include "framework/bus/MessageParams.hpp"

namespace framework {

/// A comparable, weak delegate: `Handler<&StorePanel::OnPropertyChanged>(this)`. Two are equal when they name the same
/// method of the same object, and one converts to false once its object is gone. The method takes the message's
/// parameters or nothing; the object is a MessageTarget or a component.
class MessageHandler {
 public:
  MessageHandler() = default;

  explicit operator bool() const { return static_cast<bool>(owner_); }
  void operator()(const MessageParams& parameters) const { call_(target_, parameters); }
  bool operator==(const MessageHandler&) const = default;
  bool BelongsTo(engine::AnyRef owner) const { return owner_ == owner; }

 private:
  template <auto Method, class T>
  friend MessageHandler Handler(T* target);

  engine::AnyRef owner_;
  void* target_ = nullptr;
  void (*call_)(void* target, const MessageParams& parameters) = nullptr;
};

/// Empty for a null target, and for one that is being destroyed.
template <auto Method, class T>
MessageHandler Handler(T* target) {
  MessageHandler handler;
  if (!target) return handler;
  handler.owner_ = *target;
  handler.target_ = target;
  handler.call_ = [](void* object, const MessageParams& parameters) {
    if constexpr (std::is_invocable_v<decltype(Method), T*, const MessageParams&>)
      (static_cast<T*>(object)->*Method)(parameters);
    else
      (static_cast<T*>(object)->*Method)();
  };
  return handler;
}

}  // namespace framework
