#pragma once
#include <coroutine>
#include <type_traits>
#include <utility>

#include "engine/objects/Handle.hpp"

/// C++20 coroutines for work that spans several frames:
///
///   Task Door::Open() {                 // Run(Open()) starts it and runs it to the first co_await
///     co_await Seconds(0.5f);
///     co_await Until([this] { return free; });
///     co_await Slide(2.0f);             // another task of the same owner
///   }
///
/// A task belongs to the component that started it. It is cancelled when that component is destroyed or its object is
/// deactivated; a task that causes this itself runs on to its next co_await. Every wait suspends at least once, even if
/// it is already satisfied. To avoid g++ 12 bugs, write each co_await as its own statement (`co_await x;` or
/// `auto y = co_await x;`): never inside a condition, and never with a braced aggregate or a lambda that copies a
/// string.
namespace engine {

class World;
struct TaskNode;

/// Node of an intrusive circular doubly linked list of waiting tasks. A task is in at most one list.
struct TaskLink {
  TaskLink* previous = this;
  TaskLink* next = this;

  TaskLink() = default;
  TaskLink(const TaskLink&) = delete;
  TaskLink& operator=(const TaskLink&) = delete;
  void Unlink();
  void Add(TaskLink& link);       ///< appends
  void TakeAll(TaskLink& other);  ///< moves all nodes of `other` to this list
  bool Empty() const { return next == this; }
};

struct TaskNode : TaskLink {
  enum Kind : uint8_t { kNow, kScaled, kReal, kCondition };

  TaskNode* nextOfOwner = nullptr;
  TaskNode* previousOfOwner = nullptr;
  Component* owner = nullptr;
  World* world = nullptr;
  std::coroutine_handle<> coroutine;
  Slot* slot = nullptr;
  TaskLink waiters;  ///< tasks awaiting this one
  double wakeTime = 0;
  bool (*ready)(void* condition) = nullptr;
  void* condition = nullptr;
  uint32_t startTick = 0;  ///< the frame or step in which the wait began
  Kind kind = kNow;
  bool running = false;
  bool stopped = false;

  Slot* GetSlot() const { return slot; }
};

using Running = Ref<TaskNode>;  ///< handle to a task; null once it has ended

class [[nodiscard("start it with Run(...) or co_await it")]] Task {
 public:
  struct promise_type : TaskNode {
    Task get_return_object() { return Task(*this); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception();  ///< logs the exception and ends this task only
  };

  Task(Task && other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
  ~Task() {
    if (node_) node_->coroutine.destroy();  // never started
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
    promise.coroutine = std::coroutine_handle<promise_type>::from_promise(promise);
  }
  TaskNode* node_;
};

/// An awaitable. Must stay trivially destructible: g++ 12 destroys some awaited temporaries twice.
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
inline Wait Seconds(float scaledSeconds) {
  return {Wait::kFrame, TaskNode::kScaled, scaledSeconds};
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

/// Waits until a task, a tween or any other handle's target has ended.
inline auto Ended(AnyRef handle) {
  return Until([handle] { return !handle; });
}

template <class Argument>
constexpr bool kIsComponentThis =
    std::is_reference_v<Argument>&& std::is_convertible_v<std::remove_reference_t<Argument>*, const Component*>;

// The game doesn't use this yet.
inline Wait RealSeconds(float realSeconds) {
  return {Wait::kFrame, TaskNode::kReal, realSeconds};
}

}  // namespace engine

/// Rejects reference parameters, which could dangle while the task is suspended. The owning component (`*this`) is
/// fine.
template <class First, class... Rest>
struct std::coroutine_traits<engine::Task, First, Rest...> {
  static_assert((!std::is_reference_v<First> || engine::kIsComponentThis<First>)&&(!std::is_reference_v<Rest> && ...),
                "a task takes values and handles, no references; and a lambda can't be a task");
  using promise_type = engine::Task::promise_type;
};
