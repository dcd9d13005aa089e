// This world's tables: a file of sandbox/tables for each topic. A list there begins with the names of its columns.
#pragma once
#include <filesystem>
#include <string>

#include "engine/data/Json.h"

namespace sandbox {

std::filesystem::path TablesFolder();
engine::JSONNode ReadTopicTables(const std::string& topic);  // "dungeons"
engine::JSONNode ReadTable(const std::string& path);         // fails with the file and place of what cannot be read
void CheckTables();

}  // namespace sandbox
