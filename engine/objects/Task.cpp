/*
 * Runs coroutine tasks for components by moving their nodes between intrusive lists. Run starts a
 * task at once, a Wait parks it in one of the world's lists, and ResumeDueTasks continues it when
 * it is due. Started tasks end in EndTask, which frees the handle slot, destroys the coroutine and
 * wakes the tasks that awaited it. The running flag keeps a frame from being destroyed while its
 * own code executes, so stopping such a task only marks it.
 */
#include "engine/objects/Task.hpp"

#include "engine/objects/World.hpp"

namespace engine {

void TaskLink::Unlink() {
  previous->next = next;
  next->previous = previous;
  previous = next = this;
}

void TaskLink::Add(TaskLink& link) {
  link.Unlink();
  link.previous = previous;
  link.next = this;
  previous->next = &link;
  previous = &link;
}

void TaskLink::TakeAll(TaskLink& other) {
  while (!other.Empty()) Add(*other.next);
}

void Task::promise_type::unhandled_exception() {
  // The coroutine then reaches its final suspend, so Resume sees it done and, unless it was
  // stopped, wakes its waiters as after a normal return.
  world->Error(owner->GetObject(), "task");
}

bool Task::await_suspend(std::coroutine_handle<promise_type> waiting) {
  TaskNode& parent = waiting.promise();
  Running child = parent.owner->Run(std::move(*this));
  if (child) child->waiters.Add(parent);
  return child || parent.stopped;  // otherwise the child finished synchronously and the parent continues
}

void Wait::await_suspend(std::coroutine_handle<Task::promise_type> waiting) const {
  TaskNode& task = waiting.promise();
  World& world = *task.world;
  task.kind = kind;
  task.startTick = list == kPhysics ? world.step_ : world.frame_;
  task.wakeTime = (kind == TaskNode::kReal ? world.realTime_ : world.time_) + seconds;
  world.waiting_[list].Add(task);
}

Running Component::Run(Task task) {
  World* world = object_->world_;
  if (!world || !object_->on_ || !slot_) return {};
  TaskNode& node = *task.Release();
  node.owner = this;
  node.world = world;
  // The slot and the owner's list are set before the first resume, because the task may end or be
  // stopped within it. The node must not be touched after that resume.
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
  if (!task->running) object_->world_->EndTask(*task, true);
}

void Component::StopTasks() {
  // Mark all first, so that ending one task doesn't resume another.
  for (TaskNode* task = tasks_; task; task = task->nextOfOwner) task->stopped = true;
  while (tasks_) {
    TaskNode& task = *tasks_;
    tasks_ = task.nextOfOwner;
    if (tasks_) tasks_->previousOfOwner = nullptr;
    task.nextOfOwner = nullptr;
    if (!task.running) object_->world_->EndTask(task, true);  // a running task ends at its next co_await
  }
}

void World::Resume(TaskNode& task) {
  task.running = true;
  task.coroutine.resume();
  task.running = false;
  if (task.coroutine.done() || task.stopped) EndTask(task, task.stopped);
}

void World::EndTask(TaskNode& task, bool stopped) {
  task.Unlink();
  FreeSlot(task.slot);
  if (task.previousOfOwner)
    task.previousOfOwner->nextOfOwner = task.nextOfOwner;
  else if (task.owner->tasks_ == &task)
    task.owner->tasks_ = task.nextOfOwner;
  if (task.nextOfOwner) task.nextOfOwner->previousOfOwner = task.previousOfOwner;

  // The list head lives in the coroutine frame, so the waiters move out before destroy. The loop
  // rereads the head because a resumed waiter may end others.
  TaskLink waiters;
  waiters.TakeAll(task.waiters);
  task.coroutine.destroy();
  while (!waiters.Empty()) {
    TaskNode& waiter = static_cast<TaskNode&>(*waiters.next);
    waiter.Unlink();
    if (waiter.stopped) continue;  // its owner is cancelling it
    if (stopped) {
      waiter.kind = TaskNode::kNow;  // resume next frame, not inside a Destroy call
      waiter.startTick = frame_;
      waiting_[Wait::kFrame].Add(waiter);
    } else {
      Resume(waiter);
    }
  }
}

void World::ResumeDueTasks(TaskLink& list, uint32_t now) {
  // Tasks that wait again during this pass land in the list, not in the batch, so the loop ends.
  TaskLink batch;
  batch.TakeAll(list);
  while (!batch.Empty()) {
    TaskNode& task = static_cast<TaskNode&>(*batch.next);
    task.Unlink();
    // A wait begun in frame 7 isn't due while now is 7, even with zero seconds or a true
    // condition.
    bool due = task.startTick != now;
    if (task.kind == TaskNode::kScaled) due = due && time_ >= task.wakeTime;
    if (task.kind == TaskNode::kReal) due = due && realTime_ >= task.wakeTime;
    if (task.kind == TaskNode::kCondition && due) {
      task.running = true;  // the predicate lives in the coroutine frame and may stop the task
      try {
        due = task.ready(task.condition);
      } catch (...) {
        Error(task.owner->GetObject(), "task");
        task.stopped = true;
      }
      task.running = false;
      if (task.stopped) {
        EndTask(task, true);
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
