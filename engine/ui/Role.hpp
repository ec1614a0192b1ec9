#pragma once

namespace engine {

/// What a component does for its element. Layout and drawing tell kinds apart by it, without a search.
struct Role {
  enum : int { kNone, kGraphic, kRecolor, kCanvasGroup, kLayoutElement, kHitArea };
};

}  // namespace engine
