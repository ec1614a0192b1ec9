#pragma once
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "gameplay/base/items/ItemModel.hpp"

namespace gameplay {

/// Picks between the theme's two fonts for numbers; the game has no italics.
enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

/// The looks that screens share. Apply one after each refill.
enum class RewardPreset {
  Offer,     ///< a large "X1,000" under the icon
  Stacked,   ///< "X1,000" under the icon
  Inline,    ///< "X1,000" to the right of the icon
  IconOnly,  ///< no amount
};

struct CommonRewardItemSetting {
  float ItemScale = 0;
  bool IsUsePlainIcon = false;
  bool IsDisableShadow = false;
  std::string AmountPrefix;
};

/// The display options of a reward cell. A group forwards them to all of its cells.
class ICommonRewardItem {
 public:
  virtual ~ICommonRewardItem() = default;
  virtual void CustomizeTextOffset(const engine::Vec3& textOffset, engine::TextAlign textAnchor,
                                   bool needAlignToCenter) = 0;
  virtual void SetIconTextOffset(int iconTextOffset) = 0;  ///< vertical distance between their centres
  virtual void SetClaimedState(bool showText, bool showCheckMark, bool needFloatReward, bool needCheckMarkAnimation,
                               bool needIconShadow) = 0;
  virtual void DisableText() = 0;
  virtual void SetClickable(bool isClickable) = 0;
  virtual void SetTextContent(const std::string& content) = 0;
  virtual void SetUsePlainIcon(bool isPlain) = 0;
  virtual void SetDisableShadow(bool isDisable) = 0;
  virtual void SetFontSize(int fontSize) = 0;
  virtual void SetAmountPrefix(const std::string& amountPrefix) = 0;
  virtual void SetFont(const engine::Fonts& newFont) = 0;
  virtual void SetFontStyle(FontStyle fontStyle) = 0;
  virtual void ResetIconRootTextRootPositionY() = 0;
  virtual void SetBlockRaycast(bool isBlockRaycast) = 0;

  void ApplyPreset(RewardPreset preset);
};

/// Shows an item's icon in an Image, on a plate in the colour of its rarity.
void ShowItemMedallion(engine::Image& image, int itemID, bool isPlain = false);

/// One item's icon and amount. At scale 1 the medallion is 128 units wide. The element's size follows what is visible
/// and the scale, so the spacing of a row is the visible gap.
class CommonRewardItem : public framework::EntityBase, public ICommonRewardItem {
 public:
  void Awake() override;
  void Init(engine::Object& itemParent, int itemID, int64_t amount, float scale);
  void ChangeItemInfo(int itemID, int64_t amount);
  void RefreshDisplay();

  void CustomizeTextOffset(const engine::Vec3& textOffset, engine::TextAlign textAnchor,
                           bool needAlignToCenter) override;
  void SetIconTextOffset(int iconTextOffset) override;
  void SetClaimedState(bool showText, bool showCheckMark, bool needFloatReward, bool needCheckMarkAnimation,
                       bool needIconShadow) override;
  void DisableText() override;
  void SetClickable(bool isClickable) override { infoButton->SetInteractable(isClickable); }
  void SetTextContent(const std::string& content) override;
  void SetUsePlainIcon(bool isPlain) override;
  void SetDisableShadow(bool isDisable) override;
  void SetFontSize(int fontSize) override;
  void SetAmountPrefix(const std::string& amountPrefix) override;
  void SetFont(const engine::Fonts& newFont) override;
  void SetFontStyle(FontStyle fontStyle) override;
  void ResetIconRootTextRootPositionY() override;
  void SetBlockRaycast(bool isBlockRaycast) override;

  int ItemID = 0;
  int64_t Amount = 0;
  CommonRewardItemSetting Setting;

  // The game doesn't use this yet.
  void ResetTextOffset();

 private:
  void RefreshInfoButton();
  void RefreshIcon();
  void RefreshAmount();
  void PlaceRoots(engine::Vec2 iconPosition, engine::Vec2 textPosition);
  void FitToContent();
  engine::Vec2 TextSize() const;

