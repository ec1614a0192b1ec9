#pragma once
#include "vehicle_sim/common/KitAssets.hpp"

namespace vehicle_sim {

/// The race camera as race control changes it; on the object named "QVS Camera".
class RaceCamera {
 public:
  virtual ~RaceCamera() = default;
  virtual void SetCameraStatus() {}         ///< begins as the kit's settings say
  virtual void ChangeCamera(int step) = 0;  ///< to the next or previous one; 0: the same again
  virtual int GetTotalVehicleCameraNumber() = 0;
  virtual int TVCameraContainers() const = 0;
  virtual void SetTVCameraContainer(int index) = 0;
  virtual bool UseTVCameras() const = 0;
};

}  // namespace vehicle_sim
