/*
 * Names the framework's component types and its own UI modules to the registries that need to know
 * them. AddTypes hands the component classes to the registry it is given, while ProvideScreens
 * goes through Provide to the manager that keeps such members. Neither starts anything itself.
 */
#include "framework/launch/Types.hpp"

#include "framework/busy/BlockUIInput.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/cameras/CameraTouch.hpp"
#include "framework/cloud/CloudSaveManager.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/effects/ButtonSlideFillEffect.hpp"
#include "framework/effects/Decorations.hpp"
#include "framework/effects/UIRotateSelf.hpp"
#include "framework/events/EventUtil.hpp"
#include "framework/launch/GameManager.hpp"
#include "framework/launch/Provide.hpp"
#include "framework/popups/PopupTip.hpp"
#include "framework/popups/PopupWindow.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/scenes/SleepWakeupManager.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/WideScreens.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "framework/utils/ColliderTrigger.hpp"

namespace framework {

void AddTypes(engine::ComponentTypes& types) {
  // GameManager stands first because update order follows registration order: its Frame runs
  // queued main-thread work and the game systems before the types listed after it get their turn.
  // Insert new types with that in mind.
  types.Add<GameManager, CoroutineManager, AppSceneManager, SleepWakeupManager, CameraManager, CloudSaveManager,
            ConfigDataManager>();
  types.Add<PanelRoot, PanelLifetime, EntityRoot, IgnorePanelCanvasGroup, IgnoreFullScreenEdgeGapWindow>();
  types.Add<CameraHorizontalPivot, CameraVerticalPivot, CameraVerticalSphere, CameraPinchZoom>();
  types.Add<UIRotateSelf, ButtonSlideFillEffect, ButtonSelectedSlideFillEffect, CommonButtonEffect, ButtonSound,
            Gradient, UIImageShine>();
  types.Add<IgnoreFullScreenEdgeWideScrollView, FullScreenEdgeGap, FullScreenEdgeGapForGrid, UISortLayerByPosY,
            StreamHighLight, ParticleEffectCallBack, UIRenderMesh, UIPolygonRaycastTarget>();
  types.Add<EventListener, EventTriggerListener, ClickListener, DragListener, EventConnector, ClickConnector,
            DragConnector, EventPenetrater, ClickPenetrater, DragPenetrater, ColliderTrigger>();
}

void ProvideScreens() {
  // Provide picks the manager by base class, and whatever is no model, proxy or game system goes
  // to UIModuleManager.
  Provide<BlockUIInputModule, NetworkLoadingModule, PopupDialogModule, PopupTipModule, PopupWarningModule>();
}

}  // namespace framework
