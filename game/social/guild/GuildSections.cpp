// Reads the character's guild from the data that the server sends when the character enters the game, and loads the
// table of guild levels.
#include "game/assets/AssetBundleLoader.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stats.h"
#include "game/net/CharacterData.h"
#include "game/social/guild/GuildTable.h"

using namespace GameInformation;

CHARACTER_SECTION(guildInfo) {
    if (section.IsNull()) {
        GuildNames.clear();
        GuildID = 0;
        GuildGrade = GUILD_GRADE::NONE;
        return;
    }
    JSONNode info = section["info"];
    GuildID = info["id"].AsInt();
    GuildNames = info["name"].AsText();
    GuildGrade = GUILD_GRADE(info["role"].AsInt());
}

void GuildTable::Load() {
    std::optional<JSONNode> table = AssetBundleLoader::Json("jsonbundle", "GuildData");
    if (!table) Fail("the guild table is missing");
    constexpr int memberLimit = 1, buff = 2, bonus = 1;  // places in the table, and in the row of a buff's level
    g_GuildMemberMaxCount = (*table)[memberLimit].AsInt();
    if (GuildBuff < 1) return;
    double* bonuses[] = {&ExpBonus, &GoldDropBonus, &Fees, &GuildDefenseBonus, &GuildATK};
    for (int i = 0; i < int(std::size(bonuses)); i++)
        *bonuses[i] = GuildBuff > i ? (*table)[buff][i][bonus].AsDouble() : 0;
}
