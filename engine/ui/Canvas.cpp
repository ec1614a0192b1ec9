#include "engine/ui/Canvas.hpp"

#include <algorithm>
#include <cmath>

#include "engine/objects/World.hpp"
#include "engine/ui/Layout.hpp"
#include "engine/ui/Screen.hpp"
#include "engine/ui/Ui.hpp"

namespace engine {

CanvasScale CanvasScale::For(Vec2 screen) {
  const float aspect = screen.x / screen.y;
  if (aspect > 1) return {aspect >= 1.6666666f ? Vec2{1920, 1080} : Vec2{2048, 1536}, 1};
  return {aspect <= 0.6f ? Vec2{1080, 1920} : Vec2{1536, 2048}, 0};
}

float Canvas::Scale() const {
  const Vec2 ratio = Screen::Of(GetWorld()).size / referenceSize;
  return std::pow(ratio.x, 1 - match) * std::pow(ratio.y, match);
}

void Canvas::Enable() {
  if (Ui* ui = GetWorld().FindService<Ui>()) ui->Add(*this);
}

void Canvas::LayOut(const Element* only) {
  Element* top = GetObject().Get<Element>();
  if (!top || top->Parent()) return;
  const Screen screen = Screen::Of(GetWorld());
  const float scale = Scale();
  const Rect& safe = screen.safeArea;
  Vec2 notch;
  if (screen.size.x > screen.size.y)
    notch.x = std::max(safe.x, screen.size.x - safe.Right()) / scale;
  else
    notch.y = std::max(safe.y, screen.size.y - safe.Top()) / scale;

  Object& object = GetObject();
  const Vec2 pivot = screen.size * top->pivot;
  if (object.Position() != Vec3{pivot.x, pivot.y, 0}) object.SetPosition({pivot.x, pivot.y, 0});
  if (object.LocalScale() != Vec3{scale, scale, scale}) object.SetLocalScale({scale, scale, scale});
  Layout(scale, notch, only).PlaceTop(*top, screen.size / scale);
}

}  // namespace engine
