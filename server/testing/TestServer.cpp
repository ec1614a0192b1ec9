/*
 * Runs a real server inside the test process, with a manual clock, a data folder of its own and a
 * small set of tables. The constructor prepares settings, hooks and clock and then calls Restart,
 * which hands them all to the server; a later Restart does the same on the same folder, so saved
 * data can be tested across it. The tables are written as protobuf text, which Put parses into
 * typed tables. Check codes go into a map under a lock instead of being sent, and tests fetch them
 * from there.
 */
#include "server/testing/TestServer.hpp"

#include <google/protobuf/text_format.h>
#include <unistd.h>

#include <atomic>

namespace server {

TestServer::TestServer() : tables(SmallTables()) {
  static std::atomic<int> count = 0;
  // The process ID separates test programs that run at the same time, the counter separates
  // servers within one program. Two servers must not share a folder, as the destructor deletes it.
  const std::string name = "tessavin-server-test-" + std::to_string(getpid()) + "-" + std::to_string(++count);
  settings.data = (std::filesystem::temp_directory_path() / name).string();
  // The system picks a free port, so parallel tests don't collide.
  settings.port = 0;
  settings.durable = false;
  // The clock stands still, so nobody's turn would come again.
  settings.maxRequestsPerPlayer = settings.maxRequestsPerAddress = 1'000'000;
  settings.startCash = 10000;  // enough for what the tests buy
  settings.startCoin = 50;
  settings.startSpin = 5;
  // Called by the server, possibly on another thread than the test's, hence the lock. A second
  // code for the same account replaces the first.
  hooks.sendCheckCode = [this](const std::string& account, const std::string& code) {
    const std::lock_guard lock(mutex_);
    checkCodes_[account] = code;
    return true;
  };
  // Set before the server starts, so that it doesn't see the real time first.
  clock.SetManual(kStart);
  Restart();
}

TestServer::~TestServer() {
  // The server goes first, because it works on the files in this folder until it is destroyed.
  server.reset();
  std::filesystem::remove_all(settings.data);
}

std::string TestServer::CheckCodeOf(const std::string& account) {
  const std::lock_guard lock(mutex_);
  // An account that was sent no code yields an empty string.
  return checkCodes_[account];
}

void TestServer::Restart() {
  // The old server must be gone before the new one opens the same data folder; assigning alone
  // would destroy it only after the new one had started.
  server.reset();
  std::string errorMessage;
  server = Server::Start(settings, tables, clock, hooks, errorMessage);
  if (!server) throw std::runtime_error(errorMessage);
}

// Parses the text into a list message and replaces the table of its row type. The row type follows
// from the list's elements, so a caller names only the list. Text that doesn't parse throws with
// the whole text as the message.
template <class List>
static void Put(tables::TableSet& set, const char* text) {
  List list;
  if (!google::protobuf::TextFormat::ParseFromString(text, &list)) throw std::logic_error(text);
  using Row = std::remove_cvref_t<decltype(list.list(0))>;
  set.Of<Row>() = tables::ConfigTable<Row>(std::move(*list.mutable_list()));
}

// The tables refer to each other by ID, so a changed row can affect several others: vehicle 1001,
// for example, has upgrades, custom parts and paintings of its own, and prices name rows of the
// item table. Tests rely on the exact numbers.
Server::Tables SmallTables() {
  auto set = std::make_shared<tables::TableSet>();
  Put<records::ItemConfigList>(*set, R"(
    List { ID: 101 ItemType: 101 } List { ID: 102 ItemType: 102 } List { ID: 103 ItemType: 103 }
    List { ID: 105 ItemType: 105 } List { ID: 108 ItemType: 108 }
    List { ID: 109 ItemType: 109 IsRewardAddToItemBag: true }
    List { ID: 201 ItemType: 1 } List { ID: 202 ItemType: 1 } List { ID: 666 ItemType: 666 })");
  // The box IDs are also item IDs above, so a box can be a reward itself: box 201 even lists
  // another 201 among its contents.
  Put<records::RandomBoxConfigList>(*set, R"(
    List { ID: 201 RewardDic { key: 101 value: 1000 } RewardDic { key: 109 value: 2 } RewardDic { key: 201 value: 1 }
           OffsetPercentDic { key: 101 value: 9 } }
    List { ID: 202 RewardDic { key: 103 value: 300 } })");
  Put<records::GradeConfigList>(*set, R"(
    List { ID: 1 } List { ID: 2 ExperienceGap: 100 RewardDic { key: 102 value: 5 } }
    List { ID: 3 ExperienceGap: 200 RewardDic { key: 102 value: 10 } })");

  // Vehicle 1004 asks for level 9 although the grades above end at 3, and its price is in item
  // 666.
  Put<records::VehicleConfigList>(*set, R"(
    List { ID: 1001 VehicleClass: 1 UnlockLevel: 1 ConsumeItemID: 101 ConsumeItemAmount: 4000 }
    List { ID: 1002 VehicleClass: 1 UnlockLevel: 1 ConsumeItemID: 101 ConsumeItemAmount: 3000 }
    List { ID: 1003 VehicleClass: 2 UnlockLevel: 3 ConsumeItemID: 102 ConsumeItemAmount: 500 }
    List { ID: 1004 VehicleClass: 3 UnlockLevel: 9 ConsumeItemID: 666 ConsumeItemAmount: 1 })");
  // Upgrade 2002 has two prices, 800 of item 101 or 2 of the ticket 108. Upgrade 2004 belongs to
  // another vehicle than the rest, which allows requests that pair the wrong two.
  Put<records::VehicleUpgradeConfigList>(*set, R"(
    List { ID: 2001 VehicleID: 1001 UpgradeType: 1 IsStock: true }
    List { ID: 2002 VehicleID: 1001 UpgradeType: 1 ConsumeItemID: 101 ConsumeItemCount: 800
           ConsumeTuningTicketID: 108 ConsumeTuningTicketCount: 2 }
    List { ID: 2003 VehicleID: 1001 UpgradeType: 4 ConsumeItemID: 101 ConsumeItemCount: 100 }
    List { ID: 2004 VehicleID: 1002 UpgradeType: 1 ConsumeItemID: 101 ConsumeItemCount: 1 })");
  Put<records::VehicleCustomConfigList>(*set, R"(
    List { ID: 3001 VehicleID: 1001 VehicleCustomType: 1 ConsumeItemID: 102 ConsumeItemAmount: 5 }
    List { ID: 3004 VehicleID: 1001 VehicleCustomType: 4 ConsumeItemID: 102 ConsumeItemAmount: 10 }
    List { ID: 3005 VehicleID: 1002 VehicleCustomType: 1 })");
  Put<records::PaintingConfigList>(*set, R"(
    List { ID: 4001 VehicleID: 1001 IsDefault: true }
    List { ID: 4002 VehicleID: 1001 ConsumeItemID: 102 ConsumeItemAmount: 20 } List { ID: 4003 VehicleID: 1002 })");

  Put<records::LevelMapConfigList>(*set, "List { ID: 1 MapDistancePerLap: 2000 }");
  Put<records::ChapterConfigList>(*set, "List { ID: 1 RewardDic { key: 105 value: 3 } } List { ID: 2 }");
  // WinARace relies on event 12 having no gold or silver reward. Event 13 names vehicle 1003, and
  // event 15 asks for class 3, which only vehicle 1004 has.
  Put<records::RaceEventConfigList>(*set, R"(
    List { ID: 11 RaceEventType: 1 RaceMode: 0 ChapterID: 1 LapCount: 2 AICount: 3 VehicleClass: 1 LevelMapID: 1
           UnlockStage: 1 GoldMedalTime: 60 SilverMedalTime: 70 BronzeMedalTime: 80
           GoldMedalRewardDic { key: 101 value: 500 } GoldMedalRewardDic { key: 103 value: 120 }
           SilverMedalRewardDic { key: 101 value: 300 } FallbackMedalRewardDic { key: 101 value: 50 } }
    List { ID: 12 RaceEventType: 1 RaceMode: 1 ChapterID: 1 LapCount: 1 AICount: 3 LevelMapID: 1 UnlockStage: 1
           BronzeMedalRewardDic { key: 101 value: 100 } FallbackMedalRewardDic { key: 101 value: 10 } }
    List { ID: 13 RaceEventType: 2 RaceMode: 2 ChapterID: 1 LapCount: 1 LevelMapID: 1 UnlockStage: 1
           SpecificVehicleID: 1003 GoldMedalSpeed: 150 SilverMedalSpeed: 130 BronzeMedalSpeed: 110 }
    List { ID: 14 RaceEventType: 1 RaceMode: 4 ChapterID: 2 LapCount: 1 LevelMapID: 1 UnlockStage: 2 VehicleClass: 2
           GoldMedalSpeed: 250 SilverMedalSpeed: 200 BronzeMedalSpeed: 150 }
    List { ID: 15 RaceEventType: 1 ChapterID: 2 LapCount: 1 LevelMapID: 1 UnlockStage: 1 VehicleClass: 3 })");

  // IDs and module types part ways from row 5 on, where ID 5 has type 6, so confusing the two
  // shows up. Types 5 and 7 to 10 have no row.
  Put<records::ConsumeModuleConfigList>(*set, R"(
    List { ID: 1 ConsumeModuleType: 1 MaxAdCountPerDay: 5 } List { ID: 2 ConsumeModuleType: 2 MaxAdCountPerDay: 2 }
    List { ID: 3 ConsumeModuleType: 3 MaxAdCountPerDay: 1 } List { ID: 4 ConsumeModuleType: 4 MaxAdCountPerDay: 9 }
    List { ID: 5 ConsumeModuleType: 6 MaxAdCountPerDay: 9 } List { ID: 6 ConsumeModuleType: 11 MaxAdCountPerDay: 9 })");
  // Rows 3 and 5 sell the boxes 201 and 202, and row 4 takes item 109 as payment. Only row 1 sets
  // a daily limit.
  Put<records::StoreConfigList>(*set, R"(
    List { ID: 1 ConsumeItemID: 101 ConsumeItemCount: 100 MaxConsumePerDay: 2 RewardDic { key: 105 value: 4 } }
    List { ID: 2 ConsumeItemID: 666 ConsumeItemCount: 1 RewardDic { key: 102 value: 3 } }
    List { ID: 3 ConsumeItemID: 101 ConsumeItemCount: 1000 RewardDic { key: 201 value: 1 } }
    List { ID: 4 ConsumeItemID: 109 ConsumeItemCount: 1 RewardDic { key: 101 value: 7 } }
    List { ID: 5 ConsumeItemID: 101 ConsumeItemCount: 1 RewardDic { key: 202 value: 1 } })");
  Put<records::OutOfPropertyConfigList>(*set, R"(
    List { ID: 1 ConsumeItemID: 102 ConsumeItemCount: 10 RewardDic { key: 101 value: 2000 } })");
  Put<records::LoginGiftConfigList>(*set, R"(
    List { ID: 1 ConsumeItemID: 101 ConsumeItemCount: 0 MaxConsumePerDay: 1 RewardDic { key: 105 value: 1 } })");
  // The window of group 8 ends at the very second at which that of group 7 begins, so the clock
  // decides which group a test meets.
  Put<records::AdsMissionConfigList>(*set, R"(
    List { ID: 1 GroupID: 7 StartTime: "2026-01-01 00:00:00" EndTime: "2027-01-01 00:00:00" ConsumeItemID: 666
           ConsumeItemCount: 2 RewardDic { key: 102 value: 1 } }
    List { ID: 2 GroupID: 7 StartTime: "2026-01-01 00:00:00" EndTime: "2027-01-01 00:00:00" ConsumeItemID: 666
           ConsumeItemCount: 3 RewardDic { key: 102 value: 2 } }
    List { ID: 3 GroupID: 8 StartTime: "2025-01-01 00:00:00" EndTime: "2026-01-01 00:00:00" ConsumeItemID: 666 })");

  Put<records::SpinConfigList>(*set, R"(
    List { ID: 1 Group: 1 RateCount: 3 RewardDic { key: 101 value: 10 } }
    List { ID: 2 Group: 1 RewardDic { key: 101 value: 10 } }
    List { ID: 3 Group: 2 RateCount: 9 RewardDic { key: 102 value: 1 } })");
  Put<records::SpinBetConfigList>(*set, "List { ID: 1 Bet: 1 } List { ID: 2 Bet: 5 } List { ID: 3 Bet: 50 }");
  Put<records::CheckInCommonConfigList>(*set, R"(
    List { ID: 1 Key: "MaxContinuousCheckInDays" Value: "3" } List { ID: 2 Key: "MaxTotalCheckInDays" Value: "4" })");
  // The rows of type 1 in group 1 cover days 1 to 3, matching the MaxContinuousCheckInDays above;
  // change them together.
  Put<records::CheckInConfigList>(*set, R"(
    List { ID: 1 GroupID: 1 CheckInType: 1 Days: 1 RewardDic { key: 101 value: 1 } }
    List { ID: 2 GroupID: 1 CheckInType: 1 Days: 2 RewardDic { key: 101 value: 2 } }
    List { ID: 3 GroupID: 1 CheckInType: 1 Days: 3 RewardDic { key: 101 value: 3 } }
    List { ID: 4 GroupID: 5 CheckInType: 1 Days: 1 RewardDic { key: 101 value: 10 } }
    List { ID: 5 GroupID: 1 CheckInType: 2 Days: 2 RewardDic { key: 102 value: 1 } }
    List { ID: 6 GroupID: 2 CheckInType: 2 Days: 1 RewardDic { key: 102 value: 100 } })");
  // Row 2 isn't marked active. The rewards differ so that a sum tells which rows were paid: 11 +
  // 12 = 23 without row 2, 122 with it.
  Put<records::AchievementConfigList>(*set, R"(
    List { ID: 1 AchievementType: 4 IsActive: true AchievementPoint: 1 RewardInfo { key: 101 value: 11 } }
    List { ID: 2 AchievementType: 4 AchievementPoint: 2 RewardInfo { key: 101 value: 99 } }
    List { ID: 3 AchievementType: 4 IsActive: true AchievementPoint: 3 RewardInfo { key: 101 value: 12 } })");
  Put<records::ShareConfigList>(*set, R"(
    List { ID: 1 RewardMaxCountPerDay: 1 RewardDic { key: 102 value: 1 } } List { ID: 2 })");
  // Three cases: a notice open all year with a reward, one that ends after a day, and one without
  // a start time that lists user 99.
  Put<records::NoticeConfigList>(*set, R"(
    List { ID: 1 IsActive: true StartTime: "2026-01-01 00:00:00" EndTime: "2027-01-01 00:00:00"
           RewardDic { key: 102 value: 8 } }
    List { ID: 2 IsActive: true StartTime: "2026-01-01 00:00:00" EndTime: "2026-01-02 00:00:00" }
    List { ID: 3 IsActive: true EndTime: "2027-01-01 00:00:00" AvailableUserIDList: 99 })");
  return set;
}

}  // namespace server
