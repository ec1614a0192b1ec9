#pragma once
#include "framework/bus/MessageParams.hpp"
#include "framework/bus/MessageTarget.hpp"

namespace framework {

/// A method of an object that listens: `Handler<&StorePanel::OnPropertyChanged>(this)`. Two are equal when they name
/// the same method of the same object. It reads as absent once the object is gone. The method may take the message's
/// parameters or nothing; the object is a MessageTarget or a component.
class MessageHandler {
 public:
  MessageHandler() = default;

  explicit operator bool() const { return call_ && slot_->generation == generation_; }
  void operator()(const MessageParams& parameters) const { call_(target_, parameters); }
  bool operator==(const MessageHandler&) const = default;
  bool BelongsTo(const MessageTarget& target) const { return slot_ == target.GetSlot(); }

 private:
  template <auto Method, class T>
  friend MessageHandler Handler(T* target);

  engine::Slot* slot_ = nullptr;
  uint32_t generation_ = 0;
  void* target_ = nullptr;
  void (*call_)(void* target, const MessageParams& parameters) = nullptr;
};

template <auto Method, class T>
MessageHandler Handler(T* target) {
  MessageHandler handler;
  if (!target) return handler;
  handler.slot_ = target->GetSlot();
  handler.generation_ = handler.slot_->generation;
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
