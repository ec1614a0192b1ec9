#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "server/Database.hpp"
#include "server/StoredPlayer.pb.h"

namespace server {

/// Who may log in, and as which player.
struct Account {
  int64_t user = 0;
  std::string name;
  int kind = 0;          ///< a LoginType
  std::string password;  ///< as HashPassword makes it
};

/// Somebody who has asked for an account and must still prove that the address is theirs.
struct Registration {
  std::string name, password, code;
  int64_t codeSent = 0;  ///< seconds since 1970
  int tries = 0;
};

/// Accounts and players on the disk. Every call that fails throws DatabaseError.
class Store {
 public:
  /// With `durable`, answers must wait for Sync while IsBehind, lest a power cut makes them untrue.
  Store(const std::filesystem::path& folder, bool durable);

  Transaction Begin() { return Transaction(database_); }
  bool IsBehind() const { return isDurable_ && database_.Changes() != synced_; }
  /// Returns work for another thread: it brings all that is written by now to the disk, or returns false.
  std::function<bool()> Sync();

  std::optional<Account> FindAccount(const std::string& name);
  std::optional<Account> FindAccount(int64_t user);
  int64_t AddAccount(const Account& account, int64_t now);  ///< gives the new user ID, from 1; none is used twice
  void NoteLogin(int64_t user, const std::string& device, int64_t now);
  void NoteLogout(int64_t user, int64_t now);
  /// Forgets name, password and device, so that the name is free again. Only that there was an account remains.
  void DeleteAccount(int64_t user, int64_t now);

  std::optional<Registration> FindRegistration(const std::string& name);
  void PutRegistration(const Registration& registration);
  void DropRegistration(const std::string& name);
  void DropRegistrations(int64_t codeSentBefore);

  /// Nothing when there is none, or when the record is damaged: that is logged, and the record stays as it is. `bytes`
  /// gets what was read.
  std::optional<StoredPlayer> FindPlayer(int64_t user, std::string* bytes = nullptr);
  void PutPlayer(int64_t user, std::string_view bytes);  ///< those of a StoredPlayer
  std::vector<int64_t> Players();

 private:
  void Prepare();
  Database database_;
  const bool isDurable_;
  int64_t synced_ = 0;  ///< changes that the last call of Sync covers
};

}  // namespace server
