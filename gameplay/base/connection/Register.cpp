#include "engine/host/Host.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/base/connection/GameSocket.hpp"

namespace gameplay {

void RegisterBaseConnection(FeatureList& features) {
  features.AddComponents<GameSocket>();
  // A scripted run hurries the clock, which must not turn into time-outs.
  features.OnGameStart(
      [](engine::Host& host) { host.awaited.push_back([] { return GameSocket::Instance().IsAwaiting(); }); });
}

}  // namespace gameplay
