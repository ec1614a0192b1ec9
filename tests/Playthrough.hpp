#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/host/Host.hpp"
#include "records/Tables.pb.h"

namespace tests {

/// A bot that plays the career through the real screens. It reads the player's record to decide, but acts only with the
/// pointer and the keys: it races, collects, buys the cars that the story asks for, and upgrades them.
///
/// It keeps no progress of its own, so it continues from whatever the data folder holds. A step that fails throws.
class Playthrough {
 public:
  using Event = records::RaceEventConfig;
  using Car = records::VehicleConfig;

  /// `report` gets one line per race and purchase.
  Playthrough(engine::Host& host, std::function<void(const std::string&)> report);

  void LogIn(bool isFirstLaunch);
  /// Plays until each of the story's first `eventCount` events has a medal.
  void WinEvents(size_t eventCount);

  size_t StoryLength() const;
  int Races() const { return races_; }

 private:
  // Decisions.
  const Event& ChooseEvent() const;
  const Car* WantedCar() const;

  // Actions. Each starts and ends at the main menu.
  void Race(const Event& event);
  void BuyCar(const Car& car);
  void Upgrade(const Car& car);
  void ClaimAchievements();
  void ClaimChapterReward(int chapterID);
  void UseSpins();
  void StartNextDay();

  void OpenCareer();
  void SelectCar(const Car& car);
  void ScrollUntilVisible(const std::string& path, const std::string& scrollStep);
  void ReturnToMenu();
  bool IsVisible(const std::string& path) const;
  void Play(const std::string& steps);

  engine::Host& host_;
  std::function<void(const std::string&)> report_;
  std::map<int, int> attempts_;  ///< by event ID
  int races_ = 0;
  int64_t dayStart_ = 0;  ///< Unix time
};

}  // namespace tests
