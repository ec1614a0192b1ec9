#pragma once
#include <functional>

#include "engine/render/Material.hpp"
#include "engine/render/Mesh.hpp"
#include "engine/tween/Tweens.hpp"
#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Image.hpp"
#include "engine/ui/events/HitArea.hpp"

// Small motions and colours that screens and their templates use.
namespace framework {

/// Captions that take turns: each rises in, stays and rises out.
class CanvasGroupFloatingAnimation {
 public:
  CanvasGroupFloatingAnimation(const std::vector<engine::Object*>& roots, float stayInterval, float moveYHeight);
  ~CanvasGroupFloatingAnimation() { CancelFloat(); }
  void StartFloating();
  void CancelFloat();

 private:
  void StartNextFloat();

  std::vector<engine::Ref<engine::CanvasGroup>> canvasGroups_;
  size_t currentDisplayIndex_ = 0;
  float interval_, moveHeight_;
  engine::Playing floatOutSequence_;
};

/// Things that fly from one place to another on a bow, and are gone when they arrive.
namespace UIFly {
void AddFlyEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
void AddFlyDownEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
void AddFlyDownScaleEffects(engine::Object& flying, const engine::Vec3& from, const engine::Vec3& to);
}  // namespace UIFly

/// Colours what its object shows from side to side, or from bottom to top.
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

/// Its child "Image_Shine" glows up and down for ever; siblings do so one after another.
class UIImageShine : public engine::Component {
 public:
  FIELDS(UIImageShine)
  FIELD(float, waveDuration, 2);  ///< s up, and as long down
  FIELD(float, maxFade, 0.5f);
  FIELD(float, delayGap, 0);  ///< s for each sibling before it
  void Wake() override;
  void Start() override;

 private:
  engine::Ref<engine::Image> shineImage_;
};

/// Starts the animation "IsHighLightOn" of its object's animator after a second, and then again and again.
class StreamHighLight : public engine::Component {
 public:
  FIELDS(StreamHighLight)
  FIELD(int, gap, 3);  ///< s between two flashes
  void Wake() override;
  void PlayAnim();
};

/// Tells when the particles on its object have stopped.
class ParticleEffectCallBack : public engine::Component {
 public:
  FIELDS(ParticleEffectCallBack)
  std::function<void()> finishCallBack;
  void Wake() override;
};

/// Shows the mesh of another object flat in its element.
class UIRenderMesh : public engine::Component {
 public:
  FIELDS(UIRenderMesh)
  FIELD(engine::Ref<engine::Object>, Model);
  FIELD(engine::Asset<engine::Material>, CurMaterial);  ///< gives the picture where there is no other
  FIELD(engine::Asset<engine::Picture>, CurTexture);
  void Wake() override;
  static engine::Asset<engine::Mesh> createMesh();  ///< a square of 100
};

/// Its element can be hit only inside its polygon.
class UIPolygonRaycastTarget : public engine::HitArea {
 public:
  FIELDS_FROM(UIPolygonRaycastTarget, engine::HitArea)
};

/// Children that lie lower on the screen lie in front.
class UISortLayerByPosY : public engine::Component {
 public:
  FIELDS(UISortLayerByPosY)
  void SortLayer();
};

}  // namespace framework
