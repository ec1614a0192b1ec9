#pragma once
#include <any>
#include <functional>
#include <string>

#include "framework/Singleton.hpp"
#include "records/EnumerationNames.hpp"
#include "records/PBData.pb.h"

namespace framework {

/// Entries that follow the account from device to device. An entry's key is the name of its value.
ENUMERATION(CloudSaveKey, SettingConfigJson = 0, DailyPopupPanelCountDicJson = 2,
            DailyPopupPanelCountResetTimestamp = 3, PlayerLastWorldPosition = 4, PlayerLastWorldRotation = 5,
            CurrentDrivingVehicleID = 6, DashboardCameraIndex = 7, NeedHideGMInfo = 8)

/// What cloud saves need of the features above: the player's record, none before the game is entered, and the way to
/// the server. The request holds the key and the one value of its type.
struct CloudSaveLink {
  std::function<records::CloudSaveData*()> data = [] { return nullptr; };
  std::function<void(const std::string& key, records::CloudSaveValueType type, const std::any& value)> send;
};

/// Small typed values in the player's server record. Reads come from the copy here; a change is applied to it at once
/// and sent.
class CloudSaveManager : public ComponentSingleton<CloudSaveManager> {
 public:
  FIELDS(CloudSaveManager)
  static void Connect(CloudSaveLink link);
  records::CloudSaveData* Data() const;

  bool GetBool(CloudSaveKey key, bool showLog = false) const;
  int32_t GetInt(CloudSaveKey key, bool showLog = false) const;
  int64_t GetLong(CloudSaveKey key, bool showLog = false) const;
  float GetFloat(CloudSaveKey key, bool showLog = false) const;
  std::string GetString(CloudSaveKey key, bool showLog = false) const;

  void SetBool(CloudSaveKey key, bool value);
  void SetInt(CloudSaveKey key, int32_t value);
  void SetLong(CloudSaveKey key, int64_t value);
  void SetFloat(CloudSaveKey key, float value);
  void SetString(CloudSaveKey key, const std::string& value);
};

}  // namespace framework
