#pragma once
#include "engine/render/Camera.hpp"
#include "vehicle_sim/controller/QVC_Main.hpp"
#include "vehicle_sim/paths/QVAI_TVCameraContainer.hpp"
#include "vehicle_sim/race/QVAI_SceneManager.hpp"

namespace gameplay {

/// The broadcast view: sits on a trackside post, pans and zooms after a car, and cuts to the next post when the car has
/// passed or is hidden. The current post and the zoom are kept in the group's QVAI_TVCamera.
class TVView {
 public:
  /// What one frame of the view works with.
  struct Shot {
    engine::Object& root;  ///< moved from post to post
    engine::Camera& camera;
    vehicle_sim::QVAI_TVCameraContainer& group;  ///< has at least one post
    engine::Object& car;
    engine::Vec3 aimPoint;  ///< the car's centre
    float speedFraction;    ///< the player's speed over half its top speed
    int transparentLayer;   ///< objects on it don't hide the car
  };

  void Enter(const Shot& shot);
  /// Returns whether it has cut to another post.
  bool Update(const Shot& shot);
  /// The race leader, with hysteresis so that a close fight does not make the view flicker; null without cars.
  engine::Object* GetFirstVehicle(const vehicle_sim::QVAI_SceneManager& race);

 private:
  void ResetTVCameraIndex(const Shot& shot);
  void ResetFieldOfViewTVCamera(const Shot& shot);
  void UpdateVisibility(const Shot& shot);
  bool GotoPostThatSeesCar(const Shot& shot);
  void GotoNextCamera(const Shot& shot);
  bool MoveToCurrentPost(const Shot& shot);
  void UpdateZoom(const Shot& shot);
  void Aim(const Shot& shot);

  int firstVehicle_ = 0;     ///< grid slot of the leader
  int oldFirstVehicle_ = 0;  ///< of the car that is followed as the leader
  int framesInLead_ = 0;

  bool isVisibleFromTVCamera_ = true;
  bool tvCameraChanged_ = false;  ///< the car has not been seen from this post yet
  bool changeTvCamera_ = false;   ///< the car has been hidden for too long
  double notVisibleStartTime_ = 0;
  double newCamTime_ = 0;
  int lastSkippedCamera_ = -1;
  float closestDistance_ = 0;  ///< m, of the car to the current post so far; 0: not measured yet
  float lastDistance_ = 0;     ///< m, in the previous frame
  engine::Vec3 targetPosition_;
  engine::Vec3 targetStep_;  ///< of the aim point in the last frame in which the car was seen
};

}  // namespace gameplay
