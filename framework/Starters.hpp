#pragma once
#include <functional>
#include <string_view>

namespace framework {

/// Named start-up hooks (dependency inversion): the core calls managers and entry points of higher layers by name, at
/// their position in the start-up order. The program provides them before start-up.
class Starters {
 public:
  static void Provide(std::string_view name, std::function<void()> start);
  static bool Start(std::string_view name);  ///< false if nobody provides it
  /// For the core's own managers, so that they show in a trace too.
  template <class F>
  static void Start(std::string_view name, const F& start) {
    if (onStart) onStart(name);
    start();
  }
  static void Forget();  ///< clears all hooks; for tests

  static inline std::function<void(std::string_view name)> onStart;
  /// The game treats a missing starter as an error; the framework's own tests run without the higher layers.
  static inline std::function<void(std::string_view name)> onMissing;
};

}  // namespace framework
