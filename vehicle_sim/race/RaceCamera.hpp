#pragma once
#include "vehicle_sim/controller/KitAssets.hpp"

namespace vehicle_sim {

/// Race control's interface to the race camera, a component on the object named "QVS Camera".
class RaceCamera {
 public:
  virtual ~RaceCamera() = default;
  virtual void SetCameraStatus() {}         ///< applies the start settings of the camera assets
  virtual void ChangeCamera(int step) = 0;  ///< 1 next, -1 previous, 0 reapplies the current one
  virtual int GetTotalVehicleCameraNumber() = 0;
  virtual int TVCameraContainers() const = 0;
  virtual void SetTVCameraContainer(int index) = 0;
  virtual bool UseTVCameras() const = 0;
};

}  // namespace vehicle_sim
