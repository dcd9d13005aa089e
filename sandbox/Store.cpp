#include "sandbox/Store.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>

#include "engine/core/Base.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"

namespace sandbox {

using engine::Fail;
namespace fs = std::filesystem;

static std::string RescueFileName(const std::string& file) { return file + ".new"; }

Store::Store(const std::string& path) : Store() {
    file = path;
    if (file != ":memory:") {
        std::error_code none;
        fs::create_directories(fs::path(file).parent_path(), none);
        // If `RescueRecords` was stopped before its last step, only the rescued file exists. It becomes the world's
        // file now.
        if (!fs::exists(file)) fs::rename(RescueFileName(file), file, none);
        SkipUnreadableBlocks();
    }
    Open();
    if (!IsUndamaged()) RescueRecords();
    Run("PRAGMA journal_mode=WAL", {});
    Run("PRAGMA synchronous=NORMAL", {});
    // Overwrites removed records with zeros. Otherwise a rescue, which also reads free blocks, would bring them back.
    Run("PRAGMA secure_delete=ON", {});
    Run("CREATE TABLE IF NOT EXISTS records (kind TEXT, id TEXT, json TEXT, PRIMARY KEY (kind, id)) WITHOUT ROWID", {});
}

// Replaces blocks that the disk cannot read with zeros. They then count as damaged, and the rest can be read.
void Store::SkipUnreadableBlocks() {
    constexpr std::size_t block = 4096;
    for (const std::string& part : {file, file + "-wal"}) {
        if (engine::Files::Read(part)) continue;  // the disk can read all of it
        int old = ::open(part.c_str(), O_RDONLY | O_CLOEXEC);
        if (old < 0) continue;  // there is no such file
        std::string bytes(fs::file_size(part), '\0');
        int lost = 0;
        for (std::size_t at = 0; at < bytes.size(); at += block) {
            std::size_t size = std::min(block, bytes.size() - at);
            bool isRead = ::pread(old, &bytes[at], size, off_t(at)) == ssize_t(size);
            if (!isRead) lost++;
        }
        ::close(old);
        if (!lost) continue;
        fs::remove(part + ".unreadable");
        fs::create_hard_link(part, part + ".unreadable");  // a link, so that the file exists at any moment
        engine::Files::Write(part, bytes);
        engine::LogError("The disk couldn't read " + std::to_string(lost) + " blocks of " + part +
                         ". Everything else is still there. The old file was kept as " + part + ".unreadable");
    }
}

void Store::Open() {
    if (sqlite3_open(file.c_str(), &database) != SQLITE_OK) ThrowDatabaseError();
    sqlite3_busy_timeout(database, 2000);
}
bool Store::IsUndamaged() {
    std::vector<std::string> verdict, broken;
    int result = Ask("PRAGMA quick_check(1)", {}, verdict);
    if (result == SQLITE_NOTADB || result == SQLITE_CORRUPT) return false;
    if (result != SQLITE_DONE) return true;  // any other error comes from the disk, not from damage
    // `quick_check` does not notice zeros inside a long record
    Ask("SELECT kind FROM records WHERE instr(json, char(0)) LIMIT 1", {}, broken);
    return verdict == std::vector<std::string>{"ok"} && broken.empty();
}

// Cuts damaged JSON before its first zero byte: complete fields and list items stay.
static std::string RepairJson(const std::string& json) {
    std::size_t damage = json.find('\0');
    if (damage == json.npos) return json;
    std::size_t end = 0;  // everything before this place stays
    std::string closing;  // what closes the JSON there
    std::string open;     // for each bracket that is open here, the one that will close it; the innermost is last
    bool isText = false;
    for (std::size_t i = 0; i < damage; i++) {
        char sign = json[i];
        if (isText && sign == '\\')
            i++;  // the sign behind it belongs to the text, even if it is a quotation mark
        else if (sign == '"')
            isText = !isText;
        if (isText || !std::strchr("{}[],", sign)) continue;
        if (sign == '{') open += '}';
        if (sign == '[') open += ']';
        if ((sign == '}' || sign == ']') && !open.empty()) open.pop_back();
        std::size_t list = open.find(']');
        bool isInsideListItem = list != open.npos && list + 1 < open.size();
        if (isInsideListItem) continue;  // a cut here would leave a part of the item
        end = sign == ',' ? i : i + 1;   // a bracket stays, a comma at the end does not
        closing.assign(open.rbegin(), open.rend());
    }
    return json.substr(0, end) + closing;
}

// Copies all readable records to a new file, which gets the world's name only when it is complete. Otherwise a full
// disk would leave an empty world that the next start takes for the real one.
void Store::RescueRecords() {
    Records records;
    std::vector<std::string> unused, version;
    Ask("PRAGMA wal_checkpoint(TRUNCATE)", {}, unused);  // moves all records into the main file
    CollectRecordsFromBothEnds(records);
    CollectRecordsWithNewFirstBlock(records);
    Ask("PRAGMA user_version", {}, version);  // holds how often the world was rescued, for `NextNumber`
    int earlierRescues = version.empty() ? 0 : std::atoi(version[0].c_str());
    std::string next = RescueFileName(file),
                kept = file + ".damaged-" + engine::DateTime::Now().ToString("yyyyMMdd-HHmmss");
    for (const char* part : {"", "-wal", "-shm"}) fs::remove(next + part);
    {
        Store store(next);
        store.Together([&] {
            for (auto& [key, json] : records) store.Write(key.first, key.second, RepairJson(json));
            int rescues = records.empty() ? 0 : earlierRescues + 1;  // without records, a new world begins
            store.Run("PRAGMA user_version = " + std::to_string(rescues), {});
        });
        store.Run("PRAGMA wal_checkpoint(TRUNCATE)", {});
    }
    sqlite3_close(database);
    database = nullptr;
    for (const char* part : {"-shm", "-wal", ""})
        if (fs::exists(file + part)) fs::rename(file + part, kept + part);
    fs::rename(next, file);
    engine::LogError(
        "The saved world in " + file + " was damaged. " +
        (records.empty() ? "A new one was started" : std::to_string(records.size()) + " of its records were rescued") +
        ". The damaged file was kept as " + kept);
    Open();
}

// Returns the JSON of a long record up to its damaged block. In the file, the JSON begins behind the record's key and
// goes on in further blocks. Four bytes name the next block; their first is zero, which no text contains.
static std::string ReadDamagedRecord(const std::string& bytes, const std::string& key) {
    constexpr std::size_t block = 4096, numberSize = 4;
    auto readNumber = [&](std::size_t at) {
        std::size_t number = 0;
        for (std::size_t i = at; i < std::min(at + numberSize, bytes.size()); i++)
            number = number << 8 | std::uint8_t(bytes[i]);
        return number;
    };
    std::size_t start = bytes.find(key + "{");
    if (start == bytes.npos) return "";
    std::size_t end = std::min(bytes.find('\0', start), bytes.size());
    std::string json = bytes.substr(start + key.size(), end - start - key.size());
    std::size_t next = readNumber(end);  // blocks count from 1; 0: there is no further one
    // damaged blocks can name each other in a circle, so the JSON may not grow longer than the file
    while (next && next * block <= bytes.size() && json.size() < bytes.size()) {
        std::size_t start = (next - 1) * block;
        json += bytes.substr(start + numberSize, block - numberSize);
        next = readNumber(start);
    }
    return json + '\0';  // by which `RepairJson` knows that it is damaged
}

// Reads all records in this order. A query ends at the first damaged block, so the caller reads from both ends. If only
// the JSON of a record is damaged, its key can still be read, and the query goes on behind it.
void Store::Collect(const std::string& order, Records& records) {
    const std::string from = " FROM records ORDER BY " + order, fromRow = from + " LIMIT -1 OFFSET ";
    std::vector<std::string> kinds;  // one for each record whose key can be read
    Ask("SELECT kind" + from, {}, kinds);
    std::size_t at = 0;
    while (at < kinds.size()) {
        std::vector<std::string> cells, key;  // cells: kind, id and JSON of each record, one after the other
        Ask("SELECT kind, id, json" + fromRow + std::to_string(at), {}, cells);
        for (std::size_t i = 0; i < cells.size(); i += 3)
            records[{std::move(cells[i]), std::move(cells[i + 1])}] = std::move(cells[i + 2]);
        at += cells.size() / 3;
        // the record at which the query has ended is damaged
        if (at < kinds.size()) Ask("SELECT kind, id" + fromRow + std::to_string(at), {}, key);
        if (key.size() > 1 && !records.contains({key[0], key[1]}))
            records[{key[0], key[1]}] = ReadDamagedRecord(engine::Files::Read(file).value_or(""), key[0] + key[1]);
        at++;
    }
}

void Store::CollectRecordsFromBothEnds(Records& records) {
    Collect("kind, id", records);
    Collect("kind DESC, id DESC", records);
}

// Reads the records from a copy whose first block, which may be damaged, is replaced with that of a new world. These
// two blocks differ only in the counts of blocks, which sqlite finds out itself where they are 0.
void Store::CollectRecordsWithNewFirstBlock(Records& records) {
    // the bytes that hold the counts of all blocks and of the free ones
    constexpr std::size_t block = 4096, counts = 28, countsEnd = 40;
    std::string bytes = engine::Files::Read(file).value_or(""), other = file + ".start";
    if (bytes.size() <= block) return;
    auto forget = [&] {
        for (const char* part : {"", "-wal", "-shm"}) fs::remove(other + part);
    };
    forget();
    Store(other).Run("PRAGMA journal_mode=DELETE", {});  // everything is in the main file then
    bytes.replace(0, block, engine::Files::Read(other).value_or("").substr(0, block));
    std::fill(bytes.begin() + counts, bytes.begin() + countsEnd, '\0');
    engine::Files::Write(other, bytes);
    {
        Store found;
        found.file = other;
        found.Open();
        found.CollectRecordsFromEachBlock(records);
    }
    forget();
}

// A damaged block that only leads to other blocks hides them all. So each block with records is read as if it was the
// first one of the table.
void Store::CollectRecordsFromEachBlock(Records& records) {
    constexpr std::size_t block = 4096;
    constexpr char fork = 2, leaf = 10;  // the first byte of blocks with records
    std::string bytes = engine::Files::Read(file).value_or("");
    Run("PRAGMA journal_mode=OFF", {});
    Run("PRAGMA synchronous=OFF", {});
    for (std::size_t at = 1; at * block < bytes.size(); at++) {
        if (bytes[at * block] != fork && bytes[at * block] != leaf) continue;
        Run("PRAGMA writable_schema=ON", {});
        Run("UPDATE sqlite_schema SET rootpage = ?", {std::to_string(at + 1)});
        Run("PRAGMA writable_schema=RESET", {});
        CollectRecordsFromBothEnds(records);
    }
}

void Store::ThrowDatabaseError() { Fail("the local world in " + file + ": " + sqlite3_errmsg(database)); }
Store::~Store() { sqlite3_close(database); }

// Appends the cells of all rows to `cells`. Returns SQLITE_DONE, or the error that ended the query.
int Store::Ask(const std::string& sql, std::initializer_list<std::string_view> values,
               std::vector<std::string>& cells) {
    sqlite3_stmt* statement = nullptr;
    if (int result = sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr)) return result;
    int index = 1, step;
    for (auto value : values) {
        const char* text = value.data() ? value.data() : "";  // a null pointer would be NULL, which equals nothing
        sqlite3_bind_text(statement, index, text, int(value.size()), SQLITE_TRANSIENT);
        index++;
    }
    while ((step = sqlite3_step(statement)) == SQLITE_ROW)
        for (int i = 0; i < sqlite3_column_count(statement); i++) {
            auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
            cells.emplace_back(text ? text : "", std::size_t(sqlite3_column_bytes(statement, i)));
        }
    sqlite3_finalize(statement);
    return step;
}
void Store::Run(const std::string& sql, std::initializer_list<std::string_view> values,
                const std::function<void(const std::string&)>& row) {
    std::vector<std::string> rows;
    if (Ask(sql, values, rows) != SQLITE_DONE) ThrowDatabaseError();
    if (row)
        for (auto& text : rows) row(text);
}

