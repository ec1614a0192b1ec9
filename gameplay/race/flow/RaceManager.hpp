#pragma once
#include <string>
#include <vector>

#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"
#include "records/PBData.pb.h"
#include "vehicle_sim/ai/QVAI_Main.hpp"

namespace gameplay {

/// A race as the server and the result screens see it: the start request, the order of finishing, the finish request,
/// and the way from the finish banner through the settlement and the rewards back to the world.
class RaceManager : public framework::ManagerSingleton<RaceManager> {
 public:
  /// Asks the server for a run of RaceSceneModel's event with its car. Ignored while an earlier call is unanswered.
  void StartRace(framework::Callback onSuccess, framework::Callback onFailure = {});
  static void EnterEventTrack();  ///< the usual `onSuccess`
  void StartAndEnterRace();       ///< what the screens call: both of these, with a warning when it fails
  bool IsStarting() const { return isStarting_; }
  void OneQVAIFinishRace(vehicle_sim::QVAI_Main& driver);
  void ShowRaceRewardAndReturnToMainMenu();
  void ClearResults();

  uint64_t CurrentSequenceID = 0;
  records::RaceEventInfo CurrentFinishResult;  ///< the player's: rank, time, average and finish-line speed
  std::vector<records::RaceEventInfo> TempRaceResultInfoList;  ///< of the finished cars, in finishing order
  std::vector<std::string> TempRacePlayerNickName;             ///< of the same, then of the others by race position

 private:
  void PlayerSelfFinishRace(const records::RaceEventInfo& result);
  void OnFinishRaceSuccess();
  void OnFinishRaceFailed();
  void AfterBanner(framework::Callback step);
  void AppendUnfinishedCars();

  bool isStarting_ = false;
  bool isListComplete_ = false;
};

}  // namespace gameplay
