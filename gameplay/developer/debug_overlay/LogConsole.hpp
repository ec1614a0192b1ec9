#pragma once
#include <memory>

#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/Text.hpp"
#include "gameplay/developer/debug_overlay/DebugOverlay.hpp"

namespace gameplay {

/// Shows the last lines of the log, from any thread. It starts folded to a small handle.
class LogConsole : public DebugOverlay {
 public:
  FIELDS(LogConsole)
  ~LogConsole() override;
  void Wake() override;
  void Frame() override;

 private:
  class History;

  std::shared_ptr<History> history_;  ///< shared with threads that are still logging
  engine::Ref<engine::Object> window_;
  engine::Ref<engine::ScrollView> scrollView_;
  engine::Ref<engine::Text> lines_;
};

}  // namespace gameplay
