// Writes `BuildData` to the file "Resources/BuildData.json" in the player's folder, for developers who prepare a build.
#pragma once

void SaveBuildData();
