#include "server/Server.hpp"

#include <algorithm>
#include <future>
#include <thread>

#include "server/Accounts.hpp"
#include "server/Dispatch.hpp"
#include "server/Operator.hpp"
#include "tables/Files.hpp"
#include "tables/Values.hpp"

namespace server {
namespace {

using asio::ip::tcp;
using std::chrono::milliseconds;

constexpr int64_t kLongestSilence = 900;      // seconds; a sleeping phone sends no heartbeats
constexpr int64_t kLongestFirstSilence = 30;  // for connections that have never sent a whole request
constexpr milliseconds kWatchInterval{200};

Server::Tables ReadTables(const std::string& folder) {
  std::string fault;
  std::optional<tables::TableSet> tables = tables::LoadTables(tables::FilesIn(folder), fault);
  if (!tables) throw std::runtime_error(fault + " in " + folder);
  return std::make_shared<const tables::TableSet>(std::move(*tables));
}

/// Refuses what would go wrong quietly: another port than was meant, a minimum that keeps no app out, new players who
/// can't race.
void CheckSettings(const Settings& settings, const tables::TableSet& tables) {
  if (settings.port < 0 || settings.port > UINT16_MAX) throw std::runtime_error("a port is a number from 0 to 65535");
  if (std::min({settings.startCash, settings.startCoin, settings.startSpin, settings.startVehicleTuningToken}) < 0)
    throw std::runtime_error("no balance can start below 0");
  for (const std::string& version : {settings.minAndroidVersion, settings.minIosVersion})
    if (!version.empty() && !tables::ParseVersion(version))
      throw std::runtime_error(version + " is no version like 1.4");
  for (const int car : settings.startCars)
    if (!tables.Of<records::VehicleConfig>().GetConfigByID(car))
      throw std::runtime_error("the tables have no car " + std::to_string(car) + " to start with");
}

}  // namespace

struct Server::Running {
  template <class... Parts>
  explicit Running(Parts&&... parts) : game(std::forward<Parts>(parts)...) {}

  asio::io_context io{1};
  Game game;
  Outbox outbox{io, game.store};
  tcp::acceptor acceptor{io};
  asio::steady_timer watchTimer{io};
  std::vector<std::weak_ptr<Session>> sessions;
  std::thread thread;

  void Listen();
  asio::awaitable<void> Accept();
  asio::awaitable<void> Serve(std::shared_ptr<Session> session);
  asio::awaitable<void> Watch();
  bool MakeRoom();
  void Close();
};

void Server::Running::Listen() {
  const Settings& settings = game.settings;
  const auto listen = [&](int port) {
    asio::error_code error;
    const tcp::endpoint place(asio::ip::make_address(settings.address, error), static_cast<uint16_t>(port));
    acceptor = tcp::acceptor(io);
    if (!error) acceptor.open(place.protocol(), error);
    if (!error) acceptor.set_option(tcp::acceptor::reuse_address(true), error);
    if (!error) acceptor.bind(place, error);
    if (!error) acceptor.listen(tcp::acceptor::max_listen_connections, error);
    return error;
  };
  asio::error_code error = listen(settings.port);
  if (error && settings.anyFreePort) error = listen(0);
  if (error)
    throw std::runtime_error("can't listen on " + settings.address + ":" + std::to_string(settings.port) + ": " +
                             error.message());
  game.port = acceptor.local_endpoint().port();
}

/// Lets a new connection in, if need be at the cost of the oldest one that has never said anything.
bool Server::Running::MakeRoom() {
  std::erase_if(sessions, [](const auto& session) { return session.expired(); });
  if (static_cast<int>(sessions.size()) < game.settings.maxConnections) return true;
  for (const auto& weak : sessions) {
    const std::shared_ptr<Session> session = weak.lock();
    if (!session || !session->IsOpen() || session->heardAt) continue;
    session->Drop("it has said nothing, and others want in");
    return true;
  }
  return false;
}

asio::awaitable<void> Server::Running::Accept() {
  asio::steady_timer pause(io);
  while (!game.isClosing) {
    asio::error_code error;
    tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(asio::use_awaitable, error));
    if (game.isClosing) co_return;
    if (error) {  // mostly: no file handle is left
      pause.expires_after(milliseconds(100));
      co_await pause.async_wait(asio::use_awaitable);
      continue;
    }
    if (!MakeRoom()) continue;
    const auto session = std::make_shared<Session>(std::move(socket), outbox);
    session->connectedAt = game.Now();
    sessions.push_back(session);
    asio::co_spawn(io, Serve(session), asio::detached);
  }
}

asio::awaitable<void> Server::Running::Serve(std::shared_ptr<Session> session) {
  protocol::Frame frame;
  for (;;) {
    const bool isThere = co_await session->Receive(frame);
    if (!isThere) break;
    co_await Handle(game, *session, frame);
    co_await asio::post(io, asio::use_awaitable);  // the others' turn
  }
  LeaveGame(game, *session);
}

/// What happens without a request: silent connections end, and so does the game when maintenance begins.
asio::awaitable<void> Server::Running::Watch() {
  while (!game.isClosing) {
    asio::error_code ignored;
    watchTimer.expires_after(kWatchInterval);
    co_await watchTimer.async_wait(asio::redirect_error(asio::use_awaitable, ignored));
    const int64_t now = game.Now();
    for (const auto& weak : std::vector(sessions)) {
      const std::shared_ptr<Session> session = weak.lock();
      if (!session || !session->IsOpen()) continue;
      const int64_t silence = now - std::max(session->heardAt, session->connectedAt);
      if (silence > (session->heardAt ? kLongestSilence : kLongestFirstSilence)) session->Drop("silent for too long");
    }
    if (game.maintenanceStart && now >= game.maintenanceStart) EndForMaintenance(game);
  }
}

void Server::Running::Close() {
  game.isClosing = true;
  acceptor.close();
  watchTimer.cancel();
  for (const auto& weak : sessions)
    if (const std::shared_ptr<Session> session = weak.lock()) session->Close();
}

Server::Server(std::unique_ptr<Running> running) : running_(std::move(running)) {}

std::unique_ptr<Server> Server::Start(const Settings& settings, Tables tables, const engine::Clock& clock, Hooks hooks,
                                      std::string& fault) {
  try {
    if (!tables) tables = ReadTables(settings.tables);
    CheckSettings(settings, *tables);
    auto running = std::make_unique<Running>(settings, std::move(tables), clock, std::move(hooks));
    running->Listen();
    asio::co_spawn(running->io, running->Accept(), asio::detached);
    asio::co_spawn(running->io, running->Watch(), asio::detached);
    running->thread = std::thread([&io = running->io] { io.run(); });
    return std::unique_ptr<Server>(new Server(std::move(running)));
  } catch (const std::exception& error) {
    fault = error.what();
    return nullptr;
  }
}

Server::~Server() {
  // All coroutines come to their end; then there is nothing left to run.
  asio::post(running_->io, [this] { running_->Close(); });
  running_->thread.join();
}

int Server::Port() const {
  return running_->game.port;
}

std::string Server::Operate(const std::string& line) {
  std::promise<std::string> answer;
  asio::post(running_->io, [&] { answer.set_value(server::Operate(running_->game, line)); });
  return answer.get_future().get();
}

}  // namespace server
