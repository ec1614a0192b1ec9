#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

/// The disk is full, or the file is corrupt or locked. The open transaction is rolled back.
struct DatabaseError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Binds as an SQL BLOB instead of TEXT.
struct Blob {
  std::string_view bytes;
};

/// A thin SQLite wrapper: WAL mode, an exclusive lock and cached prepared statements. Not thread-safe, except for Sync.
class Database {
 public:
  explicit Database(const std::filesystem::path& file);
  ~Database();
  Database(const Database&) = delete;

  /// A cursor over a query's result: `for (auto rows = database.Query(...); rows.Next();)`
  class Rows {
   public:
    explicit Rows(Database& database, sqlite3_stmt* statement) : database_(database), statement_(statement) {}
    ~Rows();
    Rows(const Rows&) = delete;
    bool Next();
    int64_t Integer(int column) const;
    std::string Text(int column) const;  ///< also reads a BLOB

   private:
    Database& database_;
    sqlite3_stmt* statement_;
  };

  /// `sql` must be a string literal, because its address is the key of the statement cache. Each ? binds one value.
  template <class... Values>
  Rows Query(const char* sql, const Values&... values) {
    sqlite3_stmt* statement = Prepare(sql);
    [[maybe_unused]] int index = 0;
    (Bind(statement, ++index, values), ...);
    return Rows(*this, statement);
  }
  template <class... Values>
  void Run(const char* sql, const Values&... values) {
    Query(sql, values...).Next();
  }
  int64_t LastInsertRowId() const;

  /// Flushes the write-ahead log (fdatasync). A commit survives a crash of the process at once, but a power loss only
  /// after this has returned true. May run on another thread, concurrently with new transactions.
  bool Sync() const;
  int64_t Changes() const;  ///< number of rows written since the file was opened

 private:
  sqlite3_stmt* Prepare(const char* sql);
  void Bind(sqlite3_stmt* statement, int index, int64_t value);
  void Bind(sqlite3_stmt* statement, int index, std::string_view value);
  void Bind(sqlite3_stmt* statement, int index, Blob value);
  [[noreturn]] void Fail(const std::string& action) const;

  sqlite3* handle_ = nullptr;
  int walFile_ = -1;  ///< descriptor of the write-ahead log
  std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

/// RAII transaction: rolls back unless committed.
class Transaction {
 public:
  explicit Transaction(Database& database) : database_(database) { database_.Run("BEGIN IMMEDIATE"); }
  ~Transaction();
  Transaction(const Transaction&) = delete;
  void Commit();

 private:
  Database& database_;
  bool open_ = true;
};

}  // namespace server
