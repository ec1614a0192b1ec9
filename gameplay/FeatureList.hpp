#pragma once
#include <functional>
#include <map>
#include <string_view>
#include <vector>

#include "engine/objects/Component.hpp"
#include "framework/Starters.hpp"
#include "framework/launch/Provide.hpp"

namespace engine {
class Host;
}

namespace gameplay {

/// When the steps of a component type run, within a frame and within a physics step.
enum class StepOrder {
  First,   ///< reads the player's input
  Second,  ///< the camera: the rest of a feature may ask where it is
  Any
};

/// What the features add to the game. Each feature folder fills in its share in a Register.cpp, in a function that is
/// named after wing and folder (social/mail); the build finds it (cmake/Features.cmake):
///
///     void RegisterSocialMail(FeatureList& features) {
///       features.Provide<MailModel, MailProxy, MailModule>();
///     }
class FeatureList {
 public:
  /// The list of all feature folders.
  static const FeatureList& All();

  /// Models, proxies, systems and modules. Those in framework/registry/Members.hpp start in its order, others after
  /// them. An unlisted RateModule handles all panel messages of "Rate".
  template <class... Member>
  void Provide() {
    OnGameStart([](engine::Host&) { framework::Provide<Member...>(); });
  }
  /// A manager or an action that the core starts by name, at its place in the start-up order.
  void ProvideStarter(std::string_view name, void (*start)()) {
    OnGameStart([name, start](engine::Host&) { framework::Starters::Provide(name, start); });
  }
  template <class Manager>
  void ProvideManager(std::string_view name) {
    ProvideStarter(name, [] { Manager::Instance().Init(); });
  }
  template <class... Component>
  void AddComponents(StepOrder order = StepOrder::Any) {
    componentAdders_.emplace(order, [](engine::ComponentTypes& types) { types.Add<Component...>(); });
  }
  /// Any other set-up, such as a service or a script step. Runs for each game, before its managers start.
  void OnGameStart(std::function<void(engine::Host&)> setUp) { setUps_.push_back(std::move(setUp)); }
  /// For what is still to be saved when the player quits. The server can be reached until all of these have run.
  void OnGameEnd(std::function<void()> finish) { finishers_.push_back(std::move(finish)); }

  void AddComponentsTo(engine::ComponentTypes& types) const;
  void SetUp(engine::Host& host) const;
  void Finish() const;

 private:
  std::multimap<StepOrder, void (*)(engine::ComponentTypes&)> componentAdders_;
  std::vector<std::function<void(engine::Host&)>> setUps_;
  std::vector<std::function<void()>> finishers_;
};

}  // namespace gameplay
