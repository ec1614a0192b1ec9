#pragma once
#include "engine/ui/elements/Element.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// Covers a scene change with the look that LoadingManager asks for.
class LoadingPanel : public framework::PanelBase {
 public:
  explicit LoadingPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::LoadingLayer}) {}
  void Awake() override;
  void Update(float deltaTime) override;
  void CloseWithAnimation(Callback closed) override;

 private:
  engine::CanvasGroup& CurrentLook() const;

  /// In the order of LoadingType.
  Bound<engine::CanvasGroup> looks[5] = {{this, "FilmLoading_CanvasGroup"},
                                         {this, "LogoLoading_CanvasGroup"},
                                         {this, "AllBlackTransit_CanvasGroup"},
                                         {this, "GarageSceneLoading_CanvasGroup"},
                                         {this, "RaceSceneLoading_CanvasGroup"}};
  Bound<engine::Element> dots{this, "BottomWindow/Dot_GridLayoutGroup"};
};

class LoadingModule : public framework::PanelModule<LoadingPanel> {
 public:
  /// Forgets the panel at once, so an open during its fade-out builds a second one.
  void ClosePanel(const framework::MessageParams& parameters) override;
};

}  // namespace gameplay
