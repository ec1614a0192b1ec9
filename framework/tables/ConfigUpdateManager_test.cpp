/*
 * Tests the launch step that loads the tables, first from the package and then with a content
 * server. TablesTest compiles the real tables into a temporary package and records the callback
 * and any fatal error. UpdateTest adds a local HTTP server, a data folder that is already up to
 * date, and records of progress and warnings. Its tests publish a revision, damage or remove files
 * on either side, and run the game until it finishes or complains. Tests that fetch twice have to
 * reset `finished` themselves, or the second wait ends at once.
 */
#include "framework/tables/ConfigUpdateManager.hpp"

#include <gmock/gmock.h>

#include <fstream>
#include <sstream>
#include <thread>

#include "engine/net/Http.hpp"
#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/FatalError.hpp"
#include "framework/net/HttpManager.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/tables/ConfigDataConst.hpp"
#include "framework/tables/ConfigDataManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/testing/GameFixture.hpp"
#include "tables/CompileTables.hpp"

namespace framework {
namespace {

using testing::Contains;
using testing::HasSubstr;

/// Unlike engine::WriteFile, doesn't fsync.
void Put(const std::filesystem::path& path, std::string_view bytes) {
  // Tests write into folders that don't exist yet, such as that of a new revision.
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path, std::ios::binary) << bytes;
}

class TablesTest : public GameFixture, public MessageTarget {
 protected:
  TablesTest() {
    types.Add<ConfigDataManager>();
    Begin();
    // The packaged files have to be there before Fetch; a test can still overwrite one in between.
    for (const auto& [file, bytes] : compiled.files) Put(folder / "packaged/Data" / file, bytes);
    SetFatalErrorScreen([this](const std::string& text) { fatal = text; });
  }
  // The handler captures this fixture and would outlive it.
  ~TablesTest() override { SetFatalErrorScreen({}); }

  /// Runs the launch's step until the tables are there or something went wrong.
  void Fetch() {
    ConfigUpdateManager::Instance().FetchLatestConfigFiles([this] { finished = true; });
    Wait();
  }
  virtual void Wait() { Frames(0.1f); }

