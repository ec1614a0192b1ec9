/*
 * Tests the way from CSV to bytes and back from bytes to tables. The first tests compile the
 * shipped tables with at most one CSV file replaced and look at the faults or the output. The
 * Loading tests start from correctly compiled files, damage or replace some of the bytes, and see
 * what LoadTables makes of them.
 */
#include "tables/CompileTables.hpp"

#include <gmock/gmock.h>

#include "engine/crypto/Crypto.hpp"

namespace tables {
namespace {

using records::VehicleConfig;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

/// The shipped tables, optionally with one file replaced.
FileReader GameTables(const std::string& table = "", std::optional<std::string> text = {}) {
  // Captures by value, so the reader outlives the arguments. With the default name, ".csv" matches
  // no table and every file comes from disk. A table name without a text makes that file count as
  // missing.
  return [=](const std::string& file) { return file == table + ".csv" ? text : FilesIn("content/tables")(file); };
}

TEST(CompileTables, GameHasNoFaults) {
  Faults faults;
  const CompiledTables compiled = CompileTables(GameTables(), faults);
  EXPECT_THAT(faults.lines, ElementsAre());
  // One of these files is the list of digests, the others are one per table.
  EXPECT_EQ(compiled.files.size(), 30u);
  // The name is the digest of "AppCommonConfig".
  EXPECT_EQ(compiled.files.count("f6d84ff180b5c0aee1c2f874b92f02c5.bytes"), 1u);
}

TEST(CompileTables, ReadsEveryKindOfCell) {
  Faults faults;
  const std::string items =
      "\xEF\xBB\xBFID,ItemName,ItemType,IsRewardAddToItemBag,Rate,,\r\n"
      "7,\"a \"\"b\"\", c\",RandomBox,TRUE,-3,,\r\n"
      ",,,,,,\r\n"
      "8,,109,,,,\r\n";
  // The faults aren't examined, because two items can't satisfy the tables that refer to others.
  // The bytes are stored before CheckTables runs, so they can be read regardless.
  const CompiledTables compiled = CompileTables(GameTables("ItemConfig", items), faults);
  records::ItemConfigList list;
  ASSERT_TRUE(list.ParseFromString(compiled.files.at(FileName("ItemConfig"))));
  // The line of bare commas must not become a row.
  ASSERT_EQ(list.list_size(), 2);
  EXPECT_EQ(list.list(0).itemname(), "a \"b\", c");
  EXPECT_EQ(list.list(0).itemtype(), 1);
  EXPECT_TRUE(list.list(0).isrewardaddtoitembag());
  EXPECT_EQ(list.list(0).rate(), -3);
  EXPECT_EQ(list.list(1).itemtype(), 109);
  EXPECT_TRUE(list.list(1).has_rate());  // zeros are written
}

TEST(CompileTables, KeepsTheOrderOfRewards) {
  Faults faults;
  const auto compiled = CompileTables(GameTables("SpinConfig", "ID,RewardDic\n1,105:1 101:20 102:3\n"), faults);
  std::vector<int> items;
  for (const auto& entry : compiled.tables.Of<records::SpinConfig>().FirstConfig()->rewarddic())
    items.push_back(entry.key());
  // The keys are out of numeric order on purpose: a sorted map would give 101, 102, 105.
  EXPECT_THAT(items, ElementsAre(105, 101, 102));
}

TEST(CompileTables, ReportsParseErrors) {
  const struct {
    std::optional<std::string> text;
    std::string fault;
  } cases[] = {
      {std::nullopt, "VehicleConfig: the file VehicleConfig.csv is missing"},
      {"ID,Colour\n1,red\n", "VehicleConfig: there is no column 'Colour'"},
      {"ID,CarName,CarName\n1,a,b\n", "VehicleConfig: two columns 'CarName'"},
      {"ID,CarName\n1,\"a\n", "VehicleConfig: a quote isn't closed on its line: 1,\"a"},
      {"ID,CarName\n1,a,b\n", "VehicleConfig: more cells than columns in: 1,a,b"},
      {"ID,CarName,UnlockLevel\n1,Fin", "VehicleConfig: fewer cells than columns in: 1,Fin"},
      {"ID,CarName\n1,M\xFCller\n", "VehicleConfig: the file isn't saved as UTF-8"},
      {"ID,UnlockLevel\n3,high\n", "VehicleConfig, row 3, column UnlockLevel: 'high' should be a whole number"},
      {"ID,CameraHeight\n3,1;5\n", "VehicleConfig, row 3, column CameraHeight: '1;5' should be a number like 1.5"},
      {"ID,ConsumeItemAmount\n3,1e6\n",
       "VehicleConfig, row 3, column ConsumeItemAmount: '1e6' should be a whole number"},
      {"ID,VehicleClass\n3,Lorry\n",
       "VehicleConfig, row 3, column VehicleClass: 'Lorry' should be a name from the column's enumeration"},
      {"ID\n3\n3\n", "VehicleConfig, row 3, column ID: duplicates an earlier row"},
      {"ID\n", "VehicleConfig: needs at least one row"},
  };
  for (const auto& [text, fault] : cases) {
    Faults faults;
    CompileTables(GameTables("VehicleConfig", text), faults);
    // Exactly one fault is expected. Parse faults end the compilation before CheckTables, which
    // would otherwise complain about the remains. The last two cases do parse, so there the check
    // itself must stop early: a row with just an ID also lacks its CarName, yet only the duplicate
    // may be reported.
    EXPECT_THAT(faults.lines, ElementsAre(fault));
  }
}

class Loading : public testing::Test {
 protected:
  std::string FaultOf() {
    std::string fault;
    const auto read = [&](const std::string& file) {
      const auto found = files.find(file);
      return found == files.end() ? std::nullopt : std::optional(found->second);
    };
    loaded = LoadTables(read, fault);
    // LoadTables must return tables exactly when it leaves the fault empty.
    EXPECT_EQ(loaded.has_value(), fault.empty());
    return fault;
  }
  /// Replaces a file and updates its checksum.
  void Replace(const std::string& file, const std::string& bytes) {
    std::string& list = files[std::string(kDigestList)];
    // In the digest list, 32 hex digits and two more characters come before each file name, so the
    // digest starts 34 characters ahead of it. The file must already be listed.
    list.replace(list.find(file) - 34, 32, engine::Md5(bytes));
    files[file] = bytes;
  }

