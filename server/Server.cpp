/*
 * Accepts game clients over TCP and serves each in its own coroutine, with one thread running all
 * of them, so they take turns on the game state instead of locking it. Start checks the settings
 * and binds the port on the caller's thread, so that those failures reach the caller. Accept then
 * asks MakeRoom about each client and hands it to Serve, which reads a frame, waits for a turn,
 * handles it and repeats until the connection ends. Tick watches over idle sessions beside it.
 * Other threads get in by posting work to the I/O thread, as the destructor and RunConsoleCommand
 * do.
 */
#include "server/Server.hpp"

#include <algorithm>
#include <future>
#include <thread>

#include "server/Accounts.hpp"
#include "server/Console.hpp"
#include "server/Dispatch.hpp"
#include "server/WaitUntil.hpp"
#include "tables/Files.hpp"
#include "tables/Values.hpp"

namespace server {
namespace {

using asio::ip::tcp;
using std::chrono::milliseconds;

constexpr int64_t kIdleTimeout = 900;       // seconds; a sleeping phone sends no heartbeats
constexpr int64_t kFirstFrameTimeout = 30;  // seconds until a connection's first complete frame
constexpr milliseconds kTickInterval{200};
constexpr milliseconds kAcceptRetryDelay{100};
constexpr milliseconds kHeldRequestInterval{100};  // between tries

// Turns the loader's error message into an exception, which Start reports together with the
// folder.
Server::Tables ReadTables(const std::string& folder) {
  std::string errorMessage;
  std::optional<tables::TableSet> tables = tables::LoadTables(tables::FilesIn(folder), errorMessage);
  if (!tables) throw std::runtime_error(errorMessage + " in " + folder);
  return std::make_shared<const tables::TableSet>(std::move(*tables));
}

/// Throws on settings that would otherwise fail silently.
void CheckSettings(const Settings& settings, const tables::TableSet& tables) {
  // Listen narrows the port to 16 bits, where 65537 would silently become port 1.
  if (settings.port < 0 || settings.port > UINT16_MAX) throw std::runtime_error("a port is a number from 0 to 65535");
  if (std::min({settings.startCash, settings.startCoin, settings.startSpin, settings.startVehicleTuningToken}) < 0)
    throw std::runtime_error("no balance can start below 0");
  if (std::min({settings.maxConnections, settings.maxRequestsPerPlayer, settings.maxRequestsPerAddress}) < 1)
    throw std::runtime_error("nobody could play: allow at least one connection, and one request a minute");
  // An empty version, the default, passes unchecked.
  for (const std::string& version : {settings.minAndroidVersion, settings.minIosVersion})
    if (!version.empty() && !tables::ParseVersion(version))
      throw std::runtime_error(version + " is no version like 1.4");
  if (settings.startCars.empty()) throw std::runtime_error("nobody could play: give new players a car");
  for (const int car : settings.startCars)
    if (!tables.Of<records::VehicleConfig>().GetConfigByID(car))
      throw std::runtime_error("the tables have no car " + std::to_string(car) + " to start with");
}

}  // namespace

struct Server::Impl {
  template <class... Args>
  explicit Impl(Args&&... args) : game(std::forward<Args>(args)...) {}

  asio::io_context io{1};
  Game game;
  Outbox outbox{io, game.store};
  tcp::acceptor acceptor{io};
  asio::steady_timer tickTimer{io};
  // Weak, because the coroutine in Serve owns its session; an entry expires after the session
  // ends, and MakeRoom removes it.
  std::vector<std::weak_ptr<Session>> sessions;
  std::thread thread;

