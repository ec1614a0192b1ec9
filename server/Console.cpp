/*
 * Runs text commands against the live game: maintenance, table reloads, mails and balances.
 * RunConsoleCommand splits a line into words, passes them to a helper and returns the text to
 * print; bad input and exceptions come back as text too. Changes to players go through a
 * CommandContext, so they are saved and pushed like those of client commands. Mails to all players
 * are sent in batches by a coroutine. The maintenance plan lives in two fields of Game, which
 * PlanMaintenance sets and AnnounceMaintenance turns into notices.
 */
#include "server/Console.hpp"

#include <iomanip>
#include <sstream>

#include "engine/core/Text.hpp"
#include "engine/core/Value.hpp"
#include "engine/storage/Files.hpp"
#include "server/Accounts.hpp"
#include "server/Economy.hpp"
#include "server/Players.hpp"
#include "server/TextUtils.hpp"
#include "tables/Files.hpp"

namespace server {
namespace {

constexpr const char* kHelp =
    "maintenance N        kicks all players in N minutes and rejects logins from then on\n"
    "maintenance over     accepts logins again\n"
    "reload               reloads the tables\n"
    "mail FILE            checks a mail and counts the players; FILE is YAML with title, content and rewards ({101: "
    "500}); quotes keep the spaces in its name\n"
    "mail FILE all        sends it to every player\n"
    "mail FILE 7          sends it to user 7 only\n"
    "get 7 Cash           prints a balance of user 7\n"
    "set 7 Cash 500       sets it\n"
    "players              prints the number of players in the game\n"
    "stop                 shuts the server down";
// Almost seven days.
constexpr int kMaxMaintenanceDelayMinutes = 10'000;
constexpr int kMailBatchSize = 50;              // about a millisecond of work
constexpr size_t kMailEntryOverheadBytes = 20;  // the map key and field tags

/// The ID of an existing account, given as text.
std::optional<int64_t> FindPlayer(Game& game, const std::string& id) {
  // Text that isn't a number and an ID without an account give the same result, so callers have
  // one case to report.
  const std::optional<int64_t> user = engine::ParseNumber<int64_t>(id);
  return user && game.store.FindAccount(*user) ? user : std::nullopt;
}

std::string PlanMaintenance(Game& game, const std::string& when) {
  if (when == "over") {
    // `announcedMaintenance` keeps its value on purpose. AnnounceMaintenance sends something only
    // while that time lies ahead, so clearing it here would leave the countdown running on the
    // clients.
    game.maintenanceStart = 0;
    for (const auto& [user, session] : game.activeSessions) AnnounceMaintenance(game, *session);
    return "logins are accepted";
  }
  const std::optional<int> minutes = engine::ParseNumber(when, 0, kMaxMaintenanceDelayMinutes);
  if (!minutes) return "maintenance needs a number of minutes";
  // 5 minutes give 300 seconds. 0 minutes give one second instead of none, because
  // AnnounceMaintenance is silent about a start that isn't in the future.
  game.maintenanceStart = game.Now() + std::max(1, *minutes * 60);
  game.announcedMaintenance = game.maintenanceStart;
  for (const auto& [user, session] : game.activeSessions) AnnounceMaintenance(game, *session);
  return "notified " + std::to_string(game.activeSessions.size()) + " players";
}

std::string ReloadTables(Game& game) {
  std::string error;
  // Loads the complete set before anything is replaced, so an error leaves the game with its old
  // tables.
  std::optional<tables::TableSet> tables = tables::LoadTables(tables::FilesIn(game.settings.tables), error);
  if (!tables) return error + "; keeping the old tables";
  // Replaces the pointer and not the set behind it. A CommandContext holds a pointer of its own,
  // so a command in progress keeps the set it began with, which is freed after its last user.
  game.tables = std::make_shared<const tables::TableSet>(std::move(*tables));
  for (const auto& [user, session] : game.activeSessions)
    session->Send(protocol::EServerConfigChanged_Server2Client, protocol::ServerConfigChanged_Server2Client());
  return "tables reloaded";
}

/// The YAML file given to the mail command.
struct MailFile {
  FIELDS(MailFile)
  FIELD(std::string, title);
  FIELD(std::string, content);
  // Stays a parsed YAML value, so that ReadMail can report a bad entry with its line.
  FIELD(engine::Value, rewards);  // item ID: amount
};

// Returns a mail even if something is wrong with the file. The caller may use it only if the
// report is OK.
records::MailInfo ReadMail(const std::string& file, const tables::TableSet& tables, engine::Report& report) {
  records::MailInfo mail;
  const std::optional<std::string> text = engine::ReadFile(file);
  report.file = file;
  // Must be the first entry. An unreadable file is treated as empty text and so lacks a title as
  // well, but SendMails shows only the first line of the report.
  if (!text) report.lines.push_back("can't read " + file);
  MailFile mailFile;
  engine::Loader loader{report};
  engine::FieldsOf<MailFile>().Read(&mailFile, engine::ParseYaml(text.value_or(""), report), loader);
  // A title of nothing but spaces and line breaks counts as missing.
  if (mailFile.title.find_first_not_of(" \n") == mailFile.title.npos)
    report.Add(0, "a mail needs a title, in a line like 'title: Thank you'");
  mail.set_title(SanitizeText(mailFile.title, kMaxMailTitleBytes));
  mail.set_content(SanitizeText(mailFile.content, kMaxMailTextBytes, true));
  // Any difference rejects the mail, so that no player gets a title or content other than the
  // file's.
  if (mail.title() != mailFile.title || mail.content() != mailFile.content)
    report.lines.push_back("title or content is too long: " + std::to_string(kMaxMailTitleBytes) + " and " +
                           std::to_string(kMaxMailTextBytes) + " bytes fit");
  // Text in place of items, as in "rewards: 500", would give the loop below nothing to do, and the
  // mail would go out without rewards.
  if (!mailFile.rewards.text.empty())
    report.Add(mailFile.rewards.line, "rewards are items with their amounts, like {101: 500}");
  for (const engine::Value& reward : mailFile.rewards.items) {
    // The lower bound of 1 rejects 0 and negative numbers, here and for the amount.
    const std::optional<int> item = engine::ParseNumber<int>(reward.key, 1);
    const std::optional<int64_t> amount = engine::ParseNumber<int64_t>(reward.text, 1);
    if (!item || !amount) {
      report.Add(reward.line, "a reward is an item's ID and an amount");
      continue;
    }
    // The line is still added to the mail, but the entry in the report keeps the mail from being
    // sent.
    if (!IsGrantable(tables, *item)) report.Add(reward.line, "there is no item " + reward.key + " to give");
    records::ItemInfo& line = *mail.add_rewardlist();
    line.set_itemid(*item);
    line.set_amount(*amount);
    line.set_getreason(records::EMail);
  }
  return mail;
}

/// Evicts the oldest mails that are read and have no unclaimed reward. Returns false if that doesn't free enough space.
bool MakeRoomFor(CommandContext& context, const records::MailInfo& mail) {
  auto& mails = *context.Player().mutable_maildata()->mutable_mailmap()->mutable_infomap();
  auto& claimed = *context.Stored().mutable_claimedmails();
  // A mail may go if it is no longer new and either has no rewards or has its ID among the claimed
  // ones.
  const auto isDisposable = [&](const auto& entry) {
    return entry.value().state() != records::New &&
           (entry.value().rewardlist().empty() ||
            std::find(claimed.begin(), claimed.end(), entry.key()) != claimed.end());
  };
  // Counts the new mail as if it were stored already. The loop below asks again after each
  // removal, so it evicts no more than needed.
  const auto isFull = [&] {
    return mails.size() >= kMaxMails ||
           context.Player().maildata().ByteSizeLong() + mail.ByteSizeLong() + kMailEntryOverheadBytes >
               kMaxMailboxBytes;
  };
  while (isFull()) {
    // SendMail appends mails with rising IDs, so the first match is the oldest.
    const auto disposable = std::find_if(mails.begin(), mails.end(), isDisposable);
    if (disposable == mails.end()) return false;
    // Has to come before the mail is erased, which invalidates the iterator that the key is read
    // from.
    claimed.erase(std::remove(claimed.begin(), claimed.end(), disposable->key()), claimed.end());
    mails.erase(disposable);
  }
  return true;
}

// Takes a copy of the mail, because each mailbox gives it an ID of its own.
bool SendMail(Game& game, int64_t user, records::MailInfo mail) try {
  CommandContext context(game, user);
  // Returns without Save, so mails that were evicted in vain are still in the database.
  if (!MakeRoomFor(context, mail)) return false;
  records::MailData& mailbox = *context.Player().mutable_maildata();
  // The number of mails ever received serves as the ID: after 41 mails, the next is 42. The size
  // of the mailbox wouldn't do, since it shrinks with evictions and IDs would repeat.
  mailbox.set_totalmailreceived(mailbox.totalmailreceived() + 1);
  mail.set_mailid(mailbox.totalmailreceived());
  *records::EntryOf(*mailbox.mutable_mailmap()->mutable_infomap(), mail.mailid()).mutable_value() = mail;
  protocol::Mail_Server2Client push;
  *push.mutable_mailinfo() = mail;
  *push.mutable_latestmaildata() = mailbox;
  // Queued until Save has stored the mail. A player who isn't in the game gets no push, but the
  // mail is in the saved record.
  context.Push(user, protocol::EMail_Server2Client, push);
  context.Save();
  return true;
} catch (const DatabaseError& error) {  // one corrupt record must not stop delivery to the others
  engine::LogError(error.what());
  return false;
}

std::string DeliveryReport(int delivered, int total) {
  return "delivered to " + std::to_string(delivered) + " of " + std::to_string(total) + " players";
}

/// Works in batches and lets the players' commands run in between.
asio::awaitable<void> ForEachPlayer(Game& game, const std::function<void(int64_t user)>& work) {
  const auto executor = co_await asio::this_coro::executor;
  std::vector<int64_t> batch = game.store.PlayersAfter(0, kMailBatchSize);
  while (!batch.empty()) {
    for (const int64_t user : batch) work(user);
    // Queues the rest of this coroutine behind the work that is already waiting on the executor.
    co_await asio::post(executor, asio::use_awaitable);
    // Continues after the last ID instead of skipping a number of rows, so a player deleted in
    // between doesn't shift the next batch.
    batch = game.store.PlayersAfter(batch.back(), kMailBatchSize);
  }
}

asio::awaitable<std::string> SendMails(Game& game, const std::string& file, const std::string& receiver) {
  engine::Report report;
  const records::MailInfo mail = ReadMail(file, *game.tables, report);
  if (!report.Ok()) co_return report.lines.front();
  if (receiver.empty() || receiver == "all") {
    int players = 0;
    // ForEachPlayer keeps only a reference to its function. The temporary made from the lambda
    // lives until this co_await is finished, so the call must be awaited right here.
    co_await ForEachPlayer(game, [&](int64_t) { ++players; });
    const std::string plan = "'" + mail.title() + "' to all " + std::to_string(players) + " players";
    // Without a receiver, this is a dry run: the file is checked and the players are counted, but
    // nothing is sent.
    if (receiver.empty()) co_return "the mail is fine; this would send " + plan;
    engine::LogInfo("sending " + plan);
    int delivered = 0;
    // Counted anew, as players may come or go between the two passes.
    int total = 0;
    co_await ForEachPlayer(game, [&](int64_t user) {
      ++total;
      delivered += SendMail(game, user, mail);
    });
    co_return DeliveryReport(delivered, total);
  }
  const std::optional<int64_t> user = FindPlayer(game, receiver);
  if (!user) co_return "there is no player " + receiver;
  co_return DeliveryReport(SendMail(game, *user, mail), 1);
}

std::string GetBalance(Game& game, const std::string& player, const std::string& currency) {
  const std::optional<int64_t> user = FindPlayer(game, player);
  if (!user) return "there is no player " + player;
  records::PropertyType item = records::None;
  if (!records::PropertyType_Parse(currency, &item)) return "there is no balance " + currency;
  // The context is used only for reading and is never saved. It lives until the end of the
  // statement, long enough for the reference that Player returns.
  return std::to_string(AmountOf(CommandContext(game, *user).Player(), item));
}

std::string SetBalance(Game& game, const std::string& player, const std::string& currency, const std::string& amount) {
  const std::optional<int64_t> user = FindPlayer(game, player);
  if (!user) return "there is no player " + player;
  CommandContext context(game, *user);
  // On failure, the context is dropped without Save, so the player's record stays as it was.
  if (const Outcome outcome = AdjustBalance(context, currency, amount, false); outcome.Failed()) return outcome.text;
  context.RequestFullSync();
  context.Save();
  return "corrected";
}

}  // namespace

// Takes the line by value: a coroutine can outlive the caller's string while it waits.
asio::awaitable<std::string> RunConsoleCommand(Game& game, std::string line) {
  std::istringstream arguments(line);
  std::string command;
  std::string first;
  std::string second;
  std::string third;
  // Words that aren't there leave their strings empty, and the helpers rely on that: "mail FILE"
  // has an empty receiver. std::quoted also accepts a word without quotes.
  arguments >> command >> std::quoted(first) >> second >> third;
  try {
    if (command == "maintenance") co_return PlanMaintenance(game, first);
    if (command == "reload") co_return ReloadTables(game);
    if (command == "mail") {
      std::string output = co_await SendMails(game, first, second);
      co_return output;
    }
    if (command == "get") co_return GetBalance(game, first, second);
    if (command == "set") co_return SetBalance(game, first, second, third);
    if (command == "players") co_return std::to_string(game.activeSessions.size()) + " players are in the game";
  } catch (const std::exception& error) {
    co_return error.what();
  }
  co_return kHelp;
}

void AnnounceMaintenance(const Game& game, Session& session) {
  // Silent if no maintenance was announced or the announced start has passed.
  if (game.announcedMaintenance <= game.Now()) return;
  // The protocol has no way to take a notice back, but clients hide the countdown to a start that is far away.
  constexpr int64_t kNever = 365 * kSecondsPerDay;
  protocol::ServerMaintenanceNotify_Server2Client push;
  // A start of 0 means that the maintenance was called off before it began. The time a year ahead
  // then replaces the one that clients count down to.
  push.set_servermaintenancestarttime(game.maintenanceStart ? game.maintenanceStart : game.Now() + kNever);
  session.Send(protocol::EServerMaintenanceNotify_Server2Client, push);
}

// Relies on KickOut to take the session out of `activeSessions`; otherwise the loop wouldn't end.
// The first session is looked up anew each time, because a removal invalidates the iterator of a
// range-based loop.
void KickAllForMaintenance(Game& game) {
  while (!game.activeSessions.empty()) KickOut(game, *game.activeSessions.begin()->second, records::ServerMaintenance);
}

}  // namespace server
