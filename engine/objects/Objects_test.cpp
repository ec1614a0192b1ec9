// Stale handles, hook order, deep copies, task cancellation and malformed templates.
#include <gmock/gmock.h>

#include <thread>

#include "engine/core/ResourceUsage.hpp"
#include "engine/objects/Templates.hpp"
#include "engine/objects/World.hpp"
#include "engine/storage/Files.hpp"

namespace engine {
namespace {

/// Inherited by child objects, like UI elements.
class Board : public Component {
 public:
  // Children get a Board of their own with default fields, not the parent's width, so errors about
  // them list Board among their components.
  static constexpr bool kInheritedByChildren = true;
  FIELDS(Board)
  FIELD(float, width, 0);
};

enum class Direction { Left, Right };
constexpr auto NamesOf(Direction) {
  return std::to_array<const char*>({"Left", "Right"});
}

/// A nested serialized struct.
struct Turn {
  FIELDS(Turn)
  FIELD(Direction, to, Direction::Left);
  FIELD(float, seconds, 0.5f);
  FIELD(Ref<Object>, marker);
};

/// Accumulates an angle every frame.
class Spinner : public Component {
 public:
  FIELDS(Spinner)
  FIELD(float, speed, 90);  // degrees per second
  FIELD(std::vector<Turn>, plan);

  float angle = 0;  // not serialized

  void Frame() override { angle += speed * GetWorld().Delta(); }
};

/// Implied by a name suffix: Title_Text.
class Text : public Component {
 public:
  FIELDS(Text)
  FIELD(std::string, text);
  FIELD(float, size, 32);  // px
};

/// Reacts to presses.
class Button : public Component {
 public:
  FIELDS(Button)
  FIELD(Ref<Text>, label);
  // Not a declared field, so copies start at 0; the panel polls it.
  int presses = 0;
};

/// Spins a wheel for a while, then shows the prize.
class SpinPanel : public Component {
 public:
  FIELDS(SpinPanel)
  FIELD(Ref<Spinner>, wheel);
  FIELD(Ref<Button>, start);
  FIELD(Ref<Text>, prize);

  void Start() override { Run(Play()); }

  Task Play() {
    co_await Until([this] { return start && start->presses > 0; });
    // Two seconds at this speed turn the wheel by about 1440 degrees.
    wheel->speed = 720;
    co_await Seconds(2);
    co_await SlowDown(0.5f);
    prize->text = "You won!";
  }

  Task SlowDown(float seconds) {
    // The speed shrinks by a tenth per frame, not per second: from 720 to 648, then about 583. It
    // doesn't reach 0 this way, hence the assignment after the loop.
    for (float left = seconds; left > 0; left -= GetWorld().Delta()) {
      wheel->speed *= 0.9f;
      co_await NextFrame();
    }
    wheel->speed = 0;
  }
};

std::string calls;  // the probes' hook calls, in order
std::vector<std::string> errors;

/// Records each of its hook calls.
class Probe : public Component {
 public:
  FIELDS(Probe)
  FIELD(std::string, id, "p");
  FIELD(Ref<Probe>, friendly);

  void Record(const char* what) { calls += id + "." + what + " "; }
  void Wake() override { Record("wake"); }
  void Enable() override { Record("enable"); }
  void Start() override { Record("start"); }
  void Physics() override { Record("physics"); }
  void Frame() override { Record("frame"); }
  void AfterFrame() override { Record("after"); }
  void Disable() override { Record("disable"); }
  void Destroy() override { Record("destroy"); }
};

/// Removes its sibling probes when it is destroyed.
class Reaper : public Component {
 public:
  FIELDS(Reaper)
  void Destroy() override {
    while (Probe* probe = GetObject().Get<Probe>()) GetObject().Remove(*probe);
  }
};

/// Searches for probes in Wake, and optionally destroys its own object.
class Scout : public Component {
 public:
  FIELDS(Scout)
  FIELD(bool, leaves);
  size_t below = 0;
  size_t anywhere = 0;
  void Wake() override {
    below = GetObject().FindAll<Probe>(Search::Children).size();
    anywhere = GetWorld().FindAll<Probe>().size();
    if (leaves) GetWorld().Destroy(GetObject());
  }
};

/// Counts live instances, to detect leaks and double destruction in coroutine frames.
struct Counted {
  inline static int alive = 0;
  Counted() { ++alive; }
  // Declaring this suppresses the implicit move constructor, so a moved instance is counted as
  // well and alive stays exact.
  Counted(const Counted&) { ++alive; }
  ~Counted() { --alive; }

