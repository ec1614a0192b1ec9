/*
 * Wires one game into the engine's host and takes it apart again. The constructor provides the
 * services, installs global hooks, chooses between Drive and the normal login, registers features
 * and script steps, and creates the GameManager object last. The hooks report to Trace and collect
 * message IDs for the script steps. The destructor shuts the features down while the world still
 * works, then resets global state for a possible next game.
 */
#include "app/Game.hpp"

#include "app/GameSteps.hpp"
#include "app/ServerSteps.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/FatalError.hpp"
#include "framework/Starters.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/constants/PrefabPathConst.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/launch/GameManager.hpp"
#include "framework/launch/Types.hpp"
#include "framework/net/HttpManager.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/TimeUtils.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/account/social_login/FacebookLoginManager.hpp"
#include "gameplay/economy/video_ads/VideoAdsManager.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "platform/Platform.hpp"
#include "vehicle_sim/VehicleTypes.hpp"
#include "vehicle_view/Types.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace app {

using namespace framework;

void GameOptions::AddTo(engine::CommandLine& line) {
  line.AddFlag("--debug", "enables the developer tools and the game's log", AppReleaseMode::isDebugMode);
  line.AddFlag("--editor", "editor mode: no log timestamps, no tester notices", AppReleaseMode::isEditor);
  line.Add({"--trace", "FILE", "logs bus messages, clicks, manager starts, analytics events and opened links to FILE",
            engine::CommandLine::Text(trace)});
  // The parser it returns writes straight into the given member, so this GameOptions must stay in
  // place until the command line is parsed. An address that can't be parsed leaves the member
  // empty and is refused.
  const auto readServer = [](std::optional<engine::Endpoint>& target) {
    return [&target](const std::string& value) {
      target = engine::Endpoint::Parse(value, gameplay::ServerIPInfo::kDefaultPort);
      return target.has_value();
    };
  };
  const auto readGraphUrl = [this](const std::string& value) {
    // Stored before the check; the result below decides whether the option is accepted.
    socialGraphUrl = value;
    return HttpManager::IsSafeForTokens(value);
  };
  line.Add({"--server", "HOST[:PORT]", "plays on that tessavin-server, by default with a data folder of its own",
            readServer(server)});
  line.Add({"--test-server", "HOST[:PORT]", "with --debug: the test entry of the server list", readServer(testServer)});
  line.Add({"--social-program", "FILE", "signs in to a social network and prints the login result as JSON",
            engine::CommandLine::Text(socialProgram)});
  line.Add({"--social-graph", "HTTPS-URL", "that network's graph service, with its version path", readGraphUrl});
  drive.AddTo(line);
}

void Game::AddTypes(engine::ComponentTypes& types) {
  framework::AddTypes(types);
  engine::Host::AddTypes(types);
  vehicle_sim::AddVehicleTypes(types);
  vehicle_view::AddViewTypes(types);
  gameplay::FeatureList::All().AddComponentsTo(types);
}

Game::Game(engine::Host& host, const GameOptions& options) : host_(host), devices_(host.GetWorld()) {
  engine::World& world = host.GetWorld();
  // The cast chooses the type under which the devices are provided: the simulation's interface,
  // not the gameplay class.
  world.Provide(static_cast<vehicle_sim::VehicleDevices&>(devices_));
  world.Provide(host);
  // From here on framework::GameWorld() returns this world. Drive and KeyDriver depend on it, and
  // the destructor clears it last.
  SetGameWorld(&world);
  vehicle_sim::RegisterVehicleLoaders(world.Get<engine::Resources>());
  world.AddSystem<vehicle_view::VehicleSounds>(world);
  TimeUtils::SetClock(&world.Get<engine::Clock>());
  SetFatalErrorScreen([&host](const std::string& text) { host.Fail(text); });
  AppConst::DataFolder = host.Options().data;
#ifdef TESSAVIN_CONTENT_SERVER
  // The macro has to be a string literal, because it is joined with its neighbours at compile
  // time.
  AppConst::CDNUrl = "http://" TESSAVIN_CONTENT_SERVER ":9000/cdn";
  ConfigDataConst::MobileUseCDNConfig = true;
#endif
  const char* key = std::getenv("TESSAVIN_ENCRYPT_KEY");
  AESUtils::SetEncryptKey(AESUtils::FindEncryptKey(key ? key : "", host.Options().data));

  if (const char* adUnit = std::getenv("TESSAVIN_AD_UNIT")) gameplay::VideoAdsManager::Instance().AdUnitID = adUnit;
  // Without this file the hooks below still run, but Trace writes nothing.
  if (!options.trace.empty()) trace_.open(options.trace);
  MessageCenter::Instance().onSend = [this](std::string_view id, bool isHandled) {
    Trace(isHandled ? "send" : "unhandled", id);
    // In ordinary play no script step consumes the IDs, so the list would grow for as long as the
    // game runs.
    if (host_.Options().headless || !host_.Options().script.empty()) sent_.emplace_back(id);
  };
  ButtonSound::onClick = [this](const engine::Button& button) {
    Trace(button.onClick.IsHandled() ? "click" : "unhandled", button.GetObject().name);
  };
  Starters::onStart = [this](std::string_view name) { Trace("start", name); };
  Starters::onMissing = [](std::string_view name) { engine::LogError("No feature registers " + std::string(name)); };

  // Either choice must be made before GameManager is created. With --drive or --demo, SetUpLogin
  // is skipped, so there are no server entries and no embedded server.
  if (options.drive.IsChosen()) {
    GameManager::launchInstead = [drive = options.drive] { Drive(drive); };
  } else {
    SetUpLogin(options);
    PrefetchMenus();
  }
  platform::onTrace = [this](std::string_view kind, std::string_view detail) { Trace(kind, detail); };
  platform::SetUp(host);
  ProvideScreens();
  gameplay::FeatureList::All().SetUp(host);
  // Needs the result of SetUpLogin: the server's steps are added only if server_ exists.
  AddSteps();
  // Last, so that the hooks, screens, features and launchInstead are in place when the manager
  // starts.
  world.Create("GameManager").Add<GameManager>();
}

