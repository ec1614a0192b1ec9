/*
 * Fades in the look that LoadingManager names, runs a row of dots while the panel is open, and
 * fades both out before closing. LoadingModule lets go of the panel before the fade-out starts;
 * the panel's own close follows from the callback at its end.
 */
#include "gameplay/base/loading/LoadingPanel.hpp"

#include "engine/ui/elements/Element.hpp"
#include "gameplay/base/loading/LoadingManager.hpp"

namespace gameplay {

using engine::CanvasGroup;
using engine::Change;
using engine::Element;

CanvasGroup& LoadingPanel::CurrentLook() const {
  return *looks[static_cast<int>(LoadingManager::Instance().CurrentLoadingType)];
}

void LoadingPanel::Awake() {
  constexpr float kFadeInTime = 0.6f;
  // Only the chosen look stays active, and it starts transparent so that the fade-in begins at 0.
  for (const Bound<CanvasGroup>& look : looks) {
    look->GetObject().SetActive(look.Get() == &CurrentLook());
    look->alpha = 0;
  }
  Play(Change<&CanvasGroup::alpha>(CurrentLook(), 1.0f, kFadeInTime));
}

/// One dot after the other lights up.
void LoadingPanel::Update(float /*deltaTime*/) {
  constexpr double kTimePerDot = 0.2;
  constexpr float kDimOpacity = 0.3f;
  const auto& row = dots->GetObject().Children();
  // The remainder wraps the count around the row: with three dots, 0.5 s gives 2 and lights the
  // third, and 0.7 s gives 3 and lights the first again.
  const size_t lit = static_cast<size_t>(framework::GameWorld().RealTime() / kTimePerDot) % row.size();
  for (size_t i = 0; i < row.size(); ++i) row[i]->Get<Element>()->opacity = i == lit ? 1 : kDimOpacity;
}

void LoadingPanel::CloseWithAnimation(Callback closed) {
  constexpr float kFadeOutTime = 0.3f;
  // Ends a fade-in that may still be running, so that two tweens don't write the same alpha.
  KillAllTweens();
  const auto finish = [this, closed = std::move(closed)] {
    canvasGroup->hitTest = false;  // nothing is left to see, so the closing animation must not swallow presses
    closed();
  };
  Play(Change<&CanvasGroup::alpha>(CurrentLook(), 0.0f, kFadeOutTime)
           .With(Change<&Element::opacity>(*dots, 0.0f, kFadeOutTime))
           .Then(finish));
}

void LoadingModule::ClosePanel(const framework::MessageParams& parameters) {
  isPanelOpen_ = false;
  if (!HasPanel()) return;
  LoadingPanel* closing = std::exchange(panel, nullptr).get();  // its object owns it, and its tweens end with it
  // The callback keeps its own pointer, since by then the member is null or holds a newer panel.
  closing->CloseWithAnimation([closing, parameters] { closing->ClosePanel(parameters); });
}

}  // namespace gameplay
