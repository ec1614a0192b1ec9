/*
 * Runs whole hosts without a window and checks what they leave behind: the exit code, the log, the
 * state of the world and the files they write. Most tests hand a script to the fixture, which
 * builds a host from it; they then add objects or steps of their own and call Run(). Options have
 * to be set before the host is built, since it keeps its own copy of them.
 */
#include "engine/host/Host.hpp"

#include <gmock/gmock.h>
#include <unistd.h>

#include <csignal>
#include <cstring>

#include "engine/audio/Sound.hpp"
#include "engine/host/CrashHandler.hpp"
#include "engine/host/FramePacer.hpp"
#include "engine/input/Input.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/MeshView.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/Image.hpp"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

TEST(HostOptions, ValidatesTheSafeArea) {
  HostOptions options;
  CommandLine line;
  options.AddTo(line);
  // Parse() returns the error text, which is empty when the value was accepted.
  const auto parse = [&](const char* value) { return line.Parse(std::vector<std::string>{"--safe-area", value}); };
  EXPECT_THAT(parse("1,2,3"), HasSubstr("not '1,2,3'"));
  EXPECT_THAT(parse("90,0,-5,720"), HasSubstr("not '90,0,-5,720'"));
  EXPECT_EQ(parse("90,0,1100,720"), "");
  EXPECT_EQ(options.safeArea, (Rect{90, 0, 1100, 720}));
}

// Gives each test a temporary data folder and a small headless host, and collects the log lines.
// The host refers to `types`, so `types` is declared before it and destroyed after it.
class HostTest : public testing::Test {
 protected:
  HostTest() {
    std::string name = std::filesystem::temp_directory_path() / "tessavin-host-XXXXXX";
    // mkdtemp() replaces the X's in place, which is why the name is a writable string.
    options.data = mkdtemp(name.data());
    options.script = options.data / "script";
    options.headless = true;
    options.width = 64;
    options.height = 48;
    Host::AddTypes(types);
    SetLogSink([this](LogLevel, std::string_view line) { log.emplace_back(line); });
  }
  ~HostTest() override {
    // The sink writes to `log` through `this`, so it has to go before the members do.
    SetLogSink(nullptr);
    std::filesystem::remove_all(options.data);
  }
  // Replaces the host of an earlier call, so references into the earlier world are invalid
  // afterwards.
  Host& Prepare(const std::string& script) {
    WriteFile(options.script, script);
    host.emplace(options, types);
    return *host;
  }

  HostOptions options;
  ComponentTypes types;
  std::optional<Host> host;
  std::vector<std::string> log;
};

