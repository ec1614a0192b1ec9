#pragma once
#include "engine/physics/ContactListener.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_sim {

/// Strength of a beginning contact: 0.02 per m/s of approach speed along the normal.
float ImpactStrength(const Contact& contact);
constexpr float kMinImpactStrength = 0.01f;  ///< weaker contacts are touches, not hits

/// What a collision does to the car on its object, beyond the physics engine's own response: it counts hits, ejects the
/// driver, resolves penetration and damps spin, each as the car's settings ask.
class CollisionResponse : public Component, public ContactListener {
 public:
  FIELDS(CollisionResponse)
  FIELD(bool, showHitLog);

  int numHitObstacle = 0;
  int numHitVehicle = 0;

  void Start() override { car_ = GetObject().Get<QVC_Main>(); }
  void ContactBegin(const Contact& contact) override;
  void ContactStay(const Contact& contact) override;

 private:
  void HitCounter(const Contact& contact);
  void FixPenetration(const Contact& contact);
  void DampSpin(const Contact& contact);

  QVC_Main* car_ = nullptr;
};

}  // namespace vehicle_sim
