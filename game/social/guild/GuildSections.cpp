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
    GuildAttendencePossible = info["attendancePossible"].AsInt() == 1;
}

void GuildTable::Load() {
    std::optional<JSONNode> table = AssetBundleLoader::Json("jsonbundle", "GuildData");
    if (!table) Fail("the guild table is missing");
    g_GuildMemberMaxCount = (*table)[1].AsInt();
    if (GuildBuff < 1) return;
    double* bonuses[] = {&ExpBonus, &GoldDropBonus, &Fees, &GuildDefenseBonus, &GuildATK};
    for (int level = 1; level <= int(std::size(bonuses)); level++)
        *bonuses[level - 1] = GuildBuff >= level ? (*table)[2][level - 1][1].AsDouble() : 0;
}
