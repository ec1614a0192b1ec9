/*
 * Declares a shared base for the hub pages, the two pages themselves and their modules. The base
 * sets the side gaps in Start and offers the helper that ties a tile to a message; each page binds
 * its own tiles and connects them in Awake.
 */
#pragma once
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

// Two tab pages of the main menu, each a row of tiles that open other screens.
namespace gameplay {

// Common start of the tile paths; it ends in a slash, so a tile adds just its name. It is
// undefined again after the last page.
#define HUB_TILE "Scroll View/Viewport/Content_VerticalLayoutGroup/FirstLine_HorizontalLayout/"

class HubPanel : public framework::PanelBase {
 public:
  explicit HubPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Start() override;

 protected:
  void OpenOnClick(const Bound<engine::Button>& tile, std::string_view openMessage);

 private:
  Bound<engine::Element> content{this, "Scroll View/Viewport/Content_VerticalLayoutGroup"};
};

// Its tiles can be hidden one by one, depending on which module entries are open.
class DiscoveryPanel : public HubPanel {
 public:
  using HubPanel::HubPanel;
  void Awake() override;

 private:
  Bound<engine::Button> achievementTile{this, HUB_TILE "Achievement_Button"};
  Bound<engine::Button> spinTile{this, HUB_TILE "Spin_Button"};
  Bound<engine::Button> checkInTile{this, HUB_TILE "CheckIn_Button"};
};

class ActivityPanel : public HubPanel {
 public:
  using HubPanel::HubPanel;
  void Awake() override;
  // Ignores its parameters, which is why Awake can call it with none.
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  Bound<engine::Button> adsMissionTile{this, HUB_TILE "AdsMission_Button"};
  Bound<engine::Button> loginGiftTile{this, HUB_TILE "LoginGift_Button"};
  Bound<engine::Text> loginGiftTitle{this, HUB_TILE "LoginGift_Button/HightLightImage/LoginGiftTitle_Text"};
};

#undef HUB_TILE

// The modules add nothing to PanelModule, which needs only the panel's type.
class DiscoveryModule : public framework::PanelModule<DiscoveryPanel> {};
class ActivityModule : public framework::PanelModule<ActivityPanel> {};
class ActivityModel : public framework::ModelSingleton<ActivityModel> {};

}  // namespace gameplay
