/*
 * Keeps one preferences record in memory and stores it as encrypted JSON under a key made from the
 * user's id. A setter that changes a value updates the record, restarts the save delay if the
 * field asks for it, and sends a message. When the delay runs out, SaveData counts the
 * modification and writes. Since the key follows the current user, anything meant for the previous
 * user must be written before the id changes.
 */
#include "framework/preferences/PreferencesManager.hpp"

#include "engine/core/Text.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

namespace {

constexpr float kDelaySaveDataTime = 2;  // s
constexpr const char* kTag = "[framework.PreferencesManager] ";
// Stored apart from the records, because the id is needed to find a record's key.
const std::string kUserIDKey = "userIDKey";

// Takes a copy, so blanking the fields for the log leaves the real record intact.
Preferences WithoutSecrets(Preferences record) {
  record.loginPassword = record.facebookAccessToken = "";
  record.loginAccount = "";  // a guest's name contains the password
  return record;
}

}  // namespace

#define MEMBER(Type, member, Name, saves) JSON_MEMBER(member)
// Built from the same field list as the struct, so a new preference is stored without a change
// here.
JSON_RECORD_OF(Preferences, PREFERENCES_FIELDS(MEMBER))
#undef MEMBER

engine::KeyValueStore& PreferencesManager::Store() const {
  return GameWorld().Get<engine::KeyValueStore>();
}

// Empty both when there is no entry and when the entry doesn't decrypt to a valid record, for
// example under another key.
std::optional<Preferences> PreferencesManager::Read(const std::string& key) const {
  const std::optional<std::string> stored = Store().Get(key);
  return stored ? JsonUtils::ToObject<Preferences>(AESUtils::Decrypt(*stored)) : std::nullopt;
}

void PreferencesManager::LoadLocalPlayerData() {
  LogUtils::Plain(kTag, "LoadLocalPlayerData()");
  std::optional<Preferences> stored = Read(PreferencesKey());
  if (!stored) return SetDefaultPlayerData();
  preferences_ = std::move(*stored);
  LogUtils::Yellow(JsonUtils::SerializeAndFormat(WithoutSecrets(preferences_)));
}

uint64_t PreferencesManager::UserID() const {
  // Before SetUserID has run, the id comes from the store; a missing or non-numeric entry gives 0
  // and so the key "Prefs0".
  if (userID_ != 0) return userID_;
  return engine::ParseNumber<uint64_t>(Store().Get(kUserIDKey).value_or("")).value_or(0);
}

void PreferencesManager::SetUserID(uint64_t userID) {
  LogUtils::Info("UserID: ", userID);
  // Read before the store is changed, as UserID may fall back to it.
  const uint64_t before = UserID();
  if (before != userID && before != 0 && pendingSave_) SavePreferencesToLocal();  // flush the previous user's changes
  Store().Set(kUserIDKey, std::to_string(userID));
  userID_ = userID;
  if (before == userID) return;
  // The key now names the new user. Only these two fields switch; the rest, such as the nickname,
  // carry over. Coming from id 0 without an entry, both are kept, so races run before the first
  // login go to that user.
  if (const std::optional<Preferences> own = Read(PreferencesKey())) {
    preferences_.offlineRaceEventInfo = own->offlineRaceEventInfo;
    preferences_.currentChapterID = own->currentChapterID;
  } else if (before != 0) {
    preferences_.offlineRaceEventInfo.reset();
    preferences_.currentChapterID = 0;
  }
}

void PreferencesManager::SaveData() {
  // This field and the time stamp are listed as not triggering a save. If they did, each save
  // would schedule the next one, without end.
  SetModificationCount(ModificationCount() + 1);
  SetLastSavePreferencesTimeStamp(TimeUtils::GetNowTimestamp());
  SavePreferencesToLocal();
}

void PreferencesManager::SavePreferencesToLocal() {
  LogUtils::Plain(kTag, "SavePreferencesToLocal() ModificationCount: ", ModificationCount(),
                  ", LastSavePreferencesTimeStamp: ", LastSavePreferencesTimeStamp());
  Store().Set(PreferencesKey(), AESUtils::Encrypt(JsonUtils::ToJson(preferences_)));
  LogUtils::Info(JsonUtils::SerializeAndFormat(WithoutSecrets(preferences_)));
}

void PreferencesManager::ApplicationQuitSaveData() {
  // Without this, the delayed save would still run, write again and raise the count.
  GameWorld().Get<engine::Tweens>().Stop(pendingSave_);
  SavePreferencesToLocal();
}

void PreferencesManager::DelaySaveData() {
  engine::Tweens& tweens = GameWorld().Get<engine::Tweens>();
  // Restarting the delay merges a burst: changes at 0, 1 and 1.5 s give one save at 3.5 s.
  tweens.Stop(pendingSave_);
  pendingSave_ = tweens.Call(kDelaySaveDataTime, [this] { SaveData(); });
}

void PreferencesManager::SetDefaultPlayerData() {
  LogUtils::Plain(kTag, "SetDefaultPlayerData()");
  Store().Remove(PreferencesKey());
  preferences_ = {};
}

void PreferencesManager::DeletePlayerData() {
  LogUtils::Plain(kTag, "DeletePlayerData()");
  SetDefaultPlayerData();
}

std::string PreferencesManager::GetPreferencesJsonString() const {
  return JsonUtils::ConvertJsonString(JsonUtils::ToJson(preferences_));
}

std::vector<std::string>& PreferencesManager::EditContinusLoginDates() {
  // A null list becomes an empty one, so that the caller has something to edit.
  if (!preferences_.continusLoginDates) preferences_.continusLoginDates.emplace();
  return *preferences_.continusLoginDates;
}

void PreferencesManager::SaveContinusLoginDates() {
  DelaySaveData();
  Send(PreferencesMessageID::ContinusLoginDates);
}

template <class T>
void PreferencesManager::Set(T& field, const T& value, std::string_view messageId, bool saves) {
  // Null and an empty string compare as different, so going from one to the other counts as a
  // change.
  if (field == value) return;
  // Assigned before sending, so that a receiver calling the accessor sees the new value.
  field = value;
  if (saves) DelaySaveData();
  Send(messageId, value);
}

// Explicit instantiations for the setters in the header.
#define SETTER(T) template void PreferencesManager::Set(T&, const T&, std::string_view, bool)
// The template's body is only in this source file, so a field of a new type needs its own line
// here to link.
SETTER(bool);
SETTER(int32_t);
SETTER(int64_t);
SETTER(PreferencesManager::Text);
SETTER(PreferencesManager::Texts);
#undef SETTER

}  // namespace framework
