#pragma once
#include <vector>

#include "engine/tween/Tweens.hpp"
#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Element.hpp"
#include "engine/ui/Image.hpp"
#include "framework/screens/PanelBase.hpp"

namespace framework {

/// How a panel comes and goes. Only these numbers differ from kind to kind.
struct PanelMotion {
  enum Windows { None, Zoom, Slide, Fade } windows;  ///< what its windows do besides the fade of the whole panel
  float duration;                                    ///< s
  float sideRate;                                    ///< a side window slides by its width or height divided by this
  engine::Ease in, out;                              ///< of the slide
  bool crosses;                                      ///< left and right windows leave at the other side
  bool fadesPanel;                                   ///< also when it opens
  const char* name;                                  ///< for the log

  static const PanelMotion& Of(PanelAnimationType type);
  static const PanelMotion kBottomInBottomOut, kRightInLeftOut;  ///< for panels that ask for them themselves
};

/// Opens and closes one panel. Its template names the windows: "Window" in the middle, and "LeftWindow", "RightWindow",
/// "TopWindow", "BottomWindow", which come from their sides. Runs in real time. A new motion stops the older one,
/// and one that closes begins from what is seen, so that a hidden panel doesn't flash up.
class PanelAnimation {
 public:
  PanelAnimation(PanelBase& panel, const PanelMotion& motion);
  void PlayOpen();
  void PlayClose(bool destroy);            ///< with the panel's object at the end, or it stays for the next opening
  bool IsOpen() const { return isOpen_; }  ///< from the start of its opening to the start of its hiding or closing

 private:
  struct SideWindow {
    engine::Ref<engine::Element> element;
    engine::Ref<engine::CanvasGroup> group;
    engine::Vec2 side;  ///< where it comes from: (-1, 0) is the left
    engine::Vec2 rest;  ///< its anchored position while the panel is open
  };
  struct Mask {
    engine::Ref<engine::Image> image;
    float alpha, blur;  ///< while the panel is open
    engine::Ease in, out;
  };
  void AddMask(const char* path, bool wanted, float alpha, engine::Ease in, engine::Ease out);
  void KeepClearOfEdges(engine::Object& window);
  engine::Tween Fades(bool open) const;
  engine::Tween FadeOf(const Mask& mask, bool open) const;
  engine::Tween FadeOf(engine::CanvasGroup& group, bool open, engine::Ease in = engine::Ease::InCubic) const;
  engine::Tween WindowMotion(bool open);
  bool LacksWindow(const char* operation) const;  ///< then it comes and goes at once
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