  void Listen();
  asio::awaitable<void> Accept();
  asio::awaitable<void> Serve(std::shared_ptr<Session> session);
  asio::awaitable<void> Tick();
  bool MakeRoom(const std::string& network);
  void Close();
};

void Server::Impl::Listen() {
  const Settings& settings = game.settings;
  // Each step runs only if those before it succeeded, so the first error is the one returned.
  const auto listen = [&](int port) {
    asio::error_code error;
    const tcp::endpoint endpoint(asio::ip::make_address(settings.address, error), static_cast<uint16_t>(port));
    // The second try needs a fresh acceptor, since the first may have been opened already, and
    // opening it again would fail.
    acceptor = tcp::acceptor(io);
    if (!error) acceptor.open(endpoint.protocol(), error);
    if (!error) acceptor.set_option(tcp::acceptor::reuse_address(true), error);
    if (!error) acceptor.bind(endpoint, error);
    if (!error) acceptor.listen(tcp::acceptor::max_listen_connections, error);
    return error;
  };
  asio::error_code error = listen(settings.port);
  // An address that doesn't parse fails this second try as well, and so still ends in the
  // exception.
  if (error && settings.anyFreePort) error = listen(0);
  if (error)
    throw std::runtime_error("can't listen on " + settings.address + ":" + std::to_string(settings.port) + ": " +
                             error.message());
  // Asks the socket, because with port 0 the system has chosen the number.
  game.port = acceptor.local_endpoint().port();
}

/// Returns whether a new connection from this address fits. At the limit of the server or of the address, evicts the
/// longest-idle connection that isn't in the game. Players stay: they would come back at once.
bool Server::Impl::MakeRoom(const std::string& network) {
  std::erase_if(sessions, [](const auto& session) { return session.expired(); });
  const int capacity = game.settings.maxConnections;
  // With the defaults, 4000 * 25 / 100 gives 1000 connections per address. For a capacity of 2 the
  // division gives 0, which is raised to 1 so that an address can connect at all. The product is
  // 64 bits wide because it can exceed an int.
  const int share = std::max(1, static_cast<int>(int64_t{capacity} * game.settings.maxSharePerAddress / 100));
  int all = 0;
  int own = 0;
  std::shared_ptr<Session> idlest;
  std::shared_ptr<Session> idlestOwn;
  for (const auto& weak : sessions) {
    const std::shared_ptr<Session> session = weak.lock();
    // A session that is closing no longer takes up a place, even if its coroutine hasn't ended
    // yet.
    if (!session || !session->IsOpen()) continue;
    const bool isOwn = session->Network() == network;
    ++all;
    own += isOwn;
    // Players count towards both limits but are no candidates for eviction.
    if (session->state == Session::InGame) continue;
    if (!idlest || session->activeAt < idlest->activeAt) idlest = session;
    if (isOwn && (!idlestOwn || session->activeAt < idlestOwn->activeAt)) idlestOwn = session;
  }
  // An address that has used up its share can replace only its own connections, even when the
  // server is full too. At a share of 1000, its next connection evicts its own idlest one, or is
  // refused if all of them are in the game.
  const bool isShareUsedUp = own >= share;
  if (!isShareUsedUp && all < capacity) return true;
  if (const std::shared_ptr<Session>& evicted = isShareUsedUp ? idlestOwn : idlest) {
    evicted->Drop("evicted for a new connection");
    return true;
  }
  game.clientLog.Add(engine::LogLevel::Warning, network,
                     "refused a connection from " + network +
                         (all < capacity ? ": it has its share of players" : ": the server is full"));
  return false;
}

asio::awaitable<void> Server::Impl::Accept() {
  asio::steady_timer retryTimer(io);
  while (!game.isClosing) {
    asio::error_code error;
    tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(asio::use_awaitable, error));
    // Close makes the pending accept fail, so this test comes before the error is treated as a
    // reason to retry.
    if (game.isClosing) co_return;
    if (error) {  // usually out of file descriptors
      // Without the pause, an error that persists would keep this loop spinning and starve the
      // sessions on the same thread.
      retryTimer.expires_after(kAcceptRetryDelay);
      co_await retryTimer.async_wait(asio::use_awaitable);
      continue;
    }
    // Fails if the client has already gone. Whenever the loop continues here, the socket's
    // destructor closes the connection.
    const tcp::endpoint client = socket.remote_endpoint(error);
    if (error || !MakeRoom(NetworkOf(client.address()))) continue;
    const auto session = std::make_shared<Session>(std::move(socket), outbox, game.clientLog);
    // The timeout for the first frame counts from here.
    session->activeAt = game.SteadySeconds();
    sessions.push_back(session);
    asio::co_spawn(io, Serve(session), asio::detached);
  }
}

