// Requests to the server's guild scripts. The caller reads their answers.
#pragma once
#include "game/core/records/GuildGrade.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct GuildData;

struct Renew_Guild_Instance : ServerRequestArea {
    enum GUILD_APPLY_TYPE { NONE, JOIN, OUT };  // for applications: NONE lists them, JOIN accepts, OUT rejects
    static constexpr int notInGuildCode = -602, noSuchGuildCode = -603, alreadyAppliedCode = -612, ownGuildId = 0;
    struct Sorting {
        int level = 0, joinType = 0, date = 0;
    };

    TaskOf<Answer> CreateGuild(std::string name, std::string introduce, std::string emblem, int joinType);
    TaskOf<Answer> GetGuildInfo(int guildId);  // shows no message for `notInGuildCode`
    TaskOf<Answer> JoinOrQuitGuild(GUILD_APPLY_TYPE type, int guildId);
    TaskOf<Answer> GetGuildListInfo(Sorting sorting, std::string guildName);
    TaskOf<Answer> GuildBuyBuff(int type, int buffId);
    TaskOf<Answer> GuildChangeGrade(int id, int gender, int serverId, GUILD_GRADE grade);
    TaskOf<Answer> GuildBanishMember(int id, int gender, int serverId);
    TaskOf<Answer> GuildAttendence();
    TaskOf<Answer> GetGuildNews(int page);
    TaskOf<Answer> GuildJoinAcceptOrList(GUILD_APPLY_TYPE type, int waitingNum);
    TaskOf<Answer> GuildChangeInfo(std::string emblem, int joinType, std::string introduce);
    // Loads the player's own guild, changes it and saves it, so that changes by others are kept. Returns false if the
    // server refuses.
    TaskOf<bool> EditOwnGuild(std::function<void(GuildData& now)> change);
    TaskOf<Answer> GuildDonate(int dia);
    TaskOf<Answer> GetGuildQuest();
    TaskOf<Answer> GuildFreepassJoin(int guildId, bool isAccept);
};
