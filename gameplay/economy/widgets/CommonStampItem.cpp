/*
 * Fills a grid with copies of one stamp and shows icons on them. Init gathers the template's image
 * and those of the copies in one list. The refresh methods walk that list, so before Init they
 * change nothing.
 */
#include "gameplay/economy/widgets/CommonStampItem.hpp"

#include "framework/utils/TransformUtils.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"

namespace gameplay {

void CommonStampItem::Init(engine::Object& parentObject, int childIconCount, float iconRootHeight, float cellScale) {
  // The template's image is added below even when childIconCount is 0, so a filled list marks a
  // finished Init.
  if (!allChildImages_.empty()) return;
  framework::TransformUtils::SetParent(*gameObject, &parentObject);
  framework::RectLayoutUtils::StretchToEdge(*rectTransform());
  gameObject->name = "CommonStampItem";
  grid->ownSize.y = iconRootHeight;
  grid->cellSize = grid->cellSize * cellScale;
  allChildImages_.emplace_back(*stampIcon);
  for (int i = 0; i < childIconCount; ++i) {
    engine::Object& copy = grid->GetObject().AddCopy(*stamp, stamp->name);
    copy.SetLocalScale(engine::Vec3::kOne * cellScale);
    allChildImages_.emplace_back(*copy.Find("Icon_Image")->Get<engine::Image>());
  }
}

void CommonStampItem::RefreshStampIcon(const RewardDic& rewardDic) {
  // The modulo below needs at least one item. With 3 items, five images show items 0, 1, 2, 0, 1.
  if (rewardDic.empty()) return;
  int index = 0;
  for (const engine::Ref<engine::Image>& image : allChildImages_)
    CommonRewardItemManager::Instance().SetPlainItemiconSprite(rewardDic[index++ % rewardDic.size()].key(), *image);
}

void CommonStampItem::RefreshIconImage(const engine::Asset<engine::Sprite>& sprite) {
  for (const engine::Ref<engine::Image>& image : allChildImages_) image->picture = sprite;
}

}  // namespace gameplay
