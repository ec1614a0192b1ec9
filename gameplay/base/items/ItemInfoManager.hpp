#pragma once
#include "framework/Singleton.hpp"

namespace gameplay {

/// Opens the tooltip that lists what a random box may hold.
class ItemInfoManager : public framework::ManagerSingleton<ItemInfoManager> {
 public:
  /// Does nothing for other items. Sends ItemInfoPanel_Open with a `const records::ItemConfig*` and the target as an
  /// `engine::Object*`.
  void ShowItemInfo(int itemID, engine::Object* target);
};

}  // namespace gameplay
