// Files of this player and of the game. Whatever is written appears whole or not at all.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/ClassInfo.h"

namespace engine {

class Files {
public:
    // The persistent folder. By default $GAME_DATA, else a folder in the user's home.
    static const std::string& DataFolder();
    static void SetDataFolder(const std::string& folder);
    // The path of a file in that folder; fails if the name leads out of it.
    static std::string DataPath(std::string_view name);
    // The files that come with the game: $GAME_CONTENT, else the nearest "content" at or above the folder of the
    // program or the current one.
    static const std::string& ContentFolder();

    static std::optional<std::string> Read(const std::string& path);
    // Fails with the reason if the file cannot be written. With `mayBeLost` it does not wait for the disk: for files
    // that can be downloaded or made again.
    static void Write(const std::string& path, std::string_view bytes, bool mayBeLost = false);
    static bool Remove(const std::string& path);

    // Returns the path of a file that comes with the game, by its name without extension ("BuildData",
    // "XmlData/CompanionInfo"). Returns nothing if the file is missing, or if the name would lead out of the folder, as
    // names also come from servers.
    static std::optional<std::string> ResourcePath(std::string_view name);
    static std::optional<std::string> ReadResource(std::string_view name);
};

// Small records in the persistent folder. A damaged file reads as a missing one and is put aside.
void SaveRecordText(std::string_view name, const std::string& json);
std::optional<std::string> LoadRecordText(std::string_view name);
template <class T>
void SaveRecord(std::string_view name, const T& record) {
    SaveRecordText(name, ToJson(record));
}
template <class T>
bool LoadRecord(std::string_view name, T& record) {
    auto json = LoadRecordText(name);
    return json && FromJson(record, *json);
}

}  // namespace engine
