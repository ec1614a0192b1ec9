/*
 * Registers the login gift module and a script command that moves the clock to a Monday.
 */
#include "engine/host/Host.hpp"
#include "gameplay/FeatureList.hpp"
#include "gameplay/daily/login_gift/LoginGift.hpp"

namespace gameplay {

/// Flows start on today's date, but offers depend on the weekday.
static bool SkipToMonday(engine::Clock& clock) {
  constexpr int kMonday = 1;
  constexpr double kSecondsPerDay = 86400;
  // Only a manual clock can be moved. It advances in whole days: from a Wednesday five steps, on a
  // Monday none.
  if (!clock.IsManual()) throw std::runtime_error("this needs --headless");
  while (clock.Local().weekday != kMonday) clock.Advance(kSecondsPerDay);
  return true;
}

void RegisterDailyLoginGift(FeatureList& features) {
  features.Provide<LoginGiftModule>();
  features.OnGameStart([](engine::Host& host) {
    host.GetScript().Add(
        {"until monday", "", "advances the clock to a Monday; use it before the login", 0,
         [&host](engine::Script::Context&) { return SkipToMonday(host.GetWorld().Get<engine::Clock>()); }});
  });
}

}  // namespace gameplay
