#include "app/OwnServer.hpp"

#include "framework/AppReleaseMode.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "server/Server.hpp"

namespace app {
namespace {

/// Callable from any thread.
void Warn(engine::MainQueue& queue, const std::string& title, const std::string& text) {
  queue.Post([title, text] { framework::PopupMessageManager::Instance().ShowWarning(title, text); });
}

std::shared_ptr<server::Server> StartServer(server::Settings settings, const engine::Clock& clock,
                                            engine::MainQueue& queue) {
  engine::Report report;
  const std::filesystem::path file = std::filesystem::path(settings.data) / "settings.yaml";
  if (std::error_code ignored; std::filesystem::exists(file, ignored)) server::ReadSettingsFile(file, settings, report);

  server::Hooks hooks = server::ProgramHooks(settings);
  if (!hooks.sendCheckCode)
    hooks.sendCheckCode = [&queue](const std::string&, const std::string& code) {
      Warn(queue, "Check Code", "Your check code is " + code + ".");
      return true;
    };

  std::string error = report.Ok() ? "" : report.lines.front();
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
  if (server_.valid()) return;
  server::Settings settings;
  settings.address = kAddress;
  settings.anyFreePort = true;
  settings.data = host_.Options().data / "server";
  settings.tables = framework::ConfigDataManager::Instance().configDataFolerPath();
  settings.logCommands = framework::AppReleaseMode::isDebugMode;
  settings.gameMaster = framework::AppReleaseMode::isDebugMode;
  const engine::World& world = host_.GetWorld();
  server_ = std::async(std::launch::async, StartServer, settings, std::cref(world.Get<engine::Clock>()),
                       std::ref(world.Get<engine::MainQueue>()));
}

std::string OwnServer::RunConsoleCommand(const std::string& line) {
  if (Port() == 0) throw std::runtime_error("the game's own server isn't running");
  return server_.get()->RunConsoleCommand(line);
}

int OwnServer::Port() const {
  return server_.valid() && server_.get() ? server_.get()->Port() : 0;
}

}  // namespace app
