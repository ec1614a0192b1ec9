/*
 * Opens an SQLite file for a single process and runs cached statements on it. Query prepares and
 * binds, Rows steps through the result and resets the statement at the end, and a failing step
 * becomes a DatabaseError. Commits don't wait for the disk; Sync flushes the log through a
 * descriptor of its own.
 */
#include "server/Database.hpp"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace server {

Database::Database(const std::filesystem::path& file) {
  std::error_code ignored;
  std::filesystem::create_directories(file.parent_path(), ignored);
  const int created = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);  // readable by the owner only
  if (created < 0) throw DatabaseError("can't open " + file.string() + ": " + std::strerror(errno));
  // Closed before SQLite opens the file, because closing any descriptor of a file drops the POSIX
  // locks that the process holds on it.
  close(created);
  // SQLite sets the handle even if opening fails, so Fail can read the message from it, and it
  // still has to be closed.
  const int result = sqlite3_open(file.c_str(), &handle_);
  try {
    if (result != SQLITE_OK) Fail("open " + file.string());
    // An exclusive lock keeps other processes out, and lets WAL mode work without a shared-memory file.
    Run("PRAGMA locking_mode = EXCLUSIVE");
    Run("PRAGMA journal_mode = WAL");
    Run("PRAGMA synchronous = NORMAL");
    Run("PRAGMA secure_delete = ON");  // what is deleted mustn't stay readable in free pages
    // An empty transaction takes the lock now, so a second process fails here and not at a later
    // query. The log also has to exist before it is opened below.
    Run("BEGIN EXCLUSIVE");
    Run("COMMIT");
    const std::filesystem::path target = sqlite3_db_filename(handle_, "main");  // where links lead
    walFile_ = open((target.string() + "-wal").c_str(), O_RDONLY | O_CLOEXEC);
    if (walFile_ < 0) throw DatabaseError("can't open the write-ahead log of " + file.string());
    // A new file is durable only once its directory entry has been synced.
    const int folder = open(target.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    fsync(folder);
    close(folder);
  } catch (...) {
    // The destructor doesn't run when the constructor throws. Statements go first, since
    // sqlite3_close refuses a connection that still has some.
    for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
    sqlite3_close(handle_);
    throw;
  }
}

Database::~Database() {
  close(walFile_);
  for (const auto& [sql, statement] : statements_) sqlite3_finalize(statement);
  sqlite3_close(handle_);
}

bool Database::Sync() const {
  return fdatasync(walFile_) == 0;
}

int64_t Database::Changes() const {
  return sqlite3_total_changes64(handle_);
}

void Database::Fail(const std::string& action) const {
  if (sqlite3_errcode(handle_) == SQLITE_BUSY) throw DatabaseError("another program is using the database");
  throw DatabaseError("can't " + action + ": " + sqlite3_errmsg(handle_));
}

sqlite3_stmt* Database::Prepare(const char* sql) {
  // A failed prepare leaves a null entry, which the next call tries again. Each literal has one
  // statement, so its Rows must end before it is queried again.
  sqlite3_stmt*& statement = statements_[sql];
  if (!statement && sqlite3_prepare_v3(handle_, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK)
    Fail("read or write the database");
  return statement;
}

void Database::Bind(sqlite3_stmt* statement, int index, int64_t value) {
  sqlite3_bind_int64(statement, index, value);
}

void Database::Bind(sqlite3_stmt* statement, int index, std::string_view value) {
  // A null pointer would bind NULL instead of an empty text. SQLITE_TRANSIENT makes SQLite copy
  // the bytes, so the caller's may go away.
  sqlite3_bind_text(statement, index, value.empty() ? "" : value.data(), static_cast<int>(value.size()),
                    SQLITE_TRANSIENT);
}

void Database::Bind(sqlite3_stmt* statement, int index, Blob value) {
  sqlite3_bind_blob(statement, index, value.bytes.data(), static_cast<int>(value.bytes.size()), SQLITE_TRANSIENT);
}

int64_t Database::LastInsertRowId() const {
  return sqlite3_last_insert_rowid(handle_);
}

bool Database::Rows::Next() {
  const int result = sqlite3_step(statement_);
  if (result != SQLITE_ROW && result != SQLITE_DONE) database_.Fail("read or write the database");
  return result == SQLITE_ROW;
}

Database::Rows::~Rows() {
  // Ends the read and lets the cached statement be bound again.
  sqlite3_reset(statement_);
}

int64_t Database::Rows::Integer(int column) const {
  return sqlite3_column_int64(statement_, column);
}

std::string Database::Rows::Text(int column) const {
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(statement_, column));
  return bytes ? std::string(bytes, sqlite3_column_bytes(statement_, column)) : std::string();
}

void Transaction::Commit() {
  // If this throws, the transaction still counts as open and the destructor rolls it back.
  database_.Run("COMMIT");
  open_ = false;
}

Transaction::~Transaction() {
  if (!open_) return;
  try {
    database_.Run("ROLLBACK");
  } catch (const DatabaseError&) {  // SQLite has already rolled back
  }
}

}  // namespace server
