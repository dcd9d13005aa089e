#include "game/social/guild/GuildRecords.h"

#include "engine/data/Format.h"
#include "engine/draw/Sprite.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Properties.h"
#include "game/core/text/Localization.h"

using namespace GameInformation;

// --- Buffs

List<GuildBuffData> GuildBuffData::Read(const JSONNode& buffs) {
    List<GuildBuffData> all;
    for (int i = 0; i < buffs.Count(); i++) {
        JSONNode buff = buffs[i];
        all.Add({.spriteName = buff["iconSpriteName"].AsText(),
                 .buffDescription = buff["comment"].AsText(),
                 .buffId = buff["id"].AsInt(),
                 .level = buff["level"].AsInt(),
                 .nextLevel = buff["nextLevel"].AsInt(),
                 .diaPrice = buff["dia_price"].AsInt(),
                 .pointPrice = buff["point_price"].AsInt(),
                 .levelUpChance = buff["chance"].AsInt(),
                 .value = buff["value"].AsFloat(),
                 .nextValue = buff["nextValue"].AsFloat(),
                 .isMultiply = buff["isMultiply"].AsInt() == 1});
    }
    return all;
}

std::string GuildBuffData::Words(float share) const {
    std::string name = Localization::Localize(buffDescription), mark = "[" + Localization::Localize("Guild") + "]";
    if (auto place = name.find(mark); place != name.npos) name.erase(place, mark.size());
    return Format(isMultiply ? "{0} x{1:0.##}%" : "{0} +{1:0.##}%", name, share * 100);
}

// --- The guild

bool GuildMemberData::IsOwnCharacter() const { return id == UserIDRandNumber && gender == CharacterPlayer; }
bool GuildData::IsOwnGuild() const { return id && id == GuildID; }
std::string GuildData::Members() const { return std::to_string(memberCount) + " / " + std::to_string(maxMembers); }
Sprite GuildData::Emblem(std::string_view name) { return Sprites::Find("guildemblembundle", name); }

constexpr bool updatesPower = false, sendsStats = false;  // both are done once, when all buffs have changed

// Guild buffs that the character has from another guild, or of an older level. Returns whether there were any.
static bool RemoveOtherGuildBuffs(const List<int>& wanted) {
    constexpr int firstGuildBuff = 10000;
    auto& manager = BuffManager::Instance();
    bool hasChanged = false;
    for (auto& held : List<Buff>(manager.Buffs())) {
        const bool isOutdated = held.BuffId >= firstGuildBuff && !wanted.Contains(held.BuffId);
        if (!isOutdated) continue;
        manager.RemoveBuff(held, updatesPower, sendsStats);
        hasChanged = true;
    }
    return hasChanged;
}
static bool AddMissingBuffs(const List<int>& wanted) {
    constexpr double endless = 0;
    auto& manager = BuffManager::Instance();
    bool hasChanged = false;
    for (int id : wanted) {
        if (manager.HasBuff(id)) continue;
        manager.AddBuffToBuffId(id, endless, updatesPower);
        hasChanged = true;
    }
    return hasChanged;
}

void GuildData::Strengthen() const {
    List<int> wanted;
    for (auto& buff : buffs)
        if (buff.level) wanted.Add(buff.TimedBuffId());
    const bool hasRemoved = RemoveOtherGuildBuffs(wanted), hasAdded = AddMissingBuffs(wanted);
    if (hasRemoved || hasAdded) CoroutineHandler::Instance()->RunCoroutine(GameStatsInfo::UpdateStatsInfoToPHP());
    BuffManager::CallPower();  // the combat power changes with the guild's buffs
}

void GuildData::Enter() const {
    GuildID = id;
    if (GuildNames != guildName) {
        GuildNames = guildName;
        GameInfoProperties::SetProperties();
    }
    for (auto& member : members)
        if (member.IsOwnCharacter() && member.grade != GUILD_GRADE::NONE) GuildGrade = member.grade;
    Strengthen();
}
void GuildData::Leave() {
    GuildID = 0;
    GuildGrade = GUILD_GRADE::NONE;
    GuildNames.clear();
    GuildData().Strengthen();
    GameInfoProperties::SetProperties();
}

GuildData GuildData::ReadListRow(const JSONNode& row) {
    return {.id = row.HasKey("guildId") ? row["guildId"].AsInt() : row["id"].AsInt(),
            .level = row["level"].AsInt(),
            .memberCount = row["playersCount"].AsInt(),
            .maxMembers = row["maxPlayers"].AsInt(),
            .emblemName = row["emblem"].AsText(),
            .guildName = row["name"].AsText(),
            .masterName = row["masterName"].AsText(),
            .description = row["introduce"].AsText(),
            .isOpenToAll = row["joinType"].AsInt() != 0,
            .hasApplied = row["hasApplied"].AsInt() == 1};
}

// Translates when a member was last online. "3 hours ago" comes as its key and, behind an "@", the number.
static std::string LastSeen(const std::string& state) {
    auto parts = Split(state, '@');
    std::string text = Localization::Localize(parts[0]);
    return parts.Count() > 1 ? Format(text, parts[1]) : text;
}

static GuildMemberData ReadMember(const JSONNode& row) {
    const int role = row["role"].AsInt();
    const bool isKnown = role >= int(GUILD_GRADE::MASTER) && role <= int(GUILD_GRADE::MEMBER);
    return {.id = row["charId"].AsInt(),
            .gender = row["charGen"].AsInt(),
            .level = row["PlayerLevel"].AsInt(),
            .grade = isKnown ? GUILD_GRADE(role) : GUILD_GRADE::NONE,
            .name = row["PlayerCharacterName"].AsText(),
            .connectDate = LastSeen(row["State"].AsText())};
}

GuildData GuildData::Read(const JSONNode& answer) {
    enum { Experience = 2, Points, Contribution };  // places in "attendanceReward", behind gold and stamina
    const JSONNode info = answer["info"], players = answer["playersInfo"], gains = answer["attendanceReward"];
    GuildData guild = ReadListRow(info);
    guild.points = info["point"].AsInt();
    guild.diamonds = info["dia"].AsInt();
    guild.pause = info["pause"].AsInt();
    guild.levelRank = info["levelRank"].AsInt();
    guild.powerRank = info["powerRank"].AsInt();
    guild.exp = info["exp"].AsInt();
    guild.requiredExp = info["requiedExp"].AsInt();
    guild.attendanceExp = gains[Experience]["count"].AsInt();
    guild.attendancePoints = gains[Points]["count"].AsInt();
    guild.attendanceContribution = gains[Contribution]["count"].AsInt();
    for (int i = 0; i < players.Count(); i++) guild.members.Add(ReadMember(players[i]));
    guild.buffs = GuildBuffData::Read(answer["buff"]);
    return guild;
}
