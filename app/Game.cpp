#include "app/Game.hpp"

#include <algorithm>

#include "framework/AppReleaseMode.hpp"
#include "framework/Types.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/launch/FatalError.hpp"
#include "framework/launch/GameManager.hpp"
#include "framework/launch/Starters.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/PanelAnimation.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/Types.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_view/Types.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace app {

using namespace framework;

static records::SceneID SceneNamed(const std::string& name) {
  for (const records::SceneConfig& scene : SceneConfigModel::Instance().List()) {
    const auto id = static_cast<records::SceneID>(scene.sceneid());
    if (records::NameOf(id) == name) return id;
  }
  throw std::runtime_error("the tables know no scene " + name);
}

static bool IsPanelOpen(engine::Script::Moment& moment) {
  const UICanvasManager& canvas = UICanvasManager::Instance();
  moment.instead = "open panels:";
  bool found = false;
  for (size_t layer = 0; canvas.Canvas() && layer < NamesOf(PanelLayer{}).size(); ++layer)
    for (const auto& object : canvas.GetPanelLayer(static_cast<PanelLayer>(layer)).Children()) {
      const PanelRoot* root = object->Get<PanelRoot>();
      if (!root || !root->panel || !root->panel->IsOnCanvas() || !object->IsActive()) continue;
      if (!root->panel->panelAnimation || !root->panel->panelAnimation->IsOpen()) continue;
      moment.instead += " " + object->name;
      found = found || object->name == moment.words[0];
    }
  return found;
}

static bool ShowPopup(engine::Script::Moment& moment) {
  const std::string &kind = moment.words[0], text = moment.Text().substr(kind.size() + 1);
  PopupMessageManager& popups = PopupMessageManager::Instance();
  if (kind == "tip")
    popups.ShowTip(text);
  else if (kind == "warning")
    popups.ShowWarning("Warning", text);
  else if (kind == "dialog")
    popups.ShowDialog("Question", text);
  else
    throw std::runtime_error("there is no popup '" + kind + "'");
  return true;
}

void GameOptions::AddTo(engine::CommandLine& line) {
  line.Add({"--debug", "", "developer tools and the game's own log",
            [](const std::string&) { return AppReleaseMode::isDebugMode = true; }});
  line.Add({"--editor", "", "editor mode: no log timestamps, no tester notices",
            [](const std::string&) { return AppReleaseMode::isEditor = true; }});
  line.Add({"--trace", "FILE", "logs every bus message and manager start to FILE", [this](const std::string& value) {
              trace = value;
              return true;
            }});
  drive.AddTo(line);
}

void Game::AddTypes(engine::ComponentTypes& types) {
  framework::AddTypes(types);
  engine::Host::AddTypes(types);
  vehicle_sim::AddVehicleTypes(types);
  vehicle_view::AddViewTypes(types);
  gameplay::AddTypes(types);
}

Game::Game(engine::Host& host, const GameOptions& options) : host_(host), devices_(host.GetWorld()) {
  engine::World& world = host.GetWorld();
  world.Provide(static_cast<vehicle_sim::VehicleDevices&>(devices_));
  SetGameWorld(&world);
  vehicle_sim::RegisterVehicleLoaders(world.Get<engine::Resources>());
  world.AddSystem<vehicle_view::VehicleSounds>(world);
  TimeUtils::SetClock(&world.Get<engine::Clock>());
  SetFatalErrorScreen([&host](const std::string& text) { host.Fail(text); });
  AppConst::DataFolder = host.Options().data;
#ifdef TESSAVIN_CONTENT_SERVER
  AppConst::CDNUrl = "http://" TESSAVIN_CONTENT_SERVER ":9000/cdn";
  ConfigDataConst::MobileUseCDNConfig = true;
#endif
  const char* key = std::getenv("TESSAVIN_ENCRYPT_KEY");
  AESUtils::SetEncryptKey(AESUtils::FindEncryptKey(key ? key : "", host.Options().data));

  if (!options.trace.empty()) trace_.open(options.trace);
  MessageCenter::Instance().onSend = [this](std::string_view id) {
    Trace("send", id);
    if (!host_.Options().script.empty()) sent_.emplace_back(id);
  };
  Starters::onStart = [this](std::string_view name, bool isBuilt) { Trace(isBuilt ? "start" : "unbuilt", name); };

  world.Provide(static_cast<vehicle_sim::RaceGame&>(race_));
  if (!options.drive.track.empty()) GameManager::launchInstead = [drive = options.drive] { Drive(drive); };
  if (options.drive.track.empty()) server_.emplace(host);
  ProvideScreens();
  gameplay::FeatureList::All().SetUp(host);
  AddSteps();
  world.Create("GameManager").Add<GameManager>();
}

Game::~Game() {
  host_.GetWorld().NotifyQuit();
  // A test may begin another game in this process.
  for (const auto& root : host_.GetWorld().Roots()) root->survivesScenes = false;
  host_.GetWorld().EnterScene({});
  host_.GetWorld().Frame(0);
  EndSingletons();
  Starters::Forget();
  GameManager::launchInstead = {};
  SetFatalErrorScreen({});
  SetConfigTables({});
  TimeUtils::SetClock(nullptr);
  SetGameWorld(nullptr);
}

void Game::Trace(std::string_view what, std::string_view name) {
  if (trace_.is_open()) trace_ << what << ' ' << name << '\n' << std::flush;
}

void Game::AddSteps() {
  using engine::Script;
  host_.GetScript().Add({"wait panel", "NAME", "until that panel is open: neither hidden nor closing", 1, IsPanelOpen});
  host_.GetScript().Add({"wait gone", "NAME", "until that panel is hidden or closed", 1,
                         [](Script::Moment& moment) { return !IsPanelOpen(moment); }});
  host_.GetScript().Add({"wait message", "ID", "until it was sent on the bus", 1, [this](Script::Moment& moment) {
                           const auto found = std::find(sent_.begin(), sent_.end(), moment.words[0]);
                           moment.instead = sent_.empty() ? "nothing was sent" : "the last one was " + sent_.back();
                           if (found == sent_.end()) return false;
                           sent_.erase(sent_.begin(), found + 1);
                           return true;
                         }});
  host_.GetScript().Add({"send", "ID", "a bus message without values", 1, [](Script::Moment& moment) {
                           Send(moment.words[0]);
                           return true;
                         }});
  host_.GetScript().Add(
      {"enter", "SCENE...", "asks for changes of scene, all in one frame", 1, [](Script::Moment& moment) {
         for (const std::string& name : moment.words) AppSceneManager::Instance().EnterScene(SceneNamed(name));
         return true;
       }});
  host_.GetScript().Add({"show", "tip|warning|dialog TEXT", "to see how a text fits", 2, ShowPopup});
  host_.GetScript().Add({"drive", "SECONDS", "along the road, with the arrow keys", 1, [this](Script::Moment& moment) {
                           const double seconds = std::atof(moment.words[0].c_str());
                           moment.limit = 1e9f;
                           if (moment.seconds < seconds) {
                             keys_.Look();
                             return false;
                           }
                           keys_.LetGo();
                           return true;
                         }});
}

}  // namespace app
