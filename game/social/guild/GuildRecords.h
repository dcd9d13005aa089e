// A guild as its screens show it.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"
#include "game/core/records/GuildGrade.h"

struct GuildBuffData {
    std::string spriteName, buffDescription;  // buffDescription: a key for translation
    int buffId = 0, level = 0, nextLevel = 0, diaPrice = 0, pointPrice = 0, levelUpChance = 0;
    float value = 0, nextValue = 0;  // shares: 0.04 is 4%
    bool isMultiply = false;

    static List<GuildBuffData> Read(const JSONNode& buffs);
    std::string Words(float share) const;                       // such as "Attack +4%"
    int TimedBuffId() const { return buffId * 10000 + level; }  // its id among the character's buffs
};

struct GuildMemberData {
    int id = 0, gender = 0, level = 0;
    GUILD_GRADE grade = GUILD_GRADE::NONE;
    std::string name, connectDate;
    bool IsOwnCharacter() const;
};

struct GuildData {  // filled from a row of the guild list, from an invitation, or from the whole guild's data
    int id = 0, level = 0, memberCount = 0, maxMembers = 0;
    std::string emblemName, guildName, masterName, description;
    bool isOpenToAll = false;  // anybody may join at once
    bool hasApplied = false;   // the player has applied, and the guild has not answered yet

    int pause = 0;  // days that a player must wait between leaving it and joining another guild
    int points = 0, diamonds = 0, levelRank = 0, powerRank = 0, exp = 0, requiredExp = 0;
    List<GuildMemberData> members;
    List<GuildBuffData> buffs;
    int attendanceExp = 0, attendancePoints = 0, attendanceContribution = 0;

    static GuildData ReadListRow(const JSONNode& row);
    static GuildData Read(const JSONNode& answer);
    bool IsOwnGuild() const;
    std::string Members() const;  // such as "3 / 22"
    static Sprite Emblem(std::string_view name);
    void Strengthen() const;  // gives its buffs to the character
    void Enter() const;       // call it when the player has joined, or the guild has changed
    static void Leave();      // call it when the player is in no guild any more
};
