#pragma once
#include <concepts>
#include <utility>

#include "engine/objects/Component.hpp"

namespace framework {

/// Wraps a callback so that it does nothing once its owner (a component, object or MessageTarget) is gone.
template <class F>
auto WhileAlive(engine::AnyRef owner, F callback) {
  return [ owner,
           callback = std::move(callback) ]<class... A>(A && ... arguments) mutable requires std::invocable<F&, A...> {
    if (owner) callback(std::forward<A>(arguments)...);
  };
}

/// Base of plain objects that receive bus messages and callbacks. It converts to a weak handle (engine::AnyRef), so it
/// can own tweens and signal listeners just as a component can.
class MessageTarget {
 public:
  MessageTarget() = default;
  MessageTarget(const MessageTarget&) = delete;
  ~MessageTarget() { engine::FreeSlot(slot_); }

  /// For every callback that is handed to something longer-lived, such as a dialog, a proxy or a manager:
  ///
  ///     popups.ShowDialog(title, text, WhileAlive([this](bool confirmed) { ... }));
  template <class F>
  auto WhileAlive(F callback) const {
    return framework::WhileAlive(*this, std::move(callback));
  }
  bool IsAlive() const { return GetSlot() != nullptr; }

  engine::Slot* GetSlot() const {
    if (!lifetime_.IsSet()) return slot_;
    return lifetime_ ? lifetime_->GetSlot() : nullptr;
  }

 protected:
  /// From now on this counts as gone as soon as that component is. It must stay in memory at least that long.
  void TieLifetimeTo(engine::Component& component) { lifetime_ = component; }
  engine::Component* LifetimeComponent() const { return lifetime_.Get(); }

 private:
  engine::Slot* slot_ = engine::TakeSlot(this);
  engine::Ref<engine::Component> lifetime_;
};

}  // namespace framework
