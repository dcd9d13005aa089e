// Files of this player, and those that come with the game. A write that fails leaves the old file as it was.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/ClassInfo.h"

namespace engine {

class Files {
public:
    // The folder where the game keeps its own files: $GAME_DATA if that is set, else a folder in the user's home.
    static const std::string& DataFolder();
    static void SetDataFolder(const std::string& folder);
    // The path of a file in that folder. Throws if the name leads out of the folder.
    static std::string DataPath(std::string_view name);
    // The folder of the files that come with the game: $GAME_CONTENT if that is set, else the nearest folder "content"
    // at or above the program's folder or the current one.
    static const std::string& ContentFolder();

    static std::optional<std::string> Read(const std::string& path);
    // Throws, with the reason, if the file cannot be written. With `mayBeLost` it does not wait until the disk has
    // stored the file: for files that can be downloaded or made again.
    static void Write(const std::string& path, std::string_view bytes, bool mayBeLost = false);
    static bool Remove(const std::string& path);

    // Returns the path of a file that comes with the game, by its name without extension ("BuildData",
    // "XmlData/CompanionInfo"). Returns nothing if the file is missing, or if the name would lead out of the folder, as
    // names also come from servers.
    static std::optional<std::string> ResourcePath(std::string_view name);
    static std::optional<std::string> ReadResource(std::string_view name);
};

// Small records in the data folder. A damaged file counts as missing, and ".damaged" is added to its name.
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
