#pragma once
#include "engine/physics/Body.hpp"
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

class QVAI_Main;
struct QVAI_WaypointInstance;

/// What a driver does about the other cars before the sensors have to: picks a side to pass on, leaves room for who is
/// alongside, covers the inside before a bend, and follows where there is no way by. Beside a QVAI_Main, whose line it
/// moves and whose speed it limits; without it a driver has the sensors alone.
class Racecraft : public Component {
 public:
  FIELDS(Racecraft)

  // ---- room ----
  FIELD(float, sideRoom, 0.9f);     ///< m between two cars side by side
  FIELD(float, edgeRoom, 0.4f);     ///< m between the car and the road's edge
  FIELD(float, followRoom, 2);      ///< m to the car in front, and on top of it ...
  FIELD(float, followTime, 0.08f);  ///< ... the way of so many s

  // ---- duels ----
  FIELD(float, pullOutTime, 3);      ///< s before it would reach a car that is much slower
  FIELD(float, pullOutRoom, 4);      ///< m more than it must keep, within which it is on another's tail
  FIELD(float, patience, 2);         ///< s on a tail before it attacks; three times as long after a lost duel
  FIELD(float, stamina, 6);          ///< s after which it gives up an attack that hasn't brought it alongside
  FIELD(float, attackPace, 0.06f);   ///< share by which it is faster in an attack, as far as its skill leaves reserves
  FIELD(float, defendWithin, 12);    ///< m behind it, where another car is a threat; 0: it never defends
  FIELD(float, defendChance, 0.5f);  ///< for each bend

  // ---- holding a lane ----
  FIELD(float, laneSpeed, 2.5f);  ///< m/s at which it changes lanes
  FIELD(float, laneGrip, 0.75f);  ///< share of the tyres' grip that it uses in bends off the racing line
  FIELD(float, firmness, 0.25f);  ///< steering for each m that the car is going to be off its way ...
  FIELD(float, foresight, 0.6f);  ///< ... in so many s
  FIELD(float, noseShare, 0.4f);  ///< how far it goes by where the nose points rather than by where the car moves
  FIELD(float, calmFrom, 30);     ///< m/s above which its hand gets lighter, or the car would weave

  /// In each step of the driver, before it decides.
  void Plan();
  /// Where to steer instead of a point of the racing line.
  Vec3 Aim(int waypoint, const Vec3& onLine) const;
  /// To add to the steering, -1 to 1: who only steers at a far point cuts bends, and into the car beside.
  float Steering() const { return steering_; }
  float SpeedLimit_kph() const;
  float Pace(float skill) const;  ///< the share of the path's speeds that it drives at now

  void Start() override;
  void Physics() override;  ///< all cars find their places before any of them plans

 private:
  /// A car as the road sees it: m and m/s along it, and across it to the right.
  struct Place {
    Vec3 position, right;
    size_t waypoint = 0;  ///< the last one that it passed
    float along = 0, aside = 0;
    float speed = 0, drift = 0;
    float push = 0;  ///< m/s², below 0 while it brakes
    float halfLength = 0, halfWidth = 0;

    float AsideSoon() const;
    float SpeedSoon() const;
  };
  struct Rival {
    Ref<Racecraft> car;
    float side = 0;     ///< on which it is being attacked: -1 left, 1 right, 0 it isn't
    float pressed = 0;  ///< s that this driver has been on its tail
  };
  /// A rival that is near enough to matter.
  struct Meeting {
    Rival* rival;
    const Place* other;
    bool isAhead;
    float gap;      ///< m between the bumpers; below 0 side by side
    float closing;  ///< m/s
    float touch;    ///< m across the road at which the two would touch
  };
  /// Where the middle of a car may be, in m to the right of the road's middle.
  struct Lane {
    float left, right;
    float Nearest(float aside) const { return std::min(std::max(aside, left), right); }
  };
  struct Bend {
    float inside = 0;    ///< -1 left, 1 right; 0: there is none in sight
    float distance = 0;  ///< m
  };

  const QVAI_WaypointInstance& Road() const;
  float Wish() const;  ///< m/s that the driver would go at alone
  Lane WholeRoad(size_t waypoint) const;
  Bend NextBend() const;
  void FindMeetings();
  bool KeepTo(float side, const Meeting& meeting);
  void LeaveRoom(const Meeting& meeting);
  void Attack(const Meeting& meeting);
  float ChooseSide(const Meeting& meeting) const;
  void Follow(const Meeting& meeting);
  void Defend();
  void HoldLane();
  float LineAside(float along) const;

  QVAI_Main* driver_ = nullptr;
  Ref<Body> body_;
  Vec2 halfSize_{0.9f, 2.15f};  ///< m: width, length
  std::vector<Rival> rivals_;
  std::vector<Meeting> meetings_;  ///< of this step, the nearest first
  Place place_;
  bool isRacing_ = false;          ///< the driver is on the race track, and no player steers
  std::vector<float> laneSpeeds_;  ///< km/h at each point, for a car that keeps its distance from the road's edge
  Lane lane_{};                    ///< that the others leave it in this step
  Lane held_{};                    ///< follows that as fast as a car can
  float limit_ = 0;                ///< m/s
  float steering_ = 0;
  float effort_ = 0;         ///< 1 in an attack, else 0; smoothed
  float covered_ = 0;        ///< side that it defends
  bool hasDecided_ = false;  ///< whether to defend the next bend
};

}  // namespace vehicle_sim
