#include "sandbox/Store.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/core/Base.h"

namespace sandbox {

using engine::Fail;

Store::Store(const std::string& path) : file(path) {
    if (file != ":memory:") {
        std::error_code none;
        std::filesystem::create_directories(std::filesystem::path(file).parent_path(), none);
    }
    Open();
    if (!IsWhole()) {
        sqlite3_close(database);
        engine::LogError("The local world in " + file + " is damaged. A new one begins; the old one is kept as " +
                         file + ".damaged");
        for (const char* part : {"", "-wal", "-shm"}) {
            std::error_code none;
            std::filesystem::rename(file + part, file + ".damaged" + part, none);
        }
        Open();
    }
    Run("PRAGMA journal_mode=WAL", {});
    Run("PRAGMA synchronous=NORMAL", {});
    Run("CREATE TABLE IF NOT EXISTS records (kind TEXT, id TEXT, json TEXT, PRIMARY KEY (kind, id)) WITHOUT ROWID", {});
}
void Store::Open() {
    if (sqlite3_open(file.c_str(), &database) != SQLITE_OK) FailHere();
    sqlite3_busy_timeout(database, 2000);
}
bool Store::IsWhole() {
    std::string verdict;
    auto hear = [](void* to, int, char** values, char**) { return *static_cast<std::string*>(to) += values[0], 0; };
    int result = sqlite3_exec(database, "PRAGMA quick_check(1)", hear, &verdict, nullptr);
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT ? false : result != SQLITE_OK || verdict == "ok";
}
void Store::FailHere() { Fail("the local world in " + file + ": " + sqlite3_errmsg(database)); }
Store::~Store() { sqlite3_close(database); }

void Store::Run(const char* sql, std::initializer_list<std::string_view> values,
                const std::function<void(const std::string&)>& row) {
    sqlite3_stmt* statement = nullptr;
    if (sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) != SQLITE_OK) FailHere();
    int index = 0, step;
    for (auto value : values)  // without data it would be no text but nothing, which matches nothing
        sqlite3_bind_text(statement, ++index, value.data() ? value.data() : "", int(value.size()), SQLITE_TRANSIENT);
    std::vector<std::string> rows;
    while ((step = sqlite3_step(statement)) == SQLITE_ROW)
        if (auto* text = sqlite3_column_text(statement, 0))
            rows.emplace_back(reinterpret_cast<const char*>(text), std::size_t(sqlite3_column_bytes(statement, 0)));
    sqlite3_finalize(statement);
    if (step != SQLITE_DONE) FailHere();
    if (row)
        for (auto& text : rows) row(text);
}

std::optional<std::string> Store::Read(std::string_view kind, std::string_view id) {
    std::optional<std::string> found;
    Run("SELECT json FROM records WHERE kind = ? AND id = ?", {kind, id},
        [&](const std::string& json) { found = json; });
    return found;
}
void Store::Write(std::string_view kind, std::string_view id, const std::string& json) {
    Run("INSERT INTO records VALUES (?, ?, ?) ON CONFLICT (kind, id) DO UPDATE SET json = excluded.json",
        {kind, id, json});
}
void Store::Erase(std::string_view kind, std::string_view id) {
    Run("DELETE FROM records WHERE kind = ? AND id = ?", {kind, id});
}
void Store::List(std::string_view kind, std::string_view start, const std::function<void(const std::string&)>& each) {
    std::string end = std::string(start) + "\xff";  // after every letter of every language
    Run("SELECT json FROM records WHERE kind = ? AND id >= ? AND id < ? ORDER BY id", {kind, start, end}, each);
}

std::int64_t Store::NextNumber(std::string_view series) {
    std::int64_t next = 1;
    if (auto last = Read("number", series)) next = std::atoll(last->c_str()) + 1;
    Write("number", series, std::to_string(next));
    return next;
}

void Store::Together(const std::function<void()>& work) {
    Run("BEGIN IMMEDIATE", {});
    try {
        work();
        Run("COMMIT", {});
    } catch (...) {
        if (!sqlite3_get_autocommit(database)) Run("ROLLBACK", {});  // a full disk has undone it already
        throw;
    }
}

}  // namespace sandbox
