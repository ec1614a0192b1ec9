/*
 * Keeps a list of observers for each message ID, sorted by ascending priority, and sends by
 * walking a copy of it from the back. Handlers hold their objects weakly, so entries of vanished
 * objects stay until a later Register or removal drops them.
 */
#include "framework/bus/MessageCenter.hpp"

#include <algorithm>

#include "framework/bus/PanelManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

bool MessageCenter::IsRegistered(std::string_view id, const MessageHandler& handler) const {
  // Makes Register ignore an empty handler.
  if (!handler) return true;
  const auto event = events_.find(id);
  return event != events_.end() && std::any_of(event->second.begin(), event->second.end(),
                                               [&](const Observer& entry) { return entry.handler == handler; });
}

void MessageCenter::Register(std::string_view id, const MessageHandler& handler, int priority) {
  if (IsRegistered(id, handler)) return;
  std::vector<Observer>& observers = events_[std::string(id)];
  std::erase_if(observers, [](const Observer& entry) { return !entry.handler; });
  // A new entry goes behind its equals, so the backward walk reaches it first: priorities 5, 0, 5
  // for a, b, c are stored as b, a, c and called as c, a, b.
  const auto position = std::upper_bound(observers.begin(), observers.end(), priority,
                                         [](int wanted, const Observer& entry) { return wanted < entry.priority; });
  observers.insert(position, {priority, handler});
}

void MessageCenter::UnRegister(std::string_view id, const MessageHandler& handler) {
  const auto event = events_.find(id);
  if (event == events_.end()) return;
  std::erase_if(event->second, [&](const Observer& entry) { return entry.handler == handler; });
  // Send takes a missing entry to mean that nobody listens, so empty lists must go.
  if (event->second.empty()) events_.erase(event);
}

void MessageCenter::UnRegisterAll(engine::AnyRef target) {
  for (auto& [id, observers] : events_)
    std::erase_if(observers, [&](const Observer& entry) { return entry.handler.BelongsTo(target); });
  std::erase_if(events_, [](const auto& event) { return event.second.empty(); });
}

void MessageCenter::Send(std::string_view id, const MessageParams& parameters) {
  const auto event = events_.find(id);
  if (onSend) onSend(id, event != events_.end());
  if (event == events_.end()) {
    LogUtils::Yellow("不存在该消息的监听者：", id);
    return;
  }
  PanelManager::Instance().OnPanelOpen(id);
  // A handler may change or even erase the stored list, which would invalidate iterators into it.
  const std::vector<Observer> snapshot = event->second;
  for (auto observer = snapshot.rbegin(); observer != snapshot.rend(); ++observer) {
    // Handlers added during this send aren't in the copy, and removed ones fail the IsRegistered
    // check.
    if (!observer->handler)
      UnRegister(id, observer->handler);
    else if (IsRegistered(id, observer->handler))
      observer->handler(parameters);
  }
}

}  // namespace framework
