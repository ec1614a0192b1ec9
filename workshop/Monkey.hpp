#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/core/Random.hpp"
#include "engine/objects/World.hpp"

namespace workshop {

/// Monkey testing: chooses random script steps (tests/README.md) from what is on the screen. It prefers the controls
/// that it has pressed least, so that it gets deep into the game.
class Monkey {
 public:
  explicit Monkey(uint32_t seed) : random_(seed) {}

  /// One action, a pause and a check of the money. Throws when the main menu can't be reached any more.
  std::string NextSteps(const engine::World& world);
  size_t ControlsPressed() const { return pressCounts_.size(); }
  const std::set<std::string>& ScreensSeen() const { return screens_; }
  int ReturnsToMenu() const { return returnsToMenu_; }

 private:
  static constexpr int kActionsAtLaunch = 30;

  struct Control {
    std::string path;
    std::string pressStep;
  };
  static std::vector<Control> ReachableControls(const engine::World& world);

  void NoteVisibleScreens(const engine::World& world);  ///< a new one prolongs the trip
  std::string Action(const engine::World& world);
  std::string StepTowardsMenu(const engine::World& world);
  std::string PressRareControl(const std::vector<Control>& controls);
  std::string Drive();
  std::string Mishap();
  std::string Fingers(int count, bool moving);
  std::string Keys();
  std::string Pause();

  bool Chance(float probability) { return random_.Unit() < probability; }
  template <class List>
  auto Pick(const List& list) {
    return list[random_.Range(0, static_cast<int>(std::size(list)))];
  }

  engine::Random random_;
  std::map<std::string, int> pressCounts_;  ///< by path
  std::set<std::string> screens_;
  int actionsLeft_ = kActionsAtLaunch;  ///< until it looks for the menu again
  int stepsTowardsMenu_ = 0;
  int drivesLeft_ = 0;  ///< while it heads for the finish
  int returnsToMenu_ = 0;
  bool isResized_ = false;
};

}  // namespace workshop
