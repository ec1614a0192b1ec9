#pragma once
#include <algorithm>
#include <functional>
#include <vector>

#include "engine/objects/Handle.hpp"

namespace engine {

/// A multicast event (observer pattern): button.onClick.Add([this] { Start(); }, *this). A listener with an owner is
/// dropped when that owner is gone.
template <class... Values>
class Signal {
 public:
  using Call = std::function<void(Values...)>;

  void Add(Call call, AnyRef owner = {}) { Insert({std::move(call), owner, false}); }
  /// Like Add, but replaces the owner's earlier listener.
  void Set(Call call, AnyRef owner) {
    std::erase_if(listeners_, [&](const Listener& listener) { return listener.owner == owner; });
    Add(std::move(call), owner);
  }
  /// A listener that survives Clear, such as a button's click sound.
  void AddPersistent(Call call, AnyRef owner) { Insert({std::move(call), owner, true}); }
  void Clear() {
    std::erase_if(listeners_, [](const Listener& listener) { return !listener.isPersistent; });
  }

  /// Whether anybody but the persistent listeners would hear a call.
  bool IsHandled() const {
    return std::any_of(listeners_.begin(), listeners_.end(),
                       [](const Listener& listener) { return !listener.isPersistent && !listener.IsExpired(); });
  }

  void operator()(Values... values) const {
    const std::vector<Listener> snapshot = listeners_;  // a listener may change the list or destroy this signal
    for (const Listener& listener : snapshot)
      if (listener.call && !listener.IsExpired()) listener.call(values...);
  }

 private:
  struct Listener {
    Call call;
    AnyRef owner;
    bool isPersistent;
    bool IsExpired() const { return owner.IsSet() && !owner; }
  };
  void Insert(Listener added) {
    std::erase_if(listeners_, [](const Listener& listener) { return listener.IsExpired(); });
    listeners_.push_back(std::move(added));
  }

  std::vector<Listener> listeners_;
};

}  // namespace engine
