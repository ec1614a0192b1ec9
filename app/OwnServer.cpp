/*
 * Runs the game's own server inside the process. When the tables are loaded, Start prepares the
 * settings and, if the saved game is lost, clears what belonged to the old player; StartServer
 * then opens the server on another thread. The result is a shared future that Port and
 * RunConsoleCommand read. Problems travel as an error text and end in a popup, posted to the main
 * thread's queue.
 */
#include "app/OwnServer.hpp"

#include "app/DataFolder.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "server/Server.hpp"

namespace app {
namespace {

/// Callable from any thread.
void Warn(engine::MainQueue& queue, const std::string& title, const std::string& text) {
  // Captures copies, because the caller's strings may be gone when the main thread gets to this.
  queue.Post([title, text] { framework::PopupMessageManager::Instance().ShowWarning(title, text); });
}

/// The next player will have the same user ID, so nothing that goes by it may stay. Returns the error, if any.
std::string BeginNewGame(const std::filesystem::path& data, engine::MainQueue& queue) try {
  // First, because it can throw: the preferences and the login history then stay as they were.
  const std::filesystem::path aside = SetLostGameAside(data);
  framework::PreferencesManager& preferences = framework::PreferencesManager::Instance();
  preferences.SetOfflineRaceEventInfo({});
  preferences.SetCurrentChapterID(0);
  gameplay::LoginManager::Instance().ClearLoginHistory();
  engine::LogWarning("the saved game is missing; what is left of it is in " + aside.string());
  Warn(queue, "Saved Game Missing",
       "Your saved game is gone, so you start as a new player. What is left of it is in " + aside.string());
  return {};
} catch (const std::filesystem::filesystem_error& error) {
  // StartServer gets this text and then doesn't start a server on the half-moved data.
  return error.what();
}

std::shared_ptr<server::Server> StartServer(server::Settings settings, const engine::Clock& clock,
                                            engine::MainQueue& queue, std::string error) {
  engine::Report report;
  const std::filesystem::path file = std::filesystem::path(settings.data) / "settings.yaml";
  // Read after Start has filled in the settings, so the file can change them.
  if (std::error_code ignored; std::filesystem::exists(file, ignored)) server::ReadSettingsFile(file, settings, report);

  server::Hooks hooks = server::ProgramHooks(settings);
  // Without a sender of its own, the server shows the check code to the player in a popup.
  if (!hooks.sendCheckCode)
    hooks.sendCheckCode = [&queue](const std::string&, const std::string& code) {
      Warn(queue, "Check Code", "Your check code is " + code + ".");
      return true;
    };

  // A bad settings file takes precedence over an error passed in; with either, the server isn't
  // started.
  if (!report.Ok()) error = report.lines.front();
  if (error.empty())
    if (auto running = server::Server::Start(settings, nullptr, clock, std::move(hooks), error)) return running;
  engine::LogError("the game's own server can't start: " + error);
  Warn(queue, "ERROR", "Your saved game can't be opened: " + error);
  return nullptr;
}

}  // namespace

OwnServer::OwnServer(engine::Host& host) : host_(host) {
  host.GetWorld().Provide(static_cast<framework::LocalServer&>(*this));
  framework::Listen<&OwnServer::Start>(framework::CoreMessageID::AllConfigLoadFinish, this);
}

void OwnServer::Start() {
  // The tables' message may come more than once, but the server starts only once.
  if (server_.valid()) return;
  server::Settings settings;
  settings.address = kAddress;
  settings.anyFreePort = true;
  settings.data = host_.Options().data / "server";
  settings.tables = framework::ConfigDataManager::Instance().configDataFolerPath();
  settings.logCommands = framework::AppReleaseMode::isDebugMode;
  settings.gameMaster = framework::AppReleaseMode::isDebugMode;
  const engine::World& world = host_.GetWorld();
  engine::MainQueue& queue = world.Get<engine::MainQueue>();
  const std::filesystem::path& data = host_.Options().data;
  // User IDs start at 1, so 0 means that nobody has played here and an absent database is normal.
  const bool isLost = framework::PreferencesManager::Instance().UserID() != 0 && IsSavedGameLost(data);
  // Has to be finished before the thread starts, since the server would open the same folder while
  // files are being moved.
  const std::string error = isLost ? BeginNewGame(data, queue) : "";
  // std::async copies its arguments, so the clock and the queue go as references and must outlive
  // the start. The last copy of the future waits in its destructor until StartServer has returned.
  server_ = std::async(std::launch::async, StartServer, settings, std::cref(world.Get<engine::Clock>()),
                       std::ref(queue), error);
}

// Port also checks for a failed start, so the pointer below isn't null.
std::string OwnServer::RunConsoleCommand(const std::string& line) {
  if (Port() == 0) throw std::runtime_error("the game's own server isn't running");
  return server_.get()->RunConsoleCommand(line);
}

// Gives 0 before Start and after a failed start. In between, get() blocks the caller until the
// server is up or has failed.
int OwnServer::Port() const {
  return server_.valid() && server_.get() ? server_.get()->Port() : 0;
}

}  // namespace app
