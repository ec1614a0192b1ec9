/*
 * Tests the preferences against the fixture's store and clock: when changes are written, what the
 * stored JSON looks like, and which fields follow the user. Advancing frames drives the save
 * delay, and a restart shows what really reached the store.
 */
#include "framework/preferences/PreferencesManager.hpp"

#include "framework/testing/GameFixture.hpp"

namespace framework {
namespace {

class PreferencesTest : public GameFixture {
 protected:
  PreferencesTest() {
    Begin();
    Preferences().Init();
  }
  static PreferencesManager& Preferences() { return PreferencesManager::Instance(); }
  /// The next start of the program.
  void Restart() {
    // Ends the manager but keeps the store, so Init has only the written data to load.
    EndSingletons();
    Preferences().Init();
  }
};

TEST_F(PreferencesTest, ChangesAreSavedOnceTwoSecondsAfterTheLast) {
  // The changes fall at 0, 0.5 and 1 s, so the save is due at 3 s. The loop ends at 1.5 s.
  for (int i = 1; i <= 3; ++i) {
    Preferences().SetGuestLoginWarningCount(i);
    Frames(0.5f);
  }
  // If this restarted the delay, the save would come at 3.5 s and the check at 3.1 s would fail.
  Preferences().SetGuestLoginWarningCount(3);  // no change
  Frames(1.4f);
  EXPECT_FALSE(store.Get("Prefs0"));
  // The delay has to run out even while game time stands still.
  world->timeScale = 0;
  Frames(0.2f);
  EXPECT_TRUE(store.Get("Prefs0"));
  EXPECT_EQ(Preferences().ModificationCount(), 1);
  EXPECT_EQ(std::count(sent.begin(), sent.end(), "GuestLoginWarningCount"), 3);

  Preferences().SetHasAgreePrivacyPolicy(true);
  Preferences().ApplicationQuitSaveData();
  // Longer than the delay, to show that the flush cancelled the pending save: the count stays 1.
  Frames(3);
  EXPECT_EQ(Preferences().ModificationCount(), 1);
  Restart();
  EXPECT_TRUE(Preferences().HasAgreePrivacyPolicy());
  EXPECT_EQ(Preferences().GuestLoginWarningCount(), 3);
}

TEST_F(PreferencesTest, TheStoredJsonHasAllMembersAndKeepsNulls) {
  Preferences().SetLoginAccount("zoë");
  Preferences().SavePreferencesToLocal();
  const std::string stored = AESUtils::Decrypt(*store.Get("Prefs0"));
  // Found at position 0, so this also fixes the order of the first members.
  EXPECT_EQ(stored.find("{\"appLaunchCount\":0,\"lastAppLaunchDate\":null,\"continusLoginDates\":null"), 0u) << stored;
  EXPECT_NE(stored.find("\"loginAccount\":\"zoë\",\"loginPassword\":null"), std::string::npos);
  EXPECT_EQ(store.Get("Prefs0")->find("zo"), std::string::npos);

  AESUtils::SetEncryptKey(std::string(32, 'x'));  // another key: as if there were nothing
  Restart();
  EXPECT_FALSE(Preferences().LoginAccount());
}

TEST_F(PreferencesTest, TwoPlayersOnOneDeviceKeepTheirOwnRaces) {
  Preferences().SetOfflineRaceEventInfo("[first]");
  Preferences().SetUserID(1);  // what was played before the first login belongs to it
  EXPECT_EQ(Preferences().OfflineRaceEventInfo(), "[first]");
  Preferences().SaveData();
  Preferences().SetUserID(2);
  EXPECT_FALSE(Preferences().OfflineRaceEventInfo());
  Preferences().SetOfflineRaceEventInfo("[second]");
  Preferences().SetLoginNickName("B");
  // The switch itself must write the second player's pending changes under "Prefs2"; the last
  // check reads them back after the restart.
  Preferences().SetUserID(1);  // before the last changes were saved
  EXPECT_EQ(Preferences().OfflineRaceEventInfo(), "[first]");
  // The nickname isn't a per-user field, so it survives the switch.
  EXPECT_EQ(Preferences().LoginNickName(), "B");
  Restart();
  EXPECT_EQ(Preferences().UserID(), 1u);
  EXPECT_EQ(Preferences().OfflineRaceEventInfo(), "[first]");
  Preferences().SetUserID(2);
  EXPECT_EQ(Preferences().OfflineRaceEventInfo(), "[second]");
}

}  // namespace
}  // namespace framework
