/*
 * Lets other code react to an object's physics events by assigning functions instead of deriving a
 * listener. Each ContactListener override hands its event to the matching callback through Invoke.
 * Trigger events drop their first collider and pass on just the other one, while collision events
 * pass the whole contact.
 */
#pragma once
#include <functional>

#include "engine/objects/Component.hpp"
#include "engine/physics/ContactListener.hpp"

namespace framework {

/// Exposes its object's trigger and collision events as callbacks.
class ColliderTrigger : public engine::Component, public engine::ContactListener {
 public:
  FIELDS(ColliderTrigger)
  std::function<void(engine::Collider&)> OnTriggerEnterCallback;
  std::function<void(engine::Collider&)> OnTriggerStayCallback;
  std::function<void(engine::Collider*)> OnTriggerExitCallback;  ///< null if the collider was destroyed
  std::function<void(const engine::Contact&)> OnCollisionEnterCallback;
  std::function<void(const engine::Contact&)> OnCollisionStayCallback;
  std::function<void(const engine::Contact&)> OnCollisionExitCallback;

  void TriggerEnter(engine::Collider&, engine::Collider& other) override { Invoke(OnTriggerEnterCallback, other); }
  void TriggerStay(engine::Collider&, engine::Collider& other) override { Invoke(OnTriggerStayCallback, other); }
  // Passes a pointer, unlike the other trigger events, so the callback must check it before use.
  void TriggerLeave(engine::Collider&, engine::Collider* other) override { Invoke(OnTriggerExitCallback, other); }
  void ContactBegin(const engine::Contact& contact) override { Invoke(OnCollisionEnterCallback, contact); }
  void ContactStay(const engine::Contact& contact) override { Invoke(OnCollisionStayCallback, contact); }
  void ContactEnd(const engine::Contact& contact) override { Invoke(OnCollisionExitCallback, contact); }

 private:
  template <class Callback, class Argument>
  static void Invoke(const Callback& callback, Argument&& argument) {
    // Unassigned callbacks are skipped, since calling an empty std::function throws
    // std::bad_function_call.
    if (callback) callback(argument);
  }
};

}  // namespace framework
