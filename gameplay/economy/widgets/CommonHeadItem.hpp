#pragma once
#include <cstdint>

#include "framework/screens/EntityBase.hpp"

namespace gameplay {

/// A player's round avatar, 152 units wide at scale 1. Pressing it opens that player's card.
class CommonHeadItem : public framework::EntityBase {
 public:
  void Awake() override;
  void Init(engine::Object& anchor, uint64_t userID, float scale);
  void SetInteractable(bool interactable) { headButton->SetInteractable(interactable); }

  uint64_t CurrentUID = 0;

  // The game doesn't use this yet.
  void ChangeUID(uint64_t userID) { CurrentUID = userID; }

 private:
  void OnHeadClick() const;

  Bound<engine::Button> headButton{this, "Head_Button"};
};

class CommonHeadItemManager : public framework::ManagerSingleton<CommonHeadItemManager> {
 public:
  framework::EntityRef<CommonHeadItem> CreateHeadItem(engine::Object& parent, uint64_t userID, float scale);
};

}  // namespace gameplay
