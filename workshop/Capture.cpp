/*
 * Drives the game's capture components from the command line, without a player. RunCaptureTools
 * picks the rows of kCaptureKinds that match KIND and gives each a new SceneStage with input and
 * the output folder, wrapped in a CaptureSession. The row's function fills that stage with a lap
 * or with cars and then sets off its tool: by activating it, by feeding the space key between two
 * frames, or by calling a static Capture. The session only borrows the stage, track and car list,
 * so they have to outlive the run.
 */
#include <algorithm>
#include <cstdio>

#include "engine/input/Input.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/developer/capture_tools/CaptureTools.hpp"
#include "workshop/Commands.hpp"
#include "workshop/LapScene.hpp"

namespace workshop {

namespace {

constexpr float kFrameTime = 1.0f / 60;
constexpr const char* kPaint = "EC2E2B";

/// A stage with something to capture, and the space key that triggers most tools.
struct CaptureSession {
  SceneStage& stage;
  const TrackEntry& track;
  const std::vector<std::string>& cars;

  void ShowTrack(LapScene::View view) {
    constexpr int kCarCount = 3;
    constexpr float kDistance = 200;  // m along the lap
    LapScene(stage, track, kCarCount).Draw(kDistance, view);
  }
  // Throws before the camera is touched if the stage has no such car. A caller that wants another
  // view has to call LookFrom afterwards, as CapturePainting does.
  engine::Object& ShowCar(const std::string& name) {
    engine::Object* car = stage.AddCar(name, false, kPaint);
    if (!car) throw std::runtime_error("There is no car " + name + ".");
    stage.camera.fieldOfView = 22;
    stage.LookFrom({6, 2, 7}, {0, 0.5f, 0});
    return *car;
  }
  template <class Tool>
  Tool& AddTool() {
    return stage.world.Create("CaptureTool").Add<Tool>();
  }
  // The key is fed between two frames, so that a tool added just before has started by the time it
  // sees the press.
  void PressSpace() {
    stage.world.Frame(kFrameTime);  // starts the tool
    stage.world.Get<engine::Input>().FeedKey(engine::Key::Space, 1);
    stage.world.Frame(kFrameTime);
  }
};

void CaptureMap(CaptureSession& session) {
  session.ShowTrack(LapScene::View::Plan);
  engine::Object& owner = session.stage.world.Create("CaptureTool");
  // The object stays inactive while the fields are filled in, so the component can't start without
  // its camera and scene name. Activation is the last step; no key press follows.
  owner.SetActive(false);
  auto& tool = owner.Add<gameplay::CaptureMapToPng>();
  tool.cam = session.stage.camera;
  tool.sceneName = session.track.track;
  owner.SetActive(true);
}

template <class Tool>
void CapturePoster(CaptureSession& session) {
  session.ShowTrack(LapScene::View::Poster);
  session.AddTool<Tool>().cam = session.stage.camera;
  session.PressSpace();
}

void CaptureCopyright(CaptureSession& session) {
  session.ShowTrack(LapScene::View::Chase);
  session.AddTool<gameplay::CaptureScreenForCopyright>();
  session.PressSpace();
}

void CaptureItems(CaptureSession& session) {
  auto& tool = session.AddTool<gameplay::CaptureScreenToJpeg>();
  tool.cam = session.stage.camera;
  for (const std::string& name : session.cars) tool.allItems.emplace_back(session.ShowCar(name));
  // Capturing the items can take many frames, so the world keeps running until the tool reports
  // that it is done.
  session.PressSpace();
  while (tool.IsCapturing()) session.stage.world.Frame(kFrameTime);
}

void CapturePainting(CaptureSession& session) {
  // front() needs at least one car in the list.
  session.ShowCar(session.cars.front());
  session.stage.LookFrom({1, 2.2f, 3.2f}, {0, 0.7f, 1.4f});  // the bonnet
  session.stage.world.Frame(kFrameTime);
  gameplay::CapturePaintingToPng::Capture(session.stage.camera, std::string(kPaint) + ".png");
}

void CaptureVehicles(CaptureSession& session) {
  for (const std::string& name : session.cars) {
    engine::Object& car = session.ShowCar(name);
    session.stage.world.Frame(kFrameTime);
    gameplay::CaptureVehicleToPng::Capture(session.stage.camera, name, kPaint);
    // Without this, the next car would join a world that still holds this one.
    session.stage.world.Destroy(car, true);
  }
}

struct CaptureKind {
  const char* name;
  void (*run)(CaptureSession& session);
};
constexpr CaptureKind kCaptureKinds[] = {{"map", CaptureMap},
                                         {"poster", CapturePoster<gameplay::CapturePosterTopng>},
                                         {"texture", CapturePoster<gameplay::CaptureRendererTextureToPng>},
                                         {"copyright", CaptureCopyright},
                                         {"items", CaptureItems},
                                         {"painting", CapturePainting},
                                         {"vehicle", CaptureVehicles}};

}  // namespace

/// Runs the game's capture components on a track or on cars.
int RunCaptureTools(Words words) {
  constexpr size_t kDefaultCarCount = 2;
  std::string kindName = "all";
  std::string out = "captures";
  std::string trackName;
  std::string carName;
  int width = 1280;
  int height = 720;
  CommandLine line("./lab capture");
  line.AddArgument("KIND", "map, poster, texture, copyright, items, painting, vehicle or all",
                   CommandLine::Text(kindName));
  line.Add({"--out", "DIR", "each kind has its folder below it", CommandLine::Text(out)});
  line.Add({"--track", "NAME", "default: the first", CommandLine::Text(trackName)});
  line.Add({"--car", "NAME", "default: the first two", CommandLine::Text(carName)});
  line.Add({"--size", "WIDTHxHEIGHT", "of each image", CommandLine::Resolution(width, height)});
  line.ParseOrExit(words);

  const std::vector<TrackEntry> tracks = BuiltTracks();
  // Without --track this is the first track. An empty list gives end() in both cases, so the check
  // below also covers having no tracks at all.
  const auto track = trackName.empty() ? tracks.begin() : std::ranges::find(tracks, trackName, &TrackEntry::track);
  if (track == tracks.end()) throw std::runtime_error("There is no track " + trackName + ".");
  // Static, because TimeUtils is given its address and may use it after this function returns.
  static const engine::Clock kClock;
  framework::TimeUtils::SetClock(&kClock);
  gameplay::CaptureFolder folder{out};

  bool isKnownKind = false;
  for (const CaptureKind& kind : kCaptureKinds) {
    if (kindName != "all" && kindName != kind.name) continue;
    isKnownKind = true;
    // A new stage for each kind keeps the cars, tools and camera of one capture out of the next.
    SceneStage stage(width, height, {});
    stage.display->drawingEnabled = false;  // only the captures are rendered
    stage.world.AddSystem<engine::Input>(stage.world);
    stage.world.Provide(folder);
    std::vector<std::string> cars = carName.empty() ? CarNames(stage.resources) : std::vector{carName};
    // The minimum only ever shortens the list: five names become two, while a single --car stays
    // one instead of being padded with an empty name.
    cars.resize(std::min(cars.size(), kDefaultCarCount));
    CaptureSession session{stage, *track, cars};
    kind.run(session);
  }
  // Known only after the loop, since the table is the one list of valid names. No stage has been
  // built when this throws.
  if (!isKnownKind) throw std::runtime_error("There is no kind " + kindName + ".");
  return 0;
}

}  // namespace workshop