/// Decodes the large pictures of the first screens on other threads, while the main thread compiles shaders.
void Game::PrefetchMenus() {
  engine::Resources& resources = host_.GetWorld().Get<engine::Resources>();
  for (const char* panel :
       {"SplashBackgroundPanel", "BackgroundPanel", "SplashPanel", "LoadingPanel", "WorldPanel", "MainMenuPanel"})
    prefetchedMenus_.push_back(resources.LoadAsync<engine::Template>(PrefabPathConst::OfView(panel)));
}

// The order matters. Features finish and the quit is announced while singletons, tables and clock
// are still usable; then the scene is emptied, the singletons end, and only after that are the
// globals reset that they may still have used.
Game::~Game() {
  prefetchedMenus_.clear();
  gameplay::FeatureList::All().Finish();
  host_.GetWorld().NotifyQuit();
  // A test or a script may start another game in this process.
  for (const auto& root : host_.GetWorld().Roots()) root->survivesScenes = false;
  // With the marks cleared above, the change to an empty scene also reaches roots that would
  // outlast it. The frame of length zero lets the world carry this out without game time passing.
  host_.GetWorld().EnterScene({});
  host_.GetWorld().Frame(0);
  EndSingletons();
  Starters::Forget();
  // This hook and platform::onTrace capture `this`, so they must not outlive the game.
  ButtonSound::onClick = {};
  platform::onTrace = {};
  GameManager::launchInstead = {};
  SetFatalErrorScreen({});
  SetConfigTables({});
  TimeUtils::SetClock(nullptr);
  SetGameWorld(nullptr);
}

void Game::SetUpLogin(const GameOptions& options) {
  // Without an address the entry has just its name, which stands for the embedded server.
  const auto entry = [](const char* name, const std::optional<engine::Endpoint>& server) {
    return server ? gameplay::ServerIPInfo{name, server->host, server->port} : gameplay::ServerIPInfo{name};
  };
  gameplay::LoginManager::Instance().SetServers(entry("Production", options.server), entry("Test", options.testServer));
  gameplay::FacebookLoginManager::Instance().Configure(options.socialProgram, options.socialGraphUrl);
  // With --server alone, the production entry points elsewhere and the embedded server isn't
  // created. Adding --debug brings it back, for the test entry.
  if (!options.server || AppReleaseMode::isDebugMode) server_.emplace(host_);
}

void Game::Trace(std::string_view event, std::string_view name) {
  // Flushed after each event, so the last lines are in the file even if the game crashes right
  // after them.
  if (trace_.is_open()) trace_ << event << ' ' << name << '\n' << std::flush;
}

void Game::AddSteps() {
  AddGameSteps(host_, sent_);
  if (server_) AddServerSteps(host_, *server_);
  host_.GetScript().Add({"drive", "SECONDS|finish [STYLE]",
                         "a bot drives with the keys: clean, beginner, nobrake, throttle or wild", 1,
                         std::bind_front(&Game::DriveStep, this)});
}

// The script calls this again and again until it returns true. "drive 10 beginner" is done once 10
// seconds have elapsed, "drive finish" once the race has ended. Time before the start counts too:
// KeyDriver then just holds no keys.
bool Game::DriveStep(engine::Script::Context& context) {
  constexpr double kLongestRace = 1200;  // s
  const bool toFinish = context.args[0] == "finish";
  // A fixed duration ends by itself; a race might not, so it gets a limit.
  context.timeout = toFinish ? kLongestRace : engine::Script::kNoTimeout;
  const bool isDone = toFinish ? gameplay::RaceSceneModel::Instance().CurrentState == gameplay::RaceSceneState::RaceEnd
                               : context.elapsed >= context.Number(0);
  const std::string style = context.args.size() > 1 ? context.args[1] : "clean";
  // Keys still held at the end would go on steering the car during the steps that follow.
  if (isDone)
    keys_.ReleaseKeys();
  else if (!keys_.Update(style))
    throw std::runtime_error("there is no driving style " + style);
  return isDone;
}

}  // namespace app