// Checks that the pacer skips frames that look like the one before, and that each kind of visible
// change brings drawing back.
TEST_F(HostTest, DrawsOnlyFramesThatDiffer) {
  World& world = Prepare("").GetWorld();
  FramePacer& pacer = world.Get<FramePacer>();
  // Counts how many of 20 frames were really drawn. Skipping is allowed anew before each frame.
  const auto countDrawnFrames = [&] {
    int drawn = 0;
    for (int i = 0; i < 20; ++i) {
      pacer.AllowSkipping();
      world.Frame(0.02f);
      drawn += !pacer.HasSkipped();
    }
    return drawn;
  };
  Object& canvas = world.Create("Canvas");
  canvas.Add<Element>();
  canvas.Add<Canvas>();
  Object& box = canvas.AddChild("Box");
  box.Add<Element>().SetSize({20, 20});
  Image& image = box.Add<Image>();
  // The first frame shows the new box; the other 19 are the same and are skipped.
  EXPECT_EQ(countDrawnFrames(), 1);
  EXPECT_GT(pacer.RestingInterval().count(), 0);
  image.color = {1, 0, 0, 1};
  EXPECT_EQ(countDrawnFrames(), 1);
  // Nothing in the scene has changed here, so the two drawn frames come from this call alone.
  pacer.Invalidate();
  EXPECT_EQ(countDrawnFrames(), 2);

  Object& camera = world.Create("Camera");
  camera.Add<Camera>();
  MeshView& view = world.Create("Mesh").Add<MeshView>();
  view.mesh = std::make_shared<Mesh>();
  view.mesh->vertices = {{{0, 0, 5}, {}, {}}, {{0, 1, 5}, {}, {}}, {{1, 0, 5}, {}, {}}};
  view.mesh->indices = {0, 1, 2};
  view.mesh->submeshes = {{0, 3}};
  view.mesh->Changed();
  view.materials = {std::make_shared<Material>()};
  const std::function<void()> changes[] = {
      [&] { camera.SetPosition({0, 0.01f, 0}); },  [&] { view.GetObject().SetPosition({0.01f, 0, 0}); },
      [&] { view.materials[0]->color.r = 0.9f; },  [&] { view.mesh->Changed(); },
      [&] { world.Create("Light").Add<Light>(); },
  };
  // A change has to be drawn within the first 20 frames, and the picture has to be at rest again
  // in the next 20. Otherwise a single change would keep the renderer busy.
  for (const auto& change : changes) {
    change();
    EXPECT_GT(countDrawnFrames(), 0);
    EXPECT_EQ(countDrawnFrames(), 0);
  }
  // The mesh stood at 0.01, so this moves it by only 0.0001, which is too little to draw a frame
  // for.
  view.GetObject().SetPosition({0.0101f, 0, 0});
  EXPECT_EQ(countDrawnFrames(), 0) << "a tenth of a millimetre";

  // A rippling material moves by itself: all 20 frames are drawn, and there is no resting
  // interval. Without the focus, the same scene is drawn only twice in 20 frames.
  view.materials[0]->ripples = 1;
  EXPECT_EQ(countDrawnFrames(), 20);
  EXPECT_EQ(pacer.RestingInterval().count(), 0);
  pacer.SetFocused(false);
  EXPECT_EQ(countDrawnFrames(), 2);
}

TEST_F(HostTest, RunsAScriptFasterThanRealTime) {
  // The step after `quit` throws if it is reached, so an exit code of 0 also shows that the script
  // stopped there.
  Prepare("# a comment\nwait 3600\nhold Space 0.1\ncapture " + (options.data / "a.png").string() + "\nquit\nnever\n")
      .GetScript()
      .Add({"never", "", "", 0, [](Script::Context&) -> bool { throw std::runtime_error("went on"); }});
  const auto start = std::chrono::steady_clock::now();
  const int64_t utc = host->GetWorld().Get<Clock>().UtcSeconds();
  EXPECT_EQ(host->Run(), 0);
  EXPECT_THAT(log, ElementsAre());
  // The wait and the hold make 3600.1 s; the rest leaves room for the frames that the steps need
  // to take effect.
  EXPECT_NEAR(host->GetWorld().RealTime(), 3600.2, 0.1);
  // The clock has to advance with the world and not with the machine, which spends less than a
  // minute on this hour.
  EXPECT_NEAR(host->GetWorld().Get<Clock>().UtcSeconds() - utc, 3600, 1);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1));
  Report report;
  const Asset<Picture> picture = Picture::Decode(ReadFile(options.data / "a.png").value_or(""), report);
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->Width(), 64);
}

TEST_F(HostTest, RecordsTheAudioOutput) {
  options.record = options.data / "heard.wav";
  AudioSource& source = Prepare("wait 0.5").GetWorld().Create("Horn").Add<AudioSource>();
  // One second of a constant level, so the horn still sounds when the script ends after half a
  // second.
  source.clip = SoundClip::Make(std::vector<int16_t>(44100, 16000), 1, 44100);
  source.Play();
  EXPECT_EQ(host->Run(), 0);
  const std::string wav = ReadFile(options.record).value_or("");
  EXPECT_THAT(wav, StartsWith("RIFF"));
  // A header of 44 bytes, then 8 bytes for each of 48000 frames per second: half a second takes
  // 192000 bytes. The sample read below lies a quarter of a second in, at byte 96044.
  ASSERT_GT(wav.size(), 44u + 48000 / 2 * 8);
  float sample = 0;
  std::memcpy(&sample, &wav[44 + 48000 / 4 * 8], sizeof(sample));
  EXPECT_GT(sample, 0.2f);
}

