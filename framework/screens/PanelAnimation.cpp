/*
 * Builds the tweens that open and close a panel from the parameters in a PanelMotion. The
 * constructor collects the windows and masks and records their resting values; PlayOpen and
 * PlayClose then combine WindowMotion with Fades and pass the result to Play, which stops the
 * running tween first. Opening sets the start values before it tweens to the resting ones, while
 * closing sets only targets and so continues from whatever is on screen.
 */
#include "framework/screens/PanelAnimation.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/constants/ScreenConst.hpp"
#include "framework/utils/ScreenUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

using engine::CanvasGroup;
using engine::Change;
using engine::Ease;
using engine::Element;
using engine::Tween;
using engine::Vec2;

namespace {

constexpr float kDuration = TimeConst::PanelSlideOutDuraion;
// Scale of the centre window when closed: Zoom opens from 0.85 to 1 and closes back to 0.85.
constexpr float kZoomedOut = 0.85f;
constexpr float kBlackMaskAlpha = 0.5f;

}  // namespace

const PanelMotion PanelMotion::kBottomInBottomOut = {Slide,          0.2f,  6,    Ease::OutCubic,
                                                     Ease::OutCubic, false, true, "MainMenuBottomWindowAnim"};
// A side rate of 1 moves a window by its full size. The panel itself doesn't fade in, so PlayOpen
// has to restore its canvas group directly.
const PanelMotion PanelMotion::kRightInLeftOut = {Slide,          kDuration, 1,     Ease::OutCubic,
                                                  Ease::OutCubic, true,      false, "SlideAnimation"};

// The enum value is the index, so the rows must keep the order of PanelAnimationType. The table is
// static, which keeps the returned reference valid for the animation that stores it.
const PanelMotion& PanelMotion::Of(PanelAnimationType type) {
  static const PanelMotion kMotions[] = {
      {None, kDuration, 0, Ease::Linear, Ease::Linear, false, true, "NonePanelAnimation"},
      {Zoom, kDuration, 0, Ease::OutBack, Ease::InBack, false, true, "ZoomOutPanelAnimation"},
      {Slide, kDuration, 4, Ease::OutSine, Ease::InSine, false, true, "SlideOutPanelAnimation"},
      {Fade, kDuration, 0, Ease::Linear, Ease::Linear, false, true, "FadeOutPanelAnimation"},
  };
  return kMotions[static_cast<int>(type)];
}

PanelAnimation::PanelAnimation(PanelBase& panel, const PanelMotion& motion) : panel_(panel), motion_(motion) {
  engine::Object& root = *panel.gameObject;
  window_ = root.Find("Window");
  const struct {
    const char* name;
    Vec2 side;
  } kSides[] = {{"LeftWindow", {-1, 0}}, {"RightWindow", {1, 0}}, {"TopWindow", {0, 1}}, {"BottomWindow", {0, -1}}};
  for (const auto& [name, side] : kSides) {
    engine::Object* window = root.Find(name);
    if (!window) continue;
    // Must come before the anchored position is read below, so that the recorded resting place
    // includes the inset.
    InsetToSafeArea(*window);
    Element& element = *window->Get<Element>();
    sides_.push_back({element, window->GetOrAdd<CanvasGroup>(), side, element.AnchoredPosition()});
  }
  if (window_) InsetToSafeArea(*window_);
  // Each mask is inserted at the very back, so of those wanted the blur ends up rearmost, then the
  // black one, then the picture.
  AddMask(PrefabPathConst::ImageMask, panel.style.needImageMask, 1, Ease::OutCubic, Ease::OutCubic);
  AddMask(PrefabPathConst::BlackMask, panel.style.needBlackMask, kBlackMaskAlpha, Ease::OutSine, Ease::InSine);
  AddMask(PrefabPathConst::BlurMask, panel.style.needBlurMask, 1, Ease::Linear, Ease::Linear);
}

