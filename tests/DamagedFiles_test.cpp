// Whatever happens to the data folder, the game recovers or says why it can't, and the saved game survives.
#include <linux/capability.h>
#include <sys/resource.h>
#include <sys/syscall.h>

#include <csignal>

#include "engine/core/Random.hpp"
#include "engine/host/UiQuery.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "tests/GameRun.hpp"

namespace {

namespace fs = std::filesystem;

/// While it lives, file permissions also hold for root: in this thread, and in those that it starts.
class EnforcedPermissions {
 public:
  EnforcedPermissions() {
    syscall(SYS_capget, &header_, original_.data());
    auto reduced = original_;
    reduced[0].effective &= ~(1u << CAP_DAC_OVERRIDE);
    syscall(SYS_capset, &header_, reduced.data());
  }
  ~EnforcedPermissions() { syscall(SYS_capset, &header_, original_.data()); }

 private:
  __user_cap_header_struct header_{_LINUX_CAPABILITY_VERSION_3, 0};
  std::array<__user_cap_data_struct, 2> original_{};
};

/// While it lives, every write to a file fails.
class FullDisk {
 public:
  FullDisk() {
    getrlimit(RLIMIT_FSIZE, &original_);
    const rlimit none{0, original_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &original_);
    std::signal(SIGXFSZ, handler_);
  }

 private:
  rlimit original_{};
  sighandler_t handler_ = std::signal(SIGXFSZ, SIG_IGN);
};

void FillWithRubbish(const fs::path& file) {
  engine::Random random(1);
  std::string bytes(fs::file_size(file), '\0');
  for (char& byte : bytes) byte = static_cast<char>(random.Next());
  engine::WriteFile(file, bytes);
}

class DamagedFiles : public tests::GameRun {
 protected:
  static constexpr int64_t kSavedCash = 777'777;
  static inline const std::string kSavedGame = "the saved game";
  static inline const std::string kNewGame = "a new game";

  void SetUp() override {
    options.data = folder / "data";
    ASSERT_EQ(Launch(), kNewGame);
    ASSERT_TRUE(Play("console set 1 Cash " + std::to_string(kSavedCash)));
    Quit();
    fs::copy(options.data, folder / "intact", fs::copy_options::recursive);
  }

  /// Goes through the first screens as a guest. Returns which game it entered, or the text of the error on the screen.
  std::string Launch() {
    constexpr int kMaxRounds = 60;
    std::string unused;
    for (int round = 0; round < kMaxRounds; ++round) {
      EXPECT_TRUE(Play("wait 0.5"));
      const engine::World& world = host->GetWorld();
      if (engine::UiQuery::Find(world, "MainMenuPanel", unused))
        return gameplay::CurrentPlayer().basicdata().cash() == kSavedCash ? kSavedGame : kNewGame;
      const auto warning = engine::UiQuery::TextOf(world, "PopupWarningPanel/Content_Text", unused);
      if (warning && warning->find("can't") != std::string::npos) return *warning;
      for (const std::string button : {"Comfirm_Button", "Agree_Button", "GuestLogin_Button"}) {
        if (!engine::UiQuery::ReachableCentre(world, button, unused)) continue;
        EXPECT_TRUE(Play("try press " + button));
        break;
      }
    }
    return "neither a game nor a message";
  }
  void Quit() {
    game.reset();
    host.reset();
  }
  std::string LaunchAndQuit() {
    const EnforcedPermissions permissions;
    const std::string outcome = Launch();
    Quit();
    return outcome;
  }
  void Restore(const fs::path& name) {
    fs::remove_all(options.data / name);
    fs::copy(folder / "intact" / name, options.data / name, fs::copy_options::recursive);
  }

  /// Calls `check` after each kind of damage to an otherwise intact folder.
  void ForEachDamage(const fs::path& name, const std::function<void(const std::string& damage)>& check) {
    const fs::path file = options.data / name;
    const std::pair<std::string, std::function<void()>> damages[] = {
        {"missing", [&] { fs::remove(file); }},
        {"emptied", [&] { fs::resize_file(file, 0); }},
        {"cut short", [&] { fs::resize_file(file, fs::file_size(file) / 2); }},
        {"rubbish", [&] { FillWithRubbish(file); }},
        {"read-only", [&] { fs::permissions(file, fs::perms::owner_read); }}};
    for (const auto& [damage, apply] : damages) {
      SCOPED_TRACE(name.string() + ", " + damage);
      Restore("");
      apply();
      check(damage);
    }
  }
};

class DamagedSmallFile : public DamagedFiles, public testing::WithParamInterface<const char*> {};

TEST_P(DamagedSmallFile, StillLeadsToTheSavedGame) {
  ForEachDamage(GetParam(), [this](const std::string&) { EXPECT_EQ(LaunchAndQuit(), kSavedGame); });
}
INSTANTIATE_TEST_SUITE_P(, DamagedSmallFile, testing::Values("client_id", "key", "values"));

TEST_F(DamagedFiles, ADamagedDatabaseIsReportedAndLeftAsItIs) {
  const fs::path name = "server/players.sqlite";
  ForEachDamage(name, [&](const std::string& damage) {
    if (damage == "missing" || damage == "emptied") return;
    const std::optional<std::string> before = engine::ReadFile(options.data / name);
    EXPECT_THAT(LaunchAndQuit(), testing::StartsWith("Your saved game can't be opened"));
    EXPECT_TRUE(engine::ReadFile(options.data / name) == before);
  });
}

TEST_F(DamagedFiles, ALostDatabaseIsReportedAndTheRestIsKept) {
  const fs::path name = "server/players.sqlite";
  const fs::path log = "server/players.sqlite-wal";
  for (const bool isEmptied : {false, true}) {
    SCOPED_TRACE(isEmptied ? "emptied" : "missing");
    Restore("");
    fs::remove(options.data / name);
    if (isEmptied) engine::WriteFile(options.data / name, "");
    engine::WriteFile(options.data / log, "the last minutes");
    EXPECT_TRUE(Play("text equals PopupWarningPanel/Title_Text Saved Game Missing"));
    EXPECT_EQ(LaunchAndQuit(), kNewGame);
    const fs::path aside = options.data / "lost-1";
    EXPECT_EQ(engine::ReadFile(aside / log), "the last minutes");

    // With a copy of the database, the old game goes on: in its place, and beside what was kept.
    for (const fs::path& data : {options.data, aside}) {
      fs::copy_file(folder / "intact" / name, data / name, fs::copy_options::overwrite_existing);
      const fs::path before = std::exchange(options.data, data);
      EXPECT_EQ(LaunchAndQuit(), kSavedGame) << data;
      options.data = before;
    }
  }
}

TEST_F(DamagedFiles, RubbishInTheWriteAheadLogIsIgnored) {
  engine::WriteFile(options.data / "server/players.sqlite-wal", std::string(20'000, 'x'));
  EXPECT_EQ(LaunchAndQuit(), kSavedGame);
}

TEST_F(DamagedFiles, AFullDiskIsReportedAndLosesNothing) {
  std::string outcome;
  {
    const FullDisk full;
    EXPECT_TRUE(Play("skip days 1"));  // a login in the same second as the last one would write nothing
    outcome = LaunchAndQuit();
  }
  EXPECT_THAT(outcome, testing::HasSubstr("disk may be full"));
  EXPECT_EQ(LaunchAndQuit(), kSavedGame);
}

}  // namespace
