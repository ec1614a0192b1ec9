#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

class QVAI_Main;
struct QVAI_WaypointInstance;

/// Tactical layer above the AI driver: overtaking, leaving room side by side, defending the inside, and car following.
/// It works in track coordinates (a Frenet frame: distance along the centre line and lateral offset), narrows a
/// corridor of allowed lateral offsets, shifts the driver's racing line into it and limits the speed. It is an optional
/// component beside QVAI_Main; without it only the ray sensors avoid other cars.
///
/// Racecraft.cpp finds the cars that matter and decides in which order; the files named below deal with them.
class Racecraft : public Component {
 public:
  FIELDS(Racecraft)

  // ---- clearances ----
  FIELD(float, sideClearance, 0.9f);  ///< m between two cars side by side
  FIELD(float, edgeClearance, 0.4f);  ///< m between the car and the road's edge
  FIELD(float, followDistance, 2);    ///< following distance at standstill, m
  FIELD(float, followTime, 0.08f);    ///< time headway added to it, s

  FIELD(float, vergeWidth, 2.5f);  ///< m beside the road that may be used to get round an obstruction
  FIELD(float, vergeSpeed, 9);     ///< m/s while it does so
  FIELD(float, reverseSpeed, 2);   ///< m/s, with other cars near

  // ---- overtaking and defending ----
  FIELD(float, pullOutTime, 3);        ///< pulls out this many s before reaching a much slower car
  FIELD(float, tailDistance, 4);       ///< m beyond the following distance that count as being on a car's tail
  FIELD(float, patience, 2);           ///< s on a car's tail before attacking; three times that after a failed attempt
  FIELD(float, attackTimeout, 6);      ///< s after which an attack that gains no ground is abandoned
  FIELD(float, attackStraight, 1.5f);  ///< s of straight road ahead without which it doesn't pull out
  FIELD(float, attackPace, 0.06f);     ///< extra pace while attacking, as a fraction; capped by the grip limit
  FIELD(float, defendWithin, 12);      ///< a car this many m behind is a threat; 0 never defends
  FIELD(float, defendChance, 0.5f);    ///< probability per corner

  // ---- lane keeping ----
  FIELD(float, laneChangeSpeed, 2.5f);       ///< lateral speed of a lane change, m/s
  FIELD(float, offLineGripFraction, 0.75f);  ///< fraction of the tyres' grip used when cornering off the racing line
  FIELD(float, laneGain, 0.2f);              ///< steering per m of predicted lateral error
  FIELD(float, predictionTime, 0.5f);        ///< how far ahead that error is predicted, s
  FIELD(float, headingWeight, 0.4f);         ///< weight of the heading, against the velocity, in that prediction
  FIELD(float, gainFalloffSpeed, 30);        ///< m/s above which the gain falls, to prevent weaving

  /// Called in each physics step before the driver computes its inputs.
  void Plan();
  /// Shortens the driver's look-ahead, in waypoints, while it steers round an obstruction.
  int LookAhead(int waypoints) const;
  /// The point of the racing line, shifted into the corridor.
  Vec3 Aim(int waypoint, const Vec3& onLine) const;
  /// Lane-keeping correction, -1 to 1. Steering at a far look-ahead point alone cuts corners, and into the car
  /// alongside.
  float Steering() const { return steering_; }
  float SpeedLimit_kph() const;
  /// Whether it is steering round an obstruction, which overrides holding the line off the grid.
  bool IsAvoiding() const { return isAvoiding_; }
  bool IsInQueue() const { return isInQueue_; }  ///< behind another driver who is held up
  bool IsOnVerge() const { return verge_ > 0; }  ///< on purpose
  float Pace(float skill) const;                 ///< the multiplier on the path's speeds, raised during an attack

  void Start() override;
  void Physics() override;  ///< updates the track position; runs for all cars before any of them plans

 private:
  /// A car's state in track coordinates. Lateral values are positive to the right.
  struct TrackState {
    Vec3 position;
    Vec3 right;
    size_t waypoint = 0;      ///< the last one passed
    float distanceAlong = 0;  ///< m along the centre line
    float lateralOffset = 0;  ///< m from the centre line
    float speed = 0;          ///< m/s along the track
    float lateralSpeed = 0;   ///< m/s
    float acceleration = 0;   ///< m/s², negative while braking
    float halfLength = 0;
    float halfWidth = 0;

