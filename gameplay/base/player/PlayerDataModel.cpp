#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

std::string PlayerDataModel::GetUIDDisplay(uint64_t userID) {
  constexpr size_t kMinDigits = 4;
  const std::string digits = std::to_string(userID);
  return std::string(kMinDigits - std::min(digits.size(), kMinDigits), '0') + digits;
}

const records::PlayerData& CurrentPlayer() {
  const records::PlayerData* player = PlayerDataModel::Instance().Data();
  return player ? *player : records::PlayerData::default_instance();
}

}  // namespace gameplay
