/*
 * Declares two panels that poll: Start and each Update run the same RefreshPanel with empty
 * parameters, so a changed setting or a new car shows up on the next update without a message. The
 * elements are bound by their path in the layout, so renaming an object there means changing the
 * path here. Each panel has a module type of its own, through which it is registered.
 */
#pragma once
#include "engine/ui/elements/Arc.hpp"
#include "engine/ui/elements/RawImage.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/PanelModule.hpp"

// The two round instruments of the HUD. Each can be switched off in the settings.
namespace gameplay {

/// Speed, RPM, gear and boost of the player's car.
class HUDSpeedometerPanel : public framework::PanelBase {
 public:
  explicit HUDSpeedometerPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer}) {}
  void Start() override { RefreshPanel({}); }
  void Update(float /*deltaTime*/) override { RefreshPanel({}); }
  void RefreshPanel(const MessageParams& parameters) override;

 private:
// A string literal, so that the compiler can join it with the path pieces that follow it;
// undefined again below to keep the short name out of the files that include this one.
#define GAUGE "RightWindow/RightGrid/Root_CanvasGroup"
  Bound<engine::Object> root{this, GAUGE};
  // Both places lie beside the root, not under it, so moving the root leaves them where they are;
  // with the same parent, their local positions can be copied to it as they stand.
  Bound<engine::Object> place{this, "RightWindow/RightGrid/Place_Transform"};
  Bound<engine::Object> cockpitPlace{this, "RightWindow/RightGrid/CockpitPlace_Transform"};
  Bound<engine::Text> speedBackgroundText{this, GAUGE "/SpeedKPH/SpeedBackground_Text"};
  Bound<engine::Text> speedText{this, GAUGE "/SpeedKPH/Speed_Text"};
  Bound<engine::Text> speedUnitText{this, GAUGE "/SpeedKPH/SpeedUnit_Text"};
  Bound<engine::Arc> speedArc{this, GAUGE "/SpeedKPH/SpeedFill_Arc"};
  Bound<engine::Object> needle{this, GAUGE "/Needle/Needle_Image"};
  Bound<engine::Text> gearText{this, GAUGE "/Gear/Gear_Text"};
  Bound<engine::Text> tachometerText{this, GAUGE "/Tachometer/Tachometer_Text"};
  Bound<engine::Arc> rpmArc{this, GAUGE "/Tachometer/RPMFill_Arc"};
  Bound<engine::Object> nOSRootTransform{this, GAUGE "/NOSRoot_Transform"};
  Bound<engine::Arc> nosArc{this, GAUGE "/NOSRoot_Transform/NOSFill_Arc"};
#undef GAUGE
};

class HUDSpeedometerModule : public framework::PanelModule<HUDSpeedometerPanel> {};

/// The frame around the minimap camera's picture.
class HUDMapPanel : public framework::PanelBase {
 public:
  explicit HUDMapPanel(framework::UIModuleBase& module)
      : PanelBase(module, {.panelLayer = framework::PanelLayer::UpponViewLayer}) {}
  void Start() override { RefreshPanel({}); }
  void Update(float /*deltaTime*/) override { RefreshPanel({}); }  ///< it opens before the race has a minimap
  void RefreshPanel(const MessageParams& parameters) override;

 private:
  Bound<engine::Object> root{this, "LeftWindow/LeftGrid/Root_CanvasGroup"};
  Bound<engine::RawImage> miniMapRawImage{this, "LeftWindow/LeftGrid/Root_CanvasGroup/MiniMap_RawImage"};
};

class HUDMapModule : public framework::PanelModule<HUDMapPanel> {};

}  // namespace gameplay
