#pragma once
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

namespace gameplay {

/// Factory for reward cells and groups. Invalid arguments are logged and give a null reference.
class CommonRewardItemManager : public framework::ManagerSingleton<CommonRewardItemManager> {
 public:
  framework::EntityRef<CommonRewardItem> CreateRewardItem(engine::Object* parent, int itemID, int64_t amount,
                                                          float scale = 1);
  framework::EntityRef<CommonRewardItemGroup> CreateRewardItemGroup(engine::Object* parent, const RewardDic& rewards,
                                                                    bool isHorizontal, float scale, float spacing);
  void SetPlainItemiconSprite(int itemID, engine::Image& image);  ///< sets its picture, at the native size
};

}  // namespace gameplay
