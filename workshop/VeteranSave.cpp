/*
 * Builds a ready-made saved game by combining a real guest login, a simulated career and a few
 * social records. The login runs first, so the guest's account exists before a server object is
 * opened on the same data folder. A simulated player then races in memory, and its progress is
 * copied into the guest's record. Mail goes into that record directly, while friend requests pass
 * through the server's own command handler. A step that reports failure ends in a
 * std::runtime_error, which can leave the folder partly filled.
 */
#include "workshop/VeteranSave.hpp"

#include "app/Program.hpp"
#include "balance/SimulatedPlayer.hpp"
#include "records/OrderedMap.hpp"
#include "server/Commands.hpp"
#include "server/Players.hpp"
#include "tables/Files.hpp"

namespace workshop {
namespace {

constexpr int64_t kGuest = 1;  // the first user ID of every server
constexpr int64_t kCash = 3'000'000;
constexpr int64_t kCoins = 20'000;
constexpr int64_t kSpins = 10;

// Runs the game headless with a scripted login. The script's own failure text goes to the log,
// because the exception carries only a fixed message.
void LogInAsNewGuest(const std::filesystem::path& data) {
  const auto logIn = [](engine::Host& host) {
    const std::string failure = host.RunSteps("include gameplay/testing/EnterAsGuest.steps");
    if (!failure.empty()) engine::LogError(failure);
    return failure.empty() ? 0 : 1;
  };
  const app::ProgramOptions options = app::ReadOptions({"--headless", "--size", "320x180", "--data", data});
  if (app::RunGame(options, logIn) != 0) throw std::runtime_error("the guest can't log in");
}

// Four sections are replaced whole, but in the basic data only five fields are set, so whatever
// else the login stored there stays. Experience comes from the simulation; the balances are fixed,
// whatever the races earned.
void CopyCareer(const records::PlayerData& from, records::PlayerData& to) {
  *to.mutable_playervehicledata() = from.playervehicledata();
  *to.mutable_itembagdata() = from.itembagdata();
  *to.mutable_raceeventdata() = from.raceeventdata();
  *to.mutable_achievementdata() = from.achievementdata();
  records::BasicData& balances = *to.mutable_basicdata();
  balances.set_experience(from.basicdata().experience());
  balances.set_cash(kCash);
  balances.set_coin(kCoins);
  balances.set_spin(kSpins);
  balances.set_superspin(kSpins);
}

// Expects a mailbox without mail: the total is overwritten with 1, not incremented, and the map
// key, mail ID and total must agree.
void AddMail(records::MailData& mailbox) {
  constexpr uint64_t kMailID = 1;
  mailbox.set_totalmailreceived(kMailID);
  records::MailInfo& mail = *records::EntryOf(*mailbox.mutable_mailmap()->mutable_infomap(), kMailID).mutable_value();
  mail.set_mailid(kMailID);
  mail.set_title("Welcome back");
  records::ItemInfo& gift = *mail.add_rewardlist();
  gift.set_itemid(records::Cash);
  gift.set_amount(1000);
}

// The account comes first, because the player record is built from the ID it returns.
int64_t AddPlayer(server::Game& game, const std::string& name) {
  const int64_t user = game.store.AddAccount({.name = name, .kind = records::Account, .password = ""}, game.Now());
  game.store.PutPlayer(user, server::NewPlayer(game, user, name).SerializeAsString());
  return user;
}

void SendFriendRequest(server::Game& game, int64_t from, int64_t to, records::FriendRequestType type) {
  protocol::FriendRequest_Client2Server request;
  request.mutable_requestinfo()->set_touserid(to);
  request.mutable_requestinfo()->set_requesttype(type);
  request.mutable_requestinfo()->set_isagree(true);
  protocol::FriendRequest_Server2Client response;
  server::CommandContext context(game, from);
  const server::Outcome outcome = server::FriendRequest(context, request, response);
  if (outcome.Failed()) throw std::runtime_error(outcome.text);
  // Reached only when the handler succeeded, so a refused request saves nothing here.
  context.Save();
}

}  // namespace

void WriteVeteranSave(const std::filesystem::path& data, int races, uint32_t seed) {
  LogInAsNewGuest(data);

  std::string error;
  std::optional<tables::TableSet> loaded =
      tables::LoadTables(tables::FilesIn(engine::PackagedFolder() / "Data"), error);
  if (!loaded) throw std::runtime_error(error);
  const auto tables = std::make_shared<const tables::TableSet>(std::move(*loaded));
  balance::SimulatedPlayer veteran(tables, {.seed = seed});
  veteran.Play(races);

  server::Settings settings;
  settings.data = data / "server";
  const engine::Clock clock;
  server::Game game(settings, tables, clock, server::Hooks());
  server::CommandContext context(game, kGuest);
  CopyCareer(veteran.Record(), context.Player());
  AddMail(*context.Player().mutable_maildata());
  // Saved before the friend requests, since the guest's confirmation opens a context of its own
  // for the same user.
  context.Save();

  const int64_t teammate = AddPlayer(game, "Teammate");
  SendFriendRequest(game, teammate, kGuest, records::AddRequest);
  // Answers the request just sent, so the order matters. The stranger's request below gets no
  // answer and stays pending.
  SendFriendRequest(game, kGuest, teammate, records::ConfirmAddRequest);
  SendFriendRequest(game, AddPlayer(game, "Stranger"), kGuest, records::AddRequest);
}

}  // namespace workshop
