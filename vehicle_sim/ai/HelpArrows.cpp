// Player feedback from the AI driver: racing line arrows, the wrong-way warning and pit stop messages.
#include "vehicle_sim/ai/QVAI_Main.hpp"
#include "vehicle_sim/common/Presentation.hpp"

namespace vehicle_sim {

namespace {

void HideArrow(QVAICore_WPNavigatorValue& point) {
  point.transform = {point.originalPostion, point.originalRotation};
  point.isArrowVisible = false;
}

/// Green where the speed is right for a point of the line, red where it is too high. A driver at the limit still sees
/// green.
Color AdviceAt(float speed_kph, float cornerSpeed_kph) {
  constexpr float kTolerance = 2;  // km/h
  constexpr float kFullRed = 6;    // km/h too fast
  return Lerp(Color{0, 1, 0, 1}, Color{1, 0, 0, 1}, InverseLerp(kTolerance, kFullRed, speed_kph - cornerSpeed_kph));
}

}  // namespace

void QVAI_Main::ResetHelpArrows() {
  firstArrow_ = -1;
  if (!qvaiWaypointManager) return;
  for (QVAI_WaypointInstance& path : qvaiWaypointManager->qvaiWaypointInstances)
    for (QVAICore_WaypointNavigator& waypoint : path.qvaiWaypointNavigator)
      for (QVAICore_WPNavigatorValue& point : waypoint.valuesList) HideArrow(point);
}

/// A row of arrows ahead of the car that rise and tilt with the curvature. Each is coloured by its own place, and the
/// speed profile includes the braking distances: the row turns red from its far end, before the car must brake.
void QVAI_Main::ShowArrows() {
  QVAICore& core = qvaiCore;
  constexpr int kArrows = 26;
  constexpr float kTilt = -65;  // degrees
  constexpr float kNearestAlpha = 0.33f;
  constexpr int kReaction = 2;  // waypoints by which the advice comes early
  constexpr float kRiseSteps = 10;
  auto& path = qvaiWaypointManager->qvaiWaypointInstances[static_cast<size_t>(core.instanceIndex)];
  const auto arrow = [&](int index) -> QVAICore_WPNavigatorValue& {
    return path.qvaiWaypointNavigator[static_cast<size_t>(index)]
        .valuesList[static_cast<size_t>(core.used_navigatorPresetIndexPath)];
  };
  int index = CheckNavigatorIndex(GetWaypointIndex() - 1);
  // After a reset or a path change the previous arrows would stay visible.
  if (firstArrow_ != index && firstArrow_ != GetWaypointIndex()) ResetHelpArrows();
  firstArrow_ = GetWaypointIndex();
  HideArrow(arrow(index));
  for (int i = 0; i < kArrows; ++i) {
    index = CheckNavigatorIndex(index + 1);
    QVAICore_WPNavigatorValue& point = arrow(index);
    const float fraction = static_cast<float>(i) / (kArrows - 1);
    const float lift = fraction * point.dotNavigator;
    Ease(point.transform.position, point.originalPostion + point.transform.Up() * lift,
         core.fixed_time_dt / kRiseSteps);
    const Quat tilted = point.originalRotation * Quat::AxisAngle(Vec3::kRight, lift * kTilt);
    point.transform.rotation = Nlerp(point.transform.rotation, tilted, core.fixed_time_dt);
    point.arrowColor =
        AdviceAt(core.rigidSpeed_kph, cornerSpeeds_[static_cast<size_t>(CheckNavigatorIndex(index + kReaction))]);
    point.arrowColor.a = (1 - fraction) * kNearestAlpha;
    point.isArrowVisible = true;
  }
}

void QVAI_Main::ShowWrongwayPanel() {
  QVAICore& core = qvaiCore;
  if (!core.isPlayer) return;
  constexpr float kMaxDot = -0.2f;
  constexpr float kMinSpeed = 20;  // km/h
  const bool isWrong = core.dotDirection < kMaxDot && core.rigidSpeed_kph > kMinSpeed && core.numWheelGrounded >= 2;
  if (!isWrong)
    core.wrongWayStartTime = -1;
  else if (core.wrongWayStartTime < 0)
    core.wrongWayStartTime = Now();
  const bool isShown = isWrong && Now() > core.wrongWayStartTime + 1;
  if (core.wrongWayPanel) core.wrongWayPanel->SetActive(isShown);
  if (isShown) ResetWaypoint();
}

void QVAI_Main::ShowPistopWarningPanel(bool active) {
  if (qvaiCore.isPlayer && qvaiCore.pitstopWarningPanel) qvaiCore.pitstopWarningPanel->SetActive(active);
}

Task QVAI_Main::ShowMessageEnumerator(std::string message) {
  co_await NextFrame();
  if (qvaiCore.warningMessageText)
    if (auto* text = qvaiCore.warningMessageText->Get<VehicleText>()) text->SetText(message);
  constexpr int kBlinkSeconds = 12;
  for (int i = 0; i < kBlinkSeconds; ++i) {
    if (qvaiCore.warningMessagePanel) qvaiCore.warningMessagePanel->SetActive(i % 2 == 0);
    co_await Seconds(1);
  }
}

}  // namespace vehicle_sim
