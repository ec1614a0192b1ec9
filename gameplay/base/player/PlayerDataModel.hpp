#pragma once
#include <optional>
#include <string>

#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The client's one copy of the player's server-side record. Answers overwrite its sub-records, so read through it at
/// the moment of use and keep no pointers into it.
class PlayerDataModel : public framework::ModelSingleton<PlayerDataModel> {
 public:
  records::PlayerData* Data() { return data_ ? &*data_ : nullptr; }  ///< none before the first login
  void SetPlayerData(const records::PlayerData& data) { data_ = data; }

  std::string GetSelfUIDDisplay() const { return data_ ? GetUIDDisplay(data_->id()) : ""; }
  static std::string GetUIDDisplay(uint64_t userID);  ///< at least four digits

 private:
  std::optional<records::PlayerData> data_;
};

/// The player's record for reading; an empty one before the first login.
const records::PlayerData& CurrentPlayer();

}  // namespace gameplay
