#pragma once
#include <array>

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// The four sectors of a tyre that can have contact. Most wheel state exists once per sector.
enum ContactKind { kBottom, kTop, kFront, kRear, kContactKinds };
constexpr ContactKind kAllKinds[] = {kBottom, kTop, kFront, kRear};
template <class T>
using PerKind = std::array<T, kContactKinds>;

/// The contact of one sector.
struct WheelContactPoint {
  Ref<Collider> collider;
  Vec3 point;  ///< in the middle plane of the wheel
  Vec3 normal;
  Vec3 force;              ///< N, of the suspension
  float forwardSlip = 0;   ///< m/s; positive for wheelspin
  float sidewaysSlip = 0;  ///< m/s; to the right
};

/// All contacts of a wheel. The inherited members are the bottom sector's.
struct GenericWheelHit : WheelContactPoint {
  std::array<WheelContactPoint, kContactKinds - 1> others;  ///< top, front and rear
  Vec3 forwardDir;
  Vec3 sidewaysDir;

  WheelContactPoint& At(ContactKind kind) { return kind == kBottom ? *this : others[kind - 1]; }
  const WheelContactPoint& At(ContactKind kind) const { return kind == kBottom ? *this : others[kind - 1]; }
};

/// One ray of a wheel, and its hit results.
struct Q3DW_ColliderParameters {
  struct Contact {
    bool isGrounded = false;
    float penetration = 0;  ///< m; below 0 at the top and in front
    Ref<Collider> collider;
    Vec3 point;
    Vec3 normal;
    Vec3 forwardDir;                  ///< along the ground, in the wheel's rolling direction
    Vec3 sidewaysDir;                 ///< along the ground, at a right angle to that
    float forwardSlip = 0;            ///< m/s
    float evaluatedForwardSlip = 0;   ///< N
    float evaluatedSidewaysSlip = 0;  ///< N
    Vec3 totalSlipForce;              ///< N, smoothed
    Vec3 shift;                       ///< m; wheel displacement caused by the tyre force
  };

  float lateral = 0;   ///< m from the middle of the tread
  float radius = 0;    ///< m of the tyre there
  float alpha = 0;     ///< radians around the axle; 0 points down, a quarter turn to the rear
  Vec3 towardsHub;     ///< the ray goes the other way
  PerKind<bool> is{};  ///< the sectors that it belongs to
  bool isActive = false;

  float sidewaysSlip = 0;         ///< m/s
  float shiftVertical = 0;        ///< m
  float shiftForward = 0;         ///< m
  float shiftVerticalPrev = 0;    ///< m, at the last hit
  float shiftForwardPrev = 0;     ///< m, at the last hit
  float verticalEndOfStroke = 0;  ///< N
  float forwardEndOfStroke = 0;   ///< N
  PerKind<Contact> contacts;

  // These spare the cache the contacts of the other sectors, which never change.
  bool Touches(ContactKind kind) const { return is[kind] && contacts[kind].isGrounded; }
  float Penetration(ContactKind kind) const { return is[kind] ? contacts[kind].penetration : 0; }
};

}  // namespace vehicle_sim
