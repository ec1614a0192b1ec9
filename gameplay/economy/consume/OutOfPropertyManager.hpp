#pragma once
#include "gameplay/economy/consume/OutOfPropertyModel.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// Opens the offer for an item that the player is short of, and holds what the offer screens show.
class OutOfPropertyManager : public framework::ManagerSingleton<OutOfPropertyManager> {
 public:
  /// The callback runs when the popup closes. Without an offer there is only a tip, and it runs at once.
  void ShowOutOfProperty(int itemID, int64_t requireAmount, framework::Callback finishCallback = {});

  records::ItemType CurrentItemType{};
  int64_t CurrentRequireItemCount = 0;
  const records::OutOfPropertyConfig* CurrentConfig = nullptr;
  OutOfPropertyModel::Pack CurrentConfigList;
};

}  // namespace gameplay
