#pragma once
#include "engine/input/Input.hpp"
#include "engine/ui/events/UiEvent.hpp"

namespace engine {

/// Sends what the player does to the elements of the interface: a pointer's events to the front-most thing under it, or
/// to the nearest one above that takes them. Of several in a world the one switched on first acts; switched off it
/// sends nothing. It keeps the selected element, which Return and the pad's A submit.
class EventDispatcher : public Component {
 public:
  FIELDS(EventDispatcher)
  FIELD(bool, severalPointers, true);  ///< off: only the first finger counts
  FIELD(Color, focusColor);            ///< of the start box around what is selected without a pointer
  FIELD(float, dragDistance, 12);      ///< units from the press before it counts as dragging

  // ---- the selected element ----
  Object* Selected() const { return selected_.Get(); }
  void Select(Object* object);
  /// Whether the selected element gets a start box: since it was selected by code or a key, no pointer was used.
  bool ShowsSelection() const { return showsSelection_; }

  // ---- what lies where ----
  std::vector<Object*> Cast(Vec2 position) const;  ///< the front-most first
  bool IsOver(int pointer) const;                  ///< whether a pointer is over something of the interface
  /// Whether a pointer could hit the object now. Submit and Move go only to such a one, so a modal blocks them too.
  bool IsReachable(const Object& object) const;

  // ---- sending ----
  /// Calls the handlers on this object; whether there was one.
  bool Send(Object& object, UiEventKind kind, UiEvent& event) const;
  /// The object itself or the nearest one above that takes a kind of event.
  static Object* FindHandler(Object* from, UiEventKind kind);
  /// What the player did since the last frame.
  void Take(const Input& input);

  void Enable() override;
  void Disable() override;

 private:
  struct Pointer {
    UiEvent event;
    Ref<Object> entered, toLeave;  ///< who was told that it came, and who will be told when it goes
    bool isDown = false, mayClick = false, drags = false;
    double downTime = -1;
    Ref<Object> lastClicked;
  };
  Pointer& Find(int pointer);
  void Press(Pointer& pointer);
  void MoveTo(Pointer& pointer, Vec2 position);
  void Release(Pointer& pointer, bool canceled);
  void Hover(Pointer& pointer, Object* hit);
  Object* SendUp(Object* from, UiEventKind kind, UiEvent& event) const;
  void SendSelected(UiEventKind kind, Vec2 delta = {});

  std::vector<Pointer> pointers_;
  Ref<Object> selected_;
  bool showsSelection_ = false;
};

}  // namespace engine
