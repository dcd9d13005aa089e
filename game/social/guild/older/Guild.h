// What is asked of the guilds' older scripts. They know guilds by name, and their members' positions as 8 to 10.
// Answers are read by who asks; a refusal has been told.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Guild_Instance : ServerArea {
    enum Position { Member = 8, SubMaster, Master };
    enum JoinResult { AtOnce = 2, Applied = 3 };

    // --- A guild
    TaskOf<Answer> GuildData(std::string GuildName);
    TaskOf<Answer> GetGuildPlayerData(std::string GuildName);
    TaskOf<Answer> LoadRankingData(int first = 1, int last = 10);
    TaskOf<Answer> RandomGuildData();
    TaskOf<Answer> CreateGuildPHP(std::string guildName, bool isFree, std::string introduce, std::string emblem);
    TaskOf<Answer> OnModifyData(std::string emblem, bool isFree, std::string introduce);

    // --- Who belongs to it
    TaskOf<Answer> JoinGuild(std::string GuildName);
    TaskOf<Answer> GuildLeave();
    TaskOf<Answer> SingUpData();
    TaskOf<Answer> Accept_And_Refuse(bool accepts, int PlayerID, int playerGender);
    TaskOf<Answer> SetDelegationAndAppointment(int NextPosition, int PlayerID, int gender);
    TaskOf<Answer> ExitPlayer(int PlayerID, int Gender);

    // --- What they do
    TaskOf<Answer> NewsData();
    TaskOf<Answer> GuildCompensation();  // for having attended
    TaskOf<Answer> LoadFundData();
    TaskOf<Answer> DonatePHP(std::int64_t target_Gold);
    TaskOf<Answer> Divide_Guild_Gold(std::int64_t left, std::int64_t each, int people);

    // --- What somebody wears on neck and fingers: newer games learn it with all the gear
    TaskOf<Answer> LoadInfomation(int id, int gender, std::string name = {});
    TaskOf<Answer> OrherCompanionData(int slot, int id, int gender);  // a companion, by its place in the team

    // --- Allies
    TaskOf<Answer> AllianceData();  // who asks for it
    TaskOf<Answer> OtherGuildAlliance(std::string GuildName);
    TaskOf<Answer> Guild_Alliance(bool accepts, std::string GuildName);
    TaskOf<Answer> ReleaseAlliance(std::string GuildName);

    static std::string DateCalculation(const std::string& Date);  // "Last login : 3 days ago"
};
