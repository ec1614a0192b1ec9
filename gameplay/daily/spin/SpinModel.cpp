/*
 * Fills the seven-cell prize reel and tracks the chosen bet. Loading the tables sorts the spin
 * rows by group; RefreshGroup picks one of those groups, and both it and SetResultConfigID draw
 * the cells from it through FillReel. SetResultConfigID then puts the server's row in the middle,
 * so RefreshGroup has to come first or there is no reel to put it in.
 */
#include "gameplay/daily/spin/SpinModel.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/ColorUtils.hpp"
#include "framework/utils/RandomUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

// The list must not be empty, since an empty one has no valid index to return.
template <class T>
static T RandomEntry(const std::vector<T>& entries) {
  return entries[framework::RandomUtils::RandomInt(0, static_cast<int>(entries.size()))];
}

void SpinModel::Init() {
  for (const char* hex : {"55EEFF", "79FF55", "FFEB55", "9955FF", "FF55EC", "74FF55"})
    LeftGradientColor.push_back(framework::ColorUtils::HexToColor(hex));
  for (const char* hex : {"ECC442", "42ECEA", "CD42EC", "42ECD9", "00FF1A", "FF00D8"})
    RightGradientColor.push_back(framework::ColorUtils::HexToColor(hex));
}

void SpinModel::OnConfigLoaded() {
  GroupIDList.clear();
  groupConfigListDic_.clear();
  for (const records::SpinConfig& row : framework::SpinConfigModel::Instance().List()) {
    // This check must come before the next line, whose operator[] creates the key; it lists each
    // group ID once.
    if (!groupConfigListDic_.contains(row.group())) GroupIDList.push_back(row.group());
    groupConfigListDic_[row.group()].push_back(&row);
  }
  SpinBetConfigIndex = 0;
  CurrentSelectedSpinBetConfig = framework::SpinBetConfigModel::Instance().FirstConfig();
}

void SpinModel::RefreshGroup() {
  if (GroupIDList.empty()) return;
  CurrentGroup = RandomEntry(GroupIDList);
  FillReel();
}

// Draws each cell independently, so a row can appear several times. An unknown group returns
// before the clear and leaves the old reel standing.
void SpinModel::FillReel() {
  const auto group = groupConfigListDic_.find(CurrentGroup);
  if (group == groupConfigListDic_.end()) return;
  CurrentGroupConfigList.clear();
  for (int i = 0; i < SpawnedItemCount; ++i) CurrentGroupConfigList.push_back(RandomEntry(group->second));
}

void SpinModel::SetResultConfigID(int resultID) {
  CurrentSpinResultConfigID = resultID;
  FillReel();
  const records::SpinConfig* result = framework::SpinConfigModel::Instance().GetConfigByID(resultID);
  // The server's tables may be newer. The prize still arrives with the reward push.
  if (!result) return engine::LogError("the spin table has no row " + std::to_string(resultID));
  // Index 3 of 0 to 6 is the middle cell, at height (3 - 3) * 220 = 0. The reel is refilled before
  // the lookup, so an unknown row still leaves a full set of random cells.
  if (!CurrentGroupConfigList.empty()) CurrentGroupConfigList[HalfItemCount] = result;
}

void SpinModel::ChooseNextSpinBetConfig() {
  std::vector<const records::SpinBetConfig*> affordable;
  // The empty() test admits the first row whatever it costs, so a player with 0 spins still has a
  // bet selected.
  for (const records::SpinBetConfig& bet : framework::SpinBetConfigModel::Instance().List())
    if (affordable.empty() || bet.bet() <= CurrentPlayer().basicdata().spin()) affordable.push_back(&bet);
  if (affordable.empty()) return;
  ++SpinBetConfigIndex;
  // The list is rebuilt on each call and may have shrunk since the last one, so an index beyond
  // its end also returns to the first bet.
  if (SpinBetConfigIndex >= std::ssize(affordable)) SpinBetConfigIndex = 0;
  CurrentSelectedSpinBetConfig = affordable[SpinBetConfigIndex];
  framework::Send(framework::PanelMessageID::SpinPanel_Refresh);
}

engine::Color SpinModel::GetLeftGradientColor() const {
  return RandomEntry(LeftGradientColor);
}

engine::Color SpinModel::GetRightGradientColor() const {
  return RandomEntry(RightGradientColor);
}

}  // namespace gameplay