void PanelAnimation::AddMask(const char* path, bool wanted, float alpha, Ease in, Ease out) {
  if (!wanted) return;
  const auto original = ResourcesManager::Instance().Load(path);
  if (!original) return;
  engine::Object& mask = GameWorld().Copy(original->Root(), panel_.gameObject.Get());
  mask.SetSiblingIndex(0);  // behind the previous mask
  engine::Image* image = mask.Get<engine::Image>();
  if (panel_.style.needDisableMaskRaycastTarget) image->hitTest = false;
  image->color.a = alpha;
  masks_.push_back({*image, alpha, image->blur, in, out});
}

void PanelAnimation::InsetToSafeArea(engine::Object& window) {
  if (!ScreenUtils::IsFullScreen() || window.Get<IgnoreFullScreenEdgeGapWindow>()) return;
  Element& element = *window.Get<Element>();
  const float edge = static_cast<float>(ScreenConst::FullScreenEdgeOffset);
  // The inset applies to one axis only: vertical in portrait, horizontal otherwise.
  float Vec2::*const axis = ScreenUtils::IsPortrait() ? &Vec2::y : &Vec2::x;
  // Each side moves away from the screen edge that it is anchored to.
  Vec2 min = element.OffsetMin();
  Vec2 max = element.OffsetMax();
  // With an edge of 40, anchors 0 and 1 give +40 and -40, so a stretched window loses 80 in size.
  // Two anchors at 0 shift the window by 40 without resizing it, and anchors at 0.5 leave it in
  // place.
  min.*axis += edge * (1 - 2 * element.anchorMin.*axis);
  max.*axis += edge * (1 - 2 * element.anchorMax.*axis);
  element.SetOffsets(min, max);
}

Tween PanelAnimation::FadeOf(CanvasGroup& group, bool open, Ease in) const {
  // Only opening resets the alpha; closing fades from the current value, which may be partway
  // through an interrupted opening.
  if (open) group.alpha = 0;
  return Change<&CanvasGroup::alpha>(group, open ? 1 : 0, motion_.duration, open ? in : Ease::OutCubic);
}

Tween PanelAnimation::FadeOf(const Mask& mask, bool open) const {
  using engine::Image;
  Image& image = *mask.image;
  const Ease ease = open ? mask.easeIn : mask.easeOut;
  if (open) image.color.a = image.blur = 0;
  return Change<&Image::color>(image, image.color.WithAlpha(open ? mask.alpha : 0), motion_.duration, ease)
      .With(Change<&Image::blur>(image, open ? mask.blur : 0, motion_.duration, ease));
}

/// What all animation kinds share: fading the whole panel and the masks behind it.
Tween PanelAnimation::Fades(bool open) const {
  // The wait gives the tween its full duration even if there is no canvas group or mask to fade,
  // so the final step isn't reached early.
  Tween all = Tween().Wait(motion_.duration);
  if (CanvasGroup* group = panel_.canvasGroup.Get()) {
    // Controls are off while either animation runs. Hit testing is switched on as soon as an
    // opening starts and off only when a close has finished.
    group->interactable = false;
    if (open) group->hitTest = true;
    all.With(FadeOf(*group, open, Ease::OutCubic));
  }
  for (const Mask& mask : masks_)
    if (mask.image) all.With(FadeOf(mask, open));
  // Holds a weak reference to the group, which may be gone by the time the tween ends.
  all.Then([group = panel_.canvasGroup, open] {
    if (!group) return;
    group->interactable = open;
    group->hitTest = open;
  });
  return all;
}

