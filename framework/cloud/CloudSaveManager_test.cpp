/*
 * Exercises cloud saves against a fake server, and at the end the replacement of files on disk.
 * The fixture records a request as a key in `keys` and a callback in `answers`; a test calls that
 * callback when the response should arrive, so it controls both delay and order. Clearing `data`
 * imitates a download that lacks recent writes.
 */
#include "framework/cloud/CloudSaveManager.hpp"

#include "framework/cloud/FileManager.hpp"
#include "framework/testing/GameFixture.hpp"

namespace framework {
namespace {

class CloudSave : public GameFixture {
 protected:
  CloudSave() {
    types.Add<CloudSaveManager>();
    Begin();
    const auto send = [this](const std::string& key, const CloudSaveValue& value, CloudSaveLink::Stored stored) {
      keys.push_back(key);
      // The value and the callback are copied, because the answer runs long after this call has
      // returned.
      answers.push_back([=] { stored(value); });
    };
    // `entered` is read at each call, so flipping it turns the record null or back without
    // connecting again.
    Cloud().Connect({[this] { return entered ? &data : nullptr; }, send});
  }
  static CloudSaveManager& Cloud() { return CloudSaveManager::Instance(); }

  static constexpr CloudSaveKey kCamera = CloudSaveKey::DashboardCameraIndex;
  bool entered = true;
  records::CloudSaveData data;
  std::vector<std::string> keys;
  std::vector<Callback> answers;
};

TEST_F(CloudSave, OnlyChangesOfAnEnteredGameAreSent) {
  entered = false;
  Cloud().SetBool(CloudSaveKey::NeedHideGMInfo, true);
  entered = true;
  EXPECT_FALSE(Cloud().GetBool(CloudSaveKey::NeedHideGMInfo));
  // The first 0 equals the default and the second 2 equals the stored value, so just 2 and the
  // last 0 are sent.
  for (const int camera : {0, 2, 2, 0}) Cloud().SetInt(kCamera, camera);
  Cloud().SetString(CloudSaveKey::SettingConfigJson, "{}");
  EXPECT_EQ(keys, (std::vector<std::string>{"DashboardCameraIndex", "DashboardCameraIndex", "SettingConfigJson"}));
  EXPECT_EQ(Cloud().GetString(CloudSaveKey::SettingConfigJson), "{}");
  EXPECT_EQ(Cloud().GetObject().name, "[ComponentSingleton]  [CloudSaveManager]");
}

TEST_F(CloudSave, AStaleResponseIsIgnored) {
  Cloud().SetInt(kCamera, 1);
  Cloud().SetInt(kCamera, 2);
  // The answer for 1 arrives after 2 was written and must not turn the value back.
  answers[0]();
  EXPECT_EQ(Cloud().GetInt(kCamera), 2);
  Cloud().SetInt(kCamera, 1);
  ASSERT_EQ(answers.size(), 3u);
  data.Clear();  // the record was downloaded again
  answers[2]();
  EXPECT_EQ(Cloud().GetInt(kCamera), 1);
}

TEST_F(CloudSave, WhatWasNotConfirmedIsSentAgain) {
  Cloud().SetInt(kCamera, 1);
  Cloud().SetString(CloudSaveKey::SettingConfigJson, "{}");
  answers[1]();
  keys.clear();
  data.Clear();  // the record was downloaded again
  Cloud().SendUnconfirmed();
  EXPECT_EQ(keys, std::vector<std::string>{"DashboardCameraIndex"});
  // The resend's answer follows those of the two writes, hence index 2. Once it has arrived
  // nothing is pending, so `keys` stays at one entry.
  answers[2]();
  EXPECT_EQ(Cloud().GetInt(kCamera), 1);
  Cloud().SendUnconfirmed();
  EXPECT_EQ(keys.size(), 1u);
}

TEST_F(CloudSave, FilesAreReplacedAtomically) {
  FileManager& files = FileManager::Instance();
  const std::string chat = (folder / "Message/").string();
  EXPECT_EQ(files.LoadByte(chat, "a"), std::nullopt);
  files.SaveBytes(chat, "a", "old");
  // The second link keeps the old contents reachable: writing in place would change "same" as
  // well.
  std::filesystem::create_hard_link(chat + "a", chat + "same");
  files.SaveBytes(chat, "a", "new");
  EXPECT_EQ(files.LoadByte(chat, "a"), "new");
  EXPECT_EQ(files.LoadByte(chat, "same"), "old");
  using std::filesystem::perms;
  EXPECT_EQ(std::filesystem::status(chat + "a").permissions(), perms::owner_read | perms::owner_write);
  // "a" is a regular file, so it can't serve as a folder.
  EXPECT_ANY_THROW(files.SaveBytes(chat + "a/", "b", ""));
}

}  // namespace
}  // namespace framework
