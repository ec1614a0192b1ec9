#pragma once
#include <coroutine>
#include <type_traits>
#include <utility>

#include "engine/objects/Handle.hpp"

/// Work that goes on over several frames, written from top to bottom:
///
///   Task Door::Open() {                 // Run(Open()) starts it; the first part runs inside that call
///     co_await Seconds(0.5f);
///     co_await Until([this] { return free; });
///     co_await Slide(2.0f);             // another task of the same owner
///   }
///
/// A task belongs to the component that started it. It ends when that dies or its object is switched off; when the
/// task did this itself, it ends at its next co_await. Every wait lasts at least until the next time such waits are
/// looked at. For the compiler's sake, a co_await is a statement of its own: `co_await x;` or `auto y = co_await x;`,
/// never part of a condition, and with no struct {...} or lambda that copies a string beside it.
namespace engine {

class World;
struct TaskNode;

/// A ring of tasks that wait for the same thing. A task lies in one ring at most.
struct TaskLink {
  TaskLink* before = this;
  TaskLink* after = this;

  TaskLink() = default;
  TaskLink(const TaskLink&) = delete;
  TaskLink& operator=(const TaskLink&) = delete;
  void Leave();
  void Add(TaskLink& link);       ///< at the end
  void TakeAll(TaskLink& other);  ///< leaves the other empty
  bool Empty() const { return after == this; }
};

struct TaskNode : TaskLink {
  enum Kind : uint8_t { kNow, kScaled, kReal, kCondition };

  TaskNode* nextOfOwner = nullptr;
  TaskNode* previousOfOwner = nullptr;
  Component* owner = nullptr;
  World* world = nullptr;
  std::coroutine_handle<> code;
  Slot* slot = nullptr;
  TaskLink waiters;  ///< tasks that wait for the end of this one
  double until = 0;
  bool (*ready)(void* condition) = nullptr;
  void* condition = nullptr;
  uint32_t since = 0;  ///< the frame or step in which the wait began
  Kind kind = kNow;
  bool running = false;
  bool stopped = false;

  Slot* GetSlot() const { return slot; }
};

using Running = Ref<TaskNode>;  ///< reads as absent when the task has ended

class [[nodiscard("start it with Run(...) or co_await it")]] Task {
 public:
  struct promise_type : TaskNode {
    Task get_return_object() { return Task(*this); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();  ///< logs it; this task ends, the frame goes on
  };

  Task(Task && other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
  ~Task() {
    if (node_) node_->code.destroy();  // never started
  }
  TaskNode* Release() {
    return std::exchange(node_, nullptr);
  }

  bool await_ready() const {
    return false;
  }
  bool await_suspend(std::coroutine_handle<promise_type> waiting);
  void await_resume() const {}

 private:
  explicit Task(promise_type & promise) : node_(&promise) {
    promise.code = std::coroutine_handle<promise_type>::from_promise(promise);
  }
  TaskNode* node_;
};

/// Plain data on purpose: g++ 12 destroys some awaited values twice.
struct Wait {
  enum List : uint8_t { kFrame, kPhysics, kEndOfFrame } list = kFrame;
  TaskNode::Kind kind = TaskNode::kNow;
  float seconds = 0;

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<Task::promise_type> waiting) const;
  void await_resume() const {}
};

inline Wait NextFrame() {
  return {};
}
inline Wait EndOfFrame() {
  return {Wait::kEndOfFrame};
}
inline Wait PhysicsStep() {
  return {Wait::kPhysics};
}
inline Wait Seconds(float game) {
  return {Wait::kFrame, TaskNode::kScaled, game};
}
inline Wait RealSeconds(float real) {
  return {Wait::kFrame, TaskNode::kReal, real};
}

template <class F>
struct UntilWait {
  F condition;

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<Task::promise_type> waiting) {
    waiting.promise().condition = &condition;
    waiting.promise().ready = [](void* test) -> bool { return (*static_cast<F*>(test))(); };
    Wait{Wait::kFrame, TaskNode::kCondition, 0}.await_suspend(waiting);
  }
  void await_resume() const {}
};

template <class F>
UntilWait<F> Until(F condition) {
  static_assert(std::is_trivially_destructible_v<F>,
                "capture this, references or plain values: g++ 12 destroys other captures twice");
  return {condition};
}

/// A task, a tween, or anything else with a handle.
inline auto Ended(AnyRef what) {
  return Until([what] { return !what; });
}

template <class Argument>
constexpr bool kIsOwnFunction =
    std::is_reference_v<Argument>&& std::is_convertible_v<std::remove_reference_t<Argument>*, const Component*>;

}  // namespace engine

/// What a task is given must live as long as the task: values and handles, and the component whose function it is.
template <class First, class... Rest>
struct std::coroutine_traits<engine::Task, First, Rest...> {
  static_assert((!std::is_reference_v<First> || engine::kIsOwnFunction<First>)&&(!std::is_reference_v<Rest> && ...),
                "a task takes values and handles, no references; and a lambda can't be a task");
  using promise_type = engine::Task::promise_type;
};
