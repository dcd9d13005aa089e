// The tables in sandbox/tables, one file for each topic. A list of rows begins with one that names the columns.
#pragma once
#include <filesystem>
#include <string>

#include "engine/data/Json.h"

namespace sandbox {

std::filesystem::path TablesFolder();
engine::JSONNode ReadTopicTables(const std::string& topic);  // the file's name, such as "dungeons"
engine::JSONNode ReadTable(const std::string& path);         // throws with file and position if it cannot be read
// Reads all tables, and throws if one cannot be read.
void CheckTables();

}  // namespace sandbox
