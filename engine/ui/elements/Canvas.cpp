/*
 * Chooses a reference resolution for a screen, derives the pixels per unit from it, and lays out
 * the element tree below the canvas. Enable registers the canvas with Canvases. LayOut places the
 * root over the screen and passes its size in units to Layout.
 */
#include "engine/ui/elements/Canvas.hpp"

#include <algorithm>
#include <cmath>

#include "engine/objects/World.hpp"
#include "engine/ui/elements/Canvases.hpp"
#include "engine/ui/elements/Layout.hpp"
#include "engine/ui/elements/Screen.hpp"

namespace engine {

CanvasScale CanvasScale::For(Vec2 screen) {
  const float aspect = screen.x / screen.y;
  constexpr float kMinWideAspect = 1.6666666f;  // 5:3
  constexpr float kMaxTallAspect = 0.6f;        // 3:5
  constexpr float kMinWidth = 1880;             // the screens' content, and the key hints in its margins
  // A square screen takes the portrait branch. An aspect of 4:3 is below 5:3 and so gets the 2048
  // x 1536 reference.
  if (aspect > 1) return {aspect >= kMinWideAspect ? Vec2{1920, 1080} : Vec2{2048, 1536}, 1, kMinWidth};
  return {aspect <= kMaxTallAspect ? Vec2{1080, 1920} : Vec2{1536, 2048}, 0, kMinWidth};
}

void Canvas::Use(const CanvasScale& scale) {
  referenceSize = scale.referenceSize;
  match = scale.match;
  minWidth = scale.minWidth;
}

float Canvas::Scale() const {
  const Vec2 screen = Screen::Of(GetWorld()).size;
  const Vec2 ratio = screen / referenceSize;
  // A weighted geometric mean of both ratios: match 0 follows the width, 1 the height. At 1280 x
  // 1080 with reference 1920 x 1080, match 1 and minWidth 1880, the height gives 1, but the limit
  // lowers it to about 0.68.
  const float scale = std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
  return minWidth > 0 ? std::min(scale, screen.x / minWidth) : scale;
}

void Canvas::Enable() {
  if (auto* canvases = GetWorld().FindService<Canvases>()) canvases->Add(*this);
}

void Canvas::LayOut(const Element* only) {
  Element* root = GetObject().Get<Element>();
  if (!root || root->Parent()) return;
  const Screen screen = Screen::Of(GetWorld());
  const float scale = Scale();
  const Rect& safe = screen.safeArea;
  // The larger inset of the two ends counts for both, along the longer side of the screen: margins
  // of 100 and 40 pixels give 100, divided by the scale.
  Vec2 safeInset;
  if (screen.size.x > screen.size.y)
    safeInset.x = std::max(safe.x, screen.size.x - safe.Right()) / scale;
  else
    safeInset.y = std::max(safe.y, screen.size.y - safe.Top()) / scale;

  Object& object = GetObject();
  const Vec2 pivot = screen.size * root->pivot;
  // Element::Size also runs this layout, so an unchanged root isn't written again.
  if (object.Position() != Vec3{pivot.x, pivot.y, 0}) object.SetPosition({pivot.x, pivot.y, 0});
  if (object.LocalScale() != Vec3{scale, scale, scale}) object.SetLocalScale({scale, scale, scale});
  Layout(scale, safeInset, only).LayOutRoot(*root, screen.size / scale);
}

}  // namespace engine
