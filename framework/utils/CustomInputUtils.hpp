#pragma once
#include "engine/render/Camera.hpp"

namespace framework {

/// Single-touch input queries. The touch phases all read as false while input is locked.
namespace CustomInputUtils {
inline bool LockInput = false;
bool IsPointerOverUI();
bool IsPointerOverList();  ///< which takes the mouse wheel

// The game doesn't use these yet.
void EnableInput();
void DisableInput();
bool IsMouseDown();
bool IsMouseOnAndMoved();
bool IsMouseOn();
bool IsMouseUp();
engine::Vec3 GetMouseScreenPosition();
engine::Vec3 GetMouseWorldPosition(const engine::Camera& camera);
}  // namespace CustomInputUtils

}  // namespace framework