TEST_F(HostTest, RunsInRealTimeWhileWaitingForIo) {
  // The answer is pending for the first 0.3 s of world time, which therefore take as long in real
  // time. The remaining 0.2 s may pass faster, so only the lower bound is checked, with 20 ms to
  // spare.
  Prepare("wait 0.5").awaited.push_back([this] { return host->GetWorld().RealTime() < 0.3; });
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(host->Run(), 0);
  EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(280));
}

TEST_F(HostTest, ReportsScriptErrors) {
  // Each expected text only has to be part of the last log line, so some cases leave out the
  // beginning.
  const struct {
    const char* script;
    const char* line;
  } cases[] = {{"wait object Garage/Car within 0.5",
                "script:1: wait object Garage/Car within 0.5: timed out; found: in Garage: 'Lamp'"},
               {"\nwait object Garage/Lamp",
                "script:2: wait object Garage/Lamp: timed out; found: the object, but inactive or faded out"},
               {"hold Spce 1", "script:1: hold Spce 1: there is no key 'Spce'"},
               {"jump", "script:1: there is no step 'jump'; there are:\n  wait SECONDS"},
               {"wait object Garage within soon", "script:1: 'soon' isn't a number"},
               {"type Mara", "timed out; found: no focused input field"},
               {"include nothing", "script:1: there is no file"},
               {"include script", "includes are nested too deeply"},
               {"hold", "script:1: hold needs KEY... SECONDS"},
               {"capture /dev/null/a.png", "the screenshot /dev/null/a.png can't be written"}};
  for (const auto& [script, line] : cases) {
    World& world = Prepare(script).GetWorld();
    // The garage holds one inactive lamp. The search for a car lists it as what was found instead,
    // and the search for the lamp itself says why it doesn't count.
    world.Create("Lamp", &world.Create("Garage")).SetActive(false);
    log.clear();
    EXPECT_EQ(host->Run(), 1);
    ASSERT_FALSE(log.empty());
    EXPECT_THAT(log.back(), HasSubstr(line));
  }
}

TEST_F(HostTest, PressesOnlyWhatAPlayerCanReach) {
  const char* const screen = R"(
/Canvas:
  Element: {}
  Canvas: {referenceSize: [64, 48]}
  EventDispatcher: {}
  /Add_Button: {left: 0, bottom: 0, size: [40, 20], Image: {}}
  /Off_Button: {left: 44, bottom: 0, size: [20, 20], Image: {}, CanvasGroup: {interactable: false}}
  /Hidden_Button: {left: 0, top: 0, size: [20, 20], Image: {}}
  /Cover_Image: {left: 0, top: 0, size: [20, 20]}
)";
  // An empty `actual` stands for a press that succeeds; otherwise it is the reason that the
  // timeout has to report.
  const struct {
    const char* name;
    const char* actual;
  } cases[] = {{"Add_Button", ""},
               {"Off_Button", "it isn't interactable"},
               {"Hidden_Button", "'Canvas/Cover_Image' in front of it"}};
  for (const auto& [name, actual] : cases) {
    World& world = Prepare(std::string("press ") + name + " within 0.5").GetWorld();
    Report report;
    const Asset<Template> scene = world.Get<Templates>().Parse(screen, report);
    ASSERT_THAT(report.lines, ElementsAre());
    world.EnterScene(scene->Root());
    int presses = 0;
    for (Button* button : world.FindAll<Button>()) button->onClick.Add([&] { ++presses; });
    log.clear();
    EXPECT_EQ(host->Run(), *actual ? 1 : 0) << name;
    EXPECT_EQ(presses, *actual ? 0 : 1) << name;
    // Every text contains the empty one, so for Add_Button it is the exit code and the number of
    // presses that decide.
    EXPECT_THAT(log.empty() ? "" : log.back(), HasSubstr(actual));
  }
}

