#pragma once
#include <array>

#include "engine/physics/Collider.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// The four sides on which a tyre can touch something. Most of a wheel's state exists once for each.
enum ContactKind { kBottom, kTop, kFront, kRear, kContactKinds };
constexpr ContactKind kAllKinds[] = {kBottom, kTop, kFront, kRear};
template <class T>
using PerKind = std::array<T, kContactKinds>;

/// What touches one side of a tyre.
struct WheelContactPoint {
  Ref<Collider> collider;
  Vec3 point;  ///< in the middle plane of the wheel
  Vec3 normal;
  Vec3 force;              ///< N, of the suspension
  float forwardSlip = 0;   ///< m/s; around the tyre. Above 0 it spins
  float sidewaysSlip = 0;  ///< m/s; to the right
};

/// Where a wheel stands. Its own members are those of the bottom.
struct GenericWheelHit : WheelContactPoint {
  std::array<WheelContactPoint, kContactKinds - 1> others;  ///< top, front and rear
  Vec3 forwardDir, sidewaysDir;

  WheelContactPoint& At(ContactKind kind) { return kind == kBottom ? *this : others[kind - 1]; }
  const WheelContactPoint& At(ContactKind kind) const { return kind == kBottom ? *this : others[kind - 1]; }
};

/// One ray of a wheel, and what it met.
struct Q3DW_ColliderParameters {
  struct Contact {
    bool isGrounded = false;
    float penetration = 0;  ///< m; below 0 at the top and in front
    Ref<Collider> collider;
    Vec3 point, normal;
    Vec3 forwardDir, sidewaysDir;                               ///< along the ground
    float forwardSlip = 0;                                      ///< m/s
    float evaluatedForwardSlip = 0, evaluatedSidewaysSlip = 0;  ///< N
    Vec3 totalSlipForce;                                        ///< N, smoothed
    Vec3 shift;                                                 ///< m that the tyre force moves the wheel
  };

  float lateral = 0;   ///< m from the middle of the tread
  float radius = 0;    ///< m of the tyre there
  float alpha = 0;     ///< radians around the axle; 0 points down, a quarter turn to the rear
  Vec3 towardsHub;     ///< the ray goes the other way
  PerKind<bool> is{};  ///< the sides that it belongs to
  bool isActive = false;

  PerKind<Contact> contacts;
  float sidewaysSlip = 0;                                 ///< m/s
  float shiftVertical = 0, shiftForward = 0;              ///< m
  float shiftVerticalPrev = 0, shiftForwardPrev = 0;      ///< at the last hit
  float verticalEndOfStroke = 0, forwardEndOfStroke = 0;  ///< N
};

}  // namespace vehicle_sim
