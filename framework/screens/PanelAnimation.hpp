#pragma once
#include <vector>

#include "engine/tween/Tweens.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Element.hpp"
#include "engine/ui/elements/Image.hpp"
#include "framework/screens/PanelBase.hpp"

namespace framework {

/// The parameters of one kind of open and close animation.
struct PanelMotion {
  enum Windows { None, Zoom, Slide, Fade } windows;  ///< in addition to the whole panel's fade
  float duration;                                    ///< s
  float sideRate;                                    ///< a side window slides by its width or height divided by this
  engine::Ease easeIn;                               ///< of the slide in
  engine::Ease easeOut;                              ///< of the slide out
  bool crosses;                                      ///< left and right windows exit on the opposite side
  bool fadesPanel;                                   ///< on opening too, not only on closing
  const char* name;                                  ///< for the log

  static const PanelMotion& Of(PanelAnimationType type);
  static const PanelMotion kBottomInBottomOut;  ///< no animation type has these two: panels choose them explicitly
  static const PanelMotion kRightInLeftOut;
};

/// Tweens a panel open and closed, in real time. The template names the windows: "Window" in the centre, and
/// "LeftWindow", "RightWindow", "TopWindow" and "BottomWindow", which slide in from their sides. A new animation
/// cancels the running one; closing starts from the current values, so a hidden panel doesn't flash.
class PanelAnimation {
 public:
  PanelAnimation(PanelBase& panel, const PanelMotion& motion);
  void PlayOpen();
  void PlayClose(bool destroy);            ///< destroys the object at the end, or only hides it
  bool IsOpen() const { return isOpen_; }  ///< until it starts to hide or close

 private:
  struct SideWindow {
    engine::Ref<engine::Element> element;
    engine::Ref<engine::CanvasGroup> group;
    engine::Vec2 side;  ///< direction it enters from: (-1, 0) is the left
    engine::Vec2 rest;  ///< its anchored position while the panel is open
  };
  struct Mask {
    engine::Ref<engine::Image> image;
    float alpha;  ///< while the panel is open
    float blur;   ///< likewise
    engine::Ease easeIn;
    engine::Ease easeOut;
  };
  void AddMask(const char* path, bool wanted, float alpha, engine::Ease in, engine::Ease out);
  void InsetToSafeArea(engine::Object& window);
  engine::Tween Fades(bool open) const;
  engine::Tween FadeOf(const Mask& mask, bool open) const;
  engine::Tween FadeOf(engine::CanvasGroup& group, bool open, engine::Ease in = engine::Ease::InCubic) const;
  engine::Tween WindowMotion(bool open);
  bool LacksWindow(const char* operation) const;  ///< logs an error; the animation is then skipped
  void Play(engine::Tween tween);

  PanelBase& panel_;
  const PanelMotion& motion_;
  engine::Ref<engine::Object> window_;
  std::vector<SideWindow> sides_;
  std::vector<Mask> masks_;
  engine::Playing running_;
  bool isOpen_ = false;
};

}  // namespace framework