TEST_F(HostTest, EachStepSeesTheEffectOfThePreviousOne) {
  options.capture = options.data / "end.png";
  World& world = Prepare(R"(
    press A_Button
    press A_Button
    press B_Button
    note
    press Name_InputField
    type Mara Lind
    hold Backspace 0
    note
    hold LeftStickLeft=0.4 1)")
                     .GetWorld();
  Report report;
  world.EnterScene(world.Get<Templates>()
                       .Parse(R"(
/Canvas:
  Element: {}
  Canvas: {referenceSize: [64, 48]}
  EventDispatcher: {}
  /A_Button: {left: 0, bottom: 0, size: 20, Image: {}}
  /B_Button: {right: 0, bottom: 0, size: 20, Image: {}}
  /Name_InputField: {left: 0, top: 0, size: 20, Image: {}}
)",
                              report)
                       ->Root());
  std::string events;
  for (Button* button : world.FindAll<Button>())
    button->onClick.Add([&, button] { events += button->GetObject().name[0]; });
  // Writes down the field's value at this point of the script, so the order of the steps shows in
  // `events`.
  host->GetScript().Add({"note", "", "", 0, [&](Script::Context&) {
                           events += "(" + world.Find<InputField>()->value + ")";
                           return true;
                         }});
  float steering = 0;
  // Used as a hook while the host runs: it notes the lowest axis value and returns false, so it
  // never counts as waiting.
  host->awaited.push_back([&] {
    steering = std::min(steering, world.Get<Input>().Axis("Horizontal"));
    return false;
  });
  EXPECT_EQ(host->Run(), 0);
  // Two presses of A, one of B, a note of the empty field, then the typed name less the letter
  // that Backspace removed. Holding for 0 s still counts as a key press.
  EXPECT_EQ(events, "AAB()(Mara Lin)");
  EXPECT_FLOAT_EQ(steering, -0.4f);
  EXPECT_TRUE(std::filesystem::exists(options.capture));  // only after the script
}

TEST_F(HostTest, TheSeedDecidesBothRandomSequences) {
  // Each draw builds a new host, so equal numbers come from equal seeds and not from a shared
  // generator.
  const auto draw = [&](std::optional<uint32_t> seed) {
    options.seed = seed;
    World& world = Prepare("").GetWorld();
    return std::pair(world.random.Next(), world.raceRandom.Next());
  };
  EXPECT_EQ(draw({}), draw({}));
  EXPECT_EQ(draw(7), draw(7));
  EXPECT_NE(draw(7).first, draw(8).first);
  EXPECT_NE(draw(7).second, draw(8).second);
}

TEST_F(HostTest, AScriptWithoutStepsEnds) {
  EXPECT_EQ(Prepare("# nothing yet").Run(), 0);
}

TEST(CrashHandlerDeathTest, ReportsACrash) {
  // This style starts the test program afresh for the child process, so no threads of earlier
  // tests are involved.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_DEATH((InstallCrashHandler(), std::raise(SIGILL)), "The game has crashed");
}

TEST_F(HostTest, ShowsAFatalError) {
  options.script.clear();
  // With no script, it is the pending screenshot that lets a headless host end by itself.
  options.capture = options.data / "failure.png";
  options.width = 640;
  options.height = 360;
  host.emplace(options, types).Fail("There is no garage");
  EXPECT_EQ(host->Run(), 1);
  Report report;
  const Asset<Picture> picture = Picture::Decode(ReadFile(options.capture).value_or(""), report);
  ASSERT_TRUE(picture);
  EXPECT_GT(std::ranges::count_if(picture->Pixels(), [](Pixel pixel) { return pixel.g > 128; }),
            50);  // pixels of the text
}

TEST_F(HostTest, LoadsAllUiSamples) {
  Resources& resources = Prepare("").GetWorld().Get<Resources>();
  int count = 0;
  for (const auto& file : std::filesystem::directory_iterator(resources.Folder() / "UI/Samples"))
    if (file.path().extension() == ".yaml")
      count += resources.Load<Template>("UI/Samples/" + file.path().stem().string()) != nullptr;
  // Without this, an empty folder would pass. The empty log shows that the samples loaded without
  // complaints.
  EXPECT_GT(count, 0);
  EXPECT_THAT(log, ElementsAre());
}

}  // namespace
}  // namespace engine
