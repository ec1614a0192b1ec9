#pragma once
#include "engine/objects/Handle.hpp"

namespace framework {

/// Base of plain objects that listen on the message bus: once one is gone, its handlers are absent.
class MessageTarget {
 public:
  MessageTarget() = default;
  MessageTarget(const MessageTarget&) = delete;
  ~MessageTarget() { engine::FreeSlot(slot_); }
  engine::Slot* GetSlot() const { return slot_; }

 private:
  engine::Slot* slot_ = engine::TakeSlot(this);
};

}  // namespace framework
