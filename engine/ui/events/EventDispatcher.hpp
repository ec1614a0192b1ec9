#pragma once
#include "engine/input/Input.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// Turns raw input into UI events. Pointer events go to the frontmost hit and bubble up to the nearest ancestor that
/// handles them; keyboard and gamepad events go to the selected (focused) element. If a world has several dispatchers,
/// the first enabled one is active.
class EventDispatcher : public Component {
 public:
  FIELDS(EventDispatcher)
  FIELD(bool, severalPointers, true);  ///< multi-touch; if false, only the first finger counts
  FIELD(Color, focusColor);            ///< of the focus indicator
  FIELD(float, dragDistance, 12);      ///< drag threshold in units

  // ---- selection ----
  Object* Selected() const { return selected_.Get(); }
  void Select(Object* object);
  /// Whether the focus indicator is shown: no pointer has been used since code or a key set the selection.
  bool ShowsSelection() const { return showsSelection_; }
  bool SubmittedThisFrame() const;  ///< so that the same press isn't used twice

  // ---- hit testing ----
  std::vector<Object*> Cast(Vec2 position) const;  ///< front to back
  bool IsOver(int pointer) const;                  ///< whether the pointer is over any UI
  /// Whether a pointer could hit the object now. Submit and Move require this, so a modal blocks them too.
  bool IsReachable(const Object& object) const;

  // ---- dispatch ----
  /// Calls the object's handlers; returns whether it had any.
  bool Send(Object& object, UiEventKind kind, UiEvent& event) const;
  /// The object or its nearest ancestor that handles this kind of event.
  static Object* FindHandler(Object* from, UiEventKind kind);
  /// Dispatches the input events of this frame.
  void ProcessInput(const Input& input);

  void Enable() override;
  void Disable() override;

 private:
  struct Pointer {
    UiEvent event;
    Ref<Object> entered;     ///< received the last Enter
    Ref<Object> exitTarget;  ///< will receive Exit
    bool isDown = false;
    bool mayClick = false;
    bool isDragging = false;
    double downTime = -1;
    Ref<Object> lastClicked;
  };
  Pointer& PointerFor(int pointer);
  void Press(Pointer& pointer);
  void MoveTo(Pointer& pointer, Vec2 position);
  void Release(Pointer& pointer, bool canceled);
  void Hover(Pointer& pointer, Object* hit);
  Object* Bubble(Object* from, UiEventKind kind, UiEvent& event) const;
  void Submit(const Input& input);
  void SendSelected(UiEventKind kind, Vec2 delta = {});

  std::vector<Pointer> pointers_;
  Ref<Object> selected_;
  bool showsSelection_ = false;
  uint32_t submitFrame_ = 0;  ///< frames count from 1
};

}  // namespace engine