void Store::Checkpoint() {
    constexpr auto pause = std::chrono::seconds(5);
    auto now = std::chrono::steady_clock::now();
    int changes = sqlite3_total_changes(database);
    if (changes == changeCountAtCheckpoint || now - lastCheckpointTime < pause) return;
    lastCheckpointTime = now;
    std::vector<std::string> result;  // unused; after a failure, such as a full disk, the next call tries again
    if (Ask("PRAGMA wal_checkpoint(TRUNCATE)", {}, result) == SQLITE_DONE) changeCountAtCheckpoint = changes;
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
    std::string end = std::string(start) + "\xff";  // sorts behind all ids that begin with `start`
    Run("SELECT json FROM records WHERE kind = ? AND id >= ? AND id < ? ORDER BY id", {kind, start, end}, each);
}

std::int64_t Store::NextNumber(std::string_view series) {
    // So large that the new numbers also lie above those of the characters that exist in every world. Those begin at
    // 1,000,001.
    constexpr std::int64_t skippedByRescue = 2'000'000;
    std::int64_t next = 1;
    if (auto last = Read("number", series))
        next = std::atoll(last->c_str()) + 1;
    else  // a rescue may have lost this counter but kept records with its numbers, so skip them
        Run("PRAGMA user_version", {},
            [&](const std::string& rescues) { next += std::stoll(rescues) * skippedByRescue; });
    Write("number", series, std::to_string(next));
    return next;
}

void Store::Together(const std::function<void()>& work) {
    Run("BEGIN IMMEDIATE", {});
    try {
        work();
        Run("COMMIT", {});
    } catch (...) {
        if (!sqlite3_get_autocommit(database)) Run("ROLLBACK", {});  // on a full disk, sqlite has already rolled back
        throw;
    }
}

}  // namespace sandbox
