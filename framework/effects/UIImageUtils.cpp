/*
 * Stateless helpers that grey out images, size them to a sprite's proportions or trim them from
 * the left, each writing straight to the image or its element.
 */
#include "framework/effects/UIImageUtils.hpp"

#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::Image;
using engine::Object;

void UIImageGrayUtils::SetImageGray(Image& image, bool isGray) {
  image.grey = isGray ? 1 : 0;
}

void UIImageGrayUtils::SetImageGray(Object& button, bool isGray) {
  for (Image* image : button.FindAll<Image>(engine::Search::Children)) SetImageGray(*image, isGray);
}

void UIImageUtils::SetNativeSizeByWidthRatio(Image& image, const engine::Sprite& newSprite) {
  const float width = image.GetElement().Size().x;
  // The sprite supplies just the ratio and needs a width above zero: a 50 x 100 sprite makes an 80
  // wide image 160 high.
  image.GetElement().SetSize({width, width * newSprite.Size().y / newSprite.Size().x});
}

void UIImageUtils::SetNativeSizeByHeightRatio(Image& image, const engine::Sprite& newSprite) {
  const float height = image.GetElement().Size().y;
  image.GetElement().SetSize({height * newSprite.Size().x / newSprite.Size().y, height});
}

void UIImageUtils::SetImageFillByAncher(Image& image, float fillAmount) {
  const engine::Element* parent = image.GetElement().Parent();
  if (!parent) return;
  const float width = parent->Size().x;
  // With a parent 200 wide, 0.25 gives an offset of 150, which leaves 50 if the right offset is 0.
  const float offset = width * (1 - fillAmount);
  LogUtils::Plain("fillAmount: ", fillAmount, ", width: ", width, ", offset: ", offset);
  image.GetElement().SetOffsets({offset, 0}, image.GetElement().OffsetMax());
}

}  // namespace framework
