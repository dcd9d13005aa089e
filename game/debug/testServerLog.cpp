#include "game/debug/testServerLog.h"

#include "engine/net/Http.h"
#include "game/net/WWWUtility.h"

void testServerLog::ErrorPueh(std::string text) { Http::Post(WWWUtility::Url("Log/Play_Log"), {{"logphp", text}}); }
