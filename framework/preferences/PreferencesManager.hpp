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

/// The record as it is stored. Texts know null, which is not the empty text.
struct Preferences {
  using Text = std::optional<std::string>;
  using Texts = std::optional<std::vector<std::string>>;
#define MEMBER(Type, member, Name, saves) Type member{};
  PREFERENCES_FIELDS(MEMBER)
#undef MEMBER
};

/// Keeps what belongs to this device: last login, consents, offline race records. Stored encrypted, one entry a user,
/// two seconds after the last change and at once when the game goes to the back.
class PreferencesManager : public ManagerSingleton<PreferencesManager> {
 public:
  using Text = Preferences::Text;
  using Texts = Preferences::Texts;

  void Init() override { LoadLocalPlayerData(); }
  void LoadLocalPlayerData();

  uint64_t UserID() const;  ///< of the last login on this device, 0 before the first
  /// From now on the record belongs to this user. What is the user's alone, the offline races and the chapter, comes
  /// from the entry under the new ID, or is empty.
  void SetUserID(uint64_t userID);
  std::string PreferencesKey() const { return "Prefs" + std::to_string(UserID()); }

  void SaveData();  ///< counts the save and writes now
  void SavePreferencesToLocal();
  void ApplicationQuitSaveData();  ///< writes now, uncounted, instead of a pending save
  void DelaySaveData();
  void SetDefaultPlayerData();
  void DeletePlayerData();
  std::string GetPreferencesJsonString() const;

#define ACCESSORS(Type, member, Name, saves)                            \
  const Type& Name() const {                                            \
    return preferences_.member;                                         \
  }                                                                     \
  void Set##Name(const Type& value) {                                   \
    Set(preferences_.member, value, PreferencesMessageID::Name, saves); \
  }
  PREFERENCES_FIELDS(ACCESSORS)
#undef ACCESSORS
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
