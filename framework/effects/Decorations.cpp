/*
 * Small, mostly animated decorations for the interface, independent of one another: groups that
 * float by in turn, flights along an arc, gradients, shines, and helpers for particles, meshes and
 * sibling order. The animated ones build a tween and hand it to the game world's Tweens, which
 * then drives it; what comes next, such as the following group or the destruction of a flown
 * object, is a callback at the tween's end. Components do their setup in Wake.
 */
#include "framework/effects/Decorations.hpp"

#include <algorithm>
#include <array>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"
#include "engine/render/Animator.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/render/Particles.hpp"
#include "engine/ui/elements/MeshImage.hpp"
#include "framework/GameWorld.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

using engine::CanvasGroup;
using engine::Change;
using engine::Ease;
using engine::Image;
using engine::Object;
using engine::Tween;
using engine::Vec2;
using engine::Vec3;

static engine::Tweens& Tweens() {
  return GameWorld().Get<engine::Tweens>();
}

// ---- CanvasGroupFloatingAnimation ----

CanvasGroupFloatingAnimation::CanvasGroupFloatingAnimation(const std::vector<Object*>& roots, float stayInterval,
                                                           float moveYHeight)
    : interval_(stayInterval), moveHeight_(moveYHeight) {
  // The roots must not be null. One without a CanvasGroup gets it here, because the fade needs its
  // alpha.
  for (Object* root : roots) canvasGroups_.emplace_back(root->GetOrAdd<CanvasGroup>());
}

void CanvasGroupFloatingAnimation::StartFloating() {
  currentDisplayIndex_ = 0;
  StartNextFloat();
}

void CanvasGroupFloatingAnimation::CancelFloat() {
  if (floatOutSequence_) Tweens().Stop(floatOutSequence_);
}

// Shows one group and ends by calling itself for the next. With an interval of 2 s a turn takes
// 0.5 + 0.3 + 2 + 0.3 = 3.1 s. The callback holds a plain `this`, so call CancelFloat before this
// object goes away during a cycle.
void CanvasGroupFloatingAnimation::StartNextFloat() {
  constexpr float kMoveDuration = 0.3f;  // s
  constexpr float kGap = 0.5f;           // s
  if (canvasGroups_.empty()) return;
  LogUtils::Plain("[framework.CanvasGroupFloatingAnimation] StartNextFloat() currentDisplayIndex:",
                  currentDisplayIndex_);
  // Starting again during a cycle would otherwise leave two sequences running, both switching
  // groups.
  CancelFloat();
  for (const auto& group : canvasGroups_)
    if (group) group->GetObject().SetActive(false);
  const engine::Ref<CanvasGroup> group = canvasGroups_[currentDisplayIndex_];
  // Wraps around: with three groups the order is 0, 1, 2, 0. A single group simply repeats.
  currentDisplayIndex_ = (currentDisplayIndex_ + 1) % canvasGroups_.size();
  if (!group) return;
  Object& root = group->GetObject();
  LogUtils::Plain("[framework.CanvasGroupFloatingAnimation] FloatNextLevelRectIn() ", root.name);
  root.SetActive(true);
  root.SetLocalPosition({0, -moveHeight_, 0});
  group->alpha = 0;
  // Both calls happen while the sequence is being built, so the references captured here don't
  // outlive the function.
  const auto rise = [&](float alpha, float height) {
    Vec3 position = root.LocalPosition();
    position.y = height;
    return Change<&CanvasGroup::alpha>(*group, alpha, kMoveDuration, Ease::OutCubic)
        .With(Move(root, position, kMoveDuration, Ease::OutCubic));
  };
  floatOutSequence_ = Tweens().Play(
      Tween().Wait(kGap).Then(rise(1, 0)).Wait(interval_).Then(rise(0, moveHeight_)).Then([this] { StartNextFloat(); }),
      root);
}

// ---- UIFly ----

static Tween Fly(Object& flying, const Vec3& from, const Vec3& to, const Vec3& arcOffset) {
  constexpr float kDuration = 0.5f;  // s
  flying.SetPosition(from);
  // The middle point bends the path: from (0, 4, 0) to (0, 0, 0) with an offset of 0.5 in x it is
  // (0.5, 2, 0).
  const std::array path = {from, (from + to) / 2 + arcOffset, to};
  Tween tween = MoveAlong(flying, path, kDuration);
  // The flying object is destroyed on arrival, so callers give it up. The reference covers the
  // case that something else has destroyed it earlier.
  tween.Then([object = engine::Ref<Object>(flying)] {
    if (object) GameWorld().Destroy(*object);
  });
  return tween;
}

void UIFly::AddFlyEffects(Object& flying, const Vec3& from, const Vec3& to) {
  // Random, so that flights between the same two points can take different arcs.
  const auto lateralOffset = static_cast<float>(GameWorld().random.Range(-2, 2));
  Tweens().Play(Fly(flying, from, to, {lateralOffset, 0, 0}));
}

void UIFly::AddFlyDownEffects(Object& flying, const Vec3& from, const Vec3& to) {
  Tweens().Play(Fly(flying, from, to, {0.5f, 0, 0}));
}

void UIFly::AddFlyDownScaleEffects(Object& flying, const Vec3& from, const Vec3& to) {
  constexpr float kEndScale = 0.2f;
  constexpr float kShrinkTime = 0.5f;  // s
  // Longer than the 0.5 s flight, which ends with the object's destruction, so the fade is cut
  // short on landing.
  constexpr float kFadeTime = 0.8f;    // s
  Tweens().Play(Scale(flying, Vec3::kOne * kEndScale, kShrinkTime));
  if (Image* image = flying.Get<Image>())
    Tweens().Play(Change<&Image::color>(*image, image->color.WithAlpha(0), kFadeTime));
  AddFlyDownEffects(flying, from, to);
}

