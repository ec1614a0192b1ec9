/*
 * Builds reward cells and groups under a given parent, and puts plain item icons into existing
 * images. Both creators check their arguments first, so a refused call logs an error and creates
 * no entity. A group gets its direction, scale and spacing before its rewards.
 */
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

#include "framework/utils/LogUtils.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace gameplay {

framework::EntityRef<CommonRewardItem> CommonRewardItemManager::CreateRewardItem(engine::Object* parent, int itemID,
                                                                                 int64_t amount, float scale) {
  // Only zero is refused, so a negative amount such as -1 still gets a cell.
  if (!parent || itemID == 0 || amount == 0) {
    framework::LogUtils::Error("invalid reward cell: item", itemID, "amount", amount);
    return nullptr;
  }
  const auto cell = framework::MakeEntity<CommonRewardItem>(parent);
  cell->Init(*parent, itemID, amount, scale);
  return cell;
}

framework::EntityRef<CommonRewardItemGroup> CommonRewardItemManager::CreateRewardItemGroup(engine::Object* parent,
                                                                                           const RewardDic& rewards,
                                                                                           bool isHorizontal,
                                                                                           float scale, float spacing) {
  // Only the parent is checked; an empty reward list still gives a group.
  if (!parent) {
    framework::LogUtils::Error("a reward group needs a parent");
    return nullptr;
  }
  const auto group = framework::MakeEntity<CommonRewardItemGroup>(parent);
  group->Init(*parent, isHorizontal, scale, spacing);
  group->ChangeItemInfo(rewards);
  return group;
}

void CommonRewardItemManager::SetPlainItemiconSprite(int itemID, engine::Image& image) {
  image.picture = CommonRewardManager::Instance().GetItemIconSprite(itemID, true);
  image.plate = false;  // an unknown item shows nothing
  // The native size comes from the picture, so this must follow the assignment.
  image.SetNativeSize();
}

}  // namespace gameplay
