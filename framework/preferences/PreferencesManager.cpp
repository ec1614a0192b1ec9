#include "framework/preferences/PreferencesManager.hpp"

#include <charconv>

#include "framework/bus/MessageCenter.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/JsonUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework {

namespace {

constexpr float kDelaySaveDataTime = 2;  // s
const std::string kUserIDKey = "userIDKey";

template <class T>
JsonUtils::Json Write(const std::optional<T>& value) {
  return value ? JsonUtils::Json(*value) : JsonUtils::Json();
}
template <class T>
JsonUtils::Json Write(const T& value) {
  return value;
}

template <class T>
void Read(const JsonUtils::Json& from, std::optional<T>& to) {
  if (!from.is_null()) to = from.get<T>();
}
template <class T>
void Read(const JsonUtils::Json& from, T& to) {
  to = from.get<T>();
}

}  // namespace

std::string Preferences::ToJson() const {
  JsonUtils::Json json;
#define WRITE(Type, member, Name, saves) json[#member] = Write(member);
  PREFERENCES_FIELDS(WRITE)
#undef WRITE
  return json.dump(-1, ' ', false, JsonUtils::Json::error_handler_t::replace);
}

std::optional<Preferences> Preferences::FromJson(const std::string& text) {
  const JsonUtils::Json json = JsonUtils::Json::parse(text, nullptr, false);
  if (!json.is_object()) return {};
  Preferences read;
  try {
#define READ(Type, member, Name, saves) \
  if (json.contains(#member)) Read(json[#member], read.member);
    PREFERENCES_FIELDS(READ)
#undef READ
  } catch (const JsonUtils::Json::exception&) {
    return {};
  }
  return read;
}

Preferences Preferences::WithoutSecrets() const {
  Preferences copy = *this;
  copy.loginPassword = "";
  copy.facebookAccessToken = "";
  return copy;
}

engine::KeyValueStore& PreferencesManager::Store() const {
  return GameWorld().Get<engine::KeyValueStore>();
}

std::optional<Preferences> PreferencesManager::Read(const std::string& key) const {
  const std::optional<std::string> stored = Store().Get(key);
  return stored ? Preferences::FromJson(AESUtils::Decrypt(*stored)) : std::nullopt;
}

void PreferencesManager::LoadLocalPlayerData() {
  LogUtils::Info();
  std::optional<Preferences> stored = Read(PreferencesKey());
  if (!stored) return SetDefaultPlayerData();
  preferences_ = std::move(*stored);
  LogUtils::Yellow("</color>\n", JsonUtils::FormatJsonString(preferences_.WithoutSecrets().ToJson()));
}

uint64_t PreferencesManager::UserID() const {
  if (userID_ != 0) return userID_;
  const std::string text = Store().Get(kUserIDKey).value_or("");
  uint64_t userID = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), userID);
  return error == std::errc() && end == text.data() + text.size() ? userID : 0;
}

void PreferencesManager::SetUserID(uint64_t userID) {
  LogUtils::Info("UserID: ", userID);
  const uint64_t before = UserID();
  Store().Set(kUserIDKey, std::to_string(userID));
  userID_ = userID;
  if (before == userID) return;
  if (const std::optional<Preferences> own = Read(PreferencesKey())) {
    preferences_.offlineRaceEventInfo = own->offlineRaceEventInfo;
    preferences_.currentChapterID = own->currentChapterID;
  } else if (before != 0) {
    preferences_.offlineRaceEventInfo.reset();
    preferences_.currentChapterID = 0;
  }
}

void PreferencesManager::SaveData() {
  SetModificationCount(ModificationCount() + 1);
  SetLastSavePreferencesTimeStamp(TimeUtils::GetNowTimestamp());
  SavePreferencesToLocal();
}

void PreferencesManager::SavePreferencesToLocal() {
  LogUtils::Info("ModificationCount: ", ModificationCount(),
                 ", LastSavePreferencesTimeStamp: ", LastSavePreferencesTimeStamp());
  Store().Set(PreferencesKey(), AESUtils::Encrypt(preferences_.ToJson()));
  LogUtils::Info(JsonUtils::FormatJsonString(preferences_.WithoutSecrets().ToJson()));
}

void PreferencesManager::ApplicationQuitSaveData() {
  GameWorld().Get<engine::Tweens>().Stop(pendingSave_);
  SavePreferencesToLocal();
}

void PreferencesManager::DelaySaveData() {
  engine::Tweens& tweens = GameWorld().Get<engine::Tweens>();
  tweens.Stop(pendingSave_);
  pendingSave_ = tweens.Call(kDelaySaveDataTime, [this] { SaveData(); });
}

void PreferencesManager::SetDefaultPlayerData() {
  LogUtils::Info();
  Store().Remove(PreferencesKey());
  preferences_ = {};
}

void PreferencesManager::DeletePlayerData() {
  LogUtils::Info();
  SetDefaultPlayerData();
}

std::string PreferencesManager::GetPreferencesJsonString() const {
  return JsonUtils::FormatJsonString(preferences_.ToJson());
}

std::vector<std::string>& PreferencesManager::EditContinusLoginDates() {
  if (!preferences_.continusLoginDates) preferences_.continusLoginDates.emplace();
  return *preferences_.continusLoginDates;
}

void PreferencesManager::SaveContinusLoginDates() {
  DelaySaveData();
  Send(PreferencesMessageID::ContinusLoginDates);
}

template <class T>
void PreferencesManager::Set(T& field, const T& value, std::string_view messageId, bool saves) {
  if (field == value) return;
  field = value;
  if (saves) DelaySaveData();
  Send(messageId, value);
}

// Setters stand in the header; these are all their types.
#define SETTER(T) template void PreferencesManager::Set(T&, const T&, std::string_view, bool)
SETTER(bool);
SETTER(int32_t);
SETTER(int64_t);
SETTER(PreferencesManager::Text);
SETTER(PreferencesManager::Texts);
#undef SETTER

}  // namespace framework
