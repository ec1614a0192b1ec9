#include "app/ServerSteps.hpp"

#include <netinet/in.h>
#include <sys/socket.h>

#include <algorithm>
#include <thread>

#include "engine/core/Text.hpp"
#include "engine/host/UiQuery.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/account/session/LoginManager.hpp"
#include "gameplay/base/connection/GameSocket.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/economy/rewards/CommonRewardManager.hpp"

namespace app {
namespace {

/// Shuts the sockets down behind the game's back, so that it notices the loss as it would a real one.
void CutLinksTo(int port) {
  constexpr int kMaxDescriptors = 1024;
  for (int descriptor = 0; descriptor < kMaxDescriptors; ++descriptor) {
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    if (getpeername(descriptor, reinterpret_cast<sockaddr*>(&peer), &size) != 0) continue;
    if (peer.sin_family == AF_INET && ntohs(peer.sin_port) == port) shutdown(descriptor, SHUT_RDWR);
  }
}

/// The currency bar lags behind on purpose until the player has seen what he won.
bool IsPrizePending(const engine::World& world) {
  const auto& rewards = gameplay::CommonRewardManager::Instance();
  const auto isOwed = [](const auto& entry) { return entry.second != 0; };
  std::string unused;
  return rewards.IsShowingReward || std::ranges::any_of(rewards.CalculateRemainProperty(), isOwed) ||
         engine::UiQuery::Find(world, "SpinPanel", unused);
}

bool ShowsServersMoney(const engine::World& world, OwnServer& server, engine::Script::Context& context) {
  if (!gameplay::LoginManager::Instance().IsLogedIn() || IsPrizePending(world)) return true;
  const std::string user = std::to_string(gameplay::CurrentPlayer().id());
  for (const std::string currency : {"Cash", "Coin"}) {
    const auto shown = engine::UiQuery::TextOf(world, "PropertyPanel/" + currency + "_Text", context.actual);
    if (!shown) return true;
    const std::string balance = server.RunConsoleCommand("get " + user + " " + currency);
    context.actual = currency + " " + *shown + " on the screen, " + balance + " on the server";
    const std::optional<int64_t> amount = engine::ParseNumber<int64_t>(balance);
    if (amount && *shown == framework::NumberUtils::GetPropertyDisplayNumber(*amount)) continue;
    // A push may be on its way, and the host doesn't know to wait for it in real time.
    constexpr std::chrono::milliseconds kFrame(16);
    std::this_thread::sleep_for(kFrame);
    return false;
  }
  return true;
}

}  // namespace

void AddServerSteps(engine::Host& host, OwnServer& server) {
  using Context = engine::Script::Context;
  engine::Script& script = host.GetScript();
  script.Add({"console", "COMMAND", "of the embedded server; its output becomes $copied", 1, [&](Context& context) {
                script.progress.clipboard = server.RunConsoleCommand(context.Text());
                return true;
              }});
  script.Add({"wait money", "", "until the currency bar is the server's, hidden, offline or waiting for a prize", 0,
              std::bind_front(ShowsServersMoney, std::cref(host.GetWorld()), std::ref(server))});
  script.Add({"cut link", "", "breaks the connection to the embedded server", 0, [&server](Context&) {
                CutLinksTo(server.Port());
                return true;
              }});

  // The host asks these predicates right after a frame; by the next step, the answer would have arrived.
  const auto isArmed = std::make_shared<bool>(false);
  host.awaited.insert(host.awaited.begin(), [isArmed, &server] {
    const gameplay::GameSocket& socket = gameplay::GameSocket::Instance();
    if (*isArmed && socket.Connected() && socket.IsAwaiting()) {
      *isArmed = false;
      CutLinksTo(server.Port());
    }
    return false;
  });
  script.Add({"cut request", "", "breaks it as soon as the next request has been sent", 0,
              [isArmed](Context&) { return *isArmed = true; }});
}

}  // namespace app
