#include "server/Store.hpp"

#include "engine/core/Log.hpp"

namespace server {

Store::Store(const std::filesystem::path& folder, bool durable)
    : database_(folder / "players.sqlite"), isDurable_(durable) {
  CreateSchema();
  database_.Run("CREATE INDEX IF NOT EXISTS accounts_by_name_nocase ON accounts (name COLLATE NOCASE)");
}

std::function<bool()> Store::Sync() {
  synced_ = database_.Changes();
  return [this] { return database_.Sync(); };
}

void Store::CreateSchema() {
  constexpr int kVersion = 1;
  int64_t version = 0;
  {
    auto rows = database_.Query("PRAGMA user_version");
    if (rows.Next()) version = rows.Integer(0);
  }
  if (version > kVersion) throw DatabaseError("the database was written by a newer server");
  if (version == kVersion) return;
  Transaction transaction(database_);
  database_.Run(
      "CREATE TABLE accounts (user INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT UNIQUE, kind INTEGER, password TEXT,"
      " device TEXT, registered INTEGER, login INTEGER, logout INTEGER, deleted INTEGER)");
  database_.Run(
      "CREATE TABLE registrations (name TEXT PRIMARY KEY, password TEXT, code TEXT, sent INTEGER, tries INTEGER)");
  database_.Run("CREATE TABLE players (user INTEGER PRIMARY KEY, data BLOB)");
  database_.Run("PRAGMA user_version = 1");
  transaction.Commit();
}

static std::optional<Account> ReadAccount(Database::Rows rows) {
  if (!rows.Next()) return {};
  return Account{rows.Integer(0), rows.Text(1), static_cast<int>(rows.Integer(2)), rows.Text(3)};
}

std::optional<Account> Store::FindAccount(const std::string& name) {
  return ReadAccount(database_.Query("SELECT user, name, kind, password FROM accounts WHERE name = ?", name));
}

std::optional<Account> Store::FindRegisteredAccount(const std::string& name) {
  return ReadAccount(
      database_.Query("SELECT user, name, kind, password FROM accounts WHERE name = ?1 COLLATE NOCASE AND kind = ?2"
                      " ORDER BY name = ?1 DESC",
                      name, int64_t{records::Account}));
}

std::optional<Account> Store::FindAccount(int64_t user) {
  return ReadAccount(
      database_.Query("SELECT user, name, kind, password FROM accounts WHERE user = ? AND deleted IS NULL", user));
}

int64_t Store::AddAccount(const Account& account, int64_t now) {
  database_.Run("INSERT INTO accounts (name, kind, password, registered) VALUES (?, ?, ?, ?)", account.name,
                int64_t{account.kind}, account.password, now);
  return database_.LastInsertRowId();
}

void Store::RecordLogin(int64_t user, const std::string& device, int64_t now) {
  database_.Run("UPDATE accounts SET device = ?, login = ? WHERE user = ?", device, now, user);
}

void Store::RecordLogout(int64_t user, int64_t now) {
  database_.Run("UPDATE accounts SET logout = ? WHERE user = ?", now, user);
}

void Store::DeleteAccount(int64_t user, int64_t now) {
  database_.Run("UPDATE accounts SET name = NULL, password = NULL, device = NULL, deleted = ? WHERE user = ?", now,
                user);
  database_.Run("DELETE FROM players WHERE user = ?", user);
}

std::optional<Registration> Store::FindRegistration(const std::string& name) {
  auto rows = database_.Query(
      "SELECT name, password, code, sent, tries FROM registrations WHERE name = ? COLLATE NOCASE", name);
  if (!rows.Next()) return {};
  return Registration{rows.Text(0), rows.Text(1), rows.Text(2), rows.Integer(3), static_cast<int>(rows.Integer(4))};
}

void Store::PutRegistration(const Registration& registration) {
  database_.Run("INSERT OR REPLACE INTO registrations VALUES (?, ?, ?, ?, ?)", registration.name, registration.password,
                registration.code, registration.codeSent, int64_t{registration.tries});
}

void Store::DeleteRegistration(const std::string& name) {
  database_.Run("DELETE FROM registrations WHERE name = ? COLLATE NOCASE", name);
}

void Store::DeleteRegistrations(int64_t codeSentBefore) {
  database_.Run("DELETE FROM registrations WHERE sent < ?", codeSentBefore);
}

std::optional<StoredPlayer> Store::FindPlayer(int64_t user, std::string* bytes) {
  auto rows = database_.Query("SELECT data FROM players WHERE user = ?", user);
  if (!rows.Next()) return {};
  std::string read = rows.Text(0);
  StoredPlayer player;
  const bool isValid =
      player.ParseFromString(read) &&
      player.data().id() == static_cast<uint64_t>(user);  // the ID check catches an empty blob, which parses
  if (bytes) *bytes = std::move(read);
  if (isValid) return player;
  engine::LogError("the record of user " + std::to_string(user) + " is corrupt; leaving it untouched");
  return {};
}

void Store::PutPlayer(int64_t user, std::string_view bytes) {
  database_.Run("INSERT OR REPLACE INTO players VALUES (?, ?)", user, Blob{bytes});
}

std::vector<int64_t> Store::PlayersAfter(int64_t user, int maxCount) {
  std::vector<int64_t> users;
  auto rows = database_.Query("SELECT user FROM players WHERE user > ? ORDER BY user LIMIT ?", user, int64_t{maxCount});
  while (rows.Next()) users.push_back(rows.Integer(0));
  return users;
}

}  // namespace server
