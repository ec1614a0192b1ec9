#pragma once
#include <span>
#include <string_view>

#include "engine/core/Random.hpp"
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/paths/TrackPosition.hpp"

namespace vehicle_sim {

class QVC_Main;
class TrackRecovery;

/// A bot that stands in for a human at the keyboard: digital keys, a limited tapping rate, and a choice of good and bad
/// driving styles. Scripted flows drive with it, and it is the yardstick for opponents, cars and medals.
/// It steers by pure pursuit along the racing line and follows a speed profile.
class PlayerBot {
 public:
  enum class Control { full, noBrake, throttleOnly, random };
  struct Style {
    const char* name;
    Control control;
    float gripFraction = 1;     ///< of the car's grip used in corners
    float brakingFraction = 1;  ///< of the car's braking that it counts on
    float brakingDelay = 0;     ///< s by which it brakes late
    float inconsistency = 0;    ///< largest error in judging corner speeds, as a fraction
    float mistakeChance = 0;    ///< probability that a corner is taken far too fast
    float startDelay = 0;       ///< s by which it reacts late to the lights
  };
  static std::span<const Style> Styles();
  static const Style* FindStyle(std::string_view name);  ///< null when there is none

  struct Keys {
    bool up = false;
    bool down = false;
    bool left = false;
    bool right = false;
    bool handbrake = false;
    bool boost = false;
    bool reset = false;  ///< set for one update only
  };

  /// `driver` is the AI driver of the player's car, which must be on a track.
  PlayerBot(QVAI_Main& driver, const Style& style, uint64_t seed);

  /// Call before each frame; returns the keys that are held.
  const Keys& Update();

 private:
  /// What the random style is up to.
  enum class Antic { race, mashKeys, wrongWay, ram, hitWall, park, count };

  void Race();
  void Misbehave();
  bool BackOutWhenStuck();
  /// Narrows the lateral range and limits the speed for the cars nearby.
  void AvoidTraffic();
  float SteerTowards(const Vec3& target);  ///< returns the steering needed, as a fraction of full lock
  /// The pure pursuit target; `direction` is -1 when driving the wrong way.
  Vec3 LookAheadPoint(float direction) const;
  Vec3 NearestRival() const;
  float LineOffset(float distance) const;  ///< of the racing line, m to the right
  float ProfileSpeed(float distance) const;
  size_t WaypointAt(float distance) const;

  QVAI_Main& driver_;
  QVC_Main& car_;
  const QVAI_WaypointInstance& track_;
  const Style style_;
  engine::Random random_;
  std::vector<float> speedProfile_;  ///< km/h at each waypoint
  std::vector<Ref<TrackRecovery>> rivals_;

  Keys keys_;
  double now_ = 0;
  double startTime_ = -1;
  double nextTap_ = 0;
  TrackPosition position_;
  float speed_ = 0;      ///< m/s
  float minOffset_ = 0;  ///< m to the right of the centre line that the traffic allows
  float maxOffset_ = 0;
  float trafficSpeed_ = 0;  ///< m/s that the traffic allows
  float judgement_ = 1;     ///< multiplies the profile
  double nextJudgement_ = 0;
  double lastMoving_ = 0;
  double reverseUntil_ = 0;
  Antic antic_ = Antic::race;
  double anticEnd_ = 0;
  float anticSide_ = 1;
};

}  // namespace vehicle_sim