  struct Check {
    ~Check() { EXPECT_EQ(alive, 0); }
  };
};

class Worker : public Component {
 public:
  FIELDS(Worker)
  int done = 0;

  Task Steps() {
    Counted counted;
    done = 1;
    co_await NextFrame();
    done = 2;
    co_await Seconds(1);
    done = 3;
    co_await RealSeconds(1);
    done = 4;
  }
  Task SwitchOffInside(Counted counted, std::string text) {
    // The joined text owns heap memory and the arguments are copied into the inner frame, so
    // cancelling has to release two frames with their contents, each exactly once.
    co_await Inner(counted, text + " that is too long to be kept inside the string itself");
    done = 99;  // unreachable: the inner task deactivated the object
  }
  Task Inner(Counted, std::string) {
    co_await NextFrame();
    GetObject().SetActive(false);
    done = 10;  // code up to the next co_await still runs
    co_await NextFrame();
    done = 98;
  }
  Task DestroyItself(Counted) {
    co_await NextFrame();
    GetWorld().Destroy(GetObject());
    // The object's memory lasts beyond the call to Destroy, so the field can still be written.
    done = 10;
    co_await NextFrame();
  }
  Task OffBeforeAnyWait(Counted) {
    co_await Off();
    done = 97;
  }
  Task Off() {
    GetObject().SetActive(false);
    co_return;
  }
  Task WaitFor(Running other) {
    // Completes when the other task is cancelled too, not just when it finishes.
    co_await Ended(other);
    done = 5;
  }
  Task Fail() {
    co_await NextFrame();
    throw std::runtime_error("no such car");
  }
  Task FailWaiting() {
    co_await Until([]() -> bool { throw std::runtime_error("no such track"); });
  }
  Task AtEnd() {
    co_await EndOfFrame();
    calls += "end ";
    co_await PhysicsStep();
    calls += "stepped ";
  }
};

class Core : public testing::Test {
 protected:
  static ComponentTypes MakeTypes() {
    ComponentTypes all;
    all.Add<Board, Probe, Reaper, Scout, Worker, Spinner, Text, Button, SpinPanel>();
    return all;
  }

  // Members are built in the order of their declaration, so the folder and types exist before the
  // resources, templates and world that use them.
  Core() : types(MakeTypes()), resources(folder), templates(types, resources), world(types) {
    calls.clear();
    errors.clear();
    world.onError = [](const std::string& text) { errors.push_back(text); };
    world.Provide(resources);
  }
  ~Core() override { std::filesystem::remove_all(folder); }

  // Gives null if the text has errors, which then stand in the report. The asset is kept until the
  // end of the test, because the caller gets only a bare pointer into it.
  Object* Parse(const char* text) {
    const Asset<Template> parsed = templates.Parse(text, report);
    if (parsed) kept.push_back(parsed);
    return parsed ? &parsed->Root() : nullptr;
  }
  // A failed ASSERT ends just this function, not the test that called it.
  void File(const char* name, const char* text) { ASSERT_TRUE(WriteFile(folder / name, text)); }

