/*
 * Invents the next steps of a random test of the game, as lines of script text. NextSteps looks at
 * the world and either continues a drive, spends one of the actions left on this trip, or heads
 * for the main menu. Arriving there draws the length of the next trip, and a screen seen for the
 * first time extends the current one. Most steps press controls found by ReachableControls, and
 * the press counts shared between trips favour those that were rarely tried.
 */
#include "workshop/Monkey.hpp"

#include <algorithm>

#include "engine/host/UiQuery.hpp"
#include "engine/input/Input.hpp"
#include "engine/ui/controls/Selectable.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/screens/PanelBase.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"

namespace workshop {
namespace {

namespace UiQuery = engine::UiQuery;

/// Short trips test the way back from many states; long ones get deep into the game.
constexpr int kActionsPerTrip[] = {1, 2, 3, 4, 5, 6, 8, 10, 12, 16, 24, 40};
// In a row, without reaching the menu; arriving there sets the count back to zero.
constexpr int kMaxStepsTowardsMenu = 400;

/// Parts of the names of controls that tend to lead out of a screen.
constexpr const char* kWaysOut[] = {"Back", "Close", "Cancel", "Comfirm", "Continue", "Collect",
                                    "Skip", "Pause", "Exit",   "Agree",   "Guest"};
constexpr const char* kMenuKeys[] = {
    "Return",         "Escape",         "Space", "Tab",     "UpArrow",   "DownArrow", "LeftArrow",     "RightArrow",
    "Minus",          "Equals",         "Comma", "Period",  "Backspace", "PadA",      "PadB",          "PadX",
    "PadY",           "PadMenu",        "PadUp", "PadDown", "PadLeft",   "PadRight",  "PadLeftBumper", "PadRightBumper",
    "PadLeftTrigger", "PadRightTrigger"};
// Text that input fields tend to mishandle: numbers too large for an integer, format and markup
// signs, quotes, paths, emoji, right-to-left script, stacked accents, bytes that aren't valid
// UTF-8, and a very long word.
constexpr const char* kRubbish[] = {"a",
                                    "1",
                                    "-1",
                                    "99999999999999999999999",
                                    "monkey@example.com",
                                    "\"   \"",
                                    "%s%n{0}{}",
                                    "<b><color=red></size>",
                                    "';DROP TABLE players;--",
                                    "../../x",
                                    "赛车 🏁 مرحبا e\u0301\u0301\u202e",
                                    "\xff\xc3\xf0\x9f",
                                    "WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW"};
constexpr const char* kScreenSizes[] = {"640 360", "780 360", "480 360", "1280 360", "360 640", "64 36"};
// A repeated entry raises its share: an even pick gives "clean" half of the time. The lists of
// mishaps and pauses below work the same way.
constexpr const char* kDrivingStyles[] = {"clean", "clean", "beginner", "wild"};

bool IsRacing() {
  return gameplay::RaceSceneModel::Instance().CurrentState == gameplay::RaceSceneState::Racing;
}

std::string PointText(engine::Vec2 point) {
  return " " + std::to_string(point.x) + " " + std::to_string(point.y);
}

}  // namespace

// A control's step is a drag that ends where it starts and takes no time, which makes it a press.
// The point is a fraction of the screen: the centre (320, 90) on 640 by 360 becomes 0.5 0.25. The
// path is added behind a # for the reader.
std::vector<Monkey::Control> Monkey::ReachableControls(const engine::World& world) {
  const engine::Vec2 screen = world.Get<engine::Screen>().size;
  std::vector<Control> controls;
  std::string unused;
  for (const engine::Selectable* selectable : world.FindAll<engine::Selectable>()) {
    const engine::Object& object = selectable->GetObject();
    if (!UiQuery::IsVisible(object)) continue;
    const engine::Vec2 centre = UiQuery::ScreenPoint(object);
    if (!UiQuery::IsReachable(world, object, centre, unused)) continue;
    // By position, since the cells of a list share one path.
    const std::string point = PointText({centre.x / screen.x, centre.y / screen.y});
    const std::string path = object.PathFrom(nullptr);
    controls.push_back({path, "drag" + point + point + " 0  # " + path});
  }
  return controls;
}

std::string Monkey::NextSteps(const engine::World& world) {
  // Comes first, so that a new screen can still add actions before the trip is found to be over.
  NoteVisibleScreens(world);
  // Once the race is over, the rest of an undisturbed drive is dropped.
  if (!IsRacing()) drivesLeft_ = 0;
  if (drivesLeft_ > 0) {
    --drivesLeft_;
    return "drive 5 clean";
  }
  if (actionsLeft_ == 0) return StepTowardsMenu(world) + "\nwait 0.5\nwait money";
  --actionsLeft_;
  const std::string action = Action(world);
  return action + "\n" + Pause() + "\nwait money";
}

void Monkey::NoteVisibleScreens(const engine::World& world) {
  constexpr int kActionsOnNewScreen = 6;
  // insert reports true only for a name that wasn't in the set, and a panel that isn't active
  // isn't entered, so it still counts as new when it opens. The maximum never shortens a trip: 2
  // actions left become 6, but 10 stay 10.
  for (const framework::PanelRoot* root : world.FindAll<framework::PanelRoot>())
    if (root->GetObject().IsActive() && screens_.insert(root->GetObject().name).second)
      actionsLeft_ = std::max(actionsLeft_, kActionsOnNewScreen);
}

// The chances are tried in turn, so each applies to what the earlier ones left over. Outside a
// race and without a text field, a mishap takes 5%, keys 19% of all actions, and with controls on
// the screen, random fingers take about 9%.
std::string Monkey::Action(const engine::World& world) {
  if (world.Get<engine::Input>().textField && Chance(0.6f)) return std::string("try type ") + Pick(kRubbish);
  if (IsRacing() && Chance(0.3f)) return Drive();
  if (Chance(0.05f)) return Mishap();
  if (Chance(0.2f)) return Keys();
  const std::vector<Control> controls = ReachableControls(world);
  if (controls.empty() || Chance(0.12f)) {
    const int count = random_.Range(1, 4);
    return Fingers(count, Chance(0.5f));
  }
  // Presses two controls at the same moment. Both picks are independent, so they may be the same
  // control.
  if (Chance(0.08f)) {
    const std::string first = Pick(controls).path;
    return "try touch \"" + first + "\" \"" + Pick(controls).path + "\" 0.1";
  }
  const std::string press = PressRareControl(controls);
  // The second press follows without a pause, as in a double click.
  return Chance(0.15f) ? press + "\n" + press : press;
}

/// A short stint, after which it may go on undisturbed to the finish.
std::string Monkey::Drive() {
  constexpr int kMaxDrivesToFinish = 50;
  // Half of the stints in a race continue to its end: NextSteps then returns up to 50 clean drives
  // and no other action. A free drive is left out.
  if (!gameplay::RaceSceneModel::Instance().IsFreeDrive && Chance(0.5f)) drivesLeft_ = kMaxDrivesToFinish;
  return std::string("drive 5 ") + Pick(kDrivingStyles);
}

// Draws six candidates, possibly the same one repeatedly, and takes the least pressed; on a tie
// the earlier one stays. Counts belong to paths, so the cells of a list share one. The list must
// not be empty.
std::string Monkey::PressRareControl(const std::vector<Control>& controls) {
  const auto countOf = [this](const Control& control) {
    const auto found = pressCounts_.find(control.path);
    return found == pressCounts_.end() ? 0 : found->second;
  };
  constexpr int kCandidates = 6;
  Control rarest = Pick(controls);
  for (int i = 1; i < kCandidates; ++i)
    if (const Control other = Pick(controls); countOf(other) < countOf(rarest)) rarest = other;
  ++pressCounts_[rarest.path];
  return rarest.pressStep;
}

std::string Monkey::StepTowardsMenu(const engine::World& world) {
  // Undoes the resize of a mishap before anything else, and clears the flag so that it happens
  // once.
  if (std::exchange(isResized_, false)) return "resize 640 360";
  if (++stepsTowardsMenu_ > kMaxStepsTowardsMenu) throw std::runtime_error("the main menu can't be reached");
  const std::vector<Control> controls = ReachableControls(world);
  std::vector<Control> waysOut;
  for (const Control& control : controls) {
    // A reachable control of the main menu means that nothing covers it, so the trip is over and a
    // new one begins.
    if (control.path.find("/MainMenuPanel/") != std::string::npos) {
      actionsLeft_ = Pick(kActionsPerTrip);
      stepsTowardsMenu_ = 0;
      ++returnsToMenu_;
      return "wait object PropertyPanel  # at the menu";
    }
    // Only the last part of the path counts. "/Shop/CloseButton" gives "/CloseButton", so a
    // parent's name can't make a control look like a way out.
    const std::string name = control.path.substr(control.path.rfind('/'));
    if (std::ranges::any_of(kWaysOut, [&](const char* part) { return name.find(part) != std::string::npos; }))
      waysOut.push_back(control);
  }
  // A touch at a random point, now and then or when no control can be reached, gets past screens
  // that wait for any touch.
  if (controls.empty() || Chance(0.1f)) return Fingers(1, false);
  const Control control = Pick(!waysOut.empty() && Chance(0.8f) ? waysOut : controls);
  ++pressCounts_[control.path];
  return control.pressStep;
}

std::string Monkey::Mishap() {
  constexpr const char* kPlainMishaps[] = {"cut link",      "cut request",  "cut request",
                                           "cut request",   "background 0", "background 3",
                                           "skip days 1.1", "kill",         "restart"};
  constexpr const char* kBalances[] = {"Cash 0", "Cash 5000000", "Cash 5000000",     "Coin 0",    "Coin 50000",
                                       "Spin 3", "SuperSpin 3",  "Experience 40000", "Coin 50000"};
  if (Chance(0.15f)) {
    // Remembered so that StepTowardsMenu restores the usual size at the end of the trip.
    isResized_ = true;
    return std::string("resize ") + Pick(kScreenSizes);
  }
  constexpr const char* kOperatorCommands[] = {"mail workshop/MonkeyMail.yaml all", "mail workshop/MonkeyMail.yaml all",
                                               "maintenance 600", "reload"};
  // The console commands are for a player who is logged in; the one for balances needs the id.
  // Offline, these cases fall through to the plain mishaps.
  const bool isOnline = gameplay::LoginManager::Instance().IsLogedIn();
  if (isOnline && Chance(0.15f)) return std::string("console ") + Pick(kOperatorCommands);
  if (isOnline && Chance(0.3f))
    return "console set " + std::to_string(gameplay::CurrentPlayer().id()) + " " + Pick(kBalances);
  return Pick(kPlainMishaps);
}

// Each finger has a start and an end. Without movement both are the same point and the time is 0,
// so the drag is a tap.
std::string Monkey::Fingers(int count, bool moving) {
  const auto anyPoint = [this] { return PointText({random_.Unit(), random_.Unit()}); };
  std::string step = "drag";
  for (int i = 0; i < count; ++i) {
    const std::string start = anyPoint();
    step += start + (moving ? anyPoint() : start);
  }
  return step + (moving ? " 0.3" : " 0");
}

std::string Monkey::Keys() {
  constexpr auto kAllKeys = engine::NamesOf(engine::Key{});
  // Either all keys are held at once for 0.6, or they are tapped. Four in five come from the menu
  // keys, the rest from all the keys the engine knows.
  const bool together = Chance(0.3f);
  std::string step = together ? "hold" : "tap";
  for (int left = random_.Range(1, 4); left > 0; --left)
    step += std::string(" ") + (Chance(0.8f) ? Pick(kMenuKeys) : Pick(kAllKeys));
  return together ? step + " 0.6" : step;
}

/// Often shorter than the screens' animations, where most faults hide.
std::string Monkey::Pause() {
  constexpr const char* kSeconds[] = {"0", "0", "0.05", "0.15", "0.4", "0.4", "0.8", "1.5"};
  return std::string("wait ") + Pick(kSeconds);
}

}  // namespace workshop
