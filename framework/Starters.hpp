#pragma once
#include <functional>
#include <string_view>

namespace framework {

/// What the core starts by name at its place in the order: managers of the parts above it, and the ways into their
/// screens. The program provides them before start-up; one that isn't built yet is passed over.
class Starters {
 public:
  static void Provide(std::string_view name, std::function<void()> start);
  static bool Start(std::string_view name);  ///< false when it was passed over
  /// For the core's own, so that a trace shows all.
  template <class F>
  static void Start(std::string_view name, const F& start) {
    if (onStart) onStart(name, true);
    start();
  }
  static void Forget();  ///< all that was provided; for tests

  static inline std::function<void(std::string_view name, bool isBuilt)> onStart;
};

}  // namespace framework
