#pragma once
#include <initializer_list>

#include "engine/objects/Object.hpp"

namespace engine {

enum class UiEventKind : uint8_t {
  Enter,  ///< the pointer starts to hover
  Exit,
  Down,
  Up,     ///< sent to the pressed object, wherever the pointer is
  Click,  ///< pressed and released over it
  Grab,   ///< sent on press to the object that would get the drag
  BeginDrag,
  Drag,
  EndDrag,
  Drop,  ///< a drag ended over it
  Scroll,
  Select,
  Deselect,
  UpdateSelect,  ///< every frame while selected
  Submit,        ///< Return, or the pad's A, while selected
  Move           ///< arrow key or D-pad, while selected; `delta` is the direction
};

/// A bit set of event kinds.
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

/// The data of a pointer or navigation event. Positions are screen pixels.
struct UiEvent {
  int pointer = 0;  ///< 0 the mouse, fingers from 1
  Vec2 position;
  Vec2 delta;  ///< since the previous event; for a wheel, notches right and up
  Vec2 pressPosition;
  int clickCount = 0;      ///< 2 for a double click, and so on
  Ref<Object> hit;         ///< frontmost object under the pointer
  Ref<Object> pressedHit;  ///< frontmost object at the press
  Ref<Object> pressed;     ///< the object that handled the press
  Ref<Object> dragged;     ///< the object being dragged
};

/// Interface for components that handle events on their object, including those that bubble up from children.
class UiEventHandler {
 public:
  virtual ~UiEventHandler() = default;
  virtual UiEventKinds Handled() const = 0;
  virtual void Handle(UiEventKind kind, UiEvent& event) = 0;
};

}  // namespace engine
