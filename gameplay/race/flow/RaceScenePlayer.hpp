#pragma once
#include <string>

#include "gameplay/race/flow/VehicleOdometerPart.hpp"
#include "records/Tables.pb.h"
#include "vehicle_sim/controller/QVC_Main.hpp"

namespace gameplay {

/// On each car of a race: who drives it and which model it is.
class RaceScenePlayer : public engine::Component {
 public:
  FIELDS(RaceScenePlayer)
  void Init(int index, const records::VehicleConfig& car, std::string nickName);
  void SetFloatingText(const std::string& text);  ///< above an opponent's car

  bool IsPlayer = false;
  int SpawnedIndex = 0;  ///< its grid slot
  std::string NickName;
  const records::VehicleConfig* vehicleConfig = nullptr;
  engine::Ref<vehicle_sim::QVC_Main> qvcMain;
  engine::Ref<vehicle_sim::QVAI_Main> qvaiMain;
  engine::Ref<VehicleOdometerPart> vehicleOdometerPart;
};

}  // namespace gameplay
