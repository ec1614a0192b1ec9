/*
 * Works out the side margin of the menu screens from the current canvas width and restyles tab
 * buttons. A tab's target size and colours follow from whether it is selected; they are then
 * either set at once or reached through a short tween. The model keeps no record of the selected
 * tab, so the caller has to refresh both the old and the new one.
 */
#include "gameplay/economy/widgets/MainMenuModel.hpp"

#include <cmath>

#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "gameplay/base/device_input/PhysicsDeviceInputManager.hpp"

namespace gameplay {

int MainMenuModel::MainMenuLeftGap() const {
  constexpr float kContentWidth = 1720;
  constexpr float kRoundingError = 0.01f;  // of the canvas's scale, which must not add a whole unit
  const float canvasWidth = framework::UICanvasManager::Instance().Canvas()->rectTransform()->Size().x;
  // A canvas 1920 wide gives 100 - 0.01, rounded up to 100; without the subtraction, a width of
  // 1920.01 would give 101. A canvas narrower than the content gives a negative gap: 1600 gives
  // -60.
  return static_cast<int>(std::ceil((canvasWidth - kContentWidth) / 2 - kRoundingError));
}

void MainMenuModel::RefreshButtonDisplay(bool selected, engine::Button& button, bool animated) const {
  using engine::Change;
  constexpr engine::Vec2 kSelectedSize{400, 80};
  constexpr engine::Vec2 kNormalSize{320, 70};
  constexpr float kDuration = 0.15f;  // s

  engine::Element& element = *button.GetObject().Get<engine::Element>();
  engine::Image& image = *button.GetObject().Get<engine::Image>();
  // The button's object needs an Element and an Image, and a Text among its children, since all
  // three are dereferenced unchecked.
  engine::Text& label = *button.GetObject().Find<engine::Text>(engine::Search::Children, true);
  const engine::Vec2 size = selected ? kSelectedSize : kNormalSize;
  const engine::Color fill = selected ? selectedButtonColor : normalButtonColor;
  const engine::Color textColor = selected ? selectedTextColor : normalTextColor;
  // An unselected tab leaves the current tab alone, so the old and new tabs can be refreshed in
  // either order.
  if (selected) PhysicsDeviceInputManager::SetCurrentTab(button);

  if (!animated) {
    element.ownSize = size;
    image.color = fill;
    label.color = textColor;
    return;
  }
  // A newer tween runs after an older one and ends later, so it wins without stopping it.
  label.color = label.ShownColor();
  framework::GameWorld().Get<engine::Tweens>().Play(
      Change<&engine::Element::ownSize>(element, size, kDuration)
          .With(Change<&engine::Image::color>(image, fill, kDuration))
          .With(Change<&engine::Text::color>(label, textColor, kDuration)));
}

void MainMenuModel::BackToMainMenu() const {
  framework::Send(framework::PanelMessageID::MainMenuPanel_Open);
}

}  // namespace gameplay