asio::awaitable<void> Server::Impl::Serve(std::shared_ptr<Session> session) {
  protocol::Frame frame;
  for (;;) {
    const bool hasFrame = co_await session->Receive(frame);
    if (!hasFrame) break;
    // While a request is held back, the connection isn't read, so that TCP slows the client down. Whoever leaves
    // meanwhile takes no more turns from the other players of the address.
    const auto hasTurn = [&] { return !session->IsOpen() || game.requestLimits.TryTake(*session); };
    // Tries once without waiting, so that a request within the limits isn't delayed.
    if (!hasTurn())
      co_await WaitUntil(game, kHeldRequestInterval, [&] {
        // Receive isn't running during the wait, so the hang-up must be polled for. Closing makes
        // hasTurn true without taking a turn, which ends the wait.
        if (session->HasHungUp()) session->Close();
        return hasTurn();
      });
    if (!session->IsOpen()) break;
    // The next frame is read only after this one has been handled, so a client's requests are
    // processed in order.
    co_await Handle(game, *session, frame);
    co_await asio::post(io, asio::use_awaitable);  // yields to the other sessions
  }
  // Every way out of the loop leads here, whether the client left, was evicted or timed out.
  LeaveGame(game, *session);
}

/// Periodic work: closes idle connections, pushes held-back states and starts maintenance.
asio::awaitable<void> Server::Impl::Tick() {
  while (!game.isClosing) {
    // Close cancels the timer, which ends the wait early with an error. The loop body then runs
    // once more before isClosing ends the loop.
    asio::error_code ignored;
    tickTimer.expires_after(kTickInterval);
    co_await tickTimer.async_wait(asio::redirect_error(asio::use_awaitable, ignored));
    for (const auto& weak : std::vector(sessions)) {
      const std::shared_ptr<Session> session = weak.lock();
      if (!session || !session->IsOpen()) continue;
      const int64_t idleTime = game.SteadySeconds() - session->activeAt;
      if (idleTime > (session->hasSentFrame ? kIdleTimeout : kFirstFrameTimeout)) session->Drop("idle timeout");
    }
    PushHeldBackStates(game);
    // Without the first test, an unset start would compare as long past.
    if (game.maintenanceStart && game.Now() >= game.maintenanceStart) KickAllForMaintenance(game);
  }
}

// Must run on the I/O thread. The flag tells Accept and Tick to end once the closed acceptor and
// the cancelled timer wake them; closed sockets end Receive, and with it each Serve.
void Server::Impl::Close() {
  game.isClosing = true;
  for (WorkerPool* pool : {&game.hashPool, &game.mailPool, &game.socialPool}) pool->Cancel();
  acceptor.close();
  tickTimer.cancel();
  for (const auto& weak : sessions)
    if (const std::shared_ptr<Session> session = weak.lock()) session->Close();
}

Server::Server(std::unique_ptr<Impl> impl) : impl_(std::move(impl)) {}

std::unique_ptr<Server> Server::Start(const Settings& settings, Tables tables, const engine::Clock& clock, Hooks hooks,
                                      std::string& errorMessage) {
  try {
    if (!tables) tables = ReadTables(settings.tables);
    CheckSettings(settings, *tables);
    auto impl = std::make_unique<Impl>(settings, std::move(tables), clock, std::move(hooks));
    // Comes before the thread starts, so that a failure to bind can still be returned to the
    // caller.
    impl->Listen();
    // Both coroutines are only queued here; they begin when the thread runs the context.
    asio::co_spawn(impl->io, impl->Accept(), asio::detached);
    asio::co_spawn(impl->io, impl->Tick(), asio::detached);
    // Captures the context itself, because the pointer impl is moved from on the next line. The
    // object it points to stays in place.
    impl->thread = std::thread([&io = impl->io] { io.run(); });
    return std::unique_ptr<Server>(new Server(std::move(impl)));
  } catch (const std::exception& error) {
    errorMessage = error.what();
    return nullptr;
  }
}

// Must not run on the I/O thread, which would then wait for itself. The join has to come before
// Impl is destroyed, as the coroutines use its members until they end.
Server::~Server() {
  // Closing ends all coroutines, after which the I/O thread runs out of work.
  asio::post(impl_->io, [this] { impl_->Close(); });
  impl_->thread.join();
}

int Server::Port() const {
  return impl_->game.port;
}

// Blocks the caller until the I/O thread has run the command, which also keeps the reference to
// the line valid. Called from the I/O thread itself, it would wait forever. An exception in the
// command is rethrown here.
std::string Server::RunConsoleCommand(const std::string& line) {
  return asio::co_spawn(impl_->io, server::RunConsoleCommand(impl_->game, line), asio::use_future).get();
}

}  // namespace server
