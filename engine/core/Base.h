// Failures, the log and checked containers, for every file of the engine and the game.
#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

// Thrown when a checked access fails. The engine catches it around each callback, task step, tap and message, logs one
// line and goes on with the rest, so game code need not catch it.
class Failure : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};
[[noreturn]] void Fail(const std::string& message);

// Both write one line to the log. Error lines begin with "ERROR "; the tools that play the game by themselves report
// them as failures.
void Log(std::string_view line);
void LogError(std::string_view line);
// The function sees every line of the log before it is printed, and returns false to keep it from being printed. Tests
// collect lines with it.
using LogWatcher = std::function<bool(bool isError, std::string_view line)>;
LogWatcher SetLogWatcher(LogWatcher watcher);  // returns the previous watcher

// Runs `work`. If it throws, logs one line that begins with `where`, and returns false.
template <class Work>
bool Guard(std::string_view where, Work&& work) {
    try {
        work();
        return true;
    } catch (const std::exception& failure) {
        LogError(std::string(where) + ": " + failure.what());
    }
    return false;
}

// A vector whose index is checked.
template <class T>
class List : public std::vector<T> {
public:
    using Base = std::vector<T>;
    using Base::Base;
    using typename Base::const_reference;
    using typename Base::reference;

    reference operator[](std::int64_t index) { return Base::operator[](CheckedIndex(index)); }
    const_reference operator[](std::int64_t index) const { return Base::operator[](CheckedIndex(index)); }
    int Count() const { return int(Base::size()); }
    void Add(T value) { Base::push_back(std::move(value)); }
    bool Contains(const T& value) const { return IndexOf(value) >= 0; }
    int IndexOf(const T& value) const {
        auto found = std::find(Base::begin(), Base::end(), value);
        return found == Base::end() ? -1 : int(found - Base::begin());
    }
    bool Remove(const T& value) {  // removes the first equal value; false if there is none
        int index = IndexOf(value);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(std::int64_t index) { Base::erase(Base::begin() + std::ptrdiff_t(CheckedIndex(index))); }

private:
    std::size_t CheckedIndex(std::int64_t index) const {
        if (index < 0 || index >= std::int64_t(Base::size()))
            Fail("index " + std::to_string(index) + " is outside a list of " + std::to_string(Base::size()));
        return std::size_t(index);
    }
};

struct TextHash {  // lets a map with std::string keys be searched with a std::string_view
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

// A map that keeps the order in which its keys were added.
// [] and At throw if the key is missing. Add throws if the key is there already.
template <class K, class V>
class Dict {
    static constexpr bool keysAreText = std::is_same_v<K, std::string>;
    using Hash = std::conditional_t<keysAreText, TextHash, std::hash<K>>;

public:
    using Entry = std::pair<K, V>;
    using Key = std::conditional_t<keysAreText, std::string_view, const K&>;
    Dict() = default;
    Dict(std::initializer_list<Entry> entries) {
        for (auto& entry : entries) Add(entry.first, entry.second);
    }

    V& operator[](Key key) { return entries[std::size_t(Position(key))].second; }
    const V& operator[](Key key) const { return entries[std::size_t(Position(key))].second; }
    const V& At(Key key) const { return (*this)[key]; }
    V* Find(Key key) {
        auto found = positions.find(key);
        return found == positions.end() ? nullptr : &entries[found->second].second;
    }
    const V* Find(Key key) const { return const_cast<Dict*>(this)->Find(key); }
    V Get(Key key, V otherwise = {}) const {
        auto* value = Find(key);
        return value ? *value : otherwise;
    }
    bool Contains(Key key) const { return positions.find(key) != positions.end(); }
    V& Add(Key key, V value) {
        if (Contains(key)) Fail("the key " + Name(key) + " is there already");
        return Set(key, std::move(value));
    }
    V& Set(Key key, V value) {
        if (V* old = Find(key)) return *old = std::move(value);
        positions.emplace(K(key), entries.size());
        return entries.emplace_back(K(key), std::move(value)).second;
    }
    V& GetOrAdd(Key key) {
        V* old = Find(key);
        return old ? *old : Set(key, V());
    }
    bool Remove(Key key) {
        auto found = positions.find(key);
        if (found == positions.end()) return false;
        std::size_t gone = found->second;
        positions.erase(found);
        entries.erase(entries.begin() + std::ptrdiff_t(gone));
        for (auto& [other, position] : positions) position -= position > gone;
        return true;
    }
    void Clear() {
        entries.clear();
        positions.clear();
    }
    int Count() const { return int(entries.size()); }
    bool Empty() const { return entries.empty(); }
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

private:
    std::size_t Position(Key key) const {
        auto found = positions.find(key);
        if (found == positions.end()) Fail("there is no key " + Name(key));
        return found->second;
    }
    static std::string Name(Key key) {
        if constexpr (keysAreText)
            return "\"" + std::string(key) + "\"";
        else if constexpr (std::is_arithmetic_v<K>)
            return std::to_string(key);
        else
            return "of this value";
    }
    std::vector<Entry> entries;
    std::unordered_map<K, std::size_t, Hash, std::equal_to<>> positions;
};

}  // namespace engine
