#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/controls/InputField.hpp"
#include "framework/Singleton.hpp"
#include "framework/bus/MessageParams.hpp"

namespace gameplay {

enum class GMUIType { Gap = 0, Title, Button, InputField };

/// One entry of the game-master panel.
struct GameMasterInfo {
  bool isRightSide = false;
  GMUIType uiType = GMUIType::Gap;
  std::string text;                                        ///< the title, the button's label or the placeholder
  std::function<void(engine::InputField&)> inputCallback;  ///< runs once, when the panel creates the field
  framework::Callback clickCallback;
};

/// The developers' cheat menu. In debug mode G toggles it, and five fingers open it. GameMasterEntries.cpp has its
/// entries.
class GameMasterManager : public framework::ComponentSingleton<GameMasterManager> {
 public:
  FIELDS(GameMasterManager)
  void Frame() override;

  void OpenGameMasterPanel();
  void CloseGM();
  void OnPanelGone() { isGMOpen_ = false; }  ///< hidden or closed, by whomever

  std::vector<GameMasterInfo> GameMasterInfoList;  ///< rebuilt at every open

 private:
  bool isGMOpen_ = false;
};

}  // namespace gameplay
