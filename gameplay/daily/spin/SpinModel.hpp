#pragma once
#include <map>
#include <vector>

#include "engine/ui/elements/Text.hpp"
#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// The contents of the prize reel and the chosen bet. The server draws the prize; the other cells are decoration.
class SpinModel : public framework::ModelSingleton<SpinModel> {
 public:
  static constexpr int SpinItemHeight = 220;
  static constexpr int SpawnedItemCount = 7;
  static constexpr int HalfItemCount = 3;  ///< cells above the middle one

  void Init() override;
  void OnConfigLoaded() override;

  void RefreshGroup();                   ///< picks a random group and fills the reel from it
  void SetResultConfigID(int resultID);  ///< refills the reel, with this row in the middle
  void ChooseNextSpinBetConfig();        ///< cycles through the first bet and the affordable ones
  void SetAmountFont(const engine::Fonts& font) { AmountFont = font; }
  static int GetDesiredPositionYByIndex(int slot) { return (HalfItemCount - slot) * SpinItemHeight; }

  std::vector<int> GroupIDList;
  int CurrentGroup = 0;
  std::vector<const records::SpinConfig*> CurrentGroupConfigList;  ///< the reel, top to bottom
  int CurrentSpinResultConfigID = 0;
  engine::Fonts AmountFont;
  std::vector<engine::Color> LeftGradientColor;
  std::vector<engine::Color> RightGradientColor;
  int SpinBetConfigIndex = 0;  ///< among the affordable bets
  const records::SpinBetConfig* CurrentSelectedSpinBetConfig = nullptr;

  // The game doesn't use these yet.
  engine::Color GetLeftGradientColor() const;  ///< a random one
  engine::Color GetRightGradientColor() const;

 private:
  void FillReel();

  std::map<int, std::vector<const records::SpinConfig*>> groupConfigListDic_;
};

}  // namespace gameplay
