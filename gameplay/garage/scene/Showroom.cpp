#include "gameplay/garage/scene/Showroom.hpp"

#include "engine/input/Input.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Display.hpp"
#include "engine/render/DrawList.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "framework/Singleton.hpp"
#include "framework/cameras/CameraTouch.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/utils/CustomInputUtils.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

using engine::Quat;
using engine::Vec3;

vehicle_sim::QVC_Main* DisplayedCar::Spawn(const records::VehicleConfig& car) {
  const std::string path = framework::PrefabPathConst::OfVehicle(car.prefabname());
  const auto prefab = framework::GameWorld().Get<engine::Resources>().Load<engine::Template>(path);
  if (!prefab || !prefab->Root().Get<vehicle_sim::QVC_Main>()) {
    engine::LogError("can't show the car " + path);
    return nullptr;
  }
  engine::Object& object = framework::GameWorld().Copy(prefab->Root());
  object.name = car.prefabname();
  auto& controller = *object.Get<vehicle_sim::QVC_Main>();
  controller.engineRunning = false;
  controller.engineRPM = 0;
  controller.enableDefaultController = false;
  if (controller.qvc_driver) controller.qvc_driver->SetActive(false);
  object.Add<DisplayedCar>();
  object.Add<FloorReflection>();
  return &controller;
}

void DisplayedCar::Physics() {
  engine::Object& car = GetObject();
  engine::Body& body = *car.Get<engine::Body>();
  // Only heave and pitch stay free. Damping them lets the car settle without bouncing.
  constexpr float kDamping = 0.8f;  // of the velocity, left after each step
  body.velocity = {0, body.velocity.y * kDamping, 0};
  body.angularVelocity = {body.angularVelocity.x * kDamping, 0, 0};
  constexpr float kMaxDrift = 0.002f;  // m
  const Vec3 centred{0, car.Position().y, 0};
  if (Distance(car.Position(), centred) > kMaxDrift) car.SetPosition(centred);
}

engine::Mesh& FloorReflection::Mirrored(const engine::Asset<engine::Mesh>& mesh) {
  const auto [entry, isNew] = mirrored_.try_emplace(mesh);
  engine::Mesh& copy = entry->second;
  if (!isNew) return copy;
  copy.vertices = mesh->vertices;
  copy.indices = mesh->indices;
  copy.submeshes = mesh->submeshes;
  // The normals stay, so that the image is lit like the original.
  for (engine::Mesh::Vertex& vertex : copy.vertices) vertex.position.y = -vertex.position.y;
  for (size_t i = 0; i + 2 < copy.indices.size(); i += 3) std::swap(copy.indices[i + 1], copy.indices[i + 2]);
  copy.Changed();
  return copy;
}

void FloorReflection::Draw(engine::DrawList& list) {
  if (list.IsShadowPass()) return;
  for (const engine::MeshView* view : GetObject().FindAll<engine::MeshView>(engine::Search::Children)) {
    // What casts no shadow is glass, which would be blended over the floor.
    if (!view->IsOn() || !view->mesh || !view->castsShadow) continue;
    engine::Pose pose = view->GetObject().GetPose();
    pose.position.y = -pose.position.y;
    pose.rotation.x = -pose.rotation.x;
    pose.rotation.z = -pose.rotation.z;
    list.Add(*this, Mirrored(view->mesh), view->materials, pose);
  }
}

/// MSAA would slow a race down too much, but here the picture mostly stands still and is looked at closely.
void ShowroomCamera::Enable() {
  if (!engine::GpuContext::Current()->isSoftware) return;
  engine::DrawQuality quality = engine::kSoftwareQuality;
  quality.samples = engine::DrawQuality().samples;
  GetWorld().Get<engine::Renderer>().SetQuality(quality);
}

void ShowroomCamera::Disable() {
  if (engine::GpuContext::Current()->isSoftware)
    GetWorld().Get<engine::Renderer>().SetQuality(engine::kSoftwareQuality);
}

void ShowroomCamera::Start() {
  pivot_ = GetObject().Find<framework::CameraHorizontalPivot>(engine::Search::Parents);
  ApplyFraming(1);
}

void ShowroomCamera::Frame() {
  constexpr float kEaseRate = 6;  // 1/s
  const float weight = 1 - std::exp(-kEaseRate * GetWorld().RealDelta());
  ApplyFraming(weight);
  if (!pivot_) return;
  FollowPointer();
  Swing(weight);
}

void ShowroomCamera::FollowPointer() {
  const bool isHeld = GetWorld().Get<engine::Input>().IsHeld(engine::Key::MouseLeft);
  if (std::exchange(wasHeld_, isHeld) || !isHeld) return;
  if (framework::CustomInputUtils::IsPointerOverUI()) return pivot_->Lock();
  pivot_->UnLock();
  targetAzimuth_.reset();
}

void ShowroomCamera::Swing(float weight) {
  if (!targetAzimuth_) return;
  constexpr float kFacingTheNose = 180;  // degrees of the pivot's yaw
  const Quat target = Quat::Euler(0, kFacingTheNose + *targetAzimuth_, 0);
  pivot_->GetObject().SetRotation(Slerp(pivot_->GetObject().Rotation(), target, weight));
}

void ShowroomCamera::ApplyFraming(float weight) {
  struct Shot {
    float distance;  ///< m
    float yaw;       ///< degrees that the camera looks past the car, which moves the car sideways on the screen
    float pitch;     ///< degrees
  };
  constexpr Shot kShots[] = {{7.4f, 0, 8.2f}, {8.4f, 0, 9}, {9.7f, 5.4f, 7.8f}};  // by GarageView::Framing
  constexpr float kHeight = 1.55f;                                                // m

  FitToScreen();
  const Shot& shot = kShots[framing];
  engine::Object& camera = GetObject();
  // Scaled, so that a zoom leaves the car where it is on the screen.
  const float yaw = shot.yaw * std::tan(camera.Get<engine::Camera>()->fieldOfView / 2 * engine::kDegrees) / halfHeight_;
  camera.SetLocalPosition(engine::Lerp(camera.LocalPosition(), Vec3{0, kHeight, -shot.distance}, weight));
  camera.SetLocalRotation(Slerp(camera.LocalRotation(), Quat::Euler(shot.pitch, yaw, 0), weight));
}

/// Sets the field of view when the screen's shape changes. In between it belongs to the CameraPinchZoom.
void ShowroomCamera::FitToScreen() {
  constexpr float kFieldOfView = 26;       // degrees, vertical on a 16:9 screen
  constexpr float kMinAspect = 16.0f / 9;  // a narrower screen keeps the width of this one
  const engine::Display& display = GetWorld().Get<engine::Display>();
  const float aspect = static_cast<float>(display.Width()) / static_cast<float>(display.Height());
  const float fitting = std::tan(kFieldOfView / 2 * engine::kDegrees) * std::max(1.0f, kMinAspect / aspect);
  if (std::exchange(halfHeight_, fitting) == fitting) return;
  GetObject().Get<engine::Camera>()->fieldOfView = 2 * std::atan(fitting) / engine::kDegrees;
}

}  // namespace gameplay
