#include "engine/objects/Task.hpp"

#include "engine/objects/World.hpp"

namespace engine {

void TaskLink::Leave() {
  before->after = after;
  after->before = before;
  before = after = this;
}

void TaskLink::Add(TaskLink& link) {
  link.Leave();
  link.before = before;
  link.after = this;
  before->after = &link;
  before = &link;
}

void TaskLink::TakeAll(TaskLink& other) {
  while (!other.Empty()) Add(*other.after);
}

void Task::promise_type::unhandled_exception() {
  world->Error(owner->GetObject(), "task");
}

bool Task::await_suspend(std::coroutine_handle<promise_type> waiting) {
  TaskNode& parent = waiting.promise();
  Running child = parent.owner->Run(std::move(*this));
  if (child) child->waiters.Add(parent);
  return child || parent.stopped;  // else it ended at once, and the parent goes on
}

void Wait::await_suspend(std::coroutine_handle<Task::promise_type> waiting) const {
  TaskNode& task = waiting.promise();
  World& world = *task.world;
  task.kind = kind;
  task.since = list == kPhysics ? world.step_ : world.frame_;
  task.until = (kind == TaskNode::kReal ? world.realTime_ : world.time_) + seconds;
  world.waiting_[list].Add(task);
}

Running Component::Run(Task task) {
  World* world = object_->world_;
  if (!world || !object_->on_ || !slot_) return {};
  TaskNode& node = *task.Release();
  node.owner = this;
  node.world = world;
  node.slot = TakeSlot(&node);
  node.nextOfOwner = tasks_;
  if (tasks_) tasks_->previousOfOwner = &node;
  tasks_ = &node;
  Running running(&node);
  world->Resume(node);
  return running;
}

void Component::Stop(const Running& running) {
  TaskNode* task = running.Get();
  if (!task || task->stopped) return;
  task->stopped = true;
  if (!task->running) object_->world_->End(*task, true);
}

void Component::StopTasks() {
  // First mark all, so that the end of one doesn't wake another.
  for (TaskNode* task = tasks_; task; task = task->nextOfOwner) task->stopped = true;
  while (tasks_) {
    TaskNode& task = *tasks_;
    tasks_ = task.nextOfOwner;
    if (tasks_) tasks_->previousOfOwner = nullptr;
    task.nextOfOwner = nullptr;
    if (!task.running) object_->world_->End(task, true);  // a running one ends when it next waits
  }
}

void World::Resume(TaskNode& task) {
  task.running = true;
  task.code.resume();
  task.running = false;
  if (task.code.done() || task.stopped) End(task, task.stopped);
}

void World::End(TaskNode& task, bool stopped) {
  task.Leave();
  FreeSlot(task.slot);
  if (task.previousOfOwner)
    task.previousOfOwner->nextOfOwner = task.nextOfOwner;
  else if (task.owner->tasks_ == &task)
    task.owner->tasks_ = task.nextOfOwner;
  if (task.nextOfOwner) task.nextOfOwner->previousOfOwner = task.previousOfOwner;

  TaskLink waiters;
  waiters.TakeAll(task.waiters);
  task.code.destroy();
  while (!waiters.Empty()) {
    TaskNode& waiter = static_cast<TaskNode&>(*waiters.after);
    waiter.Leave();
    if (waiter.stopped) continue;  // its owner is just ending it
    if (stopped) {
      waiter.kind = TaskNode::kNow;  // goes on in the next frame, not inside a destroy call
      waiter.since = frame_;
      waiting_[Wait::kFrame].Add(waiter);
    } else {
      Resume(waiter);
    }
  }
}

void World::RunDue(TaskLink& list, uint32_t now) {
  TaskLink batch;
  batch.TakeAll(list);
  while (!batch.Empty()) {
    TaskNode& task = static_cast<TaskNode&>(*batch.after);
    task.Leave();
    bool due = task.since != now;
    if (task.kind == TaskNode::kScaled) due = due && time_ >= task.until;
    if (task.kind == TaskNode::kReal) due = due && realTime_ >= task.until;
    if (task.kind == TaskNode::kCondition && due) {
      task.running = true;  // the condition lies in the task, and may stop it
      try {
        due = task.ready(task.condition);
      } catch (...) {
        Error(task.owner->GetObject(), "task");
        task.stopped = true;
      }
      task.running = false;
      if (task.stopped) {
        End(task, true);
        continue;
      }
    }
    if (due)
      Resume(task);
    else
      list.Add(task);
  }
}

}  // namespace engine
