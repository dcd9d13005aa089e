// For developers who make an edition: writes `BuildData` to the player's folder, as a file like `BuildData.json` among
// the resources.
#pragma once

void SaveBuildData();
