#pragma once
#include "framework/screens/EntityBase.hpp"
#include "framework/utils/LogUtils.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {
class CommonConsumeButton;
}

namespace framework {

/// Creates the button with which the player pays, or watches a video, for whatever a screen offers.
class CommonConsumeManager : public ManagerSingleton<CommonConsumeManager> {
 public:
  /// Null without a parent. The caller includes the button's header, because the core doesn't know gameplay classes.
  template <class Button = gameplay::CommonConsumeButton, class Success = Callback, class Failed = Callback,
            class Click = Callback>
  EntityRef<Button> CreateCommonConsumeButton(engine::Object* buttonParent, records::ConsumeModuleType moduleType,
                                              int associatedConfigID, Success success = {}, Failed failed = {},
                                              Click click = {}) {
    if (!buttonParent) {
      LogUtils::Warning("buttonParent为空");
      return nullptr;
    }
    EntityRef<Button> button = MakeEntity<Button>(buttonParent);
    button->Init(*buttonParent, moduleType, associatedConfigID, std::move(success), std::move(failed),
                 std::move(click));
    return button;
  }
};

}  // namespace framework
