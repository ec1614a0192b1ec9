#pragma once
#include <functional>

#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The statistics of a player's record: medals, mileage, cars and play time.
class PlayerInfoModel : public framework::ModelSingleton<PlayerInfoModel> {
 public:
  using PlayerData = records::PlayerData;
  void AddListener() override;

  static float GetMileage(const PlayerData& player);               ///< km
  static std::string GetMileageDisplay(const PlayerData& player);  ///< "12.0km", or in miles if the player chose them
  static int GetMedalCount(const PlayerData& player, int medal);   ///< events whose best run won it; 1 is gold
  static int GetGoldMedalCount(const PlayerData& player) { return GetMedalCount(player, 1); }
  static int GetSilverMedalCount(const PlayerData& player) { return GetMedalCount(player, 2); }
  static int GetBronzeMedalCount(const PlayerData& player) { return GetMedalCount(player, 3); }
  static int GetOwnedVehicleCount(const PlayerData& player);
  int64_t GetTotalGamePlayTime() const;  ///< s, of the own player, up to now

  /// The protocol has no request for another player's record, so only the own ID succeeds.
  static void GetPlayerDataByUID(uint64_t userID, const std::function<void(const PlayerData&)>& onSuccess,
                                 const framework::Callback& onFailure);

  int64_t EnterGameTimestamp = 0;

 private:
  void OnEnterGame();
};

}  // namespace gameplay
