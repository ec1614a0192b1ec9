/*
 * Steps through the camera views and turns keys and drags into changes of the view. Each offered
 * view has a place in one list, in the sequence of kOrder; ChangeCamera moves that place and
 * translates it back into a kind and an index within the kind. SelectCameraType then stores the
 * choice, also in the shared settings. OnDrag only adds up angles, which UpdateDrag limits and
 * lets fade.
 */
#include "engine/input/Input.hpp"
#include "gameplay/race_camera/QVS_Camera.hpp"

namespace gameplay {

using Type = QVS_Camera::Type;

/// The order in which the player steps through the kinds.
static constexpr Type kOrder[] = {Type::THIRD_PERSON, Type::DETACHED_FIXED, Type::DETACHED_FIXED_ORIENTED,
                                  Type::FIRST_PERSON, Type::EXTERNAL_FIXED, Type::EXTERNAL_FLOATING};

int QVS_Camera::CountOf(Type type) const {
  if (!kit_ || type != Type::THIRD_PERSON) return 0;  // the only kind so far
  return kit_->cameras->useThirdPersonCameras ? static_cast<int>(qvs_thirdPersonCameras.size()) : 0;
}

// A kind that offers nothing adds 0 and so shares its place with the next kind, which is why
// ChangeCamera also checks CountOf before it picks one.
int QVS_Camera::FirstOf(Type wanted) const {
  int first = 0;
  for (const Type type : kOrder) {
    if (type == wanted) break;
    first += CountOf(type);
  }
  return first;
}

int QVS_Camera::Total() const {
  int total = 0;
  for (const Type type : kOrder) total += CountOf(type);
  return total;
}

void QVS_Camera::ChangeCamera(int direction) {
  const int total = Total();
  if (total == 0) return;
  // Only the sign of the direction counts. Both ends wrap: with two views, place 1 and direction 1
  // give 2, which becomes 0.
  int place = currentVehicleCameraIndex_ + (direction > 0) - (direction < 0);
  place = place < 0 ? total - 1 : place >= total ? 0 : place;
  currentVehicleCameraIndex_ = place;
  for (const Type type : kOrder) {
    const int inside = place - FirstOf(type);
    if (inside >= 0 && inside < CountOf(type)) return SelectCameraType(type, inside);
  }
}

void QVS_Camera::SkipCamera(int direction) {
  if (Total() > 0) ChangeCamera(direction);
}

// Leaves currentVehicleCameraIndex_ alone but copies it to the shared settings, so the caller sets
// it first, as ChangeCamera does.
void QVS_Camera::SelectCameraType(Type type, int internalIndex) {
  currentCameraType_ = type;
  if (type == Type::THIRD_PERSON)
    thirdPersonCameraIndex_ = std::min(internalIndex, static_cast<int>(qvs_thirdPersonCameras.size()) - 1);
  if (kit_) {
    kit_->cameras->currentCameraType = type;
    kit_->cameras->currentVehicleCameraIndex = currentVehicleCameraIndex_;
    kit_->cameras->thirdPersonCameraIndex = thirdPersonCameraIndex_;
  }
  SetInternalExternalStatus();
}

void QVS_Camera::SetInternalExternalStatus() {
  if (!qvcMainPlayer_) return;
  qvcMainPlayer_->isInteriorVehicleSound = false;
  qvcMainPlayer_->SetMirrorCameraStatus(false);
  qvcMainPlayer_->SetDisplayStatus(false);
}

std::string QVS_Camera::GetCurrentCameraName() const {
  return currentCameraType_ == Type::THIRD_PERSON ? "Third person camera " + std::to_string(thirdPersonCameraIndex_ + 1)
                                                  : "";
}

void QVS_Camera::ReadKeys() {
  if (!enableKeyboardInputs) return;
  const engine::Input& input = GetWorld().Get<engine::Input>();
  if (input.WentDown(engine::Key::C)) ChangeCamera(1);
  if (input.WentDown(engine::Key::V)) ChangeCamera(-1);
}

void QVS_Camera::OnDrag(engine::Vec2 delta) {
  // With a multiplier of 2, a drag of 50 pixels adds 1 degree.
  dragX_ += delta.x * dragXMultiplier / 100;
  dragY_ -= delta.y * dragYMultiplier / 100;
}

void QVS_Camera::UpdateDrag() {
  dragX_ = std::clamp(dragX_, minimunDragX, maximumDragX);
  dragY_ = std::clamp(dragY_, minimunDragY, maximumDragY);
  if (speedKph_ <= 10 || pointerPressed) return;
  // Each call keeps 85 % of the sideways angle, so 10 degrees become 8.5 and then about 7.2; below
  // 0.1 it snaps to 0 instead of creeping on.
  dragX_ = std::abs(dragX_) < 0.1f ? 0 : dragX_ * 0.85f;
  dragY_ = std::abs(dragY_) < 0.1f ? 0 : dragY_ * 0.9f;
}

}  // namespace gameplay
