#pragma once
#include <optional>
#include <string>

#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The client's one copy of the player's server-side record. Answers replace it, so read through it at the moment of
/// use and keep no pointers into it.
class PlayerDataModel : public framework::ModelSingleton<PlayerDataModel> {
 public:
  records::PlayerData* Data() { return data_ ? &*data_ : nullptr; }  ///< none before the first login
  /// Every record that the server sends enters here, also the sub-records in answers and pushes. A stranger's server
  /// may send anything, so this corrects what ours never stores and the game couldn't stand. Without a known car in the
  /// new record, the player keeps the previous cars.
  void SetPlayerData(records::PlayerData data);
  /// Whether the player owns a car of this game's tables. Without one there is nothing to drive.
  static bool HasKnownCar(const records::PlayerData& data);

  std::string GetSelfUIDDisplay() const { return data_ ? GetUIDDisplay(data_->id()) : ""; }
  static std::string GetUIDDisplay(uint64_t userID);  ///< at least four digits

 private:
  std::optional<records::PlayerData> data_;
};

/// The player's record for reading; an empty one before the first login.
const records::PlayerData& CurrentPlayer();

}  // namespace gameplay
