#pragma once
#include <string>
#include <vector>

#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

struct StoreGroupInfo {
  int GroupID = 0;
  std::string GroupTtile;
  std::vector<const records::StoreConfig*> StoreConfigList;  ///< never empty
};

/// Sorts the store table into groups, and picks the promoted offers of the day.
class StoreModel : public framework::ModelSingleton<StoreModel> {
 public:
  void OnConfigLoaded() override;
  void PickPromotions();  ///< by the device's local weekday

  std::vector<const records::StoreConfig*> PromotingConfigList;
  std::vector<StoreGroupInfo> StoreGroupInfoList;  ///< in order of first appearance

 private:
  void AddStoreConfigToGroup(const records::StoreConfig& row);
};

}  // namespace gameplay
