#include "game/social/guild/renewGuild.h"

#include "game/social/guild/GuildRecords.h"

static const bool requestsRegistered = ServerFunction::RegisterArea<Renew_Guild_Instance, Renew_Guild_Instance>();

using Area = Renew_Guild_Instance;
static constexpr const char* options[] = {"NONE", "JOIN", "OUT"};

static const std::map<int, std::string> words{
    {-9998, "The permission information is invalid."},
    {-623, "It contains profanity."},
    {-622, "There is an empty place among the names, introductions, and emblems."},
    {-621, "You can't leave because you have a guild member left."},
    {-620, "The member is not a guild member."},
    {-619, "There's no room for the vice president."},
    {-618, "It's not the same guild."},
    {-617, "We don't have enough guild diamonds."},
    {-616, "There are not enough guild points."},
    {-614, "There are a lot of guild members."},
    {-612, "Your subscription application has already been completed."},
    {-611, "Buff level is maximum."},
    {-610, "You do not have permission."},
    {-604, "It hasn't been 7 days since I left."},
    {-603, "The guild does not exist."},
    {-602, "There are no guilds registered."},
    {-601, "Guild name is duplicated."},
    {-600, "You have already joined the guild."},
    {-59, "You are already present."},
    {-37, "Only players level 20 and above can use this feature."}};

static Request Of(const char* script, const char* root, FormFields form = {}) {
    return {.script = script, .root = root, .form = std::move(form), .words = words};
}
static std::string Digits(int number) { return std::to_string(number); }

TaskOf<Answer> Area::CreateGuild(std::string name, std::string introduce, std::string emblem, int joinType) {
    return Ask(Of("Guild/guildCreate", "guildCreate",
                  {{"guildName", std::move(name)},
                   {"introduce", std::move(introduce)},
                   {"emblem", std::move(emblem)},
                   {"joinType", Digits(joinType)}}));
}
TaskOf<Answer> Area::GetGuildInfo(int guildId) {
    Request request = Of("Guild/guildInfo", "guildInfo");
    if (guildId != ownGuildId) request.form = {{"guildId", Digits(guildId)}};
    request.failedAttemptCodes = {notInGuildCode};
    request.quiet = true;
    return Ask(std::move(request));
}
TaskOf<Answer> Area::JoinOrQuitGuild(GUILD_APPLY_TYPE type, int guildId) {
    Request request = Of("Guild/guildJoinAndOut", "guildJoinAndOut", {{"option", options[type]}});
    if (type == JOIN) request.form.push_back({"guildId", Digits(guildId)});
    return Ask(std::move(request));
}
TaskOf<Answer> Area::GetGuildListInfo(Sorting sorting, std::string guildName) {
    Request request = Of("Guild/guildList", "guildList",
                         {{"levelSort", Digits(sorting.level)},
                          {"joinPossible", Digits(sorting.joinType)},
                          {"createDateSort", Digits(sorting.date)}});
    if (!guildName.empty()) request.form.push_back({"guildName", std::move(guildName)});
    return Ask(std::move(request));
}
TaskOf<Answer> Area::GuildBuyBuff(int type, int buffId) {
    Request request = Of("Guild/guildBuyBuff", "guildBuyBuff", {{"type", Digits(type)}, {"id", Digits(buffId)}});
    request.take = [](const JSONNode& bought) {
        if (bought["success"].AsInt() == 1) GuildData{.buffs = GuildBuffData::Read(bought["info"])}.Strengthen();
    };
    return Ask(std::move(request));
}

static FormFields Member(int id, int gender, int serverId) {
    return {{"targetId", Digits(id)}, {"targetGen", Digits(gender)}, {"targetServerId", Digits(serverId)}};
}
TaskOf<Answer> Area::GuildChangeGrade(int id, int gender, int serverId, GUILD_GRADE grade) {
    FormFields form = Member(id, gender, serverId);
    form.push_back({"role", Digits(int(grade))});
    return Ask(Of("Guild/guildChangeRole", "guildChangeRole", std::move(form)));
}
TaskOf<Answer> Area::GuildBanishMember(int id, int gender, int serverId) {
    return Ask(Of("Guild/guildSendOutPlayer", "guildSendOutPlayer", Member(id, gender, serverId)));
}
TaskOf<Answer> Area::GuildAttendence() { return Ask(Of("Guild/guildAttendance", "guildAttendance")); }
TaskOf<Answer> Area::GetGuildNews(int page) {
    Request request = Of("Guild/guildNewsList", "guildNewsList", {{"page", Digits(page)}});
    request.quiet = true;
    return Ask(std::move(request));
}
TaskOf<Answer> Area::GuildJoinAcceptOrList(GUILD_APPLY_TYPE type, int waitingNum) {
    constexpr int noApplication = -10;
    Request request = Of("Guild/guildWaitingListAndAction", "guildWaitingListAndAction");
    request.quiet = true;
    request.words[noApplication] = "This application has already been answered.";
    if (type != NONE) request.form = {{"option", options[type]}, {"waitingNum", Digits(waitingNum)}};
    return Ask(std::move(request));
}
TaskOf<Answer> Area::GuildChangeInfo(std::string emblem, int joinType, std::string introduce) {
    return Ask(
        Of("Guild/guildChangeInfo", "guildChangeInfo",
           {{"introduce", std::move(introduce)}, {"emblem", std::move(emblem)}, {"joinType", Digits(joinType)}}));
}
TaskOf<bool> Area::EditOwnGuild(std::function<void(GuildData& now)> change) {
    // loads the guild again, because other officers may have changed it
    Answer answer = co_await GetGuildInfo(ownGuildId);
    if (!answer) co_return false;
    GuildData now = GuildData::ReadListRow(answer.data["info"]);
    change(now);
    co_return bool(co_await GuildChangeInfo(now.emblemName, now.isOpenToAll, now.description));
}
TaskOf<Answer> Area::GuildDonate(int dia) {
    return Ask(Of("Guild/guildDiaDonation", "guildDiaDonation", {{"dia", Digits(dia)}}));
}
TaskOf<Answer> Area::GetGuildQuest() {
    Request request = Of("Guild/guildWeeklyQuestList", "guildWeeklyQuestList");
    request.quiet = true;
    return Ask(std::move(request));
}
TaskOf<Answer> Area::GuildFreepassJoin(int guildId, bool isAccept) {
    return Ask(Of("Guild/guildInvitation", "guildInvitation",
                  {{"guildId", Digits(guildId)}, {"invitationChoice", isAccept ? "0" : "1"}}));
}
