#pragma once
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/base/items/ItemModel.hpp"

namespace gameplay {

/// A faint background pattern of item icons that fills its parent and is clipped to it.
class CommonStampItem : public framework::EntityBase {
 public:
  /// Only the first call counts. The grid gets `childIconCount` icons besides the template's own.
  void Init(engine::Object& parentObject, int childIconCount, float iconRootHeight, float cellScale);
  void RefreshStampIcon(const RewardDic& rewardDic);  ///< repeats the items in turn

  // The game doesn't use this yet.
  void RefreshIconImage(const engine::Asset<engine::Sprite>& sprite);

 private:
  std::vector<engine::Ref<engine::Image>> allChildImages_;
  Bound<engine::Element> grid{this, "IconRoot_GridLayoutGroup_CanvasGroup"};
  Bound<engine::Object> stamp{this, "IconRoot_GridLayoutGroup_CanvasGroup/Stamp_Transform"};
  Bound<engine::Image> stampIcon{this, "IconRoot_GridLayoutGroup_CanvasGroup/Stamp_Transform/Icon_Image"};
};

}  // namespace gameplay
