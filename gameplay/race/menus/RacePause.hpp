/*
 * Declares the pause panel and the module that opens and closes it. The panel only displays and
 * forwards clicks; ending the pause is the module's part, so that each way of closing resumes the
 * race.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

namespace gameplay {

/// The pause menu: resume, settings, or leave the race.
class RacePausePanel : public framework::PanelBase {
 public:
  explicit RacePausePanel(framework::UIModuleBase& module)
      : PanelBase(module,
                  {.panelLayer = framework::PanelLayer::UpponViewLayer, .needBlackMask = true, .needBlurMask = true}) {}
  void Awake() override;
  // The empty parameters do no harm, because RefreshPanel ignores them and reads the models.
  void Start() override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  // The strings are paths below the panel's root, so an object renamed or moved in the layout
  // needs the same change here.
  Bound<engine::Button> backgroundCloseButton{this, "BackgroundClose_Button"};
  Bound<engine::Button> closeButton{this, "LeftWindow/Popup/Close_Button"};
  Bound<engine::Button> settingsButton{this,
                                       "LeftWindow/Popup/VerticalLayoutGroup/Settings_GridLayoutGroup/Settings_Button"};
  Bound<engine::Button> exitRaceButton{this,
                                       "LeftWindow/Popup/VerticalLayoutGroup/Exit_GridLayoutGroup/ExitRace_Button"};
  Bound<engine::Text> trackText{this, "LeftWindow/Popup/Track_Text"};
  Bound<engine::Image> trackImage{this, "RightWindow/Track_Image"};
  Bound<engine::Text> versionText{this, "LeftWindow/Popup/BottomDisplay/Version_Text"};
};

class RacePauseModule : public framework::PanelModule<RacePausePanel> {
 public:
  void OnCloseClick() override;  ///< resumes the race
};

}  // namespace gameplay
