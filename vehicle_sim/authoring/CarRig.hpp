#pragma once
#include <optional>

#include "vehicle_sim/controller/QVC_Main.hpp"

/// Authoring tools that rig and measure a car. The game doesn't use them yet.
namespace vehicle_sim::CarRig {

// ---- before Wake ----

Object& CreateWheelCollidersContainer(QVC_Main& car);
/// Creates or moves the wheel collider for a wheel mesh; a new one gets its roles from its position. Null if there is
/// no such mesh.
QVC_Wheel* GenerateWheelCollider(QVC_Main& car, size_t index, Object& container);
/// Default springs and tyres for this wheel's axle.
void InitWheelCollider(QVC_Main& car, const Object& wheelMesh);
void SetFront_xAxisAngle(QVC_Main& car);               ///< takes the fork rake from the handlebar
bool CheckGenerateWheelCollider(const QVC_Main& car);  ///< whether a hull was made for the chassis

// ---- for a rigged car; positions are in world space ----

Vec3 GetVehicleCOMDefaultPosition(const QVC_Main& car);
void SetVehicleCOMDefaultPosition(QVC_Main& car);
bool IsVehicleCOMDefaultPosition(const QVC_Main& car);
Vec3 GetGroundFloor(const QVC_Main& car);       ///< in the middle between the wheels
Vec3 GetLocalGroundFloor(const QVC_Main& car);  ///< the same in the car's frame
void SetExhaustDefaultPosition(const QVC_Main& car, Object& exhaust);
void SetPivotPosition(const QVC_Main& car, size_t wheel);  ///< of its steering axis, from the wheel's settings
void RestorePosition(QVC_Main& car);                       ///< to where it started

// ---- cameras on the car ----

struct CameraTransforms {
  Object* cameras = nullptr;
  Object* firstPerson = nullptr;
  Object* externalFixed = nullptr;
};
/// Finds or creates the camera containers; all null without "Chassis/pivot".
CameraTransforms GetCameraTransforms(QVC_Main& car);
void FirstPersonCameraDelete(QVC_Main& car, size_t index);
void ExternalFixedCameraDelete(QVC_Main& car, size_t index);
bool ExistSceneCamera(QVC_Main& car);  ///< looks the race camera up and stores it

// ---- lines ----

struct Line {
  Vec3 middle;
  Vec3 direction;
};
struct ClosestPoint {
  Vec3 position;  ///< on the second line
  float distance = 0;
};
/// Samples two segments of `length` around their midpoints and returns the first pair of samples closer than
/// `stepSize`. Used to find a caliper's axis.
std::optional<ClosestPoint> GetMinDistance(const Line& first, const Line& second, int iterations, float stepSize,
                                           float length);

}  // namespace vehicle_sim::CarRig
