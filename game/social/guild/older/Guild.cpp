#include "game/social/guild/older/Guild.h"

#include "engine/data/Format.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/net/WWWUtility.h"

using Area = Guild_Instance;

static const bool here = ServerFunction::RegisterArea<Area, Area>();

static const std::map<int, std::string> words{{-37, "Only players level 20 and above can use this feature."},
                                              {-77, "already has a guild."},
                                              {-78, "I already applied for subscription."},
                                              {-79, "24 hours after leaving the guild did not go."},
                                              {-80, "The name of the guild already exists."},
                                              {-81, "There's no guild by that name."},
                                              {-88, "You do not have access to the feature."},
                                              {-89, "Alliance guild is already four places."},
                                              {-90, "There is not enough guild funds."},
                                              {-99, "You already received attendance compensation."},
                                              {-614, "There are a lot of guild members."},
                                              {-619, "There's no room for the vice president."},
                                              {-621, "You can't leave because you have a guild member left."},
                                              {-622,
                                               "There is an empty place among the names, introductions, and "
                                               "emblems."}};

static TaskOf<Answer> Send(const char* script, const char* root, FormFields form = {}) {
    return Ask({.script = script, .root = root, .form = std::move(form), .words = words});
}
static std::string Own() { return GameInformation::GuildNames; }
static std::string Digits(std::int64_t number) { return std::to_string(number); }

// --- A guild

TaskOf<Answer> Area::GuildData(std::string GuildName) {
    return Send("Guild/Management/renew_Get_Guild_Information", "getGuildInfo", {{"guild_Name", std::move(GuildName)}});
}
TaskOf<Answer> Area::GetGuildPlayerData(std::string GuildName) {
    return Send("Guild/Management/renew_Get_Guild_PlayerList", "guildPlayerList",
                {{"guild_Name", std::move(GuildName)}});
}
TaskOf<Answer> Area::LoadRankingData(int first, int last) {
    return Send("Guild/Management/renew_Get_Ranking_Guild", "getRankingGuild",
                {{"min", Digits(first)}, {"max", Digits(last)}});
}
TaskOf<Answer> Area::RandomGuildData() { return Send("Guild/Management/renew_Random_Guild_List", "randomGuildList"); }

// The request also holds the size and the format of a picture, which are the same for every emblem.
static void AddEmblem(FormFields& form, std::string emblem) {
    constexpr const char *size = "256", *format = "5";
    form.insert(form.end(), {{"binaryData", std::move(emblem)}, {"width", size}, {"height", size}, {"format", format}});
}
TaskOf<Answer> Area::CreateGuildPHP(std::string guildName, bool isFree, std::string introduce, std::string emblem) {
    FormFields form{{"guild_Name", std::move(guildName)}};
    AddEmblem(form, std::move(emblem));
    form.insert(form.end(), {{"join_way", Digits(isFree)}, {"guild_introduce", std::move(introduce)}});
    return Send("Guild/Management/renew_Make_New_Guild", "makeGuild", std::move(form));
}
TaskOf<Answer> Area::OnModifyData(std::string emblem, bool isFree, std::string introduce) {
    FormFields form{{"guild_Name", Own()}};
    AddEmblem(form, std::move(emblem));
    form.insert(form.end(), {{"join_way", Digits(isFree)}, {"Guild_Introduce", std::move(introduce)}});
    return Send("Guild/Management/Modify_Guild_Information", "modifyGuild", std::move(form));
}

// --- Members

TaskOf<Answer> Area::JoinGuild(std::string GuildName) {
    return Send("Guild/Management/renew_Join_Guild_Player", "joinGuild", {{"guild_Name", std::move(GuildName)}});
}
TaskOf<Answer> Area::GuildLeave() {
    return Send("Guild/Management/renew_Out_Player_Guild", "outPlayerGuild", {{"guild_Name", Own()}});
}
TaskOf<Answer> Area::SingUpData() {
    return Send("Guild/Management/renew_Get_Guild_Limit_PlayerList", "getGuildLimit", {{"guild_Name", Own()}});
}
TaskOf<Answer> Area::Accept_And_Refuse(bool accepts, int PlayerID, int playerGender) {
    return Send("Guild/Management/renew_Join_Limit_Accept_Guild_Player", "joinLimitGuild",
                {{"guild_Name", Own()},
                 {"guild_accept", accepts ? "1" : "2"},
                 {"guild_delayPlayerIdnum", Digits(PlayerID)},
                 {"guild_delayPlayerChargen", Digits(playerGender)}});
}
TaskOf<Answer> Area::SetDelegationAndAppointment(int NextPosition, int PlayerID, int gender) {
    return Send("Guild/Management/renew_Change_Guild_Position", "changeGuildPosition",
                {{"guild_Name", Own()},
                 {"guild_Position", Digits(NextPosition)},
                 {"guild_delayPlayerIdnum", Digits(PlayerID)},
                 {"guild_delayPlayerChargen", Digits(gender)}});
}
TaskOf<Answer> Area::ExitPlayer(int PlayerID, int Gender) {
    return Send("Guild/Management/renew_Forced_Withdrawal_Guild", "forcedWithdrawalGuild",
                {{"guild_Name", Own()},
                 {"guild_outPlayerIdnum", Digits(PlayerID)},
                 {"guild_outPlayerChargen", Digits(Gender)}});
}