Tween PanelAnimation::WindowMotion(bool open) {
  Tween all;
  if (motion_.windows == PanelMotion::Zoom) {
    const engine::Vec3 small = engine::Vec3::kOne * kZoomedOut;
    if (open) window_->SetLocalScale(small);
    all.With(
        Scale(*window_, open ? engine::Vec3::kOne : small, motion_.duration, open ? motion_.easeIn : motion_.easeOut));
    all.With(FadeOf(window_->GetOrAdd<CanvasGroup>(), open));
  }
  // None and Zoom leave the side windows alone. Fade shares the loop below with Slide but skips
  // the movement.
  if (motion_.windows != PanelMotion::Slide && motion_.windows != PanelMotion::Fade) return all;
  for (const SideWindow& side : sides_) {
    if (!side.element) continue;
    if (open) side.element->GetObject().SetActive(true);
    all.With(FadeOf(*side.group, open));
    if (motion_.windows != PanelMotion::Slide) continue;
    // A bottom window 600 high with a side rate of 6 gets a travel of (0, -100): it starts 100
    // below its resting place and rises into it.
    const Vec2 travel = side.element->Size() / motion_.sideRate * side.side;
    if (open) side.element->SetAnchoredPosition(side.rest + travel);
    // Only x is negated, so top and bottom windows still leave the way they came. A right window
    // 1000 wide with a side rate of 1 enters from +1000 and exits to -1000.
    const Vec2 exitTravel = motion_.crosses ? Vec2{-travel.x, travel.y} : travel;
    all.With(Change<&Element::AnchoredPosition, &Element::SetAnchoredPosition>(
        *side.element, open ? side.rest : side.rest + exitTravel, motion_.duration,
        open ? motion_.easeIn : motion_.easeOut));
  }
  return all;
}

void PanelAnimation::Play(Tween tween) {
  engine::Tweens& tweens = GameWorld().Get<engine::Tweens>();
  tweens.Stop(running_);
  running_ = tweens.Play(tween, panel_.gameObject);
}

// Slide needs at least one side window and Zoom needs the centre one; None and Fade have no such
// requirement.
bool PanelAnimation::LacksWindow(const char* operation) const {
  const bool slides = motion_.windows == PanelMotion::Slide;
  const bool lacksSides = slides && sides_.empty();
  const bool lacksCentre = motion_.windows == PanelMotion::Zoom && !window_;
  if (!lacksSides && !lacksCentre) return false;
  // A content error, so it is logged in release mode too.
  engine::LogError(
      panel_.Name() + ": [" + motion_.name + "] " + operation + "() not execute, " +
      (slides ? "windowDic.Count <= 0: give its template a child 'TopWindow', 'BottomWindow', 'LeftWindow' or "
                "'RightWindow'"
              : "window == null: give its template a child 'Window'") +
      ", or choose another PanelAnimationType");
  return true;
}

void PanelAnimation::PlayOpen() {
  isOpen_ = true;
  panel_.gameObject->SetActive(true);
  // The object is already active, so a panel without the required windows still appears, just
  // without a tween.
  if (LacksWindow("PlayOpen")) return;
  Tween all = WindowMotion(true);
  if (motion_.fadesPanel) {
    all.With(Fades(true));
  } else if (CanvasGroup* group = panel_.canvasGroup.Get()) {  // a previous hide has left it transparent
    group->alpha = 1;
    group->interactable = group->hitTest = true;
  }
  Play(all);
}

void PanelAnimation::PlayClose(bool destroy) {
  isOpen_ = false;
  if (!panel_.gameObject) return;
  if (LacksWindow("PlayClose")) {
    if (destroy)
      GameWorld().Destroy(*panel_.gameObject);
    else
      panel_.gameObject->SetActive(false);
    return;
  }
  // The panel fades out whatever fadesPanel says, since that flag is read only on opening.
  Tween all = WindowMotion(false).With(Fades(false));
  if (destroy)
    all.Then([object = panel_.gameObject] {
      if (object) GameWorld().Destroy(*object);
    });
  Play(all);
  // Hiding with None takes effect at once. The other kinds leave the object active and rely on the
  // fades to make it disappear.
  if (motion_.windows == PanelMotion::None && !destroy) panel_.gameObject->SetActive(false);
}

}  // namespace framework
