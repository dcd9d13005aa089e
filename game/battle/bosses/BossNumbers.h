// A single great monster as the server tells of it: {"Monster_Level": 30, "HP": 1e6...}, in the order in which it
// travels.
#pragma once
#include "engine/core/Value.h"
#include "engine/data/Json.h"
#include "game/core/Game.h"

inline std::vector<Value> BossNumbers(const JSONNode& boss) {
    auto whole = [&](const char* key) { return boss[key].AsInt(); };
    auto part = [&](const char* key) { return boss[key].AsFloat(); };
    return {whole("Monster_Level"),
            boss["HP"].AsDouble(),
            boss["Attack_Min"].AsDouble(),
            boss["Attack_Max"].AsDouble(),
            boss["DEF"].AsDouble(),
            whole("CRIT_Rate"),
            whole("CRIT_DMG"),
            part("Monster_MovementSpeed"),
            part("MS_TimeScale"),
            part("ASPD_TimeScale"),
            whole("Last_Wave"),
            whole("Points"),
            whole("Bonus_Exp")};
}
