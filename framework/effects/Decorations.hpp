#pragma once
#include <functional>

#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/events/HitArea.hpp"

// Small animations and visual effects for screens and their templates.
namespace framework {

/// A vertical ticker: each caption in turn slides in, holds and slides out.
class CanvasGroupFloatingAnimation {
 public:
  CanvasGroupFloatingAnimation(const std::vector<engine::Object*>& roots, float stayInterval, float moveYHeight);
  ~CanvasGroupFloatingAnimation() { CancelFloat(); }
  void CancelFloat();

  // The game doesn't use this yet.
  void StartFloating();

 private:
  void StartNextFloat();

  std::vector<engine::Ref<engine::CanvasGroup>> canvasGroups_;
  size_t currentDisplayIndex_ = 0;
  float interval_;
  float moveHeight_;
  engine::Playing floatOutSequence_;
};

/// Moves an object along an arc and destroys it on arrival.
namespace UIFly {
// The game doesn't use these yet.
void AddFlyEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
void AddFlyDownEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
void AddFlyDownScaleEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
}  // namespace UIFly

/// A horizontal or vertical gradient, applied to the vertex colours of its object's graphic.
class Gradient : public engine::VertexColorModifier {
 public:
  enum class Direction { Horizontal = 0, Vertical };
  friend constexpr auto NamesOf(Direction) { return std::to_array<const char*>({"Horizontal", "Vertical"}); }
  FIELDS(Gradient)
  FIELD(Direction, direction, Direction::Horizontal);
  FIELD(engine::Color, leftColor, 1, 1, 1, 1);
  FIELD(engine::Color, rightColor, 0, 0, 0, 1);
  FIELD(engine::Color, topColor, 1, 1, 1, 1);
  FIELD(engine::Color, bottomColor, 0, 0, 0, 1);
  void Recolor(std::span<engine::UiPainter::ColoredVertex> corners) override;
};

/// Pulses the alpha of its child "Image_Shine" in a loop, staggered by sibling index.
class UIImageShine : public engine::Component {
 public:
  FIELDS(UIImageShine)
  FIELD(float, waveDuration, 2);  ///< s per half period
  FIELD(float, maxFade, 0.5f);
  FIELD(float, delayGap, 0);  ///< s of delay per sibling index
  void Wake() override;
  void Start() override;

 private:
  engine::Ref<engine::Image> shineImage_;
};

/// Fires the animator trigger "IsHighLightOn" after one second, and then periodically.
class StreamHighLight : public engine::Component {
 public:
  FIELDS(StreamHighLight)
  FIELD(int, gap, 3);  ///< s between two flashes
  void Wake() override;
  void PlayAnim();
};

/// Calls back when the particle system on its object has stopped.
class ParticleEffectCallBack : public engine::Component {
 public:
  FIELDS(ParticleEffectCallBack)
  std::function<void()> finishCallBack;
  void Wake() override;
};

/// Draws another object's mesh flat inside this element.
class UIRenderMesh : public engine::Component {
 public:
  FIELDS(UIRenderMesh)
  FIELD(engine::Ref<engine::Object>, Model);
  FIELD(engine::Asset<engine::Material>, CurMaterial);  ///< its texture is the fallback for CurTexture
  FIELD(engine::Asset<engine::Picture>, CurTexture);
  void Wake() override;

  // The game doesn't use this yet.
  static engine::Asset<engine::Mesh> createMesh();  ///< a 100 x 100 quad
};

/// Restricts hit testing to a polygon.
class UIPolygonRaycastTarget : public engine::HitArea {
 public:
  FIELDS_FROM(UIPolygonRaycastTarget, engine::HitArea)
};

/// Y-sorts its children: lower ones are drawn in front.
class UISortLayerByPosY : public engine::Component {
 public:
  FIELDS(UISortLayerByPosY)

  // The game doesn't use this yet.
  void SortLayer();
};

}  // namespace framework
