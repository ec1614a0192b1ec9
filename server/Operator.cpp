/*
 * Carries out the operator's console commands on the running game. Operate splits a line into
 * words and hands them to one function per command, whose return value is the answer to print.
 * Maintenance time and tables are kept in Game and announced to the sessions in `playing`. Changes
 * to a player's record go through a Turn, which informs the client and is then saved; a command
 * that is refused returns before Save.
 */
#include "server/Operator.hpp"

#include <sstream>

#include "engine/core/Value.hpp"
#include "engine/storage/Files.hpp"
#include "server/Accounts.hpp"
#include "server/Economy.hpp"
#include "server/Players.hpp"
#include "server/Texts.hpp"
#include "tables/Files.hpp"

namespace server {
namespace {

constexpr const char* kHelp =
    "maintenance N        ends the game for all in N minutes and lets nobody in afterwards\n"
    "maintenance over     lets the players in again\n"
    "reload               reads the tables anew\n"
    "mail FILE all        sends a mail to every player; the file says title, content and\n"
    "mail FILE 7          rewards ({101: 500}), or to one\n"
    "set 7 Cash 500       corrects a balance of that player\n"
    "players              how many are in the game\n"
    "stop                 ends the server";

std::string PlanMaintenance(Game& game, const std::string& when) {
  if (when == "over") {
    // 0 stands for no planned maintenance; AnnounceMaintenance takes it as a time in the past and
    // sends nothing.
    game.maintenanceStart = 0;
    return "players may come in";
  }
  int minutes = 0;
  if (!ReadWhole(when, minutes) || minutes < 0 || minutes > 10'000) return "maintenance needs a number of minutes";
  // "maintenance 5" starts 300 seconds from now. "maintenance 0" starts in one second rather than
  // at once, since AnnounceMaintenance skips a start that isn't in the future and nobody would be
  // told.
  game.maintenanceStart = game.Now() + std::max(1, minutes * 60);
  for (const auto& [user, session] : game.playing) AnnounceMaintenance(game, *session);
  return "told " + std::to_string(game.playing.size()) + " players";
}

std::string ReloadTables(Game& game) {
  std::string fault;
  std::optional<tables::TableSet> tables = tables::LoadTables(tables::FilesIn(game.settings.tables), fault);
  if (!tables) return fault + "; the old tables stay";
  // Replaced only after loading has succeeded, and as a new object instead of changing the old
  // one, so whoever still shares the old pointer keeps a consistent set.
  game.tables = std::make_shared<const tables::TableSet>(std::move(*tables));
  for (const auto& [user, session] : game.playing)
    session->Send(protocol::EServerConfigChanged_Server2Client, protocol::ServerConfigChanged_Server2Client());
  return "the new tables hold from now on";
}

/// What the file of a mail says.
struct Letter {
  FIELDS(Letter)
  FIELD(std::string, title);
  FIELD(std::string, content);
  // Stays a generic value because its keys are item IDs and not fixed names; ReadMail checks them
  // itself.
  FIELD(engine::Value, rewards);  // item ID: amount
};

// Returns a mail even after errors, so it may be used only if the report is Ok. SendMails answers
// with the first line of the report, which is why an unreadable file is reported before its text
// is parsed as empty.
records::MailInfo ReadMail(const std::string& file, engine::Report& report) {
  records::MailInfo mail;
  const std::optional<std::string> text = engine::ReadFile(file);
  report.file = file;
  if (!text) report.lines.push_back("can't read " + file);
  Letter letter;
  engine::Loader loader{report};
  engine::FieldsOf<Letter>().Read(&letter, engine::ParseYaml(text.value_or(""), report), loader);
  mail.set_title(Cut(letter.title, kLongestMailTitle));
  mail.set_content(Cut(letter.content, kLongestMailText, true));
  // Cut serves as the length check: if it changed anything, the mail is refused rather than sent
  // shortened.
  if (mail.title() != letter.title || mail.content() != letter.content)
    report.lines.push_back("title or content is too long: " + std::to_string(kLongestMailTitle) + " and " +
                           std::to_string(kLongestMailText) + " bytes fit");
  for (const engine::Value& reward : letter.rewards.items) {
    int item = 0;
    int64_t amount = 0;
    // "101: 500" becomes 500 of item 101, while "101: 0" or a key that isn't a number is reported
    // with its line.
    if (!ReadWhole(reward.key, item) || !ReadWhole(reward.text, amount) || item <= 0 || amount <= 0)
      report.Add(reward.line, "a reward is an item's ID and an amount");
    records::ItemInfo& line = *mail.add_rewardlist();
    line.set_itemid(item);
    line.set_amount(amount);
    line.set_getreason(records::EMail);
  }
  return mail;
}

/// Makes room by removing the oldest mails that hold nothing any more. False when all still do.
bool MakeRoomFor(Turn& turn, const records::MailInfo& mail) {
  auto& mails = *turn.Player().mutable_maildata()->mutable_mailmap()->mutable_infomap();
  auto& claimed = *turn.Stored().mutable_claimedmails();
  // A new mail stays even without rewards, and a read one stays while its rewards are unclaimed.
  const auto isDone = [&](const auto& entry) {
    return entry.value().state() != records::New &&
           (entry.value().rewardlist().empty() ||
            std::find(claimed.begin(), claimed.end(), entry.key()) != claimed.end());
  };
  // Measured anew in each round, since every removal changes both count and size. The mail has no
  // ID or map entry around it yet, so its own size alone falls short of what it will add.
  const auto isFull = [&] {
    return mails.size() >= kMostMails ||
           turn.Player().maildata().ByteSizeLong() + mail.ByteSizeLong() + 20 > kLargestMailbox;
  };
  while (isFull()) {
    const auto done = std::find_if(mails.begin(), mails.end(), isDone);
    // Some mails may be gone from the record by now; SendMail then returns without calling Save.
    if (done == mails.end()) return false;
    // Must precede the erase, which invalidates `done` and its key.
    claimed.erase(std::remove(claimed.begin(), claimed.end(), done->key()), claimed.end());
    mails.erase(done);
  }
  return true;
}

// Takes the mail by value because each receiver's copy gets an ID of its own. The try covers the
// whole body, including the construction of the Turn.
bool SendMail(Game& game, int64_t user, records::MailInfo mail) try {
  Turn turn(game, user);
  if (!MakeRoomFor(turn, mail)) return false;
  records::MailData& box = *turn.Player().mutable_maildata();
  box.set_totalmailreceived(box.totalmailreceived() + 1);
  // The running total serves as ID, so IDs aren't reused: after 7 mails the next gets 8, even if
  // earlier ones were deleted.
  mail.set_mailid(box.totalmailreceived());
  *records::EntryOf(*box.mutable_mailmap()->mutable_infomap(), mail.mailid()).mutable_value() = mail;
  // Filled after the mail is in the box, so that the copy of the box includes it.
  protocol::Mail_Server2Client push;
  *push.mutable_mailinfo() = mail;
  *push.mutable_latestmaildata() = box;
  turn.Push(user, protocol::EMail_Server2Client, push);
  turn.Save();
  return true;
} catch (const DatabaseError& error) {  // one damaged record keeps nobody else from their mail
  engine::LogError(error.what());
  return false;
}

std::string SendMails(Game& game, const std::string& file, const std::string& receiver) {
  engine::Report report;
  const records::MailInfo mail = ReadMail(file, report);
  if (!report.Ok()) return report.lines.front();
  std::vector<int64_t> users = game.store.Players();
  // Compares text, so "07" doesn't match player 7.
  if (receiver != "all") std::erase_if(users, [&](int64_t user) { return std::to_string(user) != receiver; });
  if (users.empty()) return "there is no player " + receiver;
  int sent = 0;
  // Each player gets a separate Turn, and a failed delivery adds 0: with one full mailbox among
  // ten, the answer is 9 of 10.
  for (const int64_t user : users) sent += SendMail(game, user, mail);
  return "delivered to " + std::to_string(sent) + " of " + std::to_string(users.size()) + " players";
}

std::string Correct(Game& game, const std::string& player, const std::string& currency, const std::string& amount) {
  int64_t user = 0;
  if (!ReadWhole(player, user) || !game.store.FindAccount(user)) return "there is no player " + player;
  Turn turn(game, user);
  if (const Outcome outcome = CorrectBalance(turn, currency, amount, false); outcome.Failed()) return outcome.text;
  turn.TellAll();
  turn.Save();
  return "corrected";
}

}  // namespace

std::string Operate(Game& game, const std::string& line) {
  std::istringstream words(line);
  std::string command, first, second, third;
  // Words that are missing stay empty and are refused by the commands that need them. Words are
  // split at spaces, so a file name can't contain any.
  words >> command >> first >> second >> third;
  try {
    if (command == "maintenance") return PlanMaintenance(game, first);
    if (command == "reload") return ReloadTables(game);
    if (command == "mail") return SendMails(game, first, second);
    if (command == "set") return Correct(game, first, second, third);
    if (command == "players") return std::to_string(game.playing.size()) + " players are in the game";
  } catch (const std::exception& error) {
    return error.what();
  }
  // Reached by any unknown command. "stop" doesn't get here from the console, because RunConsole
  // handles it first.
  return kHelp;
}

void AnnounceMaintenance(const Game& game, Session& session) {
  if (game.maintenanceStart <= game.Now()) return;
  protocol::ServerMaintenanceNotify_Server2Client push;
  push.set_servermaintenancestarttime(game.maintenanceStart);
  session.Send(protocol::EServerMaintenanceNotify_Server2Client, push);
}

// Relies on KickOut removing the session from `playing`, or the loop wouldn't end. It takes the
// first entry afresh each time, since removal invalidates iterators.
void EndForMaintenance(Game& game) {
  while (!game.playing.empty()) KickOut(game, *game.playing.begin()->second, records::ServerMaintenance);
}

}  // namespace server
