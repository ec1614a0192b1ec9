/*
 * Shows debug text by copying a label template into the GM layer and starting a coroutine that
 * destroys the copy at the end of the frame. Text that should stay visible must therefore be
 * requested again every frame.
 */
#include "framework/screens/GUIUtils.hpp"

#include "engine/ui/elements/Text.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/screens/UICanvasManager.hpp"

namespace framework {

static engine::Task DestroyAtEndOfFrame(engine::Ref<engine::Object> object) {
  co_await engine::EndOfFrame();
  GameWorld().Destroy(*object);
}

void GUIUtils::OnGUIText(const std::string& content) {
  const auto original = ResourcesManager::Instance().Load("Prefabs/Common/DebugLabel");
  if (!original) return;
  engine::Object& label =
      GameWorld().Copy(original->Root(), &UICanvasManager::Instance().GetPanelLayer(PanelLayer::GMLayer));
  engine::Text& text = *label.Get<engine::Text>();
  text.text = content;
  text.Run(DestroyAtEndOfFrame(label));
}

}  // namespace framework
