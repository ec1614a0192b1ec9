#pragma once
#include <functional>
#include <string_view>
#include <vector>

namespace framework {

/// Managers of the parts above the core, which it starts by name at their place in the order. The program provides them
/// before start-up; one that isn't built yet is passed over.
class Starters {
 public:
  static void Provide(std::string_view name, std::function<void()> start);
  static void Start(std::string_view name);
  /// For the core's own managers, so that a trace shows all.
  template <class F>
  static void Start(std::string_view name, const F& start) {
    if (onStart) onStart(name);
    start();
  }
  static std::vector<std::string_view> Missing();  ///< asked for, but not provided
  static void Forget();                            ///< all of the above; for tests

  static inline std::function<void(std::string_view name)> onStart;
};

}  // namespace framework
