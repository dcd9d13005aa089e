// Requests to the server's older guild scripts. They identify guilds by name, and number members' positions from 8 to
// 10. The caller reads the answer; if the server refuses, the player has already read a message about it.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Guild_Instance : ServerRequestArea {
    enum Position { Member = 8, SubMaster, Master };
    enum JoinResult { AtOnce = 2, Applied = 3 };

    // --- A guild
    TaskOf<Answer> GuildData(std::string GuildName);
    TaskOf<Answer> GetGuildPlayerData(std::string GuildName);
    TaskOf<Answer> LoadRankingData(int first = 1, int last = 10);
    TaskOf<Answer> RandomGuildData();
    TaskOf<Answer> CreateGuildPHP(std::string guildName, bool isFree, std::string introduce, std::string emblem);
    TaskOf<Answer> OnModifyData(std::string emblem, bool isFree, std::string introduce);

    // --- Members
    TaskOf<Answer> JoinGuild(std::string GuildName);
    TaskOf<Answer> GuildLeave();
    TaskOf<Answer> SingUpData();
    TaskOf<Answer> Accept_And_Refuse(bool accepts, int PlayerID, int playerGender);
    TaskOf<Answer> SetDelegationAndAppointment(int NextPosition, int PlayerID, int gender);
    TaskOf<Answer> ExitPlayer(int PlayerID, int Gender);

    // --- News, attendance and funds
    TaskOf<Answer> NewsData();
    TaskOf<Answer> GuildCompensation();  // the reward for attendance
    TaskOf<Answer> LoadFundData();
    TaskOf<Answer> DonatePHP(std::int64_t target_Gold);
    TaskOf<Answer> Divide_Guild_Gold(std::int64_t left, std::int64_t each, int people);

    // --- Accessories of a player. The newer requests return them together with all his equipment.
    TaskOf<Answer> LoadInfomation(int id, int gender, std::string name = {});
    // Loads the accessories of that player's companion in this slot of his team.
    TaskOf<Answer> OrherCompanionData(int slot, int id, int gender);

    // --- Allies
    TaskOf<Answer> AllianceData();  // loads the guilds that ask for an alliance
    TaskOf<Answer> OtherGuildAlliance(std::string GuildName);
    TaskOf<Answer> Guild_Alliance(bool accepts, std::string GuildName);
    TaskOf<Answer> ReleaseAlliance(std::string GuildName);

    static std::string DateCalculation(const std::string& Date);  // such as "Last login : 3 days ago"
};
