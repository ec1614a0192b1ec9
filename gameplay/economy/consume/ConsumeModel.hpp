#pragma once
#include <map>
#include <optional>

#include "gameplay/base/items/ItemModel.hpp"

namespace gameplay {

struct ConsumeCost {
  int itemID = 0;
  int64_t amount = 0;
  RewardDic rewards;    ///< what the player gets for it
  int limitPerDay = 0;  ///< 0: none
};

/// Looks up prices. Everything that can be bought is named by a module type and the ID of a row in that type's table.
class ConsumeModel : public framework::ModelSingleton<ConsumeModel> {
 public:
  using Type = records::ConsumeModuleType;
  void OnConfigLoaded() override;

  const records::ConsumeModuleConfig* GetConsumeModuleConfigByType(records::ConsumeModuleType type) const;
  /// None if there is no such row; never a cost of 0 in its place.
  std::optional<ConsumeCost> GetConsumeItemIDAndAmount(records::ConsumeModuleType type, int associatedConfigID) const;
  /// How much of a currency or bag item the player lacks. 0 for other items, on which the server decides.
  int64_t GetShortfall(int itemID, int64_t amount) const;

  /// The server enforces the daily limits. Asking here first saves the player from a video in vain.
  bool IsUsedUpToday(Type type, int associatedConfigID) const;

 private:
  std::map<records::ConsumeModuleType, const records::ConsumeModuleConfig*> typeConfigDic_;
};

}  // namespace gameplay
