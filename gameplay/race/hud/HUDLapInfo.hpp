#pragma once
#include <vector>

#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelModule.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// One medal's target in the strip below the lap panel.
class HUDLapInfoMedalItem : public framework::EntityBase {
 public:
  void Init(const records::RaceEventConfig& event, int index);  ///< 0 gold, 1 silver, 2 bronze
  void RefreshDisplay(int rank);                                ///< highlighted when it is this medal's

 private:
  int rank_ = 0;
  Bound<engine::Text> requirementText{this, "Requirement_Text"};
  Bound<engine::Image> goldBGImage{this, "GoldBG_Image"};
  Bound<engine::Image> silverBGImage{this, "SilverBG_Image"};
  Bound<engine::Image> bronzeBGImage{this, "BronzeBG_Image"};
};

/// The block at the top of a race: position or medal, time or speed, lap, and progress. The one place where the race
/// modes look different while driving.
class HUDLapInfoPanel : public framework::PanelBase {
 public:
  explicit HUDLapInfoPanel(framework::UIModuleBase& module) : PanelBase(module, {}) {}
  void Awake() override;
  void Update(float deltaTime) override;

 private:
  /// The elements of one race mode; `reading` is the timer or the speed.
  struct ModeBlock {
    ModeBlock(Binder* owner, const char* rootPath, const char* positionPath, const char* readingPath,
              const char* lapPath)
        : root(owner, rootPath), position(owner, positionPath), reading(owner, readingPath), lap(owner, lapPath) {}
    Bound<engine::Object> root;
    Bound<engine::Text> position;
    Bound<engine::Text> reading;
    Bound<engine::Text> lap;
  };

  void RefreshRacePosition();
  void RefreshMedalInfo();

  std::vector<int> shownRanking_;

#define MODE_BLOCK(Mode, Reading)                                                                             \
  this, "TopWindow/Root/" #Mode "Root_Transform", "TopWindow/Root/" #Mode "Root_Transform/" #Mode "Pos_Text", \
      "TopWindow/Root/" #Mode "Root_Transform/" #Reading "_Text",                                             \
      "TopWindow/Root/" #Mode "Root_Transform/" #Mode "Lap_Text"
  ModeBlock championship{MODE_BLOCK(Championship, ChampionshipTimer)};
  ModeBlock timeTrial{MODE_BLOCK(TimeTrial, TimeTrialTimer)};
  ModeBlock averageSpeed{MODE_BLOCK(AverageSpeed, AverageSpeed)};
  ModeBlock speedCamera{MODE_BLOCK(SpeedCamera, SpeedCamera)};
#undef MODE_BLOCK
  Bound<engine::Object> medalInfo{this, "TopWindow/Root/MedalInfo_Transform"};
  Bound<engine::Object> medalItems{this, "TopWindow/Root/MedalInfo_Transform/MedalItems_HorizontalLayoutGroup"};
  Bound<engine::Image> lapProgressFillImage{this, "TopWindow/Root/Background/ProgressRoot/LapProgressFill_Image"};

  const records::RaceEventConfig* event_ = nullptr;
  ModeBlock* shown_ = &championship;
  std::vector<framework::EntityRef<HUDLapInfoMedalItem>> medalItemList_;
};

class HUDLapInfoModule : public framework::PanelModule<HUDLapInfoPanel> {};

}  // namespace gameplay
