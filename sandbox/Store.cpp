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

constexpr std::size_t blockSize = 4096;  // sqlite's files consist of blocks, which it numbers from 1
constexpr std::size_t blockNumberSize = 4;
static std::string RescueFileName(const std::string& file) { return file + ".new"; }
static void RemoveDatabase(const std::string& file) {
    for (const char* part : {"", "-wal", "-shm"}) fs::remove(file + part);
}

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

// Reads a file block by block. Blocks that the disk cannot read become zeros, and are counted in `lostBlocks`.
static std::string ReadWithGaps(const std::string& path, int& lostBlocks) {
    int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) return "";  // there is no such file
    std::string bytes(fs::file_size(path), '\0');
    for (std::size_t start = 0; start < bytes.size(); start += blockSize) {
        std::size_t size = std::min(blockSize, bytes.size() - start);
        bool isRead = ::pread(descriptor, &bytes[start], size, off_t(start)) == ssize_t(size);
        if (!isRead) lostBlocks++;
    }
    ::close(descriptor);
    return bytes;
}

// Replaces blocks that the disk cannot read with zeros. They then count as damaged, and the rest can be read.
void Store::SkipUnreadableBlocks() {
    for (const std::string& part : {file, file + "-wal"}) {
        if (engine::Files::Read(part)) continue;  // the disk can read all of it
        int lostBlocks = 0;
        std::string bytes = ReadWithGaps(part, lostBlocks);
        if (!lostBlocks) continue;
        std::string kept = part + ".unreadable";
        fs::remove(kept);
        fs::create_hard_link(part, kept);  // a link, so that the file exists at any moment
        engine::Files::Write(part, bytes);
        engine::LogError("The disk couldn't read " + std::to_string(lostBlocks) + " blocks of " + part +
                         ". Everything else is still there. The old file was kept as " + kept);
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

// Finds the last place where JSON can be cut so that only complete fields and list items stay. It must be given all
// signs that are outside of texts, one after the other.
struct JsonCut {
    std::size_t end = 0;  // everything before this place stays
    std::string closing;  // the brackets that close the JSON there

    void Follow(char sign, std::size_t place) {
        if (!std::strchr("{}[],", sign)) return;
        if (sign == '{') open += '}';
        if (sign == '[') open += ']';
        if ((sign == '}' || sign == ']') && !open.empty()) open.pop_back();
        if (IsInsideListItem()) return;         // a cut here would leave a part of the item
        end = sign == ',' ? place : place + 1;  // a bracket stays, a comma at the end does not
        closing.assign(open.rbegin(), open.rend());
    }

private:
    std::string open;  // for each bracket that is open now, the one that will close it; the innermost is last
    bool IsInsideListItem() const {
        std::size_t list = open.find(']');
        return list != open.npos && list + 1 < open.size();
    }
};

// Cuts damaged JSON before its first zero byte: complete fields and list items stay.
static std::string RepairJson(const std::string& json) {
    std::size_t damage = json.find('\0');
    if (damage == json.npos) return json;
    JsonCut cut;
    bool isText = false;
    for (std::size_t i = 0; i < damage; i++) {
        char sign = json[i];
        if (isText && sign == '\\')
            i++;  // the sign behind it belongs to the text, even if it is a quotation mark
        else if (sign == '"')
            isText = !isText;
        else if (!isText)
            cut.Follow(sign, i);
    }
    return json.substr(0, cut.end) + cut.closing;
}

Store::Records Store::CollectReadableRecords() {
    Records records;
    std::vector<std::string> unused;
    Ask("PRAGMA wal_checkpoint(TRUNCATE)", {}, unused);  // moves all records into the main file
    CollectRecordsFromBothEnds(records);
    CollectRecordsWithNewFirstBlock(records);
    return records;
}
// Returns how often the world was rescued before. `NextNumber` depends on it.
int Store::RescueCount() {
    std::vector<std::string> version;
    Ask("PRAGMA user_version", {}, version);
    return version.empty() ? 0 : std::atoi(version[0].c_str());
}
void Store::CreateFile(const std::string& path, const Records& records, int rescueCount) {
    RemoveDatabase(path);
    Store store(path);
    store.Together([&store, &records, rescueCount] {
        for (auto& [key, json] : records) store.Write(key.first, key.second, RepairJson(json));
        store.Run("PRAGMA user_version = " + std::to_string(rescueCount), {});
    });
    store.Run("PRAGMA wal_checkpoint(TRUNCATE)", {});
}

// Copies all readable records to a new file, which gets the world's name only when it is complete. Otherwise a full
// disk would leave an empty world that the next start takes for the real one.
void Store::RescueRecords() {
    Records records = CollectReadableRecords();
    bool beginsNewWorld = records.empty();
    std::string rescued = RescueFileName(file),
                kept = file + ".damaged-" + engine::DateTime::Now().ToString("yyyyMMdd-HHmmss");
    CreateFile(rescued, records, beginsNewWorld ? 0 : RescueCount() + 1);
    sqlite3_close(database);
    database = nullptr;
    for (const char* part : {"-shm", "-wal", ""})
        if (fs::exists(file + part)) fs::rename(file + part, kept + part);
    fs::rename(rescued, file);
    std::string result =
        beginsNewWorld ? "A new one was started" : std::to_string(records.size()) + " of its records were rescued";
    engine::LogError("The saved world in " + file + " was damaged. " + result + ". The damaged file was kept as " +
                     kept);
    Open();
}

// Returns the number of a block, which stands at this place in the file.
static std::size_t ReadBlockNumber(const std::string& bytes, std::size_t place) {
    std::size_t number = 0;
    for (std::size_t i = place; i < std::min(place + blockNumberSize, bytes.size()); i++)
        number = number << 8 | std::uint8_t(bytes[i]);
    return number;
}
// Adds the further blocks of a long record. Each begins with the number of the next one, or with 0 if it is the last.
static void AddFurtherBlocks(std::string& json, const std::string& bytes, std::size_t firstBlock) {
    std::size_t block = firstBlock;
    // damaged blocks can name each other in a circle, so the JSON may not grow longer than the file
    while (block && block * blockSize <= bytes.size() && json.size() < bytes.size()) {
        std::size_t start = (block - 1) * blockSize;
        json += bytes.substr(start + blockNumberSize, blockSize - blockNumberSize);
        block = ReadBlockNumber(bytes, start);
    }
}

// Returns the JSON of a long record up to its damaged block. In the file, the JSON begins behind the record's key and
// goes on in further blocks. Behind its first part stands the number of the next block, which begins with a zero byte.
static std::string ReadDamagedRecord(const std::string& bytes, const std::string& key) {
    std::size_t record = bytes.find(key + "{");
    if (record == bytes.npos) return "";
    std::size_t jsonStart = record + key.size();
    std::size_t jsonEnd = std::min(bytes.find('\0', record), bytes.size());
    std::string json = bytes.substr(jsonStart, jsonEnd - jsonStart);
    AddFurtherBlocks(json, bytes, ReadBlockNumber(bytes, jsonEnd));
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

// Returns the first block of a new world, which is created in this file for a moment.
std::string Store::FirstBlockOfNewWorld(const std::string& path) {
    RemoveDatabase(path);
    Store(path).Run("PRAGMA journal_mode=DELETE", {});  // everything is in the main file then
    return engine::Files::Read(path).value_or("").substr(0, blockSize);
}

// Reads the records from a copy whose first block, which may be damaged, is replaced with that of a new world. These
// two blocks differ only in the counts of blocks, which sqlite finds out itself where they are 0.
void Store::CollectRecordsWithNewFirstBlock(Records& records) {
    constexpr std::size_t counts = 28, countsEnd = 40;  // the bytes with the counts of all blocks and of the free ones
    std::string bytes = engine::Files::Read(file).value_or("");
    if (bytes.size() <= blockSize) return;
    std::string copy = file + ".start";
    bytes.replace(0, blockSize, FirstBlockOfNewWorld(copy));
    std::fill(bytes.begin() + counts, bytes.begin() + countsEnd, '\0');
    engine::Files::Write(copy, bytes);
    {
        Store found;
        found.file = copy;
        found.Open();
        found.CollectRecordsFromEachBlock(records);
    }
    RemoveDatabase(copy);
}

// A damaged block that only leads to other blocks hides them all. So each block with records is read as if it was the
// first one of the table.
void Store::CollectRecordsFromEachBlock(Records& records) {
    constexpr char fork = 2, leaf = 10;  // the first byte of blocks with records
    std::string bytes = engine::Files::Read(file).value_or("");
    Run("PRAGMA journal_mode=OFF", {});
    Run("PRAGMA synchronous=OFF", {});
    for (std::size_t at = 1; at * blockSize < bytes.size(); at++) {
        char type = bytes[at * blockSize];
        if (type != fork && type != leaf) continue;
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
