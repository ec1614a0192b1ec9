#pragma once
#include <initializer_list>

#include "engine/objects/Object.hpp"

namespace engine {

enum class UiEventKind : uint8_t {
  Enter,  ///< the pointer comes over it
  Exit,
  Down,
  Up,     ///< wherever the pointer is by then
  Click,  ///< pressed and released over it
  Grab,   ///< pressed, to whoever would get the drag
  BeginDrag,
  Drag,
  EndDrag,
  Drop,  ///< something dragged was released over it
  Scroll,
  Select,
  Deselect,
  UpdateSelect,  ///< every frame while selected
  Submit,        ///< Return, or the pad's A, while selected
  Move           ///< an arrow or the pad's cross, while selected; `delta` tells the way
};

/// Several kinds of events.
class UiEventKinds {
 public:
  constexpr UiEventKinds(std::initializer_list<UiEventKind> kinds) {
    for (const UiEventKind kind : kinds) bits_ |= 1u << static_cast<int>(kind);
  }
  static constexpr UiEventKinds All() {
    UiEventKinds all{};
    all.bits_ = ~0u;
    return all;
  }
  constexpr UiEventKinds operator|(UiEventKinds other) const {
    other.bits_ |= bits_;
    return other;
  }
  constexpr bool Has(UiEventKind kind) const { return bits_ >> static_cast<int>(kind) & 1; }

 private:
  uint32_t bits_ = 0;
};

/// What a pointer or key did to an element. Positions are pixels of the screen.
struct UiEvent {
  int pointer = 0;  ///< 0 the mouse, fingers from 1
  Vec2 position;
  Vec2 delta;  ///< since the event before; of a wheel: notches to the right and up
  Vec2 pressPosition;
  int clickCount = 0;      ///< quick clicks one after another on the same element
  Ref<Object> hit;         ///< the front-most thing under the pointer
  Ref<Object> pressedHit;  ///< the front-most thing where it was pressed
  Ref<Object> pressed;     ///< who took the press
  Ref<Object> dragged;     ///< who is being dragged
};

/// A component that reacts to events on its object, and on its children where these don't take a kind themselves.
class UiEventHandler {
 public:
  virtual ~UiEventHandler() = default;
  virtual UiEventKinds Handled() const = 0;
  virtual void Handle(UiEventKind kind, UiEvent& event) = 0;
};

}  // namespace engine
