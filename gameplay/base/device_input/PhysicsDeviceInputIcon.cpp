/*
 * Shows one glyph at a time under the icon's object. It hides the children, then looks for one
 * named after the requested type, and copies it from the prefab if the icon has none yet, so a
 * later request for that type reuses the copy.
 */
#include "gameplay/base/device_input/PhysicsDeviceInputIcon.hpp"

#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "framework/constants/PrefabPathConst.hpp"

namespace gameplay {

void PhysicsDeviceInputIcon::UpdateIconDisplay(PhysicsDeviceInputType iconType) {
  engine::Object& icon = GetObject();
  for (const auto& glyph : icon.Children()) glyph->SetActive(false);
  icon.SetActive(iconType != PhysicsDeviceInputType::None);
  if (iconType == PhysicsDeviceInputType::None) return;

  const std::string name(records::NameOf(iconType));
  CurrentTypeIcon = icon.Find(name);
  if (!CurrentTypeIcon) {
    const auto glyphs =
        GetWorld().Get<engine::Resources>().Load<engine::Template>(framework::PrefabPathConst::PhysicsDeviceInputIcon);
    // A failed load and an unknown name end alike: an error is logged and the icon stays active
    // with its glyphs hidden.
    const engine::Object* original = glyphs ? glyphs->Root().Find(name) : nullptr;
    if (!original) return engine::LogError("there is no input glyph " + name);
    CurrentTypeIcon = icon.AddCopy(*original, name);
  }
  CurrentTypeIcon->SetActive(true);
}

}  // namespace gameplay
