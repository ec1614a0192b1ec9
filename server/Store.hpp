#pragma once
#include <functional>
#include <optional>
#include <string>
#include <unordered_set>
#include <vector>

#include "server/Database.hpp"
#include "server/StoredPlayer.pb.h"

namespace server {

/// Login credentials and the player they belong to.
struct Account {
  int64_t user = 0;
  std::string name;      ///< as stored: see Store::StoredNameOf
  int kind = 0;          ///< a LoginType
  std::string password;  ///< result of HashPassword
};

/// A pending registration that waits for its check code.
struct Registration {
  std::string name;
  std::string password;  ///< result of HashPassword; empty if whoever enters the code may choose it
  std::string code;
  int64_t codeSent = 0;  ///< Unix time
  int tries = 0;
};

/// Serialises a record for Store::PutPlayer. Padding rounds up its size, so that most changes leave it the same.
std::string Serialize(StoredPlayer& player);

/// Persistent storage of accounts, registrations and player records in SQLite. Failures throw DatabaseError.
class Store {
 public:
  /// With `durable`, responses must wait for Sync while there are unsynced writes, so that they survive a power loss.
  Store(const std::filesystem::path& folder, bool durable);

  Transaction Begin() { return Transaction(database_); }
  bool HasUnsyncedWrites() const { return isDurable_ && database_.Changes() != synced_; }
  /// Returns a job for another thread that flushes everything written so far; the job returns false on failure.
  std::function<bool()> Sync();

  /// A keyed hash of something that the database mustn't reveal. It's the same for the database's whole life.
  std::string Hash(const std::string& secret) const;
  /// The form in which an account name is stored. A guest's name contains the device ID, which is also the guest's
  /// password, so it is stored as a salted hash. Other names are stored as they are.
  std::string StoredNameOf(const std::string& name) const;
  std::optional<Account> FindAccount(const std::string& name);
  /// Finds an account that was registered with a password, ignoring ASCII case. An exact match wins, because older
  /// databases may hold several spellings.
  std::optional<Account> FindRegisteredAccount(const std::string& name);
  std::optional<Account> FindAccount(int64_t user);
  int64_t AddAccount(const Account& account,
                     int64_t now);  ///< returns the new user ID; IDs start at 1 and are never reused
  void RecordLogin(int64_t user, int64_t now);
  void RecordLogout(int64_t user, int64_t now);
  /// Erases the player and the personal data, which frees the name. A tombstone row remains.
  void DeleteAccount(int64_t user, int64_t now);

  // The names of registrations ignore ASCII case.
  std::optional<Registration> FindRegistration(const std::string& name);
  void PutRegistration(const Registration& registration);
  void DeleteRegistration(const std::string& name);
  void DeleteRegistrations(int64_t codeSentBefore);

  /// Returns nullopt if the record is missing or corrupt; a corrupt one is logged once and left untouched. `bytes`
  /// receives the serialised record.
  std::optional<StoredPlayer> FindPlayer(int64_t user, std::string* bytes = nullptr);
  /// Writes a serialised StoredPlayer. One of the same size as before is overwritten in place, which writes only those
  /// of its database pages that differ.
  void PutPlayer(int64_t user, std::string_view bytes);
  std::vector<int64_t> PlayersAfter(int64_t user, int maxCount);  ///< user IDs in ascending order

 private:
  int64_t SchemaVersion();
  void UpdateSchema();
  void CreateTables();
  void HideGuests();
  void HideDeviceOf(int64_t user);
  void ReadGuestSalt();
  Database database_;
  const bool isDurable_;
  std::string guestSalt_;
  int64_t synced_ = 0;                           ///< value of Database::Changes at the last Sync
  std::unordered_set<int64_t> reportedRecords_;  ///< corrupt ones; their owners may try again and again
};

}  // namespace server
