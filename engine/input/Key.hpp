/*
 * Lists the input controls once, in ENGINE_KEYS, and expands that list twice: into the enumerators
 * of Key and into their names as strings. Both expansions keep the same order, so the number of a
 * key is also the index of its name. A new control therefore needs just one new KEY entry.
 */
#pragma once
#include <array>
#include <cstdint>

namespace engine {

// clang-format off
#define ENGINE_KEYS(KEY) \
  KEY(None) \
  KEY(A) KEY(B) KEY(C) KEY(D) KEY(E) KEY(F) KEY(G) KEY(H) KEY(I) KEY(J) KEY(K) KEY(L) KEY(M) \
  KEY(N) KEY(O) KEY(P) KEY(Q) KEY(R) KEY(S) KEY(T) KEY(U) KEY(V) KEY(W) KEY(X) KEY(Y) KEY(Z) \
  KEY(Alpha1) KEY(Alpha2) KEY(Alpha3) KEY(Alpha4) KEY(Alpha5) KEY(Alpha6) KEY(Alpha7) KEY(Alpha8) KEY(Alpha9) \
  KEY(Alpha0) KEY(F1) KEY(F2) KEY(F3) KEY(F4) KEY(F5) KEY(F6) KEY(F7) KEY(F8) KEY(F9) KEY(F10) KEY(F11) KEY(F12) \
  KEY(UpArrow) KEY(DownArrow) KEY(LeftArrow) KEY(RightArrow) KEY(Home) KEY(End) KEY(PageUp) KEY(PageDown) \
  KEY(Return) KEY(Escape) KEY(Backspace) KEY(Delete) KEY(Tab) KEY(Space) KEY(Minus) KEY(Equals) KEY(Comma) KEY(Period) \
  KEY(BackQuote) KEY(LeftShift) KEY(RightShift) KEY(LeftControl) KEY(RightControl) KEY(LeftAlt) KEY(RightAlt) \
  KEY(Keypad1) KEY(Keypad2) KEY(Keypad3) KEY(Keypad4) KEY(Keypad5) KEY(Keypad6) KEY(Keypad7) KEY(Keypad8) \
  KEY(Keypad9) KEY(Keypad0) \
  KEY(MouseLeft) KEY(MouseRight) KEY(MouseMiddle) \
  KEY(PadA) KEY(PadB) KEY(PadX) KEY(PadY) KEY(PadBack) KEY(PadMenu) KEY(PadLeftClick) KEY(PadRightClick) \
  KEY(PadLeftBumper) KEY(PadRightBumper) KEY(PadUp) KEY(PadDown) KEY(PadLeft) KEY(PadRight) \
  KEY(PadLeftTrigger) KEY(PadRightTrigger) \
  KEY(LeftStickLeft) KEY(LeftStickRight) KEY(LeftStickDown) KEY(LeftStickUp) \
  KEY(RightStickLeft) KEY(RightStickRight) KEY(RightStickDown) KEY(RightStickUp)
// clang-format on

/// A key, a mouse button, or one control of a gamepad; a stick is four half-axes. PadA is the bottom face button,
/// whatever its label.
enum class Key : uint8_t {
// Values count up from None = 0 in list order, so an entry inserted in the middle shifts all later
// ones. The digit 0 comes after 9, both for Alpha and Keypad.
#define ENGINE_KEY(name) name,
  ENGINE_KEYS(ENGINE_KEY)
#undef ENGINE_KEY
};

// The argument's value is not read. The array takes its length from the list.
constexpr auto NamesOf(Key) {
#define ENGINE_KEY(name) #name,
  return std::to_array<const char*>({ENGINE_KEYS(ENGINE_KEY)});
#undef ENGINE_KEY
}

}  // namespace engine
