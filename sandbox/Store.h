// The local world's database: records by kind and id, in one file. A record's kind is the name of its struct, so
// renaming a struct loses what is stored. Whatever a request has stored survives a crash of this program; a power cut
// may cost the last seconds. If the file is damaged, everything that can still be read is kept.
#pragma once
#include <chrono>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/ClassInfo.h"

struct sqlite3;

namespace sandbox {

class Store {
public:
    explicit Store(const std::string& file);  // ":memory:" for tests
    ~Store();
    Store(const Store&) = delete;

    template <class T>
    std::optional<T> Get(std::string_view id) {
        T record;
        if (auto json = Read(engine::classInfo<T>.name, id); json && engine::FromJson(record, *json)) return record;
        return {};
    }
    template <class T>
    void Put(std::string_view id, const T& record) {
        Write(engine::classInfo<T>.name, id, engine::ToJson(record));
    }
    template <class T>
    void Remove(std::string_view id) {
        Erase(engine::classInfo<T>.name, id);
    }
    template <class T>
    std::vector<T> All(std::string_view idStart = {}) {  // in order of their ids
        std::vector<T> all;
        List(engine::classInfo<T>.name, idStart, [&](const std::string& json) {
            if (T record; engine::FromJson(record, json)) all.push_back(std::move(record));
        });
        return all;
    }
    std::int64_t NextNumber(std::string_view series);  // 1, 2, 3...; never the same number twice

    // Runs `work` as one transaction: if it throws, or the program is killed, nothing of it is stored.
    void Together(const std::function<void()>& work);

    // Call it often: at most every 5 seconds it moves new records from the "-wal" file beside the main file into the
    // main file. One damaged block in the "-wal" file would cost all records behind it.
    void Checkpoint();

private:
    Store() = default;
    std::optional<std::string> Read(std::string_view kind, std::string_view id);
    void Write(std::string_view kind, std::string_view id, const std::string& json);
    void Erase(std::string_view kind, std::string_view id);
    void List(std::string_view kind, std::string_view idStart, const std::function<void(const std::string&)>& each);
    int Ask(const std::string& sql, std::initializer_list<std::string_view> values, std::vector<std::string>& cells);
    void Run(const std::string& sql, std::initializer_list<std::string_view> values,
             const std::function<void(const std::string&)>& row = {});
    [[noreturn]] void ThrowDatabaseError();
    void SkipUnreadableBlocks();
    void Open();
    bool IsUndamaged();
    void RescueRecords();
    int RescueCount();
    using Records = std::map<std::pair<std::string, std::string>, std::string>;  // JSON of records, by kind and id
    static void CreateFile(const std::string& path, const Records& records, int rescueCount);
    static std::string FirstBlockOfNewWorld(const std::string& path);
    Records CollectReadableRecords();
    void Collect(const std::string& order, Records& records);
    void CollectRecordsFromBothEnds(Records& records);
    void CollectRecordsWithNewFirstBlock(Records& records);
    void CollectRecordsFromEachBlock(Records& records);
    std::string file;
    sqlite3* database = nullptr;
    int changeCountAtCheckpoint = 0;  // sqlite's count of changes at the last checkpoint
    std::chrono::steady_clock::time_point lastCheckpointTime{};
};

}  // namespace sandbox
