#pragma once
#include <functional>

#include "engine/objects/Component.hpp"
#include "engine/physics/ContactListener.hpp"

namespace framework {

/// Tells whoever asks what touches its object.
class ColliderTrigger : public engine::Component, public engine::ContactListener {
 public:
  FIELDS(ColliderTrigger)
  std::function<void(engine::Collider&)> OnTriggerEnterCallback, OnTriggerStayCallback;
  std::function<void(engine::Collider*)> OnTriggerExitCallback;  ///< none when it has gone
  std::function<void(const engine::Contact&)> OnCollisionEnterCallback, OnCollisionStayCallback,
      OnCollisionExitCallback;

  void TriggerEnter(engine::Collider&, engine::Collider& other) override { Tell(OnTriggerEnterCallback, other); }
  void TriggerStay(engine::Collider&, engine::Collider& other) override { Tell(OnTriggerStayCallback, other); }
  void TriggerLeave(engine::Collider&, engine::Collider* other) override { Tell(OnTriggerExitCallback, other); }
  void ContactBegin(const engine::Contact& contact) override { Tell(OnCollisionEnterCallback, contact); }
  void ContactStay(const engine::Contact& contact) override { Tell(OnCollisionStayCallback, contact); }
  void ContactEnd(const engine::Contact& contact) override { Tell(OnCollisionExitCallback, contact); }

 private:
  template <class Callback, class What>
  static void Tell(const Callback& callback, What&& what) {
    if (callback) callback(what);
  }
};

}  // namespace framework