    float PredictedOffset() const;
    float PredictedSpeed() const;
  };
  struct Rival {
    Ref<Racecraft> car;
    float side = 0;           ///< side on which it is being attacked: -1 left, 1 right, 0 not at all
    float tailTime = 0;       ///< s spent on its tail
    bool isBlocking = false;  ///< it stands where there is no way round in this step
    bool needsVerge = false;  ///< it stands where it leaves no gap on the road
  };
  /// A rival that is close enough to matter in this step.
  struct Encounter {
    Rival* rival;
    const TrackState* other;
    bool isAhead;
    float gap;            ///< m between the bumpers; negative when side by side
    float closing;        ///< m/s, at the same place: every gap shrinks under braking, which is no closing in
    float contactOffset;  ///< lateral distance between the centres at which the cars touch, m
  };
  /// The allowed range of lateral offsets for the car's centre, m.
  struct Corridor {
    float left;
    float right;
    float Clamp(float lateralOffset) const { return std::min(std::max(lateralOffset, left), right); }
  };
  /// Who is dealt with first.
  enum class Priority { alongside, obstruction, traffic };
  struct Corner {
    float inside = 0;    ///< -1 left, 1 right, 0 when no corner is in range
    float distance = 0;  ///< m
  };

  // ---- Racecraft.cpp ----
  const QVAI_WaypointInstance& Road() const;
  Corridor RoadCorridor(size_t waypoint) const;
  Corner NextCorner() const;
  void FindEncounters();
  Priority PriorityOf(const Encounter& encounter) const;
  bool IsSideBySide(const Encounter& encounter, bool hasPulledOut) const;

  // ---- Overtaking.cpp ----
  bool KeepTo(float side, const Encounter& encounter);
  void LeaveRoom(const Encounter& encounter);
  void Attack(const Encounter& encounter);
  bool IsSlow(const Encounter& encounter) const;
  float ChooseSide(const Encounter& encounter) const;
  bool HasStraightAhead() const;
  bool IsTooLateToPass(const Encounter& encounter) const;
  void Defend();

  // ---- Obstructions.cpp ----
  bool Obstructs(const Encounter& encounter) const;
  void NoteObstruction(const Encounter& encounter);
  void PassOnVerge(const Encounter& encounter);
  void CancelUnwantedReverse();
  bool HasRoomBehind() const;

  // ---- CarFollowing.cpp ----
  float DesiredSpeed() const;  ///< m/s without traffic
  /// The speed that this car will have where the other one is now, after braking for what lies between, m/s.
  float SpeedOnReaching(const TrackState& other) const;
  /// The speed down to which a car ahead may brake within the next seconds, m/s.
  float LowestExpectedSpeed(const TrackState& other) const;
  void Follow(const Encounter& encounter);
  void AvoidRunningInto(const Encounter& encounter);
  /// How much faster than the car ahead this one may go with `room` m to spare, m/s.
  float SpeedMargin(const TrackState& other, float room, bool isStopped) const;

  // ---- LaneKeeping.cpp ----
  void KeepLane();
  void LiftWhenRunningWide(float lineError);  ///< m by which the line lies to the right of the predicted position
  void SlowDownOffLine(float speed);
  float RacingLineOffset(float distanceAlong) const;

  static constexpr float kReactionTime = 0.4f;  ///< s until a decision affects the car's motion
  static constexpr float kUnlimited = 1000;     ///< m or m/s

  QVAI_Main* driver_ = nullptr;
  Ref<Body> body_;
  Vec2 halfSize_{0.9f, 2.15f};  ///< half width and half length, m
  std::vector<Rival> rivals_;
  std::vector<Encounter> encounters_;  ///< of this step, the most important and nearest first
  TrackState state_;
  bool isRacing_ = false;                ///< on the race track and fully AI-controlled
  std::vector<float> centreLineSpeeds_;  ///< km/h at each waypoint for a car that follows the centre line
  std::vector<float> racingLineSpeeds_;  ///< the same on the racing line
  Corridor corridor_{};                  ///< what the other cars leave free in this step
  Corridor smoothedCorridor_{};          ///< follows corridor_ at the lane change speed
  float speedLimit_ = 0;                 ///< m/s
  float steering_ = 0;
  float verge_ = 0;  ///< m by which the road counts as wider in this step
  bool isObstructionAhead_ = false;
  bool isAvoiding_ = false;
  bool isHeldUp_ = false;  ///< by an obstruction in its lane, directly or at the end of a queue
  bool isInQueue_ = false;
  bool stoppedForTraffic_ = false;  ///< when it last drove forwards
  float attackEffort_ = 0;          ///< smoothed: 1 during an attack, otherwise 0
  float defendedSide_ = 0;          ///< -1 left, 1 right, 0 none
  bool defenceDecided_ = false;     ///< the choice whether to defend the next corner has been made
};

}  // namespace vehicle_sim
