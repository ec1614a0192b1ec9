#pragma once
#include <filesystem>

#include "framework/Singleton.hpp"

namespace gameplay {

/// A balancing aid: writes suggested table entries to text files, which the game never reads. It works only with both
/// --debug and --editor.
class ConfigResourceOutputManager : public framework::ManagerSingleton<ConfigResourceOutputManager> {
 public:
  void AddListener() override;

  /// Spreads each item's yearly budget over the rows of the reward tables. Replaces only its own files in `folder`.
  /// Returns false if it is off or couldn't write.
  static bool InitConfig(const std::filesystem::path& folder, uint64_t seed);
  /// Derives medal thresholds from the player's best laps. Runs at each login.
  void GenerateRaceEventTimeAndSpeed();
  static std::filesystem::path GetOutputDirectory();  ///< of the medal files, below the data folder
};

}  // namespace gameplay
