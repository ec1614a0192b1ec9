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

/// The disk is full, the file is damaged or in use. What was begun is undone.
struct DatabaseError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Bytes that aren't text.
struct Blob {
  std::string_view bytes;
};

/// An SQLite file that belongs to this process alone. For one thread.
class Database {
 public:
  explicit Database(const std::filesystem::path& file);
  ~Database();
  Database(const Database&) = delete;

  /// The rows that a statement gives, one after the other: `for (auto rows = database.Run(...); rows.Next();)`
  class Rows {
   public:
    explicit Rows(Database& database, sqlite3_stmt* statement) : database_(database), statement_(statement) {}
    ~Rows();
    Rows(const Rows&) = delete;
    bool Next();
    int64_t Number(int column) const;
    std::string Text(int column) const;  ///< or bytes

   private:
    Database& database_;
    sqlite3_stmt* statement_;
  };

  /// `sql` must be a literal: its compiled form is kept. Each ? takes a value; statements without rows run at once.
  template <class... Values>
  Rows Query(const char* sql, const Values&... values) {
    sqlite3_stmt* statement = Prepare(sql);
    int place = 0;
    (Bind(statement, ++place, values), ...);
    return Rows(*this, statement);
  }
  template <class... Values>
  void Run(const char* sql, const Values&... values) {
    Query(sql, values...).Next();
  }
  int64_t LastRow() const;  ///< ID of the row inserted last

  /// A committed transaction survives the end of the process, but a power cut only when this has returned true after
  /// it. May run on another thread while new transactions are made.
  bool Sync() const;
  int64_t Changes() const;  ///< rows written since the start

 private:
  sqlite3_stmt* Prepare(const char* sql);
  void Bind(sqlite3_stmt* statement, int place, int64_t value);
  void Bind(sqlite3_stmt* statement, int place, std::string_view value);
  void Bind(sqlite3_stmt* statement, int place, Blob value);
  [[noreturn]] void Fail(const std::string& action) const;

  sqlite3* handle_ = nullptr;
  int log_ = -1;  ///< the file to which SQLite writes transactions first
  std::unordered_map<const char*, sqlite3_stmt*> statements_;
};

/// Undone unless committed.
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
