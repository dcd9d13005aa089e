#include "game/debug/SaveBuildData.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Files.h"
#include "game/core/Game.h"
#include "game/core/records/BuildData.h"

void SaveBuildData() { SaveRecord("/Resources/BuildData.json", BuildData::Instance()); }
