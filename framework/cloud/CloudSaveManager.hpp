#pragma once
#include <functional>
#include <map>
#include <string>
#include <variant>

#include "framework/Singleton.hpp"
#include "records/EnumerationNames.hpp"
#include "records/PBData.pb.h"

namespace framework {

/// Values that follow the account across devices. An entry is stored under its enumerator's name.
ENUMERATION(CloudSaveKey, SettingConfigJson = 0, DailyPopupPanelCountDicJson = 2,
            DailyPopupPanelCountResetTimestamp = 3, PlayerLastWorldPosition = 4, PlayerLastWorldRotation = 5,
            CurrentDrivingVehicleID = 6, DashboardCameraIndex = 7, NeedHideGMInfo = 8)

/// The variant's index is its CloudSaveValueType.
using CloudSaveValue = std::variant<bool, int32_t, int64_t, float, std::string>;

/// What cloud saves need from gameplay: the player's record (null before the game is entered) and a request function,
/// which calls `stored` with the value of a successful response.
struct CloudSaveLink {
  using Stored = std::function<void(const CloudSaveValue& value)>;
  std::function<records::CloudSaveData*()> data;
  std::function<void(const std::string& key, const CloudSaveValue& value, Stored stored)> send;
};

/// Small typed values in the player's server record. Reads use the local copy; writes update it optimistically and are
/// sent to the server.
class CloudSaveManager : public ComponentSingleton<CloudSaveManager> {
 public:
  FIELDS(CloudSaveManager)
  void Connect(CloudSaveLink link) { link_ = std::move(link); }
  records::CloudSaveData* Data() const { return link_.data ? link_.data() : nullptr; }

  bool GetBool(CloudSaveKey key, bool showLog = false) const { return Get<bool>(key, showLog); }
  int32_t GetInt(CloudSaveKey key, bool showLog = false) const { return Get<int32_t>(key, showLog); }
  int64_t GetLong(CloudSaveKey key, bool showLog = false) const { return Get<int64_t>(key, showLog); }
  float GetFloat(CloudSaveKey key, bool showLog = false) const { return Get<float>(key, showLog); }
  std::string GetString(CloudSaveKey key, bool showLog = false) const { return Get<std::string>(key, showLog); }

  void SetBool(CloudSaveKey key, bool value) { Set(key, value); }
  void SetInt(CloudSaveKey key, int32_t value) { Set(key, value); }
  void SetLong(CloudSaveKey key, int64_t value) { Set(key, value); }
  void SetFloat(CloudSaveKey key, float value) { Set(key, value); }
  void SetString(CloudSaveKey key, const std::string& value) { Set(key, value); }
  /// Sends what was written while the link was lost, or in vain. Call it when the player has entered the game again.
  void SendUnconfirmed();

 private:
  template <class T>
  T Get(CloudSaveKey key, bool showLog) const;
  void Set(CloudSaveKey key, const CloudSaveValue& value);
  void Put(CloudSaveKey key, const CloudSaveValue& value);
  void Send(CloudSaveKey key, const CloudSaveValue& value);

  CloudSaveLink link_;
  std::map<CloudSaveKey, uint32_t> lastRequest_;  ///< sequence numbers, to ignore stale responses
  /// Written but not yet acknowledged. They hide the record's values, which a re-login may have turned back.
  std::map<CloudSaveKey, CloudSaveValue> unconfirmed_;
};

}  // namespace framework
