/*
 * Keeps accounts, pending registrations and serialized player records in one SQLite database. The
 * constructor first brings the schema up to date and then loads the salt, without which guests
 * can't be found, because their names are stored only as hashes. Lookups by name hash a guest's
 * name the same way before comparing. Player records are opaque blobs to the database and are
 * checked when read.
 */
#include "server/Store.hpp"

#include "engine/core/Log.hpp"
#include "engine/crypto/Crypto.hpp"
#include "protocol/AccountNames.hpp"

namespace server {

// Pads the record to a multiple of 128 bytes. At 300 bytes with empty padding, 300 % 128 is 44, so
// 84 bytes are added to reach 384. At 256 bytes the outer remainder turns 128 into 0, and nothing
// is added.
std::string Serialize(StoredPlayer& player) {
  constexpr size_t kSizeStep = 128;  // the padding's length takes one byte
  // A record that was loaded still has its old padding, which would distort the size.
  player.set_padding("");
  player.set_padding(std::string((kSizeStep - player.ByteSizeLong() % kSizeStep) % kSizeStep, '\0'));
  return player.SerializeAsString();
}

Store::Store(const std::filesystem::path& folder, bool durable)
    : database_(folder / "players.sqlite"), isDurable_(durable) {
  // Must be asked before UpdateSchema, which raises the version.
  const bool isNew = SchemaVersion() == 0;
  UpdateSchema();
  // Otherwise nobody would notice a mistyped folder, or a relative one after a start from elsewhere.
  if (isNew) engine::LogInfo("no players yet: new database in " + std::filesystem::absolute(folder).string());
  // The table exists only once the schema has reached version 2.
  ReadGuestSalt();
  // The index that comes with UNIQUE distinguishes case, so it can't serve the lookups that ignore
  // it.
  database_.Run("CREATE INDEX IF NOT EXISTS accounts_by_name_nocase ON accounts (name COLLATE NOCASE)");
}

// Notes how many changes there are now and leaves the sync itself to the returned function. That
// function uses the store, which must outlive it.
std::function<bool()> Store::Sync() {
  synced_ = database_.Changes();
  return [this] { return database_.Sync(); };
}

int64_t Store::SchemaVersion() {
  auto rows = database_.Query("PRAGMA user_version");
  // SQLite reports 0 for a database that has never set a version.
  return rows.Next() ? rows.Integer(0) : 0;
}

// Takes the steps in order, each of which raises the version by one. A new database passes through
// both, so the first step must keep creating the old layout that the second converts.
void Store::UpdateSchema() {
  constexpr int64_t kVersion = 2;
  const int64_t version = SchemaVersion();
  if (version > kVersion) throw DatabaseError("the database was written by a newer server");
  if (version < 1) CreateTables();
  if (version < 2) HideGuests();
}

void Store::CreateTables() {
  // The version is committed together with the tables, so a crash in between leaves version 0 and
  // the next start begins again.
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

/// Replaces guests' names by salted hashes and removes the device IDs, which are the guests' passwords.
void Store::HideGuests() {
  constexpr int kBatchSize = 50;
  constexpr size_t kSaltBytes = 16;
  {
    Transaction transaction(database_);
    database_.Run("CREATE TABLE guest_salt (value TEXT)");
    database_.Run("INSERT INTO guest_salt VALUES (?)", engine::ToHex(engine::RandomBytes(kSaltBytes)));
    // HideDeviceOf hashes with this salt, so it must be loaded before the loop.
    ReadGuestSalt();
    // With 120 players, the batches hold 50, 50 and 20 users, and an empty one ends the loop. No
    // query is open while the rows are rewritten.
    for (std::vector<int64_t> users = PlayersAfter(0, kBatchSize); !users.empty();
         users = PlayersAfter(users.back(), kBatchSize))
      for (const int64_t user : users) HideDeviceOf(user);
    database_.Run("ALTER TABLE accounts DROP COLUMN device");
    database_.Run("PRAGMA user_version = 2");
    transaction.Commit();
  }
  database_.Run("PRAGMA wal_checkpoint(TRUNCATE)");  // the log still holds the old pages
}

// Must run only once per user: a hashed name keeps the guest suffix and would be hashed again. The
// surrounding transaction ensures this, as it undoes all renames if the version isn't raised.
// Other names stay as they are.
void Store::HideDeviceOf(int64_t user) {
  if (const std::optional<Account> account = FindAccount(user))
    database_.Run("UPDATE accounts SET name = ? WHERE user = ?", StoredNameOf(account->name), user);
  std::optional<StoredPlayer> player = FindPlayer(user);
  // Also the case for a corrupt record, which stays untouched.
  if (!player) return;
  player->mutable_data()->mutable_platformdata()->clear_deviceid();
  PutPlayer(user, player->SerializeAsString());
}

void Store::ReadGuestSalt() {
  auto rows = database_.Query("SELECT value FROM guest_salt");
  if (rows.Next()) guestSalt_ = rows.Text(0);
}

std::string Store::Hash(const std::string& secret) const {
  return engine::ToHex(engine::HmacSha256(secret, guestSalt_));
}

// The suffix is kept outside the hash, so that stored names still show who is a guest. The same
// name always gives the same result, which makes lookups possible.
std::string Store::StoredNameOf(const std::string& name) const {
  return name.ends_with(protocol::kGuestSuffix) ? Hash(name).append(protocol::kGuestSuffix) : name;
}

// Expects the columns user, name, kind and password in this order, and takes only the first row.
static std::optional<Account> ReadAccount(Database::Rows rows) {
  if (!rows.Next()) return {};
  return Account{rows.Integer(0), rows.Text(1), static_cast<int>(rows.Integer(2)), rows.Text(3)};
}

std::optional<Account> Store::FindAccount(const std::string& name) {
  return ReadAccount(
      database_.Query("SELECT user, name, kind, password FROM accounts WHERE name = ?", StoredNameOf(name)));
}

// Ignores case but prefers the exact spelling: the comparison in ORDER BY is 1 for an exact match
// and 0 otherwise. With accounts "Racer" and "racer", a search for "racer" finds the second.
std::optional<Account> Store::FindRegisteredAccount(const std::string& name) {
  return ReadAccount(
      database_.Query("SELECT user, name, kind, password FROM accounts WHERE name = ?1 COLLATE NOCASE AND kind = ?2"
                      " ORDER BY name = ?1 DESC",
                      name, int64_t{records::Account}));
}

// For a guest, the name in the result is the stored hash, not the name the client uses.
std::optional<Account> Store::FindAccount(int64_t user) {
  return ReadAccount(
      database_.Query("SELECT user, name, kind, password FROM accounts WHERE user = ? AND deleted IS NULL", user));
}

int64_t Store::AddAccount(const Account& account, int64_t now) {
  database_.Run("INSERT INTO accounts (name, kind, password, registered) VALUES (?, ?, ?, ?)",
                StoredNameOf(account.name), int64_t{account.kind}, account.password, now);
  return database_.LastInsertRowId();
}

void Store::RecordLogin(int64_t user, int64_t now) {
  database_.Run("UPDATE accounts SET login = ? WHERE user = ?", now, user);
}

void Store::RecordLogout(int64_t user, int64_t now) {
  database_.Run("UPDATE accounts SET logout = ? WHERE user = ?", now, user);
}

// Keeps the row, so that the user ID stays taken. The name becomes free for others, and UNIQUE
// permits any number of NULL names.
void Store::DeleteAccount(int64_t user, int64_t now) {
  database_.Run("UPDATE accounts SET name = NULL, password = NULL, deleted = ? WHERE user = ?", now, user);
  database_.Run("DELETE FROM players WHERE user = ?", user);
}

std::optional<Registration> Store::FindRegistration(const std::string& name) {
  auto rows = database_.Query(
      "SELECT name, password, code, sent, tries FROM registrations WHERE name = ? COLLATE NOCASE", name);
  if (!rows.Next()) return {};
  return Registration{rows.Text(0), rows.Text(1), rows.Text(2), rows.Integer(3), static_cast<int>(rows.Integer(4))};
}

// The values are matched to the columns by position, so their order must follow the CREATE TABLE
// statement.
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
  // The caller gets the raw bytes even if the record is invalid. If there is no record, the string
  // stays unchanged.
  if (bytes) *bytes = std::move(read);
  if (isValid) return player;
  // Inserting succeeds only the first time, so each corrupt record is logged once per run.
  if (reportedRecords_.insert(user).second)
    engine::LogError("the record of user " + std::to_string(user) + " is corrupt; leaving it untouched");
  return {};
}

void Store::PutPlayer(int64_t user, std::string_view bytes) {
  // Not INSERT OR REPLACE, which deletes the old row first.
  database_.Run("INSERT INTO players VALUES (?, ?) ON CONFLICT (user) DO UPDATE SET data = excluded.data", user,
                Blob{bytes});
}

// To page through all players, start from 0 and pass the last ID of each batch; an empty result
// marks the end. Rows added or removed in between don't shift the pages, as they would with an
// offset.
std::vector<int64_t> Store::PlayersAfter(int64_t user, int maxCount) {
  std::vector<int64_t> users;
  auto rows = database_.Query("SELECT user FROM players WHERE user > ? ORDER BY user LIMIT ?", user, int64_t{maxCount});
  while (rows.Next()) users.push_back(rows.Integer(0));
  return users;
}

}  // namespace server
