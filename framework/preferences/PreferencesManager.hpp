#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/storage/KeyValueStore.hpp"
#include "engine/tween/Tweens.hpp"
#include "framework/Singleton.hpp"
#include "framework/preferences/PreferencesFields.hpp"

namespace framework {

/// Each field's message id, sent with the new value when it changes.
struct PreferencesMessageID {
#define MESSAGE(Type, member, Name, saves) static constexpr std::string_view Name = #Name;
  PREFERENCES_FIELDS(MESSAGE)
#undef MESSAGE
};

/// The stored record. Strings are nullable; null differs from empty.
struct Preferences {
  using Text = std::optional<std::string>;
  using Texts = std::optional<std::vector<std::string>>;
#define MEMBER(Type, member, Name, saves) Type member{};
  PREFERENCES_FIELDS(MEMBER)
#undef MEMBER
};

/// Device-local preferences: last login, consents, offline race records. Stored as encrypted JSON, one entry per user.
/// Saves are debounced by two seconds, and immediate when the app is paused.
class PreferencesManager : public ManagerSingleton<PreferencesManager> {
 public:
  using Text = Preferences::Text;
  using Texts = Preferences::Texts;

  void Init() override { LoadLocalPlayerData(); }
  void LoadLocalPlayerData();

  uint64_t UserID() const;  ///< of the last login on this device, 0 before the first
  /// Switches to this user. The per-user fields (offline races and chapter) are loaded from that user's entry, or
  /// cleared.
  void SetUserID(uint64_t userID);
  std::string PreferencesKey() const { return "Prefs" + std::to_string(UserID()); }

  void SaveData();  ///< increments the modification count and writes now
  void SavePreferencesToLocal();
  void ApplicationQuitSaveData();  ///< flushes a pending save without counting it
  void DelaySaveData();
  void SetDefaultPlayerData();

#define ACCESSORS(Type, member, Name, saves)                            \
  const Type& Name() const {                                            \
    return preferences_.member;                                         \
  }                                                                     \
  void Set##Name(const Type& value) {                                   \
    Set(preferences_.member, value, PreferencesMessageID::Name, saves); \
  }
  PREFERENCES_FIELDS(ACCESSORS)
#undef ACCESSORS

  // The game doesn't use these yet.
  void DeletePlayerData();
  std::string GetPreferencesJsonString() const;
  std::vector<std::string>& EditContinusLoginDates();  ///< call SaveContinusLoginDates after a change
  void SaveContinusLoginDates();

 private:
  template <class T>
  void Set(T& field, const T& value, std::string_view messageId, bool saves);
  std::optional<Preferences> Read(const std::string& key) const;
  engine::KeyValueStore& Store() const;

  Preferences preferences_;
  engine::Playing pendingSave_;
  uint64_t userID_ = 0;  ///< set in this run
};

}  // namespace framework
