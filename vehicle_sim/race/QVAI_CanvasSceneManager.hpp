#pragma once
#include "vehicle_sim/common/VehicleSim.hpp"

namespace vehicle_sim {

/// One row of the standings.
struct RankingLine {
  std::string pilotName;
  std::string pilotFlag;
  std::string teamLogo;
  std::string teamName;
  int pt = 0;         ///< the driver's score
  int posNumber = 0;  ///< 1-based
  std::string carNumber;
  std::string gap;
  std::string bestLap;
  int lapNumber = 0;
  Color color;
};

/// Race control's view of the race HUD: warning panels and the standings. The actual UI derives from it. Optional.
class QVAI_CanvasSceneManager : public Component {
 public:
  FIELDS(QVAI_CanvasSceneManager)
  FIELD(bool, rankingActive, false);
  FIELD(Ref<Object>, ranking);  ///< the standings panel
  FIELD(Ref<Object>, wrongWayPanel);
  FIELD(Ref<Object>, pitstopWarningPanel);
  FIELD(Ref<Object>, warningMessagePanel);
  FIELD(Ref<Object>, warningMessageText);

  virtual void OpenRanking(size_t /*cars*/) {}  ///< called when the panel becomes visible
  virtual void ShowRanking(const std::vector<RankingLine>& /*lines*/) {}
};

/// Race control's view of the minimap.
class QVAI_CircuitCamera : public Component {
 public:
  FIELDS(QVAI_CircuitCamera)
  int camVehicle = 0;                                 ///< grid slot of the followed car
  virtual void InitPath(Component& /*waypoints*/) {}  ///< draws the track outline
};

}  // namespace vehicle_sim