  Faults faults;
  // Members are initialised in the order of declaration, so faults has to stay above this line,
  // which passes it to CompileTables.
  std::map<std::string, std::string> files = CompileTables(GameTables(), faults).files;
  std::string cars = FileName("VehicleConfig");
  std::optional<TableSet> loaded;
};

TEST_F(Loading, LoadsCompiledTables) {
  EXPECT_EQ(FaultOf(), "");
}

// Zero bytes are a valid protobuf message without fields. Loading accepts the table, although
// compiling one without rows is a fault.
TEST_F(Loading, TreatsAnEmptyFileAsAnEmptyTable) {
  Replace(cars, "");
  ASSERT_EQ(FaultOf(), "");
  EXPECT_EQ(loaded->Of<VehicleConfig>().Count(), 0);
}

TEST_F(Loading, AcceptsFilesOfAnotherVersion) {
  // One row: ID 7, a NoticeType of 99, two user IDs in the packed form, a field 40, and nothing else.
  Replace(FileName("NoticeConfig"), "\x0a\x0b\x08\x07\x10\x63\x5a\x02\x03\x05\xc0\x02\x01");
  ASSERT_EQ(FaultOf(), "");
  const records::NoticeConfig& row = *loaded->Of<records::NoticeConfig>().GetConfigByID(7);
  EXPECT_EQ(row.noticetype(), 99);
  EXPECT_THAT(row.availableuseridlist(), ElementsAre(3, 5));
  EXPECT_EQ(row.title(), "");
}

TEST_F(Loading, RejectsCorruptFiles) {
  // Truncated between two rows, the file still parses.
  records::VehicleConfigList list;
  ASSERT_TRUE(list.ParseFromString(files[cars]));
  list.mutable_list()->RemoveLast();
  // The digest list is left as it was, so only the checksum can reveal the lost row.
  files[cars] = list.SerializeAsString();
  EXPECT_THAT(FaultOf(), HasSubstr("VehicleConfig is damaged"));
  Replace(cars, files[cars].substr(0, 9));  // the checksum matches, but the file doesn't parse
  EXPECT_THAT(FaultOf(), HasSubstr("VehicleConfig is damaged"));
  files.erase(cars);
  EXPECT_THAT(FaultOf(), HasSubstr("VehicleConfig is missing"));
  // The car file is still gone as well, but the missing list is what must be reported.
  files.erase(std::string(kDigestList));
  EXPECT_THAT(FaultOf(), HasSubstr("list of tables is missing"));
}

}  // namespace
}  // namespace tables