  Counted::Check check;  // declared first, so that it is destroyed last
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("tessavin_objects_" + std::to_string(getpid()));
  ComponentTypes types;
  Resources resources;
  Templates templates;
  World world;
  Report report{"test.yaml", {}};
  std::vector<Asset<Template>> kept;
};

// Wake and Enable run as soon as the component is added, while Start waits for the next frame. A
// frame of 0.02 seconds holds exactly one physics step.
TEST_F(Core, LifecycleHooksRunInOrder) {
  Object& object = world.Create("a");
  object.Add<Probe>();
  EXPECT_EQ(calls, "p.wake p.enable ");
  world.Frame(0.02f);
  EXPECT_EQ(calls, "p.wake p.enable p.start p.physics p.frame p.after ");
  calls.clear();
  object.SetActive(false);
  world.Frame(0.02f);
  object.SetActive(true);
  // With game time stopped there is no physics step, but Frame and AfterFrame still run. Wake and
  // Start don't come again after reactivation.
  world.timeScale = 0;
  world.Frame(0.02f);
  EXPECT_EQ(calls, "p.disable p.enable p.frame p.after ");
  calls.clear();
  world.Destroy(object);
  // Destroy only schedules the hooks; they run in the next frame.
  EXPECT_EQ(calls, "");
  world.Frame(0.02f);
  EXPECT_EQ(calls, "p.disable p.destroy ");
}

// The Reaper sits between two probes and removes those it still finds while the world is taking
// the object apart. Each probe must get its two hooks exactly once.
TEST_F(Core, DestroyHooksMayRemoveSiblingComponents) {
  Object& object = world.Create("a");
  object.Add<Probe>();
  object.Add<Reaper>();
  object.Add<Probe>();
  world.Frame(0.02f);
  calls.clear();
  world.Destroy(object);
  world.Frame(0.02f);
  EXPECT_EQ(calls, "p.disable p.destroy p.disable p.destroy ");
}

TEST_F(Core, DestroyInvalidatesHandlesImmediately) {
  Object& parent = world.Create("parent");
  Object& child = world.Create("child", &parent);
  Ref<Object> object = child;
  Ref<Probe> probe = child.Add<Probe>();
  Ref<Probe> old = probe;
  world.Destroy(parent);
  EXPECT_FALSE(object);
  EXPECT_FALSE(probe);
  world.Frame(0.02f);
  for (int i = 0; i < 3; ++i) world.Create("new").Add<Probe>();  // reuses the freed slots
  // Its slot may now serve a new probe; only the raised generation keeps this handle from finding
  // it.
  EXPECT_FALSE(old);
  EXPECT_EQ(old.Get(), nullptr);
}

TEST_F(Core, ShortLivedThreadsLeaveNoMemoryBehind) {
  const auto makeHandles = [] {
    // Each temporary jthread is joined at the end of its statement, so the threads run one after
    // another and can reuse the slots of the last.
    for (int i = 0; i < 300; ++i) std::jthread([] { const Ref<Object> handle(*std::make_unique<Object>()); });
  };
  makeHandles();
  const int64_t before = ResourceUsage::AllocatedBytes();
  makeHandles();
  // If each thread lost its chunk, 300 chunks of 1024 slots with 8-byte pointers would take over
  // 2.4 million bytes.
  EXPECT_LT(ResourceUsage::AllocatedBytes() - before, 1'000'000);
}

TEST_F(Core, SceneIsCompleteBeforeWakeAndNoComponentIsSkipped) {
  // Car's Scout must count both active probes in its Wake, although Flag stands later in the
  // scene; the probe in Off is inactive. Spare destroys itself during the wake-up, and the objects
  // after it must still get their hooks.
  world.EnterScene(*Parse(R"(
/Car: {Scout: {}, /Spare: {Scout: {leaves: true}}, /Wheel: {Probe: {id: wheel}}, /Off: {active: false, Probe: {}}}
/Flag: {Probe: {id: flag}}
)"));
  EXPECT_EQ(world.Find("Car")->Get<Scout>()->below, 1u);
  EXPECT_EQ(world.Find("Car")->Get<Scout>()->anywhere, 2u);
  EXPECT_EQ(calls, "wheel.wake wheel.enable flag.wake flag.enable ");
}

TEST_F(Core, DestroyedObjectsAreInert) {
  Object& shelf = world.Create("shelf");
  Object& gone = world.Create("gone");
  Worker& worker = gone.Add<Worker>();
  // From here on the object still exists in memory but takes part in nothing: a task counts as
  // ended, added components get empty handles, and no hook is called for them.
  world.Destroy(gone);
  EXPECT_FALSE(gone.IsActive());
  EXPECT_TRUE(Ref<Object>(gone).IsSet());  // or whatever it owns would count as unowned and never end
  EXPECT_FALSE(worker.Run(worker.Steps()));
  EXPECT_FALSE(Ref<Probe>(gone.Add<Probe>()));
  EXPECT_FALSE(Ref<Probe>(gone.AddChild("late").Add<Probe>()));
  gone.SetSiblingIndex(0);
  gone.SetParent(&shelf);
  EXPECT_TRUE(shelf.Children().empty());
  const Ref<Object> moved = world.Create("moved");
  // Moving a live object under a destroyed one destroys it as well.
  moved->SetParent(&gone);
  EXPECT_FALSE(moved);
  for (int i = 0; i < 2; ++i) world.Frame(0.02f);
  EXPECT_EQ(calls, "");
}

// No frame follows Destroy, so the pending Disable and Destroy hooks fall to the destructor.
TEST_F(Core, WorldDestructorRunsPendingHooks) {
  {
    World other(types);
    Object& object = other.Create("a");
    object.Add<Probe>();
    other.Destroy(object);
  }
  EXPECT_EQ(calls, "p.wake p.enable p.disable p.destroy ");
}

TEST_F(Core, EachWorldKeepsItsOwnOrderOfTypes) {
  ComponentTypes few;
  few.Add<Probe>();
  World other(few);
  ComponentTypes many;
  // Probe is first in one registry and fourth in the other. Registering it again must not disturb
  // the world that was built with the first.
  many.Add<Board, Spinner, Text, Probe>();
  other.Create("a").Add<Probe>();
  other.Frame(0.02f);
  EXPECT_EQ(calls, "p.wake p.enable p.start p.physics p.frame p.after ");
}

// Game time is capped at 0.15 seconds per frame, which holds 7 steps of 0.02 seconds, as 0.15 /
// 0.02 is 7.5. Real time takes in all 3 seconds.
TEST_F(Core, ALongFrameSlowsTheGameDown) {
  world.Create("a").Add<Probe>();
  world.Frame(3);
  EXPECT_THAT(calls, testing::MatchesRegex("p.wake p.enable p.start (p.physics ){7}p.frame p.after "));
  EXPECT_FLOAT_EQ(world.Delta(), 0.15f);
  EXPECT_NEAR(world.Time(), 0.15, 1e-6);
  EXPECT_EQ(world.RealTime(), 3);
}

TEST_F(Core, CopyIsDeepAndRemapsReferences) {
  Object* spin = Parse(R"(
Spinner:
  speed: 45
  plan: [{to: Right, marker: Left side/Flag}, {seconds: 2}]
/Left side:
  /Flag: {Probe: {id: flag}}
/Judge: {Probe: {id: judge, friendly: Left side/Flag}}
)");
  ASSERT_TRUE(spin) << report.lines[0];
  EXPECT_EQ(calls, "");              // no hooks run in a template
  spin->Get<Spinner>()->speed = 50;  // applies to later copies

  Object& copy = world.Copy(*spin);
  Spinner& spinner = *copy.Get<Spinner>();
  EXPECT_EQ(spinner.speed, 50);
  EXPECT_EQ(spinner.plan[0].to, Direction::Right);
  // The root's Spinner is copied before the flag it points to, so this works only if references
  // are remapped after the whole tree is copied.
  EXPECT_EQ(spinner.plan[0].marker.Get(), copy.Find("Left side/Flag"));
  EXPECT_EQ(copy.Find("Judge")->Get<Probe>()->friendly.Get(), copy.Find("Left side/Flag")->Get<Probe>());
  spinner.plan[0].seconds = 9;
  EXPECT_EQ(spin->Get<Spinner>()->plan[0].seconds, 0.5f);
  EXPECT_EQ(spin->Get<Spinner>()->plan[0].marker.Get(), spin->Find("Left side/Flag"));
  Object& second = world.Copy(copy);  // a clone of a live object
  EXPECT_EQ(second.Find("Judge")->Get<Probe>()->friendly.Get(), second.Find("Left side/Flag")->Get<Probe>());
}

// One parse collects all five errors instead of stopping at the first. Their order isn't part of
// the check, since references are only queued while the fields are read.
TEST_F(Core, TemplateErrorsIncludeLineNumbers) {
  EXPECT_FALSE(
      Parse("Spinner:\n  speed: fast\n  sped: 3\n/Start_Button:\n  label: Nowhere\n  colour: red\nWhale: {}\n"));
  EXPECT_THAT(report.lines,
              testing::UnorderedElementsAre(
                  "test.yaml:7: there is no component 'Whale'", "test.yaml:2: 'speed' must be a number, not 'fast'",
                  "test.yaml:3: there is no field 'sped'", "test.yaml:6: there is no field 'colour' in Object, Button",
                  "test.yaml:5: 'Nowhere' is not an object or component of the right type"));
}

TEST_F(Core, MalformedTemplatesDontCrash) {
  // Hen holds Egg, which uses Hen again: a cycle through two parts, reported where it closes.
  File("Parts/Rings.yaml", "Hen: {/Egg: {use: Egg}}\nEgg: {use: Hen}\n");
  File("Mirror.yaml", "\n/Inside: {use: Mirror}\n");
  const std::pair<std::string, const char*> cases[] = {
      {"use: Hen", "Parts/Rings.yaml:2: 'Hen' uses itself"},
      {"use: Mirror", "Mirror.yaml:2: 'Mirror' uses itself"},
      {"/A: {}\n/A: {}", "test.yaml:2: duplicate key '/A'"},
      {"/A: 5", "test.yaml:1: '/A' must be a map of fields"},
      {"Spinner: [1]", "test.yaml:1: 'Spinner' must be a map of fields"},
      {"just words", "test.yaml:1: this must be a map of fields"},
      {"Spinner: {enabled: no}", "test.yaml:1: 'enabled' must be true or false"},
      {"Spinner: {speed: nan}", "test.yaml:1: 'speed' must be a number, not 'nan'"},
      {"layer: 32", "test.yaml:1: 'layer' must be 0 to 31"},
      {"/A: {width: 1}\n/B: {width: 2}",
       "test.yaml:1: there is no field 'width' in Object. "
       "Board has it: for a screen, add the line 'Board: {}' at the top of test.yaml"},
      {"/A: {Whale: {}\n/B: {}", "test.yaml:2: did not find expected ',' or '}'"},
      {"tag: " + std::string(2000, '['), "test.yaml:1: lists and maps are nested too deeply"}};
  // Parse adds to the report, so it is cleared before each case; exactly one error is expected per
  // text. The long row of brackets must hit a depth limit and not exhaust the stack.
  for (const auto& [text, error] : cases) {
    report.lines.clear();
    EXPECT_FALSE(Parse(text.c_str()));
    EXPECT_THAT(report.lines, testing::ElementsAre(error));
  }
}

TEST_F(Core, PartsTakeParametersConditionsAndRepeats) {
  // A named value: a width of `wide` is read as 300.
  File("Theme.yaml", "wide: 300\n");
  File("Parts/Tiles.yaml", R"(
Tile:
  takes: {name: "", icon: "", size: 20}
  Board: {width: wide}
  /Icon_Text: {if: $icon, text: icon-$icon}
  /Name_Text: {text: $name, size: $size}
  /Rib $i: {repeat: 2, Board: {width: $i}}
  /Knob_Button: {label: Name_Text}
Big: {takes: {}, Board: {width: 900}, /Name_Text: {size: 99}}
)");
  Object* panel = Parse(R"(
/Race: {use: Tile, name: Quick race, size: 32, /Name_Text: {text: Changed}}
/Shop: {use: [Tile, Big], icon: cart, /Rib 0: none}
/Copy of $name: {repeat: [{name: a}, {name: b}], use: Tile, name: $name}
)");
  ASSERT_TRUE(panel) << report.lines[0];
  EXPECT_EQ(panel->Find("Race")->Get<Board>()->width, 300);
  // The icon defaults to an empty text, so `if: $icon` drops the object.
  EXPECT_FALSE(panel->Find("Race/Icon_Text"));
  EXPECT_EQ(panel->Find("Race/Name_Text")->Get<Text>()->text, "Changed");
  EXPECT_EQ(panel->Find("Race/Name_Text")->Get<Text>()->size, 32);
  // Name_Text exists in several panels; the label must find the one in its own copy of the part.
  EXPECT_EQ(panel->Find("Race/Knob_Button")->Get<Button>()->label.Get(), panel->Find("Race/Name_Text")->Get<Text>());
  EXPECT_EQ(panel->Find("Shop/Icon_Text")->Get<Text>()->text, "icon-cart");
  // With several parts in `use`, the later wins: 99 from Big over the default 20 from Tile.
  EXPECT_EQ(panel->Find("Shop/Name_Text")->Get<Text>()->size, 99);
  // `none` takes away one round of a repeat and leaves its neighbour.
  EXPECT_FALSE(panel->Find("Shop/Rib 0"));
  EXPECT_EQ(panel->Find("Shop/Rib 1")->Get<Board>()->width, 1);
  EXPECT_EQ(panel->Find("Copy of b/Name_Text")->Get<Text>()->text, "b");

  EXPECT_FALSE(Parse("/A: {use: Tile, /Name_Text: {colour: $x}}\n/B: {use: Nothing}\n"));
  EXPECT_THAT(report.lines, testing::ElementsAre("test.yaml:1: there is no parameter '$x'",
                                                 "test.yaml:1: there is no field 'colour' in Object, Board, Text",
                                                 "test.yaml:2: there is no part or template 'Nothing'"));
}

TEST_F(Core, SceneLoadsAsynchronouslyAndReplacesTheOldOne) {
  File("Scenes/Race.yaml", "/Judge: {Probe: {id: judge, friendly: Flag}}\n/Flag: {Probe: {id: flag}}\n");
  Ref<Object> old = world.Create("old");
  world.Create("keeper").survivesScenes = true;
  const auto load = world.LoadScene("Scenes/Race", true);
  for (int i = 0; i < 500 && load->Progress() < 0.9f; ++i) {
    world.Frame(0.02f);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_TRUE(old);
  EXPECT_EQ(load->GetState(), SceneLoad::State::Loading);
  load->hold = false;
  // The release takes effect in the next frame: the old root goes, and the one marked
  // survivesScenes stays.
  world.Frame(0.02f);
  EXPECT_EQ(load->Progress(), 1);
  EXPECT_FALSE(old);
  EXPECT_TRUE(world.Find("keeper"));
  EXPECT_EQ(world.Find("Judge")->Get<Probe>()->friendly.Get(), world.Find("Flag")->Get<Probe>());

  const auto failed = world.LoadScene("Scenes/Nowhere");
  while (!failed->IsOver()) world.Frame(0.02f);
  EXPECT_EQ(failed->GetState(), SceneLoad::State::Failed);
  // A failed load leaves the current scene in place.
  EXPECT_TRUE(world.Find("Judge"));
}

TEST_F(Core, TransformsFollowTheHierarchy) {
  Object& car = world.Create("car");
  Object& wheel = car.AddChild("wheel");
  wheel.SetLocalPosition({1, 0, 2});
  car.SetPositionAndRotation({10, 0, 0}, Quat::Euler(0, 90, 0));
  // A yaw of 90 degrees turns the local (1, 0, 2) into (2, 0, -1); the car's position adds 10 to
  // x.
  EXPECT_EQ(wheel.Position(), (Vec3{12, 0, -1}));
  const uint32_t version = wheel.PoseVersion();
  car.SetLocalScale({2, 2, 2});
  // The version moves because the wheel's pose was read above; without that read it would not be
  // in the car's list of cached children.
  EXPECT_NE(wheel.PoseVersion(), version);
  const Pose before = wheel.GetPose();
  wheel.SetParent(nullptr);
  EXPECT_EQ(wheel.Position(), before.position);
  // As a root, the wheel has to carry the car's scale of 2 itself.
  EXPECT_EQ(wheel.LocalScale(), before.scale);
  wheel.SetParent(&car, Keep::None);
  EXPECT_EQ(wheel.Position(), car.Position());
  Object& second = car.AddChild("second");
  second.SetSiblingIndex(0);
  EXPECT_EQ(wheel.SiblingIndex(), 1);
}

TEST_F(Core, TaskWaitsOnEachClock) {
  Worker& worker = world.Create("w").Add<Worker>();
  Running running = worker.Run(worker.Steps());
  EXPECT_EQ(worker.done, 1);
  world.Frame(0.1f);
  EXPECT_EQ(worker.done, 2);
  world.timeScale = 0;
  for (int i = 0; i < 30; ++i) world.Frame(0.1f);
  EXPECT_EQ(worker.done, 2);
  world.timeScale = 2;
  // At double speed, ten frames add 1.01 game seconds, just past the wait of 1, so rounding can't
  // decide the result.
  for (int i = 0; i < 10; ++i) world.Frame(0.0505f);
  EXPECT_EQ(worker.done, 3);
  // Real time ignores timeScale: nine frames make 0.909 seconds and the tenth 1.01.
  for (int i = 0; i < 9; ++i) world.Frame(0.101f);
  EXPECT_TRUE(running);
  world.Frame(0.101f);
  EXPECT_EQ(worker.done, 4);
  EXPECT_FALSE(running);
  worker.Run(worker.AtEnd());
  calls.clear();
  // Physics steps come before the end of a frame, so the task's second wait can end only in the
  // next one.
  world.Frame(0.01f);
  EXPECT_EQ(calls, "end ");
  world.Frame(0.02f);
  EXPECT_EQ(calls, "end stepped ");
}

TEST_F(Core, TaskIsCancelledWithItsOwnerEvenFromInside) {
  Object& object = world.Create("w");
  Worker& worker = object.Add<Worker>();
  Worker& watcher = world.Create("watcher").Add<Worker>();
  Running running = worker.Run(worker.SwitchOffInside({}, "a text"));
  watcher.Run(watcher.WaitFor(running));
  world.Frame(0.1f);
  // 10 shows that the inner task ran on to its next wait after the switch-off; 98 or 99 would mean
  // it was resumed.
  EXPECT_EQ(worker.done, 10);
  EXPECT_FALSE(running);
  EXPECT_EQ(Counted::alive, 0);
  object.SetActive(true);
  for (int i = 0; i < 3; ++i) world.Frame(0.1f);
  EXPECT_EQ(worker.done, 10);
  EXPECT_EQ(watcher.done, 5);

  worker.Run(worker.OffBeforeAnyWait({}));
  // Still 10: the task was cancelled before it could write 97.
  EXPECT_EQ(worker.done, 10);
  EXPECT_EQ(Counted::alive, 0);
  object.SetActive(true);

  running = worker.Run(worker.DestroyItself({}));
  worker.SetEnabled(false);  // disabling only the component doesn't stop its tasks
  world.Frame(0.1f);
  EXPECT_FALSE(running);
  EXPECT_EQ(Counted::alive, 0);
}

TEST_F(Core, ExceptionsEndOnlyTheirOwnTask) {
  Worker& worker = world.Create("w").Add<Worker>();
  Running failing = worker.Run(worker.Fail());
  // One task throws in its body, this one in its wait condition; both errors carry the object's
  // name, and the third task goes on.
  worker.Run(worker.FailWaiting());
  Running other = worker.Run(worker.Steps());
  world.Frame(0.1f);
  EXPECT_EQ(errors, (std::vector<std::string>{"w: task: no such car", "w: task: no such track"}));
  EXPECT_FALSE(failing);
  EXPECT_TRUE(other);
}

TEST_F(Core, PanelPlaysThrough) {
  Object* panel = Parse(R"(
SpinPanel: {wheel: Wheel, start: Start_Button, prize: Prize_Text}
/Wheel: {Spinner: {speed: 0}}
/Start_Button: {}
/Prize_Text: {}
)");
  ASSERT_TRUE(panel) << report.lines[0];
  Object& copy = world.Copy(*panel);
  for (int i = 0; i < 10; ++i) world.Frame(0.1f);
  EXPECT_EQ(copy.Find("Wheel")->Get<Spinner>()->angle, 0);
  ++copy.Find("Start_Button")->Get<Button>()->presses;
  // Four seconds cover the 2 seconds of spinning and half a second of slowing down.
  for (int i = 0; i < 40; ++i) world.Frame(0.1f);
  EXPECT_GT(copy.Find("Wheel")->Get<Spinner>()->angle, 1000);
  EXPECT_EQ(copy.Find("Prize_Text")->Get<Text>()->text, "You won!");
}

}  // namespace
}  // namespace engine
