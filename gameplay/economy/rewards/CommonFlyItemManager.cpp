#include "gameplay/economy/rewards/CommonFlyItemManager.hpp"

#include "framework/screens/UICanvasManager.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace gameplay {

void CommonFlyItem::PlayFlyEffect() {
  gameObject->SetPosition(Info.startPosition);
  startMarker->SetPosition(Info.startPosition);
  endMarker->SetPosition(Info.endPosition);
  framework::TransformUtils::DisactiveAllChild(*iconRoot);
  Run(Fly());
}

engine::Tween CommonFlyItem::FlightOf(engine::Object& icon, float delay) const {
  const engine::Vec3 end = endMarker->LocalPosition();
  if (!Info.isCurveLine) return engine::Move(icon, end, Info.flyDuration, engine::Ease::OutCubic).Delay(delay);
  // A Bézier curve from the origin that passes the marker half-way.
  const engine::Vec3 control = middleMarker->LocalPosition() * 2 - end / 2;
  return engine::Tween(icon, Info.flyDuration, engine::Ease::Linear, [&icon, control, end](float t) {
    icon.SetLocalPosition(control * (2 * t * (1 - t)) + end * (t * t));
  });
}

engine::Task CommonFlyItem::Fly() {
  const int count = std::clamp(Info.imageCount, 1, static_cast<int>(iconRoot->Children().size()));
  for (int i = 0; i < count; ++i) {
    engine::Object& icon = *iconRoot->Children()[static_cast<size_t>(i)];
    icon.SetActive(true);
    icon.SetLocalPosition({});
    icon.SetLocalScale(engine::Vec3::kOne * Info.startScale);
    icon.Get<engine::Image>()->picture =
        Info.sprite ? Info.sprite : CommonRewardManager::Instance().GetItemIconSprite(Info.itemID, true);

    const float delay = Info.flyImageGap * static_cast<float>(i + 1);
    const engine::Vec3 endScale = engine::Vec3::kOne * Info.endScale;
    Play(engine::Scale(icon, endScale, Info.flyDuration, engine::Ease::OutCubic).Delay(delay).InGameTime());
    engine::Tween flight = FlightOf(icon, delay);
    if (i == 0 && Info.flyToTargetCallback) flight.Then(Info.flyToTargetCallback);
    if (i == count - 1 && Info.finishCallback) flight.Then(Info.finishCallback);
    if (i == count - 1) flight.Then([this] { CommonFlyItemManager::Instance().RecycleItem(this); });
    Play(flight.InGameTime());
    co_await engine::EndOfFrame();
  }
}

void CommonFlyItemManager::Init() {
  itemParent_ = framework::GameWorld().Create("[CommonFlyItemPool]");
  itemParent_->survivesScenes = true;
}

framework::EntityRef<CommonFlyItem> CommonFlyItemManager::GetItemFromPool() {
  for (const framework::EntityRef<CommonFlyItem>& item : commonFlyItems_)
    if (item && !item->IsInUse) return item;
  return commonFlyItems_.emplace_back(framework::MakeEntity<CommonFlyItem>(*itemParent_));
}

framework::EntityRef<CommonFlyItem> CommonFlyItemManager::CreateItem(CommonFlyItemInfo info) {
  if (!itemParent_) Init();
  const framework::EntityRef<CommonFlyItem> item = GetItemFromPool();
  engine::Object& layer = framework::UICanvasManager::Instance().GetPanelLayer(framework::PanelLayer::EffectLayer);
  framework::TransformUtils::SetParent(*item->gameObject, &layer);
  item->gameObject->SetActive(true);
  item->IsInUse = true;
  item->Init(std::move(info));
  item->PlayFlyEffect();
  return item;
}

void CommonFlyItemManager::RecycleItem(framework::EntityRef<CommonFlyItem> item) {
  if (!item) return framework::LogUtils::Warning("the fly item no longer exists");
  item->IsInUse = false;
  item->KillAllTweens();
  item->gameObject->SetActive(false);
  framework::TransformUtils::SetParent(*item->gameObject, itemParent_.Get());
}

}  // namespace gameplay
