#pragma once
#include "engine/physics/ContactListener.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

class QVC_Main;

/// Makes hitting a barrier cost speed, so that wall riding is slower than braking.
///
/// It is Coulomb friction applied at the centre of mass. Friction at the contact point, which the physics material
/// would give, turns the nose into the wall and pins the car there; this has no torque and stops acting at low speed,
/// so the car can always steer away. Friction alone would leave a wall as the quickest way to shed speed for a corner,
/// so a hit also makes the engine bog down for a time that grows with its force.
class BarrierDrag : public Component, public ContactListener {
 public:
  FIELDS(BarrierDrag)
  FIELD(float, friction,
        0.4f);  ///< speed lost along the barrier per unit of speed absorbed across it, in a light brush
  FIELD(float, frictionPerBogTime, 1);  ///< added to it in harder hits
  FIELD(float, maxRebound, 1.5f);       ///< m/s
  FIELD(float, scrapeDeceleration, 5);  ///< m/s² for as long as the car touches a barrier
  FIELD(float, minSpeed, 7);            ///< m/s; it never slows a car below this
  FIELD(float, tumbleDamping, 0.5f);    ///< fraction of the roll and pitch rate removed in each step of contact
  FIELD(float, bogTimePerSpeed, 0.1f);  ///< s without power per m/s absorbed across the barrier
  FIELD(float, maxBogTime, 2.5f);       ///< s

  void Start() override;
  void Physics() override;  ///< must run after the powertrain and before the wheels
  void ContactBegin(const Contact& contact) override { Apply(contact); }
  void ContactStay(const Contact& contact) override { Apply(contact); }

 private:
  void Apply(const Contact& contact);

  QVC_Main* car_ = nullptr;
  Vec3 velocityBefore_;  ///< at the start of this step
  float bogTime_ = 0;    ///< s left
  bool hasHit_ = false;  ///< in this step, which may report several contacts
};

}  // namespace vehicle_sim