// --- News, attendance and funds

TaskOf<Answer> Area::NewsData() {
    return Send("Guild/Management/renew_Load_New_Guild_Notice", "guildNotice", {{"guild_Name", Own()}});
}
TaskOf<Answer> Area::GuildCompensation() {
    return Send("Guild/Management/renew_Reward_Attendance_Guild", "reward_attendance_guild");
}
TaskOf<Answer> Area::LoadFundData() {
    return Send("Guild/PublicGold/renew_Get_Guild_Have_Gold", "getGuildHaveGold", {{"guild_Name", Own()}});
}
TaskOf<Answer> Area::DonatePHP(std::int64_t target_Gold) {
    return Send("Guild/PublicGold/renew_Donate_Guild_Gold", "donateGuildGold",
                {{"guild_Name", Own()}, {"target_Gold", Digits(target_Gold)}});
}
TaskOf<Answer> Area::Divide_Guild_Gold(std::int64_t left, std::int64_t each, int people) {
    return Send("Guild/PublicGold/renew_Divide_Guild_Gold", "getGuildHaveGold",
                {{"guild_Name", Own()},
                 {"guild_Gold", Digits(left)},
                 {"target_Gold", Digits(each)},
                 {"target_PlayerCount", Digits(people)},
                 {"encodeClient", Digits(CEncryption::createEncode(int(std::uint32_t(left + each + people))))}});
}

// --- Accessories

TaskOf<Answer> Area::LoadInfomation(int id, int gender, std::string name) {
    FormFields form{{"guild_playerIdnum", Digits(id)}, {"guild_playerChargen", Digits(gender)}};
    if (!name.empty()) form.push_back({"name", std::move(name)});
    return Send("Guild/PlayerInformation/renew_Search_Guild_Player", "searchGuildPlayer", std::move(form));
}
TaskOf<Answer> Area::OrherCompanionData(int slot, int id, int gender) {
    return Send("Guild/PlayerInformation/renew_View_Details_Guild_Player_Companion_Infomation",
                "viewDetailsPlayerCompanion",
                {{"guild_playeridnum", Digits(id)},
                 {"guild_playerchargen", Digits(gender)},
                 {"guild_companionSlot", Digits(slot)}});
}

// --- Allies

TaskOf<Answer> Area::AllianceData() {
    return Send("Guild/Alliance_Condition/renew_Request_Guild_Alliance", "requestGuildAlliance",
                {{"guild_Name", Own()}});
}
static FormFields Both(std::string other) { return {{"guild_Name", Own()}, {"other_guild_Name", std::move(other)}}; }
TaskOf<Answer> Area::OtherGuildAlliance(std::string GuildName) {
    return Send("Guild/Alliance_Condition/renew_Join_Guild_Alliance", "joinGuildAlliance", Both(std::move(GuildName)));
}
TaskOf<Answer> Area::Guild_Alliance(bool accepts, std::string GuildName) {
    FormFields form = Both(std::move(GuildName));
    form.push_back({"guild_Alliance_Status", accepts ? "1" : "2"});
    return Send("Guild/Alliance_Condition/renew_Accept_Guild_Alliance", "acceptGuildAlliance", std::move(form));
}
TaskOf<Answer> Area::ReleaseAlliance(std::string GuildName) {
    return Send("Guild/Alliance_Condition/renew_Release_Guild_Alliance", "releaseGuildAlliance",
                Both(std::move(GuildName)));
}

std::string Area::DateCalculation(const std::string& Date) {
    TimeSpan ago = ServerNow() - DateTime::Parse(Date);
    int days = ago.Days(), number = ago.Minutes();
    const char* key = "{0} minutes ago";
    if (days > 30) {
        key = "{0} months ago";
        number = days / 30;
    } else if (days > 7) {
        key = "{0} weeks ago";
        number = days / 7;
    } else if (days > 0) {
        key = "{0} days ago";
        number = days;
    } else if (ago.Hours() > 0) {
        key = "{0} hours ago";
        number = ago.Hours();
    }
    return Localization::Localize("LastLogin") + " : " + Format(Localization::Localize(key), number);
}
