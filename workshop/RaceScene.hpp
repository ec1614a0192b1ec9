#pragma once
#include "workshop/Circuit.hpp"
#include "workshop/SceneStage.hpp"

namespace workshop {

/// Eight cars that race around the test circuit, the first one with smoking tyres.
class RaceScene {
 public:
  explicit RaceScene(SceneStage& stage);

  enum class View { Behind, Front, Side };
  /// Everything where it is at that time.
  void Show(float seconds, View view);

 private:
  SceneStage& stage_;
  const Circuit circuit_;
  std::vector<engine::Object*> cars_;
};

}  // namespace workshop
