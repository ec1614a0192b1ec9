#pragma once
#include <functional>
#include <vector>

#include "engine/objects/Handle.hpp"

namespace engine {

/// Functions that want to hear when something happens: button.onClick.Add([this] { Start(); }, *this).
template <class... Values>
class Signal {
 public:
  using Call = std::function<void(Values...)>;

  /// It is no longer called when its owner is gone; without one it stays until Clear.
  void Add(Call call, AnyRef owner = {}) { calls_.push_back({std::move(call), owner}); }
  void Clear() { calls_.clear(); }
  void operator()(Values... values) const {
    const std::vector<Listener> now = calls_;  // a call may add others, clear all or end whatever holds this
    for (const Listener& listener : now)
      if (!listener.owner.IsSet() || listener.owner) listener.call(values...);
  }
  bool IsHeard() const { return !calls_.empty(); }

 private:
  struct Listener {
    Call call;
    AnyRef owner;
  };
  std::vector<Listener> calls_;
};

}  // namespace engine
