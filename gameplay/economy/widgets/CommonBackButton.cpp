/*
 * Builds a back button under a panel, with its callback tied to the panel's lifetime. Create makes
 * the entity, and Init parents it, sets the title, wires the press and keeps it off the screen
 * edges.
 */
#include "gameplay/economy/widgets/CommonBackButton.hpp"

#include "framework/constants/ScreenConst.hpp"
#include "framework/screens/PanelBase.hpp"
#include "framework/utils/ScreenUtils.hpp"

namespace gameplay {

framework::EntityRef<CommonBackButton> CommonBackButton::Create(engine::Object& panel, std::string title,
                                                                Callback onBack) {
  const auto button = framework::MakeEntity<CommonBackButton>(panel);
  button->Init(panel, std::move(title), std::move(onBack));
  return button;
}

void CommonBackButton::Init(engine::Object& panel, std::string title, Callback onBack) {
  gameObject->SetParent(&panel, engine::Keep::Local);
  gameObject->name = "CommonBackButton";
  SetTitle(std::move(title));
  const auto* lifetime = panel.Find<framework::PanelLifetime>(engine::Search::Parents, true);
  if (lifetime && onBack) onBack = framework::WhileAlive(*lifetime, std::move(onBack));
  OnClick(backButton, std::move(onBack));

  const auto edge = static_cast<float>(framework::ScreenConst::FullScreenEdgeOffset);
  // With an edge of 80, portrait gives offsets (0, 80) and (0, -80), which inset top and bottom;
  // landscape insets left and right instead.
  const engine::Vec2 inset = framework::ScreenUtils::IsPortrait() ? engine::Vec2{0, edge} : engine::Vec2{edge, 0};
  rectTransform()->SetOffsets(inset, inset * -1);
}

}  // namespace gameplay