  // Has to stay above `compiled`, whose initializer uses it.
  tables::Faults faults;
  tables::CompiledTables compiled = tables::CompileTables(tables::FilesIn("content/tables"), faults);
  std::string fatal;
  bool finished = false;
};

TEST_F(TablesTest, ComeFromThePackageInTheNextFrame) {
  ConfigUpdateManager::Instance().FetchLatestConfigFiles([this] {
    // Checked inside the callback, to prove that the message was sent before it.
    EXPECT_THAT(sent, Contains("AllConfigLoadFinish"));
    finished = true;
  });
  const auto& cars = VehicleConfigModel::Instance();
  // The fetch has returned, but loading waits for the next frame. The reference taken here is then
  // filled in place.
  EXPECT_EQ(cars.Count(), 0);
  Frames(0.04f);
  EXPECT_TRUE(finished);
  EXPECT_FALSE(ConfigUpdateManager::Instance().LatestConfigFileList());
  const records::VehicleConfig* car = cars.FirstConfig();
  ASSERT_TRUE(car);
  const std::string name = car->carname();

  Fetch();  // a reload keeps earlier rows valid
  // The reload makes new rows, so the first one has another address, while the old pointer can
  // still be read.
  EXPECT_NE(cars.FirstConfig(), car);
  EXPECT_EQ(car->carname(), name);
}

TEST_F(TablesTest, ADamagedOneEndsTheLaunch) {
  Put(folder / "packaged/Data" / tables::FileName("StoreConfig"), "");
  Fetch();
  EXPECT_FALSE(finished);
  EXPECT_THAT(fatal, HasSubstr("StoreConfig is damaged"));
  // One damaged table keeps the others out too, since a set is published only as a whole.
  EXPECT_EQ(VehicleConfigModel::Instance().Count(), 0);
}

TEST_F(TablesTest, AnErrorInAListenerEndsTheLaunch) {
  struct Model : MessageTarget {
    // Thrown while the message is being sent, thus before the callback, which is why `finished`
    // stays false.
    void OnConfigLoaded() { throw std::runtime_error("no such row"); }
  } model;
  Listen<&Model::OnConfigLoaded>("AllConfigLoadFinish", &model);
  Fetch();
  EXPECT_FALSE(finished);
  EXPECT_THAT(fatal, HasSubstr("no such row"));
}

/// The same with a content server.
class UpdateTest : public TablesTest {
 protected:
  UpdateTest() {
    std::filesystem::create_directories(site);
    std::ostringstream command;
    command << "exec python3 framework/tables/test_server.py " << site;  // a path writes itself in quotes
    server = popen(command.str().c_str(), "w");
    // The server's `port` file shows that it has started. The wait is up to about 5 s (1000 times
    // 5 ms), and the port is then read from that file.
    for (int i = 0; i < 1000 && !std::filesystem::exists(site / "port"); ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    AppConst::CDNUrl = "http://127.0.0.1:" + engine::ReadFile(site / "port").value_or("");
    ConfigDataConst::MobileUseCDNConfig = true;
    AppConst::DataFolder = folder / "data";
    ConfigUpdateManager::Instance().setDownloadProgress = [this](float value) { progress.push_back(value); };
    world->Provide(http);
    // All tables start out current, so a test decides what gets downloaded by removing or changing
    // files.
    for (const auto& [file, bytes] : compiled.files) Put(folder / "data/Data" / file, bytes);  // from an earlier launch
    Listen<&UpdateTest::OnWarning>("PopupWarningPanel_Open", this);
  }
  // These settings are static and would carry over into later tests.
  ~UpdateTest() override {
    pclose(server);
    ConfigDataConst::MobileUseCDNConfig = false;
    HttpManager::limitSeconds = 60;
  }
  void OnWarning(const MessageParams& parameters) {
    warnings.push_back(*parameters.GetData<std::shared_ptr<const PopupWarningInfo>>(0));
  }

  /// Puts the compiled tables on the server, under this revision.
  void Publish(int revision) {
    std::string list;
    for (const auto& [file, bytes] : compiled.files) {
      // The list of digests isn't a table; the game writes its own after downloading.
      if (file == tables::kDigestList) continue;
      Put(site / "Data" / std::to_string(revision) / file, bytes);
      // The first 32 characters of a file name are its digest, which leaves out the extension as
      // the manifest requires.
      list += (list.empty() ? "\"" : ",\"") + file.substr(0, 32) + "\":\"" + engine::Md5(bytes) + "\"";
    }
    PublishList("{\"Revision\":" + std::to_string(revision) + ",\"ConfigFileMD5Dic\":{" + list + "}}");
  }
  void PublishList(const std::string& json) { Put(site / "Data/filelist.dat", AESUtils::Encrypt(json)); }

  void Wait() override {
    // Only a new warning ends the wait, so that Retry doesn't stop at the dialog it has just
    // answered.
    const size_t known = warnings.size();
    Until([&] { return finished || !fatal.empty() || warnings.size() > known; });
  }
  void Until(const std::function<bool()>& holds) {
    // Each pass runs the queue that `http` was given, steps the game and leaves the server 1 ms.
    // After 30000 passes, at least 30 s, it gives up without an error, and the checks that follow
    // have to notice.
    for (int i = 0; i < 30000 && !holds(); ++i) {
      queue.Run();
      Frames(0.02f);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  void Retry() {
    warnings.back().CallBack();
    Wait();
  }

  const std::filesystem::path site = folder / "site";
  FILE* server;
  // Has to stay above `http`, which is built with it and must be destroyed before it.
  engine::MainQueue queue;
  engine::Http http{queue};
  std::vector<PopupWarningInfo> warnings;
  std::vector<float> progress;
};

TEST_F(UpdateTest, FetchesWhatChanged) {
  Publish(7);
  for (const char* table : {"ItemConfig", "ShareConfig", "SpinConfig", "StoreConfig"})
    std::filesystem::remove(folder / "data/Data" / tables::FileName(table));
  Fetch();
  ASSERT_TRUE(finished);
  // The zeros come from fetching the list and from starting the downloads. Four files then give
  // steps of a quarter, and the last 1 is set when all are done.
  EXPECT_THAT(progress, testing::ElementsAre(0, 0, 0.25f, 0.5f, 0.75f, 1, 1));
  EXPECT_EQ(ConfigUpdateManager::Instance().LatestConfigFileList()->Revision, 7);

  // One table changes; the list writes its digests in capitals.
  tables::Faults none;
  // Replaces the source of a single table, so only its digest differs from revision 7.
  const auto sources = [](const std::string& file) {
    return file == "SpinBetConfig.csv" ? std::optional<std::string>("ID,Bet\n1,2\n")
                                       : tables::FilesIn("content/tables")(file);
  };
  compiled = tables::CompileTables(sources, none);
  Publish(8);
  std::string list = AESUtils::Decrypt(*engine::ReadFile(site / "Data/filelist.dat"));
  // Finds each value by its colon and quote. 34 characters are these two and the 32 digits, so the
  // names, which must stay in lower case, aren't touched.
  for (size_t at = list.find(":\""); at != std::string::npos; at = list.find(":\"", at + 34))
    std::transform(list.begin() + static_cast<int>(at), list.begin() + static_cast<int>(at) + 34,
                   list.begin() + static_cast<int>(at), toupper);
  PublishList(list);
  progress.clear();
  finished = false;
  Fetch();
  ASSERT_TRUE(finished);
  // One file to fetch: its arrival already gives 1 - 0/1 = 1. More steps would mean that digests
  // in capitals weren't recognised as equal.
  EXPECT_THAT(progress, testing::ElementsAre(0, 0, 1, 1));
  EXPECT_EQ(SpinBetConfigModel::Instance().FirstConfig()->bet(), 2);
}

TEST_F(UpdateTest, RefusesAFileThatDoesntMatchItsDigest) {
  Publish(7);
  const std::filesystem::path local = folder / "data/Data" / tables::FileName("StoreConfig");
  // Differs from the published digest, so the table has to be downloaded.
  Put(local, "old");
  const std::filesystem::path file = site / "Data/7" / tables::FileName("StoreConfig");
  Put(file, "something else");
  Fetch();
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_EQ(warnings[0].Title, "ERROR");
  EXPECT_EQ(warnings[0].ComfirmButtonText, "RETRY");
  // The refused bytes must not replace the local file.
  EXPECT_EQ(engine::ReadFile(local), "old");

  Put(file, compiled.files.at(tables::FileName("StoreConfig")));
  Retry();
  EXPECT_TRUE(finished);
  EXPECT_EQ(warnings.size(), 1u);
}

TEST_F(UpdateTest, IgnoresResponsesToAnEarlierAttempt) {
  Publish(7);
  const auto served = [&](int revision, const char* table) {
    return (site / "Data" / std::to_string(revision) / tables::FileName(table)).string();
  };
  for (const char* table : {"ItemConfig", "SpinConfig", "StoreConfig"})
    std::filesystem::remove(folder / "data/Data" / tables::FileName(table));
  // Two of the three downloads fail, while the third gets no answer as long as its ".silent" file
  // exists.
  for (const char* table : {"ItemConfig", "SpinConfig"}) std::filesystem::remove(served(7, table));
  Put(served(7, "StoreConfig") + ".silent", "");
  Fetch();
  // When only the silent request is left, both errors have arrived, yet there must be just one
  // dialog.
  Until([&] { return http.Waiting() == 1; });
  ASSERT_EQ(warnings.size(), 1u);  // for both errors

  Publish(8);
  Put(served(8, "ItemConfig") + ".silent", "");
  // Retry() isn't used here: it would wait for an end that can't come while ItemConfig is held
  // back.
  warnings.back().CallBack();
  // Three files are fetched again. Above 0.5 means that two have arrived, 1 - 1/3 = 0.67, and that
  // only ItemConfig is open.
  Until([&] { return progress.back() > 0.5f; });
  // Releases the answer to the first attempt. If it were counted, the open count would drop to 0
  // and progress would reach 1 without ItemConfig.
  std::filesystem::remove(served(7, "StoreConfig") + ".silent");
  Until([&] { return http.Waiting() == 1; });
  EXPECT_LT(progress.back(), 1);
  std::filesystem::remove(served(8, "ItemConfig") + ".silent");
  Wait();
  EXPECT_TRUE(finished);
  EXPECT_EQ(warnings.size(), 1u);
}

TEST_F(UpdateTest, RefusesBadLists) {
  Publish(7);
  const std::string good = AESUtils::Decrypt(*engine::ReadFile(site / "Data/filelist.dat"));
  const auto with = [&](const std::string& name, const std::string& digest) {
    // Cuts off the two closing braces and adds one entry to a list that is otherwise valid, so
    // only that entry can be the cause of the refusal.
    return good.substr(0, good.size() - 2) + ",\"" + name + "\":" + digest + "}}";
  };
  const std::string name = engine::Md5("a");
  const std::string digest = "\"" + engine::Md5("") + "\"";
  // In order: lists without the needed structure, one without any tables, then bad names and bad
  // digests. The name with substr(3) is 32 characters long again, so it passes the length check
  // and is refused for its characters alone.
  const std::string lists[] = {"{}",
                               "null",
                               "[1]",
                               R"({"Revision":1,"ConfigFileMD5Dic":{}})",
                               with("../" + name, digest),
                               with("../" + name.substr(3), digest),
                               with("A" + name.substr(1), digest),
                               with(name, "\"short\""),
                               with(name, "5")};
  for (const std::string& list : lists) {
    SCOPED_TRACE(list);
    PublishList(list);
    // The first list starts the launch step, and each later one is fetched by answering the dialog
    // of the one before.
    warnings.empty() ? Fetch() : Retry();
    ASSERT_FALSE(finished);
    EXPECT_EQ(warnings.back().Content, "The list of game data is damaged.");
  }
  Put(site / "Data/filelist.dat", "not encrypted");
  Retry();
  // Each of the 9 lists gave one warning, and the unencrypted file gives the tenth.
  EXPECT_EQ(warnings.size(), std::size(lists) + 1);
}

TEST_F(UpdateTest, TimesOutOnASilentServer) {
  Publish(7);
  // Far below the time that Until allows, so the request's own limit ends the wait.
  HttpManager::limitSeconds = 1;
  Put(site / "Data/filelist.dat.silent", "");
  Fetch();
  ASSERT_EQ(warnings.size(), 1u);
  EXPECT_THAT(warnings[0].Content, HasSubstr("timed out"));
  std::filesystem::remove(site / "Data/filelist.dat.silent");
  HttpManager::limitSeconds = 60;
  Retry();
  EXPECT_TRUE(finished);
}

}  // namespace
}  // namespace framework
