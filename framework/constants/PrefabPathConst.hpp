#pragma once
#include <string>
#include <string_view>

namespace framework {

/// Resource paths of the templates that code loads. They aren't source folders: tools/pack.py maps files to them.
struct PrefabPathConst {
  /// Of a panel, a list cell or another part of a screen, by its class's name: "StoreItem" is in the folder "Store".
  static std::string OfView(std::string_view name) {
    std::string_view folder = name;
    for (const std::string_view ending : {"Panel", "Item"})
      if (name.ends_with(ending)) folder.remove_suffix(ending.size());
    return "Prefabs/UIModule/" + std::string(folder) + "/" + std::string(name);
  }

  // By the name in their table row.
  static std::string OfVehicle(const std::string& name) { return "Prefabs/GameSystem/QVCVehicle/" + name; }
  static std::string OfAIVehicle(const std::string& name) { return "Prefabs/GameSystem/QVAIVehicle/QVAI_" + name; }
  static std::string OfLevelMap(const std::string& name) { return "Prefabs/GameSystem/LevelMap/" + name; }

#define AT(folder, Name) static constexpr const char* Name = "Prefabs/" folder "/" #Name;
  // clang-format off
  AT("Common/Canvas", GameCanvas) AT("Common/Canvas", UICanvas) AT("Common/ControllerInput", PhysicsDeviceInputIcon)
  AT("Common/UIMask", BlackMask) AT("Common/UIMask", BlurMask) AT("Common/UIMask", ImageMask)
  AT("GameSystem/RaceSceneCommonComponent/RaceCameraComponent", RaceCameraEntity)
  AT("GameSystem/RaceSceneCommonComponent/RaceMiniMapComponent", RaceMiniMapCameraEntity)
  AT("GameSystem/RaceSceneCommonComponent/RaceMiniMapComponent", RaceMiniMapIndicatorEntity)
  AT("GameSystem/LevelMapCommon", FinishLineTriggerObject)
  AT("GameSystem/WorldObjects/PassByAudio", PassByAudioEntity)
  AT("GameSystem/WorldObjects/PassByTrigger", PassByTriggerEntity)

  // The game doesn't use these yet.
  AT("Common/Buttons", Button) AT("Common/ControllerInput", BumperInputIconGroup)
  AT("GameSystem/LicensePlateText", LicensePlateText) AT("GameSystem/LevelMapCommon", LevelMapStartLine)
  AT("GameSystem/WorldObjects/AudioReverbArea", AudioReverbAreaObject)
  // clang-format on
#undef AT
};

}  // namespace framework
