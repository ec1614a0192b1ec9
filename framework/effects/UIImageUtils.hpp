#pragma once
#include "engine/ui/Image.hpp"

namespace framework {

namespace UIImageGrayUtils {
void SetImageGray(engine::Image& image, bool isGray);
void SetImageGray(engine::Object& button, bool isGray);  ///< all images on it and below
}  // namespace UIImageGrayUtils

namespace UIImageUtils {
/// Gives an image the shape of a new sprite; its width, or its height, stays.
void SetNativeSizeByWidthRatio(engine::Image& image, const engine::Sprite& newSprite);
void SetNativeSizeByHeightRatio(engine::Image& image, const engine::Sprite& newSprite);
void SetImageFillByAncher(engine::Image& image, float fillAmount);  ///< a stretched image shows its right part
}  // namespace UIImageUtils

}  // namespace framework
