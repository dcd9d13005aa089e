// The tables in sandbox/tables, one file for each topic. The first row of a list names its columns.
#pragma once
#include <filesystem>
#include <string>

#include "engine/data/Json.h"

namespace sandbox {

std::filesystem::path TablesFolder();
// `topic` is the file's name without its ending, such as "dungeons".
engine::JSONNode ReadTopicTables(const std::string& topic);
// Throws if the file cannot be read; the message names it.
engine::JSONNode ReadTable(const std::string& path);
// Reads all tables, and throws if one cannot be read.
void CheckTables();

}  // namespace sandbox
