// The file of the local database while it is open. For the state's own use.
#pragma once

#include <sqlite3.h>

#include <atomic>
#include <string>
#include <string_view>

class Statement;

class Connection {
 public:
  explicit Connection(const std::string& file = inMemory ? standIn : path());
  ~Connection();
  Connection(const Connection&) = delete;
  explicit operator bool() const { return result == SQLITE_OK; }
  int code() const { return result; }  // of the opening
  int errorCode() const { return sqlite3_errcode(file); }
  const char* error() const { return sqlite3_errmsg(file); }
  int changes() const { return sqlite3_changes(file); }  // rows, by the last statement
  bool has(const char* table);                           // in capitals or not, as SQLite itself takes names

  // For one that was opened as `scratch`: its content as the bytes of a file.
  static constexpr const char* scratch = ":memory:";
  void load(std::string_view bytes);
  std::string bytes();

  // Runs one statement with its values, and forgets its rows.
  template <class... Values>
  bool run(const char* sql, const Values&... values);

  static std::string path();
  static inline std::atomic<bool> inMemory = false;  // all connections share a stand-in that lasts while one is open

 private:
  static constexpr const char* standIn = "file:/DataV2?vfs=memdb";

  friend Statement;
  sqlite3* file = nullptr;

 protected:
  int result;
};

// A prepared statement: `while (rows.next()) ... rows.number(0)`.
class Statement {
 public:
  template <class... Values>
  Statement(Connection& connection, const char* sql, const Values&... values) {
    sqlite3_prepare_v2(connection.file, sql, -1, &statement, nullptr);
    bind(values...);
  }
  ~Statement() { sqlite3_finalize(statement); }
  Statement(const Statement&) = delete;

  // New values, from the first one on. Texts must last until the next step.
  template <class... Values>
  void bind(const Values&... values) {
    if (!statement) return;
    sqlite3_reset(statement);
    [[maybe_unused]] int at = 0;
    (put(++at, values), ...);
  }
  bool next() { return statement && (code = sqlite3_step(statement)) == SQLITE_ROW; }
  bool complete() const { return code == SQLITE_DONE; }  // no row is missing
  // Runs to the end. False when it failed, and then nothing has changed.
  bool finish() {
    while (next()) {
    }
    return complete();
  }

  bool isNumber(int column) { return sqlite3_column_type(statement, column) == SQLITE_INTEGER; }
  int number(int column) { return sqlite3_column_int(statement, column); }
  std::string text(int column) {
    auto bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, column));
    return bytes ? std::string(bytes, sqlite3_column_bytes(statement, column)) : "";
  }

 private:
  void put(int at, long long value) { sqlite3_bind_int64(statement, at, value); }
  void put(int at, std::string_view value) {
    sqlite3_bind_text(statement, at, value.data(), int(value.size()), SQLITE_STATIC);
  }

  sqlite3_stmt* statement = nullptr;
  int code = SQLITE_ERROR;  // of the last step
};

template <class... Values>
bool Connection::run(const char* sql, const Values&... values) {
  return Statement(*this, sql, values...).finish();
}

// To be read from: its levels are as if the file had taken the wins that still wait for it.
class WithDueWins : public Connection {
 public:
  WithDueWins();
};

// All changes or none: what is not committed is taken back.
class Transaction {
 public:
  explicit Transaction(Connection& connection);
  ~Transaction();
  bool begun() const { return open; }
  bool commit();

 private:
  Connection& connection;
  bool open;
};
