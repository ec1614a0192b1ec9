/*
 * Translates total experience into a level and into the numbers, text and bar lengths that show
 * progress within it. Most of the work is done by tables::LevelAt, whose size of 0 is treated here
 * as the top level.
 */
#include "gameplay/base/items/LevelModel.hpp"

#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

int64_t LevelModel::GetPlayerCurrentExperience() const {
  return CurrentPlayer().basicdata().experience();
}

int LevelModel::GetLevelByExperience(int64_t experience) const {
  return tables::LevelAt(framework::ConfigTables(), experience).level;
}

int64_t LevelModel::GetLevelExpLeftDisplayValue(int64_t experience) const {
  return tables::LevelAt(framework::ConfigTables(), experience).gained;
}

int64_t LevelModel::GetLevelExpRightDisplayValue(int64_t experience) const {
  return tables::LevelAt(framework::ConfigTables(), experience).size;
}

std::string LevelModel::GetLevelExpDisplay(int64_t experience) const {
  const int64_t size = GetLevelExpRightDisplayValue(experience);
  return size == 0 ? "MAX" : std::to_string(GetLevelExpLeftDisplayValue(experience)) + "/" + std::to_string(size);
}

float LevelModel::GetLevelProgress(int64_t experience) const {
  const tables::LevelProgress progress = tables::LevelAt(framework::ConfigTables(), experience);
  // The test avoids a division by zero and makes progress 0 at the top level, where GetLevelFill
  // gives 1 for a full bar.
  return progress.size == 0 ? 0 : static_cast<float>(progress.gained) / static_cast<float>(progress.size);
}

float LevelModel::GetLevelFill(int64_t experience) const {
  return GetLevelExpRightDisplayValue(experience) == 0 ? 1 : GetLevelProgress(experience);
}

int64_t LevelModel::GetLevelStartExperience(int level) const {
  int64_t sum = 0;
  for (const records::GradeConfig& grade : framework::GradeConfigModel::Instance().List()) {
    // Relies on rows in ascending order of ID. The gap of `level` itself is included: with gaps 0,
    // 100 and 200 for levels 1 to 3, level 2 starts at 100.
    if (grade.id() > level) break;
    sum += grade.experiencegap();
  }
  return sum;
}

}  // namespace gameplay
