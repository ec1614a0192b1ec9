#pragma once
#include "engine/physics/ContactListener.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace vehicle_view {

/// Collision effects of the car on its object: impact sounds, sparks and scraping.
class VehicleContacts : public engine::Component, public engine::ContactListener {
 public:
  FIELDS(VehicleContacts)

  void Start() override;
  void Disable() override;
  void ContactBegin(const engine::Contact& contact) override;
  void ContactStay(const engine::Contact& contact) override;
  void ContactEnd(const engine::Contact& contact) override;

  // The game doesn't use this yet.
  void StopScratch(const engine::Contact& contact);  ///< if it is scraping along that object

 private:
  void CollisionSounds(float impact);
  void CollisionParticles(const engine::Contact& contact, float strength);
  void StartScratch(const engine::Contact& contact);

  vehicle_sim::QVC_Main* car_ = nullptr;
  engine::Ref<engine::Object> collisionTransform_;  ///< what it scrapes along
  std::array<std::unique_ptr<vehicle_sim::VehicleVoice>, 6> collisions_;
  std::unique_ptr<vehicle_sim::VehicleVoice> scratch_;
};

}  // namespace vehicle_view
