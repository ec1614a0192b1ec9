/*
 * Lays out reward cells made of an icon and an amount, and fills groups with them. A cell's
 * content flows from Init through ChangeItemInfo to RefreshDisplay, while the setters change one
 * aspect and redraw just that. Changes to position, text or font end in FitToContent, which gives
 * the surrounding layout the size of what is shown. The look is kept in Setting and outlasts a
 * change of item, which matters when a group reuses its cells for a new list.
 */
#include "gameplay/economy/widgets/CommonRewardItem.hpp"

#include "framework/utils/NumberUtils.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "gameplay/base/items/ItemInfoManager.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"
#include "gameplay/economy/widgets/CommonRewardItemManager.hpp"
#include "gameplay/economy/widgets/Theme.hpp"

namespace gameplay {

void ICommonRewardItem::ApplyPreset(RewardPreset preset) {
  constexpr int kOfferFontSize = 65;
  constexpr int kFontSize = 40;
  constexpr int kOfferDistance = 120;
  constexpr int kStackedDistance = 100;
  constexpr engine::Vec3 kInlineOffset{86, 0, 0};

  // Prefix, icon style and shadow keep their earlier values here.
  if (preset == RewardPreset::IconOnly) return DisableText();
  // Prefix and font size are set before the text is placed, because the Inline centring below
  // measures the text.
  SetAmountPrefix("X");
  SetUsePlainIcon(true);
  SetDisableShadow(true);
  SetFontSize(preset == RewardPreset::Offer ? kOfferFontSize : kFontSize);
  if (preset == RewardPreset::Inline) {
    ResetIconRootTextRootPositionY();
    CustomizeTextOffset(kInlineOffset, engine::TextAlign::MiddleLeft, true);
  } else {
    // Clears the text offset and sideways shift that an earlier Inline preset may have left,
    // before icon and text are spread vertically.
    CustomizeTextOffset({}, engine::TextAlign::MiddleCenter, false);
    SetIconTextOffset(preset == RewardPreset::Offer ? kOfferDistance : kStackedDistance);
  }
}

void ShowItemMedallion(engine::Image& image, int itemID, bool isPlain) {
  image.icon.sprite = CommonRewardManager::Instance().GetItemIconSprite(itemID, isPlain);
  // The theme key is built from the rarity: 3 gives "rarity3".
  image.gradient = ThemeValue<engine::Brush>("rarity" + std::to_string(ItemModel::Instance().GetRarity(itemID)));
}

// ---- the cell ----

void CommonRewardItem::Awake() {
  OnClick(infoButton, [this] { ItemInfoManager::Instance().ShowItemInfo(ItemID, infoTarget.Get()); });
}

void CommonRewardItem::Init(engine::Object& itemParent, int itemID, int64_t amount, float scale) {
  Setting = {};
  // Kept in Setting as well as on the object, since FitToContent needs it to work out the scaled
  // size.
  Setting.ItemScale = scale;
  framework::TransformUtils::SetParent(*gameObject, &itemParent);
  gameObject->SetLocalScale(engine::Vec3::kOne * scale);
  ChangeItemInfo(itemID, amount);
}

void CommonRewardItem::ChangeItemInfo(int itemID, int64_t amount) {
  ItemID = itemID;
  Amount = amount;
  RefreshDisplay();
}

void CommonRewardItem::RefreshDisplay() {
  // Needed for reuse: a group switches its cells off before it refills them.
  gameObject->SetActive(true);
  gameObject->name = "CommonRewardItem_" + std::to_string(ItemID) + "_" + std::to_string(Amount);
  shadow->SetActive(!Setting.IsDisableShadow);
  // A refresh removes the check mark, so a claimed state has to be set again after it.
  checkMark->GetObject().SetActive(false);
  RefreshInfoButton();
  RefreshIcon();
  RefreshAmount();
}

void CommonRewardItem::SetBlockRaycast(bool isBlockRaycast) {
  rootGroup->hitTest = isBlockRaycast;
  RefreshInfoButton();
}

/// Only boxes have a tooltip. A cell that lets taps through shows no button: on a store card, a tap there would buy.
void CommonRewardItem::RefreshInfoButton() {
  const bool isBox = ItemModel::Instance().IsOfType(ItemID, records::ItemType::RandomBox);
  infoButton->GetObject().SetActive(isBox && rootGroup->hitTest);
}

void CommonRewardItem::RefreshIcon() {
  constexpr engine::Color kCoinGold{1, 0.859375f, 0.0627451f, 1};
  constexpr engine::Color kWhite{1, 1, 1, 1};
  ShowItemMedallion(*iconImage, ItemID, Setting.IsUsePlainIcon);
  // Only a coin with the non-plain icon has a gold amount. White is written in the other cases, so
  // a reused cell doesn't keep the gold.
  const bool isGold = !Setting.IsUsePlainIcon && ItemModel::Instance().IsOfType(ItemID, records::ItemType::Coin);
  amountText->color = isGold ? kCoinGold : kWhite;
}

void CommonRewardItem::RefreshAmount() {
  SetTextContent(Setting.AmountPrefix + framework::NumberUtils::GetPropertyDisplayNumber(Amount));
}

engine::Vec2 CommonRewardItem::TextSize() const {
  return amountText->Measure(0, 1);
}

void CommonRewardItem::FitToContent() {
  // Layout ignores scale, so the element takes the scaled size of a box around icon and text.
  const engine::Vec2 iconCentre = root->AnchoredPosition() + iconRoot->AnchoredPosition();
  const engine::Vec2 iconHalf = iconRoot->ownSize / 2;
  // Measured from the cell's centre to the farther edge, so the box stays symmetric even if the
  // content is off centre. An icon 100 wide at x = 20 gives 20 + 50 = 70; at scale 0.8 the width
  // becomes 70 * 2 * 0.8 = 112.
  engine::Vec2 half{std::abs(iconCentre.x) + iconHalf.x, std::abs(iconCentre.y) + iconHalf.y};
  // Hidden text takes no room, so visibility must be set before this method runs.
  if (textRoot->GetObject().IsActiveSelf()) {
    const engine::Element& text = amountText->GetElement();
    const engine::Vec2 size = TextSize();
    // The anchored position is that of the pivot, so the last term moves it to the middle: with
    // pivot x 0 and a width of 60, the centre lies 30 to the right.
    const engine::Vec2 textCentre = root->AnchoredPosition() + textRoot->AnchoredPosition() + text.AnchoredPosition() +
                                    size * (engine::Vec2{0.5f, 0.5f} - text.pivot);
    half.x = std::max(half.x, std::abs(textCentre.x) + size.x / 2);
    half.y = std::max(half.y, std::abs(textCentre.y) + size.y / 2);
  }
  rectTransform()->ownSize = half * (2 * Setting.ItemScale);
}

void CommonRewardItem::PlaceRoots(engine::Vec2 iconPosition, engine::Vec2 textPosition) {
  // The check mark and the info button follow the icon.
  for (engine::Element* element : {iconRoot.Get(), checkMark.Get(), infoButton->GetObject().Get<engine::Element>()})
    element->SetAnchoredPosition(iconPosition);
  textRoot->SetAnchoredPosition(textPosition);
  FitToContent();
}

void CommonRewardItem::ResetTextOffset() {
  CustomizeTextOffset({}, engine::TextAlign::MiddleCenter, false);
}

void CommonRewardItem::CustomizeTextOffset(const engine::Vec3& textOffset, engine::TextAlign textAnchor,
                                           bool needAlignToCenter) {
  engine::Element& text = amountText->GetElement();
  amountText->align = textAnchor;
  const engine::Vec2 pivot = framework::TransformUtils::SetTextPivotByTextAlignment(&text, textAnchor);
  text.SetAnchoredPosition({textOffset.x, textOffset.y});
  const float iconHalf = iconRoot->ownSize.x / 2;
  // Half the width of the whole row, less half the icon. For an offset of 86, an icon 100 wide and
  // text 60 wide, (86 + 50 + 60) / 2 - 50 = 48; moved left by 48, the row reaches from -98 to 98.
  const float shift = needAlignToCenter ? (std::abs(textOffset.x) + iconHalf + TextSize().x) / 2 - iconHalf : 0;
  // Pivot x 0 means the text extends to the right, so the row moves left to centre itself;
  // otherwise it moves right.
  root->SetAnchoredPosition({pivot.x == 0 ? -shift : shift, root->AnchoredPosition().y});
  FitToContent();
}

void CommonRewardItem::SetIconTextOffset(int iconTextOffset) {
  constexpr float kCentreY = -20;
  const float x = iconRoot->AnchoredPosition().x;
  const float half = static_cast<float>(iconTextOffset) / 2;
  // A distance of 120 puts the icon at y = -20 + 60 = 40 and the text at -20 - 60 = -80.
  PlaceRoots({x, kCentreY + half}, {x, kCentreY - half});
}

void CommonRewardItem::ResetIconRootTextRootPositionY() {
  const engine::Vec2 position{iconRoot->AnchoredPosition().x, 0};
  // Both roots share one point; the offset in CustomizeTextOffset then moves the text itself to
  // the icon's side.
  PlaceRoots(position, position);
}

void CommonRewardItem::SetClaimedState(bool showText, bool showCheckMark, bool /*needFloatReward*/,
                                       bool /*needCheckMarkAnimation*/, bool needIconShadow) {
  // Without text, the icon also moves to the centre.
  if (!showText) DisableText();
  textRoot->GetObject().SetActive(showText);
  checkMark->GetObject().SetActive(showCheckMark);
  // Setting is left unchanged, so the next RefreshDisplay returns to the shadow chosen there.
  shadow->SetActive(needIconShadow);
  FitToContent();
}

void CommonRewardItem::DisableText() {
  // Hidden first, so that the fit at the end of PlaceRoots leaves the text out.
  textRoot->GetObject().SetActive(false);
  PlaceRoots({}, {});
}

void CommonRewardItem::SetTextContent(const std::string& content) {
  amountText->text = content;
  FitToContent();
}

void CommonRewardItem::SetUsePlainIcon(bool isPlain) {
  // Redraws only on a real change. RefreshIcon also corrects the amount's colour, which depends on
  // this setting.
  if (std::exchange(Setting.IsUsePlainIcon, isPlain) != isPlain) RefreshIcon();
}

void CommonRewardItem::SetDisableShadow(bool isDisable) {
  Setting.IsDisableShadow = isDisable;
  shadow->SetActive(!isDisable);
}

void CommonRewardItem::SetFontSize(int fontSize) {
  amountText->style.size = static_cast<float>(fontSize);
  FitToContent();
}

void CommonRewardItem::SetAmountPrefix(const std::string& amountPrefix) {
  Setting.AmountPrefix = amountPrefix;
  RefreshAmount();
}

void CommonRewardItem::SetFont(const engine::Fonts& newFont) {
  amountText->style.fonts = newFont;
  FitToContent();
}

void CommonRewardItem::SetFontStyle(FontStyle fontStyle) {
  // Italic has no effect of its own: BoldAndItalic gets the same fonts as Bold, and the remaining
  // styles get the value fonts.
  const bool isBold = fontStyle == FontStyle::Bold || fontStyle == FontStyle::BoldAndItalic;
  SetFont(ThemeValue<engine::Fonts>(isBold ? "titleFonts" : "valueFonts"));
}

// ---- the group ----

void CommonRewardItemGroup::Init(engine::Object& root, bool isHorizontal, float scale, float spacing) {
  framework::TransformUtils::SetParent(*gameObject, &root);
  framework::RectLayoutUtils::StretchToEdge(*rectTransform());
  gameObject->name = "CommonRewardItemGroup";
  itemScale_ = scale;
  IsHorizontal = isHorizontal;
  SetSpacing(spacing);
}

void CommonRewardItemGroup::SetSpacing(float spacing) {
  // Both roots get the same gap, so it holds for either direction.
  horizontalRoot->gap = {spacing, spacing};
  verticalRoot->gap = {spacing, spacing};
}

void CommonRewardItemGroup::SetPadding(const engine::Margins& padding) {
  horizontalRoot->pad = padding;
  verticalRoot->pad = padding;
}

void CommonRewardItemGroup::ChangeItemInfo(const RewardDic& rewardInfoDic) {
  engine::Object& cellRoot = GetCurrentRoot().GetObject();
  // Cells are switched off first, and refilling one switches it on again. With 5 cells, 3 rewards
  // reuse the first three and leave two hidden, while 7 rewards reuse five and create two.
  framework::TransformUtils::DisactiveAllChild(cellRoot);
  size_t index = 0;
  for (const records::ItemAmount& reward : rewardInfoDic) {
    if (index < ItemList.size()) {
      ItemList[index++]->ChangeItemInfo(reward.key(), reward.value());
      continue;
    }
    const auto cell =
        CommonRewardItemManager::Instance().CreateRewardItem(&cellRoot, reward.key(), reward.value(), itemScale_);
    // A reward that gets no cell is skipped without raising the index, which keeps it equal to the
    // list's size while cells are being added.
    if (!cell) continue;
    ItemList.push_back(cell);
    ++index;
  }
}

}  // namespace gameplay