// ---- Gradient ----

void Gradient::Recolor(std::span<engine::UiPainter::ColoredVertex> corners) {
  // Without corners, minmax_element would return end iterators, which are dereferenced below.
  if (corners.empty()) return;
  const bool horizontal = direction == Direction::Horizontal;
  float Vec2::*const axis = horizontal ? &Vec2::x : &Vec2::y;
  const auto [first, last] =
      std::ranges::minmax_element(corners, {}, [&](const auto& one) { return one.position.*axis; });
  const float from = first->position.*axis;
  const float to = last->position.*axis;
  for (engine::UiPainter::ColoredVertex& corner : corners) {
    // With y from 10 to 30, a corner at 15 gets 0.25, a quarter of the way from bottomColor to
    // topColor. The corner's previous colour, alpha included, is replaced.
    const float fraction = engine::InverseLerp(from, to, corner.position.*axis);
    corner.color =
        horizontal ? engine::Lerp(leftColor, rightColor, fraction) : engine::Lerp(bottomColor, topColor, fraction);
  }
}

// ---- UIImageShine ----

void UIImageShine::Wake() {
  if (Object* shine = GetObject().Find("Image_Shine")) shineImage_ = shine->Get<Image>();
  if (shineImage_) shineImage_->color.a = 0;
}

void UIImageShine::Start() {
  if (!shineImage_) return;
  // Wake has already set the alpha to 0, so this is the image's own tint, invisible. A wave rises
  // from it to maxFade and returns, taking twice waveDuration.
  const engine::Color dark = shineImage_->color;
  const auto wave = [this, dark] {
    return Change<&Image::color>(*shineImage_, dark.WithAlpha(maxFade), waveDuration)
        .Then(Change<&Image::color>(*shineImage_, dark, waveDuration));
  };
  // Siblings shine one after another: with a gap of 0.2 s, the one at index 2 starts 0.4 s after
  // the one at index 0.
  const float delay = delayGap * static_cast<float>(GetObject().SiblingIndex());
  Tweens().Call(
      delay,
      [this, wave] {
        shineImage_->SetEnabled(true);
        Tweens().Play(wave().Loop(), *this);
      },
      *this);
}

// ---- StreamHighLight ----

void StreamHighLight::Wake() {
  // The trigger comes before the wait, and the initial second stays outside the loop: with a gap
  // of 3 the highlight plays about 1, 4 and 7 s after Wake.
  const Tween repeat = Tween().Then([this] { PlayAnim(); }).Wait(static_cast<float>(gap)).Loop().InGameTime();
  Tweens().Play(Tween().Wait(1).Then([this, repeat] { Tweens().Play(repeat, *this); }).InGameTime(), *this);
}

void StreamHighLight::PlayAnim() {
  if (engine::Animator* animator = GetObject().Get<engine::Animator>()) animator->SetTrigger("IsHighLightOn");
}

// ---- ParticleEffectCallBack ----

void ParticleEffectCallBack::Wake() {
  engine::Particles* particles = GetObject().Get<engine::Particles>();
  if (!particles) return;
  // The callback belongs to the particles, so it checks that this component still exists.
  // finishCallBack is looked up when they stop and may therefore be set after Wake.
  particles->onStopped = [self = engine::Ref<ParticleEffectCallBack>(this)] {
    if (self && self->finishCallBack) self->finishCallBack();
  };
}

// ---- UIRenderMesh ----

void UIRenderMesh::Wake() {
  constexpr float kUnitsPerMetre = 100;
  const engine::MeshView* view = Model ? Model->Get<engine::MeshView>() : nullptr;
  if (!view) return;
  engine::MeshImage& image = GetObject().GetOrAdd<engine::MeshImage>();
  image.mesh = view->mesh;
  image.scale = kUnitsPerMetre;
  // CurTexture wins if set; otherwise the material's map is used. With neither, the texture stays
  // empty.
  image.texture = CurTexture || !CurMaterial ? CurTexture : CurMaterial->baseColorMap;
}

engine::Asset<engine::Mesh> UIRenderMesh::createMesh() {
  auto mesh = std::make_shared<engine::Mesh>();
  // A square of 100 x 100 centred on the origin in x and y, facing -z. The corner doubles as
  // texture coordinate: (1, 0) lies at (50, -50).
  for (const Vec2 corner : {Vec2{0, 0}, Vec2{0, 1}, Vec2{1, 1}, Vec2{1, 0}})
    mesh->vertices.push_back({{corner.x * 100 - 50, corner.y * 100 - 50, -50}, {0, 0, -1}, corner});
  // Two triangles with the same winding, sharing the diagonal from corner 0 to corner 2.
  mesh->indices = {0, 1, 2, 0, 2, 3};
  mesh->submeshes = {{0, 6}};
  mesh->Changed();
  return mesh;
}

// ---- UISortLayerByPosY ----

void UISortLayerByPosY::SortLayer() {
  // Sorting works on a copy, because SetSiblingIndex changes the order of the children themselves.
  std::vector<Object*> children;
  for (const auto& child : GetObject().Children()) children.push_back(child.get());
  // Heights of 30, 10 and 20 become 30, 20, 10, so lower children are later siblings. The sort is
  // stable: children at equal height keep their order and don't swap from call to call.
  std::stable_sort(children.begin(), children.end(),
                   [](Object* a, Object* b) { return a->LocalPosition().y > b->LocalPosition().y; });
  // Filling the places from the front leaves those already assigned untouched.
  for (size_t i = 0; i < children.size(); ++i) children[i]->SetSiblingIndex(static_cast<int>(i));
}

}  // namespace framework
