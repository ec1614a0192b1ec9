#pragma once
#include <optional>

#include "vehicle_sim/controller/QVC_Main.hpp"

/// Tools that put a car together and measure it. A race calls none of them.
namespace vehicle_sim::CarRig {

// ---- for a car that hasn't woken yet ----

Object& CreateWheelCollidersContainer(QVC_Main& car);
/// Puts a wheel where the car's wheel model of this number is; a new one gets its roles from its place. None without
/// such a model.
QVC_Wheel* GenerateWheelCollider(QVC_Main& car, size_t index, Object& container);
/// Springs and tyres to begin with, for the axle of this wheel model.
void InitWheelCollider(QVC_Main& car, const Object& wheelMesh);
void SetFront_xAxisAngle(QVC_Main& car);               ///< the fork leans as the handlebar does
bool CheckGenerateWheelCollider(const QVC_Main& car);  ///< whether a hull was made for the chassis

// ---- for a car that stands on its wheels; places are in the world ----

Vec3 GetVehicleCOMDefaultPosition(const QVC_Main& car);
void SetVehicleCOMDefaultPosition(QVC_Main& car);
bool IsVehicleCOMDefaultPosition(const QVC_Main& car);
Vec3 GetGroundFloor(const QVC_Main& car);       ///< in the middle between the wheels
Vec3 GetLocalGroundFloor(const QVC_Main& car);  ///< the same in the car's frame
void SetExhaustDefaultPosition(const QVC_Main& car, Object& exhaust);

// ---- cameras on the car ----

struct CameraTransforms {
  Object *cameras = nullptr, *firstPerson = nullptr, *externalFixed = nullptr;
};
/// Their containers, made where they are missing; none without "Chassis/pivot".
CameraTransforms GetCameraTransforms(QVC_Main& car);
void FirstPersonCameraDelete(QVC_Main& car, size_t index);
void ExternalFixedCameraDelete(QVC_Main& car, size_t index);

// ---- lines ----

struct Line {
  Vec3 middle, direction;
};
struct Meeting {
  Vec3 position;  ///< on the second line
  float distance = 0;
};
/// Walks along two lines from half of `length` before their middles: the first two steps that lie less than a step
/// apart. It finds the axis of a caliper.
std::optional<Meeting> GetMinDistance(const Line& first, const Line& second, int iterations, float stepSize,
                                      float length);

}  // namespace vehicle_sim::CarRig
