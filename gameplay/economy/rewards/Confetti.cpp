/*
 * Computes a burst from the tween's progress alone: position, spin and opacity are set afresh on
 * every update, so no piece keeps any state.
 */
#include "gameplay/economy/rewards/Confetti.hpp"

#include <cmath>

#include "engine/math/Numbers.hpp"
#include "engine/ui/elements/Element.hpp"

namespace gameplay {

engine::Tween ConfettiBurst(engine::Object& root, float radius) {
  constexpr float kSeconds = 1.2f;
  constexpr float kGoldenAngle = 2.39996f;  // radians; spreads any number of pieces evenly
  constexpr float kMinReach = 0.55f;        // fraction of the radius
  constexpr float kFall = 0.3f;             // likewise
  constexpr float kSpin = 540;              // degrees
  constexpr float kFadeFraction = 0.35f;

  // The lambda holds the root by reference, so the root must outlive the tween.
  return engine::Tween(root, kSeconds, engine::Ease::Linear, [&root, radius](float t) {
    // Fast at first, then slow: halfway through, the pieces have covered 94% of their way.
    const float spread = 1 - std::pow(1 - t, 4.0f);
    float index = 0;
    for (const auto& piece : root.Children()) {
      const float angle = ++index * kGoldenAngle;
      // The fractional part of index * 1.414 scatters the distances: piece 1 reaches 0.74 of the
      // radius, piece 2 0.92.
      const float reach = kMinReach + (1 - kMinReach) * engine::Repeat(index * std::sqrt(2.0f), 1.0f);
      const engine::Vec3 outward{std::cos(angle), std::sin(angle), 0};
      piece->SetLocalPosition((outward * (reach * spread) - engine::Vec3::kUp * (kFall * t * t)) * radius);
      piece->SetLocalRotation(engine::Quat::Euler(0, 0, angle / engine::kDegrees + kSpin * t * outward.x));
      // Stays at 1 until t = 0.65, then falls to 0.
      piece->Get<engine::Element>()->opacity = engine::Clamp01((1 - t) / kFadeFraction);
    }
  });
}

}  // namespace gameplay