  Bound<engine::CanvasGroup> rootGroup{this, "Root_Transform_CanvasGroup"};
  Bound<engine::Element> root{this, "Root_Transform_CanvasGroup"};
  Bound<engine::Element> iconRoot{this, "Root_Transform_CanvasGroup/IconRoot_Transform"};
  Bound<engine::Image> iconImage{this, "Root_Transform_CanvasGroup/IconRoot_Transform/Icon_Image"};
  Bound<engine::Object> shadow{this, "Root_Transform_CanvasGroup/IconRoot_Transform/Shadow_Image"};
  Bound<engine::Element> textRoot{this, "Root_Transform_CanvasGroup/TextRoot_Transform"};
  Bound<engine::Text> amountText{this, "Root_Transform_CanvasGroup/TextRoot_Transform/Amount_Text"};
  Bound<engine::Element> checkMark{this, "Root_Transform_CanvasGroup/CheckMark_Transform"};
  Bound<engine::Button> infoButton{this, "Root_Transform_CanvasGroup/Info_Button"};
  Bound<engine::Object> infoTarget{this, "Root_Transform_CanvasGroup/Info_Button/ItemInfoTarget_Transform"};
};

/// A centred row or column of reward cells that fills its parent. A refill reuses the cells by index.
class CommonRewardItemGroup : public framework::EntityBase, public ICommonRewardItem {
 public:
  void Init(engine::Object& root, bool isHorizontal, float scale, float spacing);
  void ChangeItemInfo(const RewardDic& rewardInfoDic);  ///< new cells start with the default look
  void SetSpacing(float spacing);
  engine::Element& GetCurrentRoot() const { return IsHorizontal ? *horizontalRoot : *verticalRoot; }

  void CustomizeTextOffset(const engine::Vec3& textOffset, engine::TextAlign textAnchor,
                           bool needAlignToCenter) override {
    ForEachCell(&CommonRewardItem::CustomizeTextOffset, textOffset, textAnchor, needAlignToCenter);
  }
  void SetIconTextOffset(int offset) override { ForEachCell(&CommonRewardItem::SetIconTextOffset, offset); }
  void SetClaimedState(bool showText, bool showCheckMark, bool needFloatReward, bool needCheckMarkAnimation,
                       bool needIconShadow) override {
    ForEachCell(&CommonRewardItem::SetClaimedState, showText, showCheckMark, needFloatReward, needCheckMarkAnimation,
                needIconShadow);
  }
  void DisableText() override { ForEachCell(&CommonRewardItem::DisableText); }
  void SetClickable(bool isClickable) override { ForEachCell(&CommonRewardItem::SetClickable, isClickable); }
  void SetTextContent(const std::string& content) override { ForEachCell(&CommonRewardItem::SetTextContent, content); }
  void SetUsePlainIcon(bool isPlain) override { ForEachCell(&CommonRewardItem::SetUsePlainIcon, isPlain); }
  void SetDisableShadow(bool isDisable) override { ForEachCell(&CommonRewardItem::SetDisableShadow, isDisable); }
  void SetFontSize(int fontSize) override { ForEachCell(&CommonRewardItem::SetFontSize, fontSize); }
  void SetAmountPrefix(const std::string& prefix) override { ForEachCell(&CommonRewardItem::SetAmountPrefix, prefix); }
  void SetFont(const engine::Fonts& newFont) override { ForEachCell(&CommonRewardItem::SetFont, newFont); }
  void SetFontStyle(FontStyle fontStyle) override { ForEachCell(&CommonRewardItem::SetFontStyle, fontStyle); }
  void ResetIconRootTextRootPositionY() override { ForEachCell(&CommonRewardItem::ResetIconRootTextRootPositionY); }
  void SetBlockRaycast(bool isBlocking) override { ForEachCell(&CommonRewardItem::SetBlockRaycast, isBlocking); }

  std::vector<framework::EntityRef<CommonRewardItem>> ItemList;  ///< hidden cells included
  bool IsHorizontal = true;

  // The game doesn't use this yet.
  void SetPadding(const engine::Margins& padding);

 private:
  template <class Method, class... Arguments>
  void ForEachCell(Method method, const Arguments&... arguments) {
    for (const framework::EntityRef<CommonRewardItem>& cell : ItemList) std::invoke(method, *cell, arguments...);
  }

  float itemScale_ = 1;
  Bound<engine::Element> horizontalRoot{this, "Root_HorizontalLayoutGroup"};
  Bound<engine::Element> verticalRoot{this, "Root_VerticalLayoutGroup"};
};

}  // namespace gameplay
