/*
 * Plays the opening of a random box and then passes the same stage on to the common reward screen.
 * The first item tells which box it came from, and that box's config names the two pictures. One
 * tween drops the box, lifts the cover and throws confetti, while a separate timer triggers the
 * hand-over. The queue is read but not popped here, so the next screen still finds all the items.
 */
#include "gameplay/economy/rewards/GetRandomBox.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/economy/rewards/Confetti.hpp"

namespace gameplay {

GetRandomBoxPanel::GetRandomBoxPanel(GetRandomBoxModule& module)
    : PanelBase(module, {.panelLayer = framework::PanelLayer::PopupLayer, .needImageMask = true}), module_(module) {}

void GetRandomBoxPanel::Start() {
  RefreshPanel({});
  StartDropBoxAnimation();
}

void GetRandomBoxPanel::RefreshPanel(const MessageParams& /*parameters*/) {
  // Needs at least one item. CommonRewardManager picks this screen only after it has queued one.
  const int boxID = module_.CurrentShowingStage->RewardInfoQueue.front().sourceitemid();
  const records::ItemConfig* box = framework::ItemConfigModel::Instance().GetConfigByID(boxID);
  // For an unknown box the pictures stay as they are, and the animation and hand-over still run.
  if (!box) return;
  const std::string path = "Sprites/RandomBoxSplit/" + box->iconname();
  coverImage->picture = framework::ResourcesManager::Instance().LoadSprite(path + "Cover");
  bottomImage->picture = framework::ResourcesManager::Instance().LoadSprite(path + "Bottom");
}

void GetRandomBoxPanel::StartDropBoxAnimation() {
  using engine::Ease;
  // Counted from the start of the drop. The box lands at 0.5 s and the cover is up at 0.9 s, so a
  // longer drop or opening needs a longer delay here.
  constexpr float kHandOverDelay = 1;  // s
  constexpr float kDropSeconds = 0.5f;
  constexpr float kOpenSeconds = 0.4f;
  constexpr engine::Vec3 kDropStart{0, 420, 0};
  constexpr engine::Vec3 kCoverLift{-50, 170, 0};
  constexpr float kCoverTilt = 18;  // degrees
  constexpr float kBurstRadius = 440;

  engine::Object& cover = coverImage->GetObject();
  boxRoot->SetLocalPosition(kDropStart);
  shadowRoot->SetLocalScale({});
  Play(engine::Move(*boxRoot, {}, kDropSeconds, Ease::OutBounce)
           .With(engine::Scale(*shadowRoot, engine::Vec3::kOne, kDropSeconds, Ease::OutBounce))
           .Then(engine::Move(cover, kCoverLift, kOpenSeconds, Ease::OutBack))
           .With(engine::Turn(cover, engine::Quat::Euler(0, 0, kCoverTilt), kOpenSeconds, Ease::OutCubic))
           .With(ConfettiBurst(*burst, kBurstRadius)));
  DelayCall(kHandOverDelay, [this] { module_.ShowInBoxReward(); });
}

void GetRandomBoxModule::ShowInBoxReward() {
  // The callback owns a share of the stage, so it doesn't depend on the module's member by the
  // time it runs.
  EndStage([stage = CurrentShowingStage] {
    // Has to change before the send, or the stage would ask for the box screen again.
    stage->RewardPanelType = ShowRewardPanelType::CommonRewardPanel;
    framework::Send(framework::GamePlayMessageID::ShowRewardForOneData, stage);
  });
}

}  // namespace gameplay
