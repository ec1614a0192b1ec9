#pragma once

namespace engine {

/// Type tags that let layout, painting and hit testing classify components without dynamic_cast.
struct Role {
  enum : int { kNone, kGraphic, kVertexColorModifier, kCanvasGroup, kLayoutElement, kHitArea };
};

}  // namespace engine
