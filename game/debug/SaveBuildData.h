// For whoever makes an edition: writes the build record to the player's folder, as the resource of its name has it.
#pragma once

void SaveBuildData();
