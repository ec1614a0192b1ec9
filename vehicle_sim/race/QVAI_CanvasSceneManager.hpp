#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// One line of the list of places.
struct RankingLine {
  std::string pilotName, pilotFlag, teamLogo, teamName;
  int pt = 0;         ///< the driver's score
  int posNumber = 0;  ///< from 1
  std::string carNumber, gap, bestLap;
  int lapNumber = 0;
  Color color;
};

/// A race's own screen, as its control sees it: panels for the player and the list of places. The screen itself
/// derives from this; a scene may have none.
class QVAI_CanvasSceneManager : public Component {
 public:
  FIELDS(QVAI_CanvasSceneManager)
  FIELD(bool, rankingActive, false);
  FIELD(Ref<Object>, ranking);  ///< the panel with the list
  FIELD(Ref<Object>, wrongWayPanel);
  FIELD(Ref<Object>, pitstopWarningPanel);
  FIELD(Ref<Object>, warningMessagePanel);
  FIELD(Ref<Object>, warningMessageText);

  virtual void OpenRanking(size_t /*cars*/) {}  ///< the panel has just come on
  virtual void ShowRanking(const std::vector<RankingLine>& /*lines*/) {}
};

/// The small map of a race.
class QVAI_CircuitCamera : public Component {
 public:
  FIELDS(QVAI_CircuitCamera)
  int camVehicle = 0;                                 ///< slot of the car that it follows
  virtual void InitPath(Component& /*waypoints*/) {}  ///< draws a track, once
};

}  // namespace vehicle_sim
