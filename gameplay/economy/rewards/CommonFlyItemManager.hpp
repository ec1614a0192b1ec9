#pragma once
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/EntityBase.hpp"

namespace gameplay {

struct CommonFlyItemInfo {
  int itemID = 0;
  engine::Vec3 startPosition;  ///< world space
  engine::Vec3 endPosition;
  framework::Callback finishCallback;       ///< the last icon has landed
  framework::Callback flyToTargetCallback;  ///< the first icon has landed
  engine::Asset<engine::Sprite> sprite;     ///< null: the item's plain icon
  int imageCount = 5;                       ///< capped at the number of icons in the template
  float flyDuration = 0.3f;                 ///< s
  float flyImageGap = 0.05f;                ///< s between two icons
  float startScale = 1;
  float endScale = 1;
  bool isCurveLine = false;
};

/// A few item icons that fly from one screen point to another. The game doesn't use it yet.
class CommonFlyItem : public framework::EntityBase {
 public:
  void Init(CommonFlyItemInfo info) { Info = std::move(info); }
  void PlayFlyEffect();

  bool IsInUse = false;
  CommonFlyItemInfo Info;

 private:
  engine::Task Fly();
  engine::Tween FlightOf(engine::Object& icon, float delay) const;

  Bound<engine::Object> iconRoot{this, "Root_Transform"};
  Bound<engine::Object> startMarker{this, "StartPosition_Transform"};
  Bound<engine::Object> middleMarker{this, "MiddlePosition_Transform"};
  Bound<engine::Object> endMarker{this, "EndPosition_Transform"};
};

/// Starts fly effects and pools their objects. The game doesn't use it yet.
class CommonFlyItemManager : public framework::ManagerSingleton<CommonFlyItemManager> {
 public:
  void Init() override;
  framework::EntityRef<CommonFlyItem> CreateItem(CommonFlyItemInfo info);
  void RecycleItem(framework::EntityRef<CommonFlyItem> item);

 private:
  framework::EntityRef<CommonFlyItem> GetItemFromPool();

  engine::Ref<engine::Object> itemParent_;
  std::vector<framework::EntityRef<CommonFlyItem>> commonFlyItems_;
};

}  // namespace gameplay
