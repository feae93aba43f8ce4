#include "state/sqlite.h"

#include <cstring>

#include "stage/files.h"
#include "stage/log.h"

namespace {

// Milliseconds that a statement waits for others to be done with the file. Thousands of friends take seconds to be
// written, and a level that is won meanwhile must not be lost.
constexpr int patience = 60000;

// The application may have built SQLite with other defaults.
constexpr const char* settings =
    "PRAGMA foreign_keys = OFF;"
    "PRAGMA locking_mode = NORMAL;"
    "PRAGMA page_size = 4096;"
    // A commit is the removal of the journal: without waiting for that, a power cut takes it back.
    "PRAGMA synchronous = EXTRA;"
    "PRAGMA auto_vacuum = NONE";

}  // namespace

std::string Connection::path() { return stage::files::writable() + "DataV2.db3"; }

Connection::Connection(const std::string& name) {
  sqlite3_initialize();  // not every SQLite does so by itself
  result = sqlite3_open_v2(name.c_str(), &file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI, nullptr);
  sqlite3_busy_timeout(file, patience);
  sqlite3_db_config(file, SQLITE_DBCONFIG_DEFENSIVE, 0, nullptr);  // a rescue needs `writable_schema`
  sqlite3_exec(file, settings, nullptr, nullptr, nullptr);
}

Connection::~Connection() { sqlite3_close(file); }

bool Connection::has(const char* table) {
  return Statement(*this, "SELECT 1 FROM sqlite_master WHERE lower(name) = lower(?)", table).next();
}

void Connection::load(std::string_view bytes) {
  auto* copy = static_cast<unsigned char*>(sqlite3_malloc64(bytes.size()));
  if (!copy) return;
  std::memcpy(copy, bytes.data(), bytes.size());
  const auto size = sqlite3_int64(bytes.size());
  sqlite3_deserialize(file, "main", copy, size, size, SQLITE_DESERIALIZE_FREEONCLOSE | SQLITE_DESERIALIZE_RESIZEABLE);
}

std::string Connection::bytes() {
  sqlite3_int64 size = 0;
  unsigned char* copy = sqlite3_serialize(file, "main", &size, 0);
  std::string bytes(copy, copy + (copy ? size : 0));
  sqlite3_free(copy);
  return bytes;
}

// The file is taken at once: a reader that turns writer later would be refused without waiting.
Transaction::Transaction(Connection& connection) : connection(connection), open(connection.run("BEGIN IMMEDIATE")) {
  if (!open) stage::logf("Database: %s", connection.error());
}

Transaction::~Transaction() {
  if (!open) return;
  stage::logf("Database: taken back after: %s", connection.error());
  connection.run("ROLLBACK");
}

bool Transaction::commit() {
  if (open && connection.run("COMMIT")) {
    open = false;
    return true;
  }
  return false;
}
