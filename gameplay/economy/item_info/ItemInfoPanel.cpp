#include "gameplay/economy/item_info/ItemInfoPanel.hpp"

#include <algorithm>

#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/economy/widgets/CommonRewardItem.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

using engine::Ease;

constexpr engine::Vec3 kCollapsedScale{0.01f, 0.01f, 0.01f};

}  // namespace

std::string AmountRangeText(int64_t amount, int percent) {
  const int64_t offset = tables::BoxOffset(amount, percent);
  const std::string low = framework::NumberUtils::GetPropertyDisplayNumber(amount - offset);
  const std::string high = framework::NumberUtils::GetPropertyDisplayNumber(amount + offset);
  return low == high ? low : low + "-" + high;
}

ItemInfoPanel::ItemInfoPanel(ItemInfoModule& module)
    : PanelBase(module,
                {.panelLayer = framework::PanelLayer::TipLayer, .animationType = framework::PanelAnimationType::None}),
      module_(module) {}

void ItemInfoPanel::Awake() {
  OnClick(closeButton, [this] { OnCloseClick(); });
  AddContents(*module_.CurrentBox);
}

void ItemInfoPanel::OnPanelReadyToOpen(const MessageParams&) {
  constexpr float kOpenTime = 0.2f;  // s
  if (IsPanelInited()) return;
  PlaceBubble(*module_.TargetTransform);  // only now has the window been inset to the safe area
  arrow->SetLocalScale(kCollapsedScale);
  window->opacity = 0;
  Play(Scale(*arrow, engine::Vec3::kOne, kOpenTime, Ease::OutBack)
           .With(engine::Change<&engine::Element::opacity>(*window, 1, kOpenTime, Ease::InSine)));
}

void ItemInfoPanel::AddContents(const records::RandomBoxConfig& box) {
  constexpr float kCellScale = 0.75f;
  constexpr int kIconTextOffset = 85;
  engine::Object& cells = grid->GetObject();
  for (const records::ItemAmount& content : box.rewarddic()) {
    const auto cell = framework::MakeEntity<CommonRewardItem>(cells);
    cell->Init(cells, content.key(), content.value(), kCellScale);
    if (const auto* spread = records::Find(box.offsetpercentdic(), content.key()))
      cell->SetTextContent(AmountRangeText(content.value(), spread->value()));
    cell->SetIconTextOffset(kIconTextOffset);
  }
}

void ItemInfoPanel::PlaceBubble(const engine::Object& target) {
  constexpr float kRoomAbove = 200;  // with less, the bubble goes below the cell
  constexpr float kDropBelowCell = 90;
  constexpr float kArrowHeight = 8;
  constexpr float kSideMargin = 50;
  const engine::Vec2 halfWindow = window->Size() / 2;
  const engine::Vec2 halfBubble = bubble->Size() / 2;
  arrow->SetPosition(target.Position());
  const engine::Vec3 tip = arrow->LocalPosition();

  const bool isBelow = tip.y > halfWindow.y - kRoomAbove;
  topArrow->SetActive(isBelow);
  bottomArrow->SetActive(!isBelow);
  if (isBelow) offset->SetLocalPosition({0, -kDropBelowCell, 0});
  const float limit = halfWindow.x - kSideMargin - halfBubble.x;  // of its centre; the right margin wins
  const float centre = std::min(std::max(tip.x, -limit), limit);
  const float height = halfBubble.y + kArrowHeight;
  bubble->GetObject().SetLocalPosition({centre - tip.x, isBelow ? -height : height, 0});
}

void ItemInfoPanel::OnCloseClick() {
  constexpr float kFadeTime = 0.05f;   // s
  constexpr float kShrinkTime = 0.1f;  // s
  closeButton->SetInteractable(false);
  Play(Scale(*arrow, kCollapsedScale, kShrinkTime, Ease::OutSine)
           .With(engine::Change<&engine::Element::opacity>(*window, 0, kFadeTime, Ease::InSine))
           .Then([this] { module_.OnCloseClick(); }));
}

void ItemInfoModule::OpenPanel(const framework::MessageParams& parameters) {
  const auto* item = parameters.GetData<const records::ItemConfig*>(0);
  CurrentBox = item ? framework::RandomBoxConfigModel::Instance().GetConfigByID(item->id()) : nullptr;
  TargetTransform = parameters.GetData<engine::Object*>(1);
  if (CurrentBox && TargetTransform) PanelModule::OpenPanel(parameters);
}

}  // namespace gameplay
