#pragma once
#include "engine/ui/elements/Image.hpp"

// The game doesn't use these yet.
namespace framework {

namespace UIImageGrayUtils {
void SetImageGray(engine::Image& image, bool isGray);
void SetImageGray(engine::Object& button, bool isGray);  ///< all images in its subtree
}  // namespace UIImageGrayUtils

namespace UIImageUtils {
/// Resizes an image to a sprite's aspect ratio, keeping its width or its height.
void SetNativeSizeByWidthRatio(engine::Image& image, const engine::Sprite& newSprite);
void SetNativeSizeByHeightRatio(engine::Image& image, const engine::Sprite& newSprite);
void SetImageFillByAncher(engine::Image& image, float fillAmount);  ///< by moving a stretched image's left edge
}  // namespace UIImageUtils

}  // namespace framework
